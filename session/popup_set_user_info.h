// A new player chooses his name and sex.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSetUserInfo : public PopupBase {
 public:
  void OnActive() override;
  void OnReceiveEscape() override {}  // there is no way around it

 private:
  void ChooseMan() { Choose(false); }
  void ChooseWoman() { Choose(true); }
  void Choose(bool isWoman);
  void CheckName();
  void OnBtnOK();
  Routine Send();

  bool isWoman_ = false;
  Ref<TextInput> name_;
  Ref<PopupButton> btnOK_;
  Ref<Label> error_;
  Ref<Sprite> wrong_, man_, woman_;
  FIELDS(PopupSetUserInfo, PopupBase, ChooseMan, ChooseWoman, OnBtnOK, name_, btnOK_, error_, wrong_, man_, woman_)
};

}  // namespace plazio
