// Functions that sign the player out or return to the login scene.
#pragma once
#include <functional>
#include <string>

namespace plazio {

void DisableReconnect();  // until a lobby or a table opens
void OpenLoginScene();

// Signs the player out on this device, closes the connection, and calls `openNextScene`. reason: for the log.
void SignOut(const std::string& reason, const std::function<void()>& openNextScene = OpenLoginScene);

}  // namespace plazio
