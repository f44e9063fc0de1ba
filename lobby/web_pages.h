// Opens the shop's popup and the server's web pages from the lobby. A page whose URL contains one of the player's
// tokens opens only with an encrypted connection, unless its server runs on this device.
#pragma once
#include <string>

namespace plazio {

class PopupBase;

void OpenShopPopupWithAdverts();  // also shows the advertising popups for the shop
PopupBase* OpenShopPopup();       // if this app has no shop, shows an alert and returns null
void OpenTopUpTabInShop();        // opens the shop's tab where top-up cards are exchanged for the premium currency

// Opens a web page. In `urlPattern`, {0} becomes the player's id, {1} the language, and {2} "mobile".
void OpenPageWithPlayerId(const std::string& urlPattern);
void OpenChangePasswordPage();
void OpenPolicyPage();
void OpenSupportPage();

}  // namespace plazio
