// What opens over the lobby: the shop and the portal's pages. What their addresses tell of the player goes by a private
// line only.
#pragma once
#include <string>

namespace plazio {

class PopupBase;

void OpenShop();             // no page: the popup, with the portal's pictures for whoever comes there
PopupBase* OpenShopPopup();  // without them; none, and a word to the player: a build that has no shop
void OpenZirbelShop();       // where the premium currency is bought
void OpenPlayerPage(const std::string& address);  // one that greets him; it says where his id and language belong
void OpenChangePassword();
void OpenPolicy();
void OpenSupport();

}  // namespace plazio
