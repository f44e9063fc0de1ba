#include "core/my_info.h"

#include "core/options.h"
#include "engine/services/device.h"
#include "engine/stage/stage.h"
#include "toolkit/random.h"

namespace plazio {

MyInfo& MyInfo::Instance() { return engine::Stage::current->GetOrCreateSingleton<MyInfo>(); }

void MyInfo::SetUserInfo(const Common::UserInfo& info) {
  std::optional<Common::UserCurrencyInfo> balances;
  const bool isSamePlayer = userInfo_ && userInfo_->user_id() == info.user_id();
  if (isSamePlayer && userInfo_->has_currency_info() && !info.has_currency_info()) {
    balances = userInfo_->currency_info();
  }
  userInfo_ = info;
  if (balances) *userInfo_->mutable_currency_info() = *balances;
  changed();
}

void MyInfo::SetCommentLocally(const std::string& comment) {
  if (!userInfo_) return;
  userInfo_->set_comment(comment);
  changed();
}

void MyInfo::SetPhotoUrlLocally(const std::string& url) {
  if (!userInfo_) return;
  userInfo_->set_photo_path(url);
  changed();
}

// Without a user record, the level, the built-in picture and the balances are random examples.
float MyInfo::Level() const { return userInfo_ ? userInfo_->level() : float(RandomBetween(1, 200)); }

ProfilePhotoInfo MyInfo::GetProfileInfo() const {
  if (!userInfo_) return {.avatarID = RandomBetween(1, 2), .isSignedInPlayer = true};
  return {.avatarID = userInfo_->sex(), .photoURL = userInfo_->photo_path(), .isSignedInPlayer = true};
}

bool MyInfo::IsDownloadPhoto() const {
  return photosOnMobileDataOption.IsOn() || engine::Device::Network() == engine::NetworkKind::WifiOrCable;
}

int64_t MyInfo::GameMoney() const {
  return userInfo_ ? userInfo_->currency_info().game_money() : RandomBetween<int64_t>(1'000'000, 99'999'999);
}
int64_t MyInfo::Zirbel() const {
  return userInfo_ ? userInfo_->currency_info().zirbel() : RandomBetween<int64_t>(1'000'000, 99'999'999);
}
int64_t MyInfo::SafeMoney() const {
  return userInfo_ ? userInfo_->currency_info().safe_money() : RandomBetween<int64_t>(0, 1999);
}

void MyInfo::SetSafeMoneyLocally(int64_t money) {
  if (!userInfo_ || !userInfo_->has_currency_info()) return;
  userInfo_->mutable_currency_info()->set_safe_money(money);
  changed();
}

void MyInfo::UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) {
  if (!userInfo_) return;
  int64_t safeMoney = SafeMoney();
  *userInfo_->mutable_currency_info() = currency;
  userInfo_->mutable_currency_info()->set_safe_money(safeMoney);
  changed();
}

const Common::ShopProductInfo* MyInfo::GetSavedGoldBoxProductInfo(int payType) const {
  if (!goldBoxInfo) return nullptr;
  for (auto& product : goldBoxInfo->productlist()) {
    if (product.pay_type() == payType) return &product;
  }
  return nullptr;
}

}  // namespace plazio
