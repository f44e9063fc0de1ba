#include "lobby/banners.h"

#include <boost/algorithm/string/case_conv.hpp>

#include "core/popup_util.h"
#include "core/remote_config.h"
#include "engine/services/device.h"
#include "lobby/top_popup.h"
#include "lobby/web_pages.h"
#include "toolkit/brovik_core_inspector.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"
#include "toolkit/plugin.h"

namespace plazio {

COMPONENT(LobbyBannerItem)
COMPONENT(LobbyBannerUI)
COMPONENT(LobbyMonthlyEvent)
COMPONENT(EventPanel)
COMPONENT(LobbyAppIconItem)
COMPONENT(LobbyAppIconUI)

constexpr float minSwipeDistance = 50;  // design pixels

// ---- banner ----------------------------------------------------------------------------------------
void LobbyBannerItem::SetBannerInfo(const BannerInfoJson& info) {
  bannerInfo_ = info;
  isInitialized_ = false;
  object.Get<WebImageComponent>()->Clear();  // removes the previous banner's picture
  auto onLoaded = WhileAlive([this, url = info.img](const Image& image) {
    if (bannerInfo_.img != url) return;
    isInitialized_ = bool(image);
    if (!image) Logger::Error("LobbyBannerItem Image Download fail URL = " + url);
  });
  object.Get<WebImageComponent>()->LoadImage(info.img, onLoaded);
}

void LobbyBannerItem::OnBtnBannerClick() {
  if (isInitialized_) TopPopupManager::OpenShopOrWebPage(bannerInfo_.link_url);
}

// ---- sliding banners -------------------------------------------------------------------------------
void LobbyBannerUI::OnActive() {
  if (isInitialized_) return ShowFirstBanner();
  auto onLoaded = WhileAlive([this](const std::vector<BannerInfoJson>* banners) {
    SetBanners(banners ? *banners : std::vector<BannerInfoJson>());
  });
  constexpr int lobbyCategory = 2;
  WebAPIManager::Instance()->GetBannerAds(boost::to_lower_copy(BrovikCoreInspector::Instance()->serviceId),
                                          lobbyCategory, onLoaded);
}

void LobbyBannerUI::SetBanners(std::vector<BannerInfoJson> banners) {
  bannerInfoList_ = std::move(banners);
  std::ranges::stable_sort(bannerInfoList_, {}, &BannerInfoJson::id);
  isInitialized_ = !bannerInfoList_.empty();
  ShowFirstBanner();
}

void LobbyBannerUI::ShowFirstBanner() {
  CancelCalls(&LobbyBannerUI::MoveNext);
  bannerRoot_->StopObjectTweens();
  bannerRoot_->object.SetActive(!bannerInfoList_.empty());
  isMove_ = false;
  currentItemIndex_ = currentInfoIndex_ = 0;
  UpdateDots();
  if (bannerInfoList_.empty()) return;
  bannerRoot_->object.position = {};
  const int count = static_cast<int>(bannerItemList_.size());
  for (int i = -(count / 2); i <= count / 2; ++i) {  // the first banner in the centre, the others around it
    if (i && bannerInfoList_.size() < 2) continue;   // a single banner has no neighbours
    LobbyBannerItem& item = *bannerItemList_[Wrap(i, bannerItemList_.size())];
    item.object.position = {BANNER_WIDTH * float(i), 0, 0};
    item.SetBannerInfo(bannerInfoList_[Wrap(i, bannerInfoList_.size())]);
  }
  CallLater(AUTO_MOVE_TIME, &LobbyBannerUI::MoveNext);
}

void LobbyBannerUI::UpdateDots() {
  for (size_t i = 0; i < dots_.size(); ++i) {
    dots_[i]->object.SetActive(bannerInfoList_.size() > 1 && i < bannerInfoList_.size());
    dots_[i]->picture = int(i) == currentInfoIndex_ ? "dot-on" : "dot";
  }
}

// There are only five items. Before the banners slide to the left, the leftmost item moves to the right end, where it
// shows another banner. Before they slide to the right, the rightmost item moves to the left end.
void LobbyBannerUI::Move(int direction) {
  if (isMove_ || bannerInfoList_.size() < 2) return;
  const int itemCount = static_cast<int>(bannerItemList_.size());
  const int itemsPerSide = itemCount / 2;  // left and right of the central one
  const size_t reusedIndex = Wrap(currentItemIndex_ - direction * itemsPerSide, bannerItemList_.size());
  const size_t newInfoIndex = Wrap(currentInfoIndex_ + direction * (itemsPerSide + 1), bannerInfoList_.size());
  LobbyBannerItem& reusedItem = *bannerItemList_[reusedIndex];
  reusedItem.object.position.x += float(direction) * BANNER_WIDTH * float(itemCount);
  reusedItem.SetBannerInfo(bannerInfoList_[newInfoIndex]);
  isMove_ = true;
  currentItemIndex_ = static_cast<int>(Wrap(currentItemIndex_ + direction, bannerItemList_.size()));
  currentInfoIndex_ = static_cast<int>(Wrap(currentInfoIndex_ + direction, bannerInfoList_.size()));
  UpdateDots();
  CancelCalls(&LobbyBannerUI::MoveNext);
  const Vec3 target{bannerRoot_->object.position.x - float(direction) * BANNER_WIDTH, 0, 0};
  RejectStaleTaps(object);  // a tap that was meant for the old banner must not open the new one
  bannerRoot_->MoveTo(target, MOVE_TIME).Then([this] {
    isMove_ = false;
    CallLater(AUTO_MOVE_TIME, &LobbyBannerUI::MoveNext);
  });
}

void LobbyBannerUI::OnDragEnded(const Finger& finger, bool) {
  const Vec2 movement = finger.position - finger.start;
  const bool isSwipe = std::abs(movement.x) >= std::abs(movement.y) && std::abs(movement.x) >= minSwipeDistance;
  if (isSwipe) Move(movement.x > 0 ? -1 : 1);
}

void LobbyBannerUI::OnPressEnded(const Finger&, bool isClick) {
  if (isClick && !bannerInfoList_.empty()) bannerItemList_[static_cast<size_t>(currentItemIndex_)]->OnBtnBannerClick();
}

// ---- events ----------------------------------------------------------------------------------------
void LobbyMonthlyEvent::SetInfo(const LobbyEventIconInfo& event) {
  event_ = event;
  if (event.imageEventUrl.empty()) Logger::Warning("LoadIconTexture Fail---->");
  webImage_.image = iconImage_;
  // Skip the cache, because the picture behind this address may change.
  webImage_.LoadImage(event.imageEventUrl, /*makePixelPerfect=*/false, /*alwaysRefresh=*/true, /*saveFile=*/true);
  Localize();
}

void LobbyMonthlyEvent::Localize() {
  const bool isEnglish = LocalizingStringManager::IsEnglish();
  eventTimeLabel_->text = isEnglish && !event_.eventTimeEn.empty() ? event_.eventTimeEn : event_.eventTime;
  eventNameLabel_->text = isEnglish && !event_.eventNameEn.empty() ? event_.eventNameEn : event_.eventName;
}

Routine LobbyMonthlyEvent::RotateLight() {
  constexpr float speed = -65;           // degrees per second
  constexpr Seconds rotationTime = 10s;  // then the light stops until the next touch, to save the phone's battery
  const Vec3 angle{0, 0, speed * float(rotationTime.count())};
  while (true) {
    co_await effectEventMonthly_->RotateTo(effectEventMonthly_->object.rotation + angle, rotationTime).With(Linear);
    co_await Until(HasTouchOrKeyPress);
  }
}

void LobbyMonthlyEvent::OnBtnEventIconClick() {
  const std::string defaultUrl = QuenvarConfigData::Instance().GetClientText("wepApiURL") +
                                 "/page/event-month/index?userId={0}&language={1}&targetOs={2}";
  OpenPageWithPlayerId(event_.eventUrl.empty() ? defaultUrl : event_.eventUrl);
}

// ---- other apps ------------------------------------------------------------------------------------
void LobbyAppIconItem::SetInfo(const LobbyAppIconInfo& info) {
  appIconInfo_ = info;
  if (info.iconUrl.empty()) return Logger::Warning("Load Image Fail");
  object.Get<WebImageComponent>()->LoadImage(info.iconUrl, [url = info.iconUrl](const Image& image) {
    if (!image) Logger::Error("LoadIconTexture error " + url);
  });
}

void LobbyAppIconItem::OnBtnAppIconClick() {
  if (Plugin::IsInstalled(appIconInfo_.bundleID_Android)) return Plugin::OpenApp(appIconInfo_.bundleID_Android);
  Device::OpenUrl("market://details?id=" + appIconInfo_.bundleID_Android);
}

std::vector<LobbyAppIconInfo> LobbyAppIconUI::OtherApps() {
  const auto* setting = QuenvarConfigData::Instance().GetClientSetting("appIconInfoList");
  if (!setting) return {};
  using List = std::vector<LobbyAppIconInfo>;
  List apps = JSONDotNetHelper::DeserializeObject<List>(serialize(*setting)).value_or(List());
  auto thisApp = std::ranges::find(apps, Device::appId, &LobbyAppIconInfo::bundleID_Android);
  if (thisApp != apps.end()) apps.erase(thisApp);
  return apps;
}

void LobbyAppIconUI::OnFirstFrame() {
  for (auto& app : OtherApps()) {
    auto& icon = CreateFromTemplate<LobbyAppIconItem>(iconParent_->object);
    icon.object.position = {ICON_GAP * float(appIconList_.size()), 0, 0};
    icon.SetInfo(app);
    appIconList_.push_back(icon);
  }
}

void LobbyAppIconUI::Move(int direction) {
  constexpr int visibleIcons = 3;
  const int lastIndex = std::max(static_cast<int>(appIconList_.size()) - visibleIcons, 0);
  curIndex_ = std::clamp(curIndex_ + direction, 0, lastIndex);
  const int centreIndex = curIndex_ + 1;  // the second of the three visible icons
  iconParent_->MoveTo({-ICON_GAP * float(centreIndex), iconParent_->object.position.y, 0}, MOVE_TIME);
}

void EventPanel::OnActive() {
  LobbyTopBottomUI::FillEventIcons(*this);
  otherApps_->SetActive(!LobbyAppIconUI::OtherApps().empty());
  Rows& rows = *object.Get<Rows>();
  const bool isColumn = rows.flow == Flow::Down;
  // The icons share the panel's length. Three icons have their usual size, and four are smaller.
  const float panelLength = isColumn ? 399 : 408;
  const auto iconCount = std::ranges::count_if(object.Children(), [](auto& icon) { return icon->IsActiveSelf(); });
  const bool hasFourIcons = iconCount > 3;
  const float gap = hasFourIcons ? 6 : 12;
  const float iconLength = (panelLength + gap) / (hasFourIcons ? 4 : 3) - gap;
  rows.spacing = gap;
  for (auto& icon : object.Children()) {
    Vec2& size = icon->Get<Sprite>()->size;
    if (isColumn) {
      size.y = iconLength;
    } else {
      size.x = iconLength;
      icon->ForEachInTree<Label>([&](Label& text) { text.size.x = iconLength - gap; });
    }
  }
}

void EventPanel::OnBtnOtherApps() { PopupUtil::ShowPopup<>("PopupOtherApps"); }

}  // namespace plazio
