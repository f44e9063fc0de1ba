// The popup in which a new player chooses a name and sex.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSetUserInfo : public PopupBase {
 public:
  // Also stores in the preferences that a new player signed in on this device. Nothing reads that yet.
  void OnActive() override;
  void OnReceiveEscape() override {}  // the back key has no effect, because closing the popup signs the player out

 private:
  void ChooseMan() { Choose(/*isWoman=*/false); }
  void ChooseWoman() { Choose(/*isWoman=*/true); }
  void Choose(bool isWoman);
  void OnNameChanged();  // hides the last error and allows OK if the name is neither too short nor too long
  void OnBtnClose();     // signs the player out; for players who already have another account
  void OnBtnOK();        // sends the name, or reconnects if the connection was lost
  Routine Send();        // closes the popup if the server accepts the name; if not, shows the reason

  bool isWoman_ = false;
  Ref<TextInput> name_;
  Ref<PopupButton> btnOK_;
  Ref<Label> error_;
  Ref<Sprite> errorFrame_;   // a red frame around the name's input
  Ref<Sprite> man_, woman_;  // the two buttons; their pictures show which one is chosen
  FIELDS(PopupSetUserInfo, PopupBase, ChooseMan, ChooseWoman, OnBtnClose, OnBtnOK, name_, btnOK_, error_, errorFrame_,
         man_, woman_)
};

}  // namespace plazio
