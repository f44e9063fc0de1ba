// Requests to the server's account service. The client then logs in to the platform SDK with the token that
// this service returns.
#pragma once
#include "engine/engine.h"
#include "session/tavenrix_manager.h"

namespace plazio {

// The account service's endpoints; GetURL() returns their URLs. All builds of the app use them, although the name says
// "editor".
enum PLAZIOURL_EDITOR {
  URL_PlazioLoginWithFBTokenOnEditor,  // checks a token from Facebook
  URL_PlazioLogin,
  URL_PlazioRegister,
  URL_PlazioSignupAppInit,     // first request of a guest sign-in
  URL_PlazioSignupAppConfirm,  // second request of a guest sign-in
  URL_SyncAccountPlazio,       // adds a user name and password to a guest's account
  URL_SyncAccountFacebook,     // connects a guest's account with Facebook
  URL_ChangeAvatar             // uploads the player's photo
};

struct IdentityService {
  // The secret with which requests are signed. The default is the test portal's. Never send, show or log the secret.
  static inline PerRun<std::string> requestSigningSecret{"portal"};
  static inline PerRun<std::string> access_token;  // set when a guest signs in; an automatic login does not set it

  // ---- routines that the caller has to start; each calls `callback` once
  using LoginDone = TavenrixManager::LoginDone;
  static Routine PlazioGuestLogin(LoginDone callback);

  static std::string GetURL(PLAZIOURL_EDITOR endpoint);  // depends on whether the app uses the test environment

  // ---- not used by the app
  static Routine PlazioLogin(std::string uid, std::string pwd, LoginDone callback);
  // Creates an account and signs in with it.
  static Routine PlazioRegister(std::string uid, std::string pwd, std::string email, LoginDone callback);
  // The app's Facebook button does not use this, but gives Facebook's token to the platform SDK.
  static Routine PlazioLoginWithFBTokenOnEditor(std::string facebookAccessToken, LoginDone callback);
};

}  // namespace plazio
