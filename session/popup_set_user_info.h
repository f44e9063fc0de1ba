// A new player chooses his name and sex.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSetUserInfo : public PopupBase {
 public:
  void OnActive() override;
  void OnReceiveEscape() override {}  // he says so himself when he did not want a new account

 private:
  void ChooseMan() { Choose(false); }
  void ChooseWoman() { Choose(true); }
  void Choose(bool isWoman);
  void CheckName();
  void OnBtnClose();  // back to the sign-in: he has one already, and came here by mistake
  void OnBtnOK();
  Routine Send();

  bool isWoman_ = false;
  Ref<TextInput> name_;
  Ref<PopupButton> btnOK_;
  Ref<Label> error_;
  Ref<Sprite> wrong_, man_, woman_;
  FIELDS(PopupSetUserInfo, PopupBase, ChooseMan, ChooseWoman, OnBtnClose, OnBtnOK, name_, btnOK_, error_, wrong_, man_,
         woman_)
};

}  // namespace plazio
