#include "lobby/top_popup.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/algorithm/string/predicate.hpp>
#include <boost/json.hpp>

#include "core/game_mode.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "lobby/pages.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"
#include "toolkit/web_images.h"

namespace plazio {

COMPONENT(TopPopupManager)
COMPONENT(PopupTopPopup)

namespace {

enum EConditionType { ShowAll = 1, ShowQueue };
constexpr const char* platform = "ANDROID";

int DayOfYear(LocalTime time) {
  const auto today = std::chrono::floor<std::chrono::days>(time);
  const std::chrono::year_month_day date(today);
  return static_cast<int>((today - std::chrono::local_days(date.year() / 1 / 1)).count()) + 1;
}

std::string GameName() {
  return boost::to_upper_copy(std::string(boost::describe::enum_to_string(GameModeManager::GetCurrentGameMode(), "")));
}

// Under which "may be shown" is remembered, for each game and platform of the picture that fit.
std::vector<std::string> Marks(const ToppopupItemData& item) {
  std::vector<std::string> marks;
  for (auto& game : item.gameTarget) {
    const std::string name = boost::to_upper_copy(game);
    if (name != "ALL" && name != GameName()) continue;
    for (auto& os : item.osTarget) {
      const std::string system = boost::to_upper_copy(os);
      if (system == "ALL" || std::string_view(platform).find(system) != std::string_view::npos) {
        marks.push_back(game + os + "toppopup_id:" + std::to_string(item.id));
      }
    }
  }
  return marks;
}

std::vector<int> ReadIds(const std::string& text) {  // {"Items":[1,2]}
  std::vector<int> ids;
  boost::json::error_code error;
  const boost::json::value list = boost::json::parse(text, error);
  const auto* items = !error && list.is_object() ? list.as_object().if_contains("Items") : nullptr;
  if (!items || !items->is_array()) return ids;
  for (auto& id : items->as_array()) {
    if (id.is_int64()) ids.push_back(static_cast<int>(id.as_int64()));
  }
  return ids;
}

std::string ToText(LocalTime time) {
  using namespace std::chrono;
  const auto day = floor<days>(time);
  const year_month_day date(day);
  const hh_mm_ss clock(floor<seconds>(time - day));
  return Format("{0}-{1}-{2} {3}:{4}:{5}", int(date.year()), TwoDigits(unsigned(date.month())),
                TwoDigits(unsigned(date.day())), TwoDigits(clock.hours().count()), TwoDigits(clock.minutes().count()),
                TwoDigits(clock.seconds().count()));
}

}  // namespace

std::string TopPopupManager::Key(const char* name) const {
  return name + std::string(boost::describe::enum_to_string(currentWindowTarget_, ""));
}

void TopPopupManager::GetTopPopup(EWindowTarget windowTarget) {
  currentWindowTarget_ = windowTarget;
  WebAPIManager::Instance()->GetTopPopup([](const TopPopupData* data) {
    if (auto manager = Instance()) manager->RecieveTopPopupData(data);
  });
}

void TopPopupManager::RecieveTopPopupData(const TopPopupData* data) {
  if (!data) return Logger::Warning("RecieveTopPopupData=====>failed");
  const bool isQueue = data->conditionType == ShowQueue;
  const auto last = ReadDateTime(PlayerPrefs::GetString(Key("P_S_LastRestTime")));
  if (const auto reset = ReadDateTime(data->resetTime); isQueue && reset && last) {
    if (VietnamNow() - *last < std::chrono::minutes(data->restTime)) return;  // all were shown, and they rest
    if (VietnamNow() > *reset && *last < *reset) ResetQueue();
  }
  std::vector<ToppopupItemData> items = data->data;
  std::erase_if(items, [&](auto& item) { return item.windowTarget != static_cast<int>(currentWindowTarget_); });
  std::ranges::stable_sort(items, std::greater(), &ToppopupItemData::heavy);
  std::erase_if(items, [&](auto& item) { return !MayShow(item); });
  if (isQueue) return ShowPopupFromLobby(std::move(items));
  for (auto& item : items) ShowBannerOrShop(item);
}

bool TopPopupManager::MayShow(const ToppopupItemData& item) {
  const auto marks = Marks(item);
  const auto start = ReadDateTime(item.startDate), end = ReadDateTime(item.endDate);
  const LocalTime now = std::chrono::floor<std::chrono::seconds>(VietnamNow());
  if (marks.empty() || item.active != 1 || !start || !end || now < *start || now > *end) return false;
  const std::string day = "Date:" + std::to_string(item.id);
  if (PlayerPrefs::GetInt(day, 0) != DayOfYear(now)) {  // a new day lifts what was put away
    PlayerPrefs::Set(day, DayOfYear(now));
    for (auto& mark : marks) PlayerPrefs::Set(mark, 1);
  }
  if (std::ranges::none_of(marks, [](auto& mark) { return PlayerPrefs::GetInt(mark, 1) == 1; })) return false;
  if (item.displayCondition == 1) PutAway(item);
  return true;
}

void TopPopupManager::PutAway(const ToppopupItemData& item) {
  for (auto& mark : Marks(item)) PlayerPrefs::Set(mark, 0);
}

void TopPopupManager::ShowPopupFromLobby(std::vector<ToppopupItemData> items) {  // the next one that he has not seen
  std::vector<int> shown = ReadIds(PlayerPrefs::GetString(Key("P_S_ItemShowedList")));
  std::erase_if(items, [&](auto& item) { return std::ranges::count(shown, item.id) > 0; });
  if (items.empty()) return;
  ShowBannerOrShop(items.front());
  shown.push_back(items.front().id);
  PlayerPrefs::Set(Key("P_S_ItemShowedList"),
                   serialize(boost::json::object{{"Items", boost::json::value_from(shown)}}));
  if (items.size() == 1) ResetQueue();
}

void TopPopupManager::ResetQueue() {
  PlayerPrefs::Set(Key("P_S_ItemShowedList"), "");
  PlayerPrefs::Set(Key("P_S_LastRestTime"), ToText(VietnamNow()));
}

void TopPopupManager::ShowBannerOrShop(const ToppopupItemData& item) {
  FacebookTrackingManager::LogPlazioEvent("ShowTopPopup", "ShowBannerOrShop");
  if (item.imageURL.empty()) return Follow(item.destinationURL);
  if (auto* popup = PopupUtil::ShowPopup<PopupTopPopup>()) popup->SetInfo(item);
}

void TopPopupManager::Follow(const std::string& destination) {
  if (boost::iequals(destination, "INCASHSHOP") || boost::iequals(destination, "IAPSHOP")) {
    ShowShop();
  } else if (destination.find("http://") != destination.npos || destination.find("https://") != destination.npos) {
    TavenrixManager::ShowWebview(destination);
  }
}

// ---- a picture -------------------------------------------------------------------------------------
void PopupTopPopup::SetInfo(const ToppopupItemData& item) {
  item_ = item;
  checkbox_->SetActive(item.showAgain == 1);
  imagePopup_->object.Get<WebImageComponent>()->LoadImage(item.imageURL, [self = Ref(*this)](const Image& image) {
    if (!self) return;
    self->busy_->SetActive(false);
    if (!image) Logger::Error("Top popup Image Download fail URL = " + self->item_.imageURL);
  });
}

void PopupTopPopup::OnClickPopup() {
  if (item_.destinationURL.empty()) return;
  WebAPIManager::Instance()->CountClickTopPopUp(std::to_string(item_.id));
  TopPopupManager::Follow(item_.destinationURL);
}

void PopupTopPopup::OnClickCheckBox() {
  TopPopupManager::PutAway(item_);
  Start(Leave());
}

Routine PopupTopPopup::Leave() {
  co_await 0.35s;  // he sees the box ticked
  Hide();
}

}  // namespace plazio
