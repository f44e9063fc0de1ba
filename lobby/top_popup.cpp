#include "lobby/top_popup.h"

#include <boost/algorithm/string/predicate.hpp>

#include "core/game_mode.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "engine/services/device.h"
#include "lobby/open_shop.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "toolkit/generic_extension.h"
#include "toolkit/logger.h"
#include "toolkit/popup_manager.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(TopPopupManager)
COMPONENT(PopupTopPopup)

namespace {

// ShowAll: one after another. ShowOnePerVisit: one each time the screen opens, and a pause after the last.
enum EConditionType { ShowAll = 1, ShowOnePerVisit };

// Returns the key of a preference that is 0 while the popup is hidden until tomorrow.
std::string PopupVisibilityKey(const ToppopupItemData& item, const std::string& game, const std::string& os) {
  return game + os + "toppopup_id:" + std::to_string(item.id);
}

// Returns the keys for the current game and platform. The list is empty if the popup is not meant for them.
std::vector<std::string> VisibilityKeysForCurrentGame(const ToppopupItemData& item) {
  std::vector<std::string> keys;
  const std::string currentGame = ToString(GameModeManager::GetCurrentGameMode());
  // Other platforms are only for developers and count as Android.
  const char* system = boost::iequals(Device::Platform(), "iOS") ? "IOS" : "ANDROID";
  for (auto& game : item.gameTarget) {
    if (!boost::iequals(game, "ALL") && !boost::iequals(game, currentGame)) continue;
    for (auto& os : item.osTarget) {
      if (boost::iequals(os, "ALL") || boost::icontains(system, os)) keys.push_back(PopupVisibilityKey(item, game, os));
    }
  }
  return keys;
}

std::string FormatIsoDateTime(DateTime time) {  // "2030-01-31 23:59:59"
  using namespace std::chrono;
  const auto day = floor<days>(time);
  const year_month_day date(day);
  const hh_mm_ss clock(floor<seconds>(time - day));
  return Format("{0}-{1}-{2} {3}:{4}:{5}", int(date.year()), TwoDigits(unsigned(date.month())),
                TwoDigits(unsigned(date.day())), TwoDigits(clock.hours().count()), TwoDigits(clock.minutes().count()),
                TwoDigits(clock.seconds().count()));
}

// Returns whether the popup is active now, for the current game and platform.
bool IsActiveForCurrentGame(const ToppopupItemData& item) {
  if (VisibilityKeysForCurrentGame(item).empty()) return false;
  if (item.active != 1) {
    Logger::Info(Format("item.ID :{0} -------- Active : {1}", item.id, item.active));
    return false;
  }
  const auto start = ParseIsoDateTime(item.startDate), end = ParseIsoDateTime(item.endDate);
  const DateTime now = std::chrono::floor<std::chrono::seconds>(VietnamNow());
  if (!start || !end || now < *start || now > *end) {
    Logger::Info("Current date failed: " + FormatIsoDateTime(now));
    return false;
  }
  return true;
}

// If HideUntilTomorrow() hid the popup on an earlier day, lets it appear again in all games.
void ClearHiddenMarkOnNewDay(const ToppopupItemData& item) {
  const std::string dayKey = "Date:" + std::to_string(item.id);
  const int today = DayOfYear(VietnamNow());
  if (PlayerPrefs::GetInt(dayKey) == today) return;
  PlayerPrefs::Set(dayKey, today);
  for (auto& game : item.gameTarget) {
    for (auto& os : item.osTarget) PlayerPrefs::Set(PopupVisibilityKey(item, game, os), 1);
  }
}

// Call ClearHiddenMarkOnNewDay() first. Otherwise, a popup that was hidden on an earlier day still counts as hidden.
bool IsHidden(const ToppopupItemData& item) {
  return std::ranges::none_of(VisibilityKeysForCurrentGame(item),
                              [](auto& key) { return PlayerPrefs::GetInt(key, /*defaultValue=*/1) == 1; });
}

}  // namespace

std::string TopPopupManager::Key(const char* name) const { return name + ToString(currentWindowTarget_); }

void TopPopupManager::GetTopPopup(EWindowTarget windowTarget) {
  WebAPIManager::Instance()->GetTopPopup(WhileAlive([this, windowTarget](const TopPopupData* data) {
    currentWindowTarget_ = windowTarget;  // not earlier, because requests for two screens can overlap
    RecieveTopPopupData(data);
  }));
}

void TopPopupManager::RecieveTopPopupData(const TopPopupData* data) {
  if (!data) return Logger::Warning("RecieveTopPopupData=====>failed");
  const bool showsOnePerVisit = data->conditionType == ShowOnePerVisit;
  const auto lastReset = ParseIsoDateTime(PlayerPrefs::GetString(Key("P_S_LastRestTime")));
  if (showsOnePerVisit && lastReset && !data->resetTime.empty()) {
    // ResetQueue() empties the list after the last popup.
    const bool wereAllShown = PlayerPrefs::GetString(Key("P_S_ItemShowedList")).empty();
    if (wereAllShown && VietnamNow() - *lastReset < std::chrono::minutes(data->restTime)) {
      return Logger::Info("top popup not show in rest time");
    }
    // After a reset, all popups can appear again. ResetQueue() stores the time, so each reset time counts only once.
    const auto resetTime = ParseIsoDateTime(data->resetTime);
    const bool isResetDue = resetTime && VietnamNow() > *resetTime && *lastReset < *resetTime;
    if (isResetDue) {
      ResetQueue();
      Logger::Info("top popup ResetQueue");
    }
  }
  Logger::Info("top popup count " + std::to_string(data->data.size()));
  std::vector<ToppopupItemData> items = data->data;
  std::erase_if(items, [&](auto& item) { return item.windowTarget != static_cast<int>(currentWindowTarget_); });
  std::ranges::stable_sort(items, std::greater(), &ToppopupItemData::heavy);  // the highest priority first
  std::vector<ToppopupItemData> dueItems;
  for (auto& item : items) {
    if (!IsActiveForCurrentGame(item)) continue;
    ClearHiddenMarkOnNewDay(item);
    if (IsHidden(item)) continue;
    Logger::Info("------------- TOP PopupManagerAdd item " + item.popUpName);
    dueItems.push_back(item);
  }
  if (showsOnePerVisit) return ShowPopupFromLobby(std::move(dueItems));
  for (auto& item : dueItems) ShowBannerOrShop(item);
}

