// Stands in for the platform's sign-in page, where players sign in or sign up with a user name and a password.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "platform/simulated/tavenrix.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupLoginPage : public PopupBase {
 public:
  // `submitCredentials` is called with each input that passes the checks here, and with null if the player closes the
  // page.
  static void Open(SimulatedTavenrix::SubmitInput submitCredentials);

  void OnActive() override;
  void OnReceiveEscape() override { OnBtnClose(); }

 private:
  void ClearError();
  void OnBtnLogin() { Submit(/*isSignUp=*/false); }
  void OnBtnSignUp() { Submit(/*isSignUp=*/true); }
  void OnBtnClose();           // does nothing while the portal checks the password
  void Submit(bool isSignUp);  // sends the input to the portal if it is valid; otherwise shows an error
  void ShowFieldError(const TextInput& field, std::string_view textKey);

  SimulatedTavenrix::SubmitInput submitCredentials_;
  BusyIndicator busy_;  // while the portal checks the password
  Ref<TextInput> userName_, password_;
  Ref<Label> error_;
  Ref<Sprite> errorFrame_;  // frame around the field that has to be corrected
  FIELDS(PopupLoginPage, PopupBase, OnBtnLogin, OnBtnSignUp, OnBtnClose, userName_, password_, error_, errorFrame_)
};

}  // namespace plazio
