#include "session/tracking.h"

#include <charconv>

#include "core/loading_scene.h"

namespace plazio {

COMPONENT(FacebookTrackingManager)

namespace {

constexpr const char* contentIdKey = "fb_content_id";
constexpr const char* contentTypeKey = "fb_content_type";
constexpr const char* descriptionKey = "fb_description";
constexpr const char* successKey = "fb_success";
constexpr const char* currencyKey = "fb_currency";
constexpr const char* itemCountKey = "fb_num_items";

constexpr std::optional<double> noValue;  // for events without an amount

void LogFacebookEvent(const std::string& name, std::optional<double> valueToSum, const Facebook::Details& details) {
  if (Facebook::current) Facebook::current->LogAppEvent(name, valueToSum, details);
}

Facebook::Details ItemDetails(int count, const std::string& type, const std::string& id, const std::string& currency) {
  return {{itemCountKey, count}, {contentTypeKey, type}, {contentIdKey, id}, {currencyKey, currency}};
}

// Set before main() runs. The loading scene is in a lower layer and cannot call this file directly.
[[maybe_unused]] const bool isIntroHookSet = [] {
  LoadingSceneManager::introPlayed = [] { FacebookTrackingManager::LogPlazioEvent("LoadingScene", "LoadIntro"); };
  return true;
}();

void PrintToLog(const std::string& text) { Print(LogType::Log, text); }

}  // namespace

std::string PlainNumber(double number) {
  std::array<char, 400> text;  // long enough for every double
  const auto end = std::to_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed).ptr;
  return {text.data(), end};
}

void FacebookTrackingManager::AwakeEx() {
  Facebook* facebook = Facebook::current;
  if (!facebook) return;
  facebook->onGameVisibilityChanged = [](bool isGameShown) { Stage::current->timeScale = isGameShown ? 1 : 0; };
  if (facebook->IsInitialized()) {
    ReportAppActivation();
  } else {
    facebook->Initialize([self = Ref(*this), facebook] {
      PrintToLog("FacebookTrackingManager--->InitCallback");
      PrintToLog(std::string("FacebookTrackingManager--->FB ") + (facebook->IsInitialized() ? "" : "not ") +
                 "Initialized");
      if (self) self->ReportAppActivation();
    });
  }
}

void FacebookTrackingManager::ReportAppActivation() {
  Facebook* facebook = Facebook::current;
  if (!facebook) return;
  if (facebook->IsInitialized()) return facebook->LogAppActivation();
  // AwakeEx() failed with the settings in the build.
  facebook->Initialize(
      [facebook] {
        if (facebook->IsInitialized()) facebook->LogAppActivation();
      },
      &settings);
}
void FacebookTrackingManager::OnPause(bool isPaused) {
  if (isPaused || !Facebook::current) return;
  if (!Facebook::current->IsInitialized())
    PrintToLog("FacebookTrackingManager - OnApplicationPause - FB not Initialized");
  ReportAppActivation();
}

void FacebookTrackingManager::LogCompletedRegistrationEvent(const std::string& method) {
  LogFacebookEvent("fb_mobile_complete_registration", noValue, {{"fb_registration_method", method}});
}
void FacebookTrackingManager::LogCreateNickName(const std::string& nickname, const std::string& result,
                                                bool isSuccess) {
  LogFacebookEvent("Create Nickname", noValue,
                   {{contentIdKey, nickname}, {descriptionKey, result}, {successKey, int(isSuccess)}});
}
void FacebookTrackingManager::LogSuccessLogin(const std::string& loginType, const std::string& loginAction,
                                              bool isSuccess) {
  LogFacebookEvent("Login Event", noValue,
                   {{contentIdKey, loginType}, {contentTypeKey, loginAction}, {successKey, int(isSuccess)}});
}
void FacebookTrackingManager::LogPlazioEvent(const std::string& eventName, const std::string& detail,
                                             int64_t changeValue, bool isSuccess) {
  LogFacebookEvent(eventName, static_cast<double>(changeValue),
                   {{contentIdKey, eventName},
                    {contentTypeKey, std::to_string(changeValue)},
                    {descriptionKey, detail},
                    {successKey, int(isSuccess)}});
}
void FacebookTrackingManager::LogCompleteJoinRoomEvent(const std::string& roomInfo, const std::string& result,
                                                       bool isFriendChannel) {
  LogFacebookEvent("JOINROOM", noValue,
                   {{contentIdKey, isFriendChannel ? "FriendChannel" : "NormalChannel"},
                    {contentTypeKey, result},
                    {descriptionKey, roomInfo}});
}

