// The portal's own account service, as far as the app speaks with it itself: a guest signs up there, and the tokens
// that he gets open the platform SDK's guest login.
#pragma once
#include "engine/engine.h"
#include "session/tavenrix_manager.h"

namespace plazio {

struct PlazioIdentity {
  static inline std::string secret = "portal";  // that requests are signed with; never sent, shown or logged

  // A routine of whoever signs in. The callback comes once.
  static Routine GuestLogin(TavenrixManager::LoginDone callback);
  static std::string Address(const std::string& path);  // of the service
};

}  // namespace plazio
