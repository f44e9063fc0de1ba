// Functions that sign the player out or return to the login scene.
#pragma once
#include <functional>
#include <string>

namespace plazio {

// Also ends a running reconnect. The next lobby or table enables reconnecting again.
void DisableReconnect();

// Opens the login scene, which logs the player in again automatically. If the player should choose a login, call
// SignOut() instead. Also calls DisableReconnect().
void OpenLoginScene();

// Signs the player out, deletes the login that is stored on this device, closes the connection and calls
// `openNextScene`.
void SignOut(const std::string& reasonForLog, const std::function<void()>& openNextScene = OpenLoginScene);

}  // namespace plazio
