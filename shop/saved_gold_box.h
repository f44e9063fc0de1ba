// The jar that fills while he plays. Once it is full he can buy what is in it.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioGameProto.pb.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSavedGoldBox : public PopupBase {
 public:
  void OnBtnBuyCash() { Start(Buy()); }
  void OnActive() override { SetPopupInfo(); }

 private:
  void SetPopupInfo();
  Routine Buy();
  std::vector<Ref<Sprite>> gaugeItem_;
  Ref<PopupButton> buyButton_;
  Ref<Sprite> fourTimeImage_;
  Ref<Label> goldText_, maxText_;
  FIELDS(PopupSavedGoldBox, PopupBase, gaugeItem_, buyButton_, fourTimeImage_, goldText_, maxText_, OnBtnBuyCash)
};

}  // namespace plazio
