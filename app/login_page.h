// The sign-in page of the platform, as this machine shows it: a player has a name and a password there.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "platform/simulated/tavenrix.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupLoginPage : public PopupBase {
 public:
  static void Open(SimulatedTavenrix::Answer answer);
  void OnActive() override;
  void OnReceiveEscape() override { OnBtnClose(); }

 private:
  void Check();
  void OnBtnLogin() { Finish(false); }
  void OnBtnSignUp() { Finish(true); }
  void OnBtnClose();
  void Finish(bool isNew);
  void ShowFieldError(const TextInput& field, std::string_view key);

  SimulatedTavenrix::Answer submitCredentials_;
  BusyIndicator busy_;  // while the portal is asked
  Ref<TextInput> userName_, password_;
  Ref<Label> error_;
  Ref<Sprite> wrong_;  // round the field that has to change
  FIELDS(PopupLoginPage, PopupBase, OnBtnLogin, OnBtnSignUp, OnBtnClose, userName_, password_, error_, wrong_)
};

}  // namespace plazio
