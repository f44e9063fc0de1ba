// The ways back to the sign-in.
#pragma once
#include <functional>
#include <string>

namespace plazio {

void DisableReconnect();  // nobody restores the line, until a lobby or a table opens
void OpenLoginScene();

// Signs this device out, closes its line and shows the way on. The reason is for the log.
void SignOut(const std::string& reason, const std::function<void()>& leave = OpenLoginScene);

}  // namespace plazio
