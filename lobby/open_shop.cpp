#include "lobby/open_shop.h"

#include "core/app_build.h"
#include "core/localizing.h"
#include "core/popup_util.h"
#include "engine/services/device.h"
#include "lobby/top_popup.h"

namespace plazio {

PopupBase* OpenShopPopup() {
  const char* shop = Device::Platform() == "iOS" ? "PopupShop_IOS" : "PopupShop";
  if (AppBuild::IsAllInOne()) shop = "PopupShopAIO";
  if (!Templates::current->FindOrLoad(shop)) {  // this app has no shop
    PopupUtil::ShowAlert(Translate("@Shop_Update_Mess"));
    return nullptr;
  }
  return PopupUtil::ShowPopup<>(shop);
}

void OpenShopPopupWithAdverts() {
  OpenShopPopup();
  TopPopupManager::Instance()->GetTopPopup(EWindowTarget::Shop);
}

void OpenTopUpTabInShop() {
  if (auto* shop = OpenShopPopup()) CallNearestMethod(shop->object, "SetZirbelOpen");
}

}  // namespace plazio
