// The portal's own account service, as far as the app speaks with it itself: the tokens that a player gets there open
// the platform SDK's login.
#pragma once
#include "engine/engine.h"
#include "session/tavenrix_manager.h"

namespace plazio {

enum PLAZIOURL_EDITOR {
  URL_PlazioLoginWithFBTokenOnEditor,
  URL_PlazioLogin,
  URL_PlazioRegister,
  URL_PlazioSignupAppInit,
  URL_PlazioSignupAppConfirm,
  URL_SyncAccountPlazio,
  URL_SyncAccountFacebook,
  URL_ChangeAvatar
};

struct PlazioIdentity {
  static inline PerRun<std::string> signingSecret{
      "portal"};                                   // that requests are signed with; never sent, shown or logged
  static inline PerRun<std::string> access_token;  // of the last one who has signed in here

  // Routines of whoever signs in. The callback comes once.
  using LoginDone = TavenrixManager::LoginDone;
  static Routine PlazioGuestLogin(LoginDone callback);
  static Routine PlazioLogin(std::string uid, std::string pwd, LoginDone callback);
  static Routine PlazioRegister(std::string uid, std::string pwd, std::string email, LoginDone callback);
  static Routine PlazioLoginWithFBTokenOnEditor(std::string facebookAccessToken, LoginDone callback);

  static std::string GetURL(PLAZIOURL_EDITOR endpoint);  // in the environment that the app is in now
};

}  // namespace plazio