void TopPopupManager::HideUntilTomorrow(const ToppopupItemData& item) {
  for (auto& key : VisibilityKeysForCurrentGame(item)) PlayerPrefs::Set(key, 0);
}

void TopPopupManager::ShowPopupFromLobby(std::vector<ToppopupItemData> items) {
  const std::string storedIds = PlayerPrefs::GetString(Key("P_S_ItemShowedList"));
  Logger::Info("Check Toppopup: " + storedIds);
  std::vector<int> shownIds;
  if (!storedIds.empty()) {
    TryOrLog(*this, "P_S_ItemShowedList", [&] { shownIds = JsonHelper::ListFromJson(storedIds); });
  }
  std::erase_if(items, [&](auto& item) { return std::ranges::count(shownIds, item.id) > 0; });
  if (items.empty()) return;
  ShowBannerOrShop(items.front());
  shownIds.push_back(items.front().id);
  PlayerPrefs::Set(Key("P_S_ItemShowedList"), JsonHelper::ToJson(shownIds));
  const bool wasLast = items.size() == 1;
  if (wasLast) ResetQueue();
}

void TopPopupManager::ResetQueue() {
  PlayerPrefs::Set(Key("P_S_ItemShowedList"), "");
  PlayerPrefs::Set(Key("P_S_LastRestTime"), FormatIsoDateTime(VietnamNow()));
}

void TopPopupManager::ShowBannerOrShop(const ToppopupItemData& item) {
  FacebookTrackingManager::LogPlazioEvent("ShowTopPopup", "ShowBannerOrShop");
  const bool appearsOncePerDay = item.displayCondition == 1;
  if (appearsOncePerDay) HideUntilTomorrow(item);
  if (item.imageURL.empty()) return OpenShopOrWebPage(item.destinationURL);
  if (currentWindowTarget_ == EWindowTarget::Shop) return Open(item);
  if (std::ranges::count(waitingPopups_, item.id, &ToppopupItemData::id)) return;
  waitingPopups_.push_back(item);
  if (waitingPopups_.size() == 1) Start(ShowWaitingPopups());
}

void TopPopupManager::Open(const ToppopupItemData& item) {
  if (auto* popup = PopupUtil::ShowPopup<PopupTopPopup>()) popup->SetInfo(item);
}

// Other popups come first, such as the login bonus or a table's message.
Routine TopPopupManager::ShowWaitingPopups() {
  constexpr auto checkInterval = 0.5s;
  while (!waitingPopups_.empty()) {
    co_await checkInterval;
    const bool isInLobby = GameModeManager::GetSceneMode() == GameModeManager::SceneMode::Lobby;
    if (!isInLobby || !PopupManager::Instance()->Showing().empty()) continue;
    Open(waitingPopups_.front());
    waitingPopups_.pop_front();
  }
}

void TopPopupManager::OpenShopOrWebPage(const std::string& destination) {
  if (boost::iequals(destination, "INCASHSHOP") || boost::iequals(destination, "IAPSHOP")) {
    OpenShopPopup();
  } else if (destination.find("http://") != destination.npos || destination.find("https://") != destination.npos) {
    TavenrixManager::ShowWebview(destination);
  }
}

// ---- popup -----------------------------------------------------------------------------------------
void PopupTopPopup::SetInfo(const ToppopupItemData& item) {
  item_ = item;
  const bool canHideUntilTomorrow = item.showAgain == 1;
  checkbox_->SetActive(canHideUntilTomorrow);
  webImage_.image = imagePopup_;
  auto onLoaded = WhileAlive([this](bool isLoaded) {
    loadingSign_->SetActive(false);
    if (!isLoaded) Logger::Error("Top popup Image Download fail URL = " + item_.imageURL);
  });
  constexpr bool makePixelPerfect = false, saveFile = true;
  constexpr bool alwaysRefresh = true;  // the saved picture may be outdated
  webImage_.LoadImage(item.imageURL, makePixelPerfect, alwaysRefresh, saveFile, onLoaded);
}

void PopupTopPopup::OnClickPopup() {
  if (item_.destinationURL.empty()) return;
  WebAPIManager::Instance()->CountClickTopPopUp(std::to_string(item_.id), ReceiveCountClickPopup);
  TopPopupManager::OpenShopOrWebPage(item_.destinationURL);
}

void PopupTopPopup::ReceiveCountClickPopup(const TopPopupJson* reply) {
  Logger::Info("------------- ReceiveCountClickPopup: " + (reply ? reply->ErrorMessage : "no reply"));
}

void PopupTopPopup::OnClickCheckBox() {
  TopPopupManager::HideUntilTomorrow(item_);
  Start(CloseAfterShortDelay());
}

Routine PopupTopPopup::CloseAfterShortDelay() {
  co_await 0.35s;  // so that the player sees the checked box
  Hide();
}

}  // namespace plazio
