#include "core/my_info.h"

#include "engine/services/device.h"
#include "toolkit/preferences.h"
#include "toolkit/random.h"

namespace plazio {

MyInfo& MyInfo::Instance() {
  static MyInfo instance;
  return instance;
}

void MyInfo::SetComment(const std::string& comment) {
  if (userInfo_ && !comment.empty()) userInfo_->set_comment(comment);
}

float MyInfo::Level() const { return userInfo_ ? userInfo_->level() : float(RandomBetween(1, 200)); }

ProfilePhotoInfo MyInfo::GetProfileInfo() const {
  if (!userInfo_) return {RandomBetween(1, 2), ""};
  return {userInfo_->sex(), userInfo_->photo_path()};
}

bool MyInfo::IsDownloadPhoto() const {
  return PlayerPrefs::GetInt("Option_DownloadPhoto", 1) || engine::Device::Network() == engine::NetworkKind::Local;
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

void MyInfo::SetSafeMoney(int64_t money) {
  if (userInfo_ && userInfo_->has_currency_info()) userInfo_->mutable_currency_info()->set_safe_money(money);
}

void MyInfo::UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) {
  if (!userInfo_) return;
  int64_t safeMoney = SafeMoney();
  *userInfo_->mutable_currency_info() = currency;
  userInfo_->mutable_currency_info()->set_safe_money(safeMoney);
}

const Common::ShopProductInfo* MyInfo::GetSavedGoldBoxProductInfo(int payType) const {
  if (!goldBoxInfo) return nullptr;
  for (auto& product : goldBoxInfo->productlist()) {
    if (product.pay_type() == payType) return &product;
  }
  return nullptr;
}

}  // namespace plazio