void FacebookTrackingManager::LogPurchasedSuccess(int numItems, const std::string& contentType,
                                                  const std::string& contentId, const std::string& currency,
                                                  double price) {
  PrintToLog(Format("FB=>LogPurchasedSuccess {0}--{1}--{2}--{3}", numItems, contentType, contentId, currency));
  LogFacebookEvent("LogPurchasedSuccess", price, ItemDetails(numItems, contentType, contentId, currency));
}
void FacebookTrackingManager::LogPurchasedCancelled(int numItems, const std::string& contentType,
                                                    const std::string& contentId, const std::string& currency,
                                                    double price) {
  PrintToLog(Format("FB=>LogPurchasedCancelled: {0}--{1}--{2}--{3}", numItems, contentType, contentId, currency));
  LogFacebookEvent("LogPurchasedCancelled", price, ItemDetails(numItems, contentType, contentId, currency));
}
void FacebookTrackingManager::LogPurchased(int numItems, const std::string& userId, const std::string& itemSeq,
                                           const std::string& currency, double price) {
  if (!Facebook::current) return;
  // Unlike in the other events, the type is the currency, and the currency is the price.
  Facebook::Details details = ItemDetails(numItems, currency, itemSeq, PlainNumber(price));
  details[descriptionKey] = userId;
  Facebook::current->LogPurchase(price, currency, details);
}

void FacebookTrackingManager::LogInitiatedCheckoutEvent(const std::string& id, const std::string& type, int numItems,
                                                        bool paymentInfoAvailable, const std::string& currency,
                                                        double totalPrice) {
  Facebook::Details details = ItemDetails(numItems, type, id, currency);
  details["fb_payment_info_available"] = int(paymentInfoAvailable);
  LogFacebookEvent("fb_mobile_initiated_checkout", totalPrice, details);
}

void FacebookTrackingManager::TrackingLevel(const std::string& userId, int level) {
  constexpr int reportedLevels[] = {1, 5, 15, 20, 30, 50, 70};
  if (std::ranges::count(reportedLevels, level)) LogAchievedLevelEvent(userId, level);
}
void FacebookTrackingManager::LogUnlockedAchievementEvent(const std::string& text) {
  PrintToLog("FB===>LogUnlockedAchievementEvent: " + text);
  LogFacebookEvent("fb_mobile_achievement_unlocked", noValue, {{descriptionKey, text}});
}
void FacebookTrackingManager::LogAchievedLevelEvent(const std::string& userId, int level) {
  LogFacebookEvent("fb_mobile_level_achieved", level, {{contentIdKey, userId}, {"fb_level", level}});
}
void FacebookTrackingManager::LogChangeMoney(const std::string& userId, const std::string& result,
                                             int64_t changeMoney) {
  LogFacebookEvent("Change Money", static_cast<double>(changeMoney),
                   {{contentIdKey, userId}, {contentTypeKey, result}, {descriptionKey, std::to_string(changeMoney)}});
}

void FacebookTrackingManager::LogChangeData(const std::string& eventName, const std::string& contentData,
                                            const std::string& userId, const std::string& result, double changeInfo) {
  LogFacebookEvent(eventName, changeInfo,
                   {{contentIdKey, contentData},
                    {contentTypeKey, userId},
                    {descriptionKey, result},
                    {currencyKey, changeInfo},
                    {successKey, true}});
}

void FacebookTrackingManager::LogRetentionRate(const std::string& eventName, double valueToSum,
                                               const std::string& rate) {
  LogFacebookEvent(eventName, valueToSum, {{"fb_mobile_rate", rate}});
}
void FacebookTrackingManager::LogAppTimes(double valueToSum, double appTimes) {
  PrintToLog("FB===>AppTimes" + PlainNumber(appTimes));
  LogFacebookEvent("fb_mobile_activate_app", valueToSum, {{"fb_mobile_activate_app", appTimes}});
}
void FacebookTrackingManager::LogCountPlayGame(int playTime) {
  LogFacebookEvent("FaceBook Tracking Play Time", noValue,
                   {{contentIdKey, "FB--Count the number of played"}, {successKey, std::to_string(playTime)}});
}

}  // namespace plazio
