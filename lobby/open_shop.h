// Opens the shop from the lobby.
#pragma once

namespace plazio {

class PopupBase;

PopupBase* OpenShopPopup();       // if this app has no shop, shows an alert and returns null
void OpenShopPopupWithAdverts();  // also shows the advertising popups for the shop
void OpenTopUpTabInShop();        // the tab where top-up cards are exchanged for the premium currency

}  // namespace plazio
