// Opens the shop and the portal's web pages from the lobby. A page whose URL contains one of the player's tokens opens
// only with an encrypted connection.
#pragma once
#include <string>

namespace plazio {

class PopupBase;

void OpenShop();             // the shop's popup, with the portal's advertising popups for the shop
PopupBase* OpenShopPopup();  // without advertising. If this app has no shop, shows an alert and returns null.
void OpenZirbelShop();       // the shop's page for the premium currency
void OpenPlayerPage(const std::string& url);  // {0} in the URL is the player's id, {1} the language, {2} "mobile"
void OpenChangePassword();
void OpenPolicy();
void OpenSupport();

}  // namespace plazio
