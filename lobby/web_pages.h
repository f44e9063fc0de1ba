// Opens the server's web pages from the lobby. A page whose URL contains one of the player's tokens opens only with an
// encrypted connection, unless its server runs on this device.
#pragma once
#include <string>

namespace plazio {

// Opens a web page. In `urlPattern`, {0} becomes the player's id, {1} the language, and {2} "mobile".
void OpenPageWithPlayerId(const std::string& urlPattern);
void OpenChangePasswordPage();
void OpenPolicyPage();
void OpenSupportPage();

}  // namespace plazio
