// Opens the shop and the portal's web pages over the lobby. A page whose URL contains one of the player's tokens opens
// only over an encrypted connection.
#pragma once
#include <string>

namespace plazio {

class PopupBase;

void OpenShop();             // the shop's popup, and the portal's advertising for it
PopupBase* OpenShopPopup();  // without advertising. If this app has no shop, shows an alert and returns null.
void OpenZirbelShop();       // the shop's page for the premium currency
void OpenPlayerPage(const std::string& address);  // {0} in the address is the player's id, {1} the language
void OpenChangePassword();
void OpenPolicy();
void OpenSupport();

}  // namespace plazio
