// Reports to Facebook what players do, as app events. Created in the loading scene, so that no early event is missing.
#pragma once
#include <cstdint>
#include <string>

#include "platform/facebook.h"
#include "toolkit/singleton.h"

namespace plazio {

RECORD(FacebookSettings, appid, clienttoken, cookie, logging, status, xfbml, frictionlessRequests)

std::string PlainNumber(double number);  // returns the number without an exponent, such as "12345" or "0.99"

class FacebookTrackingManager : public SingletonDontDestroy<FacebookTrackingManager> {
 public:
  // Used if the SDK cannot start with the settings in the build. The appid is also sent with each Facebook sign-in.
  FacebookSettings settings;

  // Initializes the SDK and reports that the app is in use. From then on, the game pauses while a Facebook page is
  // open.
  void AwakeEx() override;
  void OnPause(bool isPaused) override;  // when the player returns to the app, reports that it is in use

  // Call after each sign-in on Facebook's login page, not only the first. `method` is the provider's name, not a token.
  static void LogCompletedRegistrationEvent(const std::string& method);
  // Reports the server's reply to the name that a new player chose. `result` is the name of the reply's code.
  static void LogCreateNickName(const std::string& nickname, const std::string& result, bool isSuccess);
  // `loginType` is the provider, `loginAction` for example "AutoLogin". A sign-in with Facebook causes a second event,
  // with the player's id as `loginType`.
  static void LogSuccessLogin(const std::string& loginType, const std::string& loginAction, bool isSuccess);
  // For events of any screen, such as "Enter Lobby", "OpenShop" or "OutofGold". `changeValue` is an amount, usually of
  // gold, which Facebook adds up over all events with the same name.
  static void LogPlazioEvent(const std::string& eventName, const std::string& detail, int64_t changeValue = 0,
                             bool isSuccess = true);
  // Reports that the player requested a room, or that a channel refused the player. `result` is "Success" for each
  // request, even if the server refuses it later. If a channel refused the player, `result` is the reason.
  static void LogCompleteJoinRoomEvent(const std::string& roomInfo, const std::string& result, bool isFriendChannel);

  // Reports that the local player reached a new level.
  static void LogAchievedLevelEvent(const std::string& userId, int level);
  // Reports the gold that a player won or lost in a hand. `result` is "Win", "Lose" or "Draw".
  static void LogChangeMoney(const std::string& userId, const std::string& result, int64_t changeMoney);

  // ---- Purchases. The shop passes the product's id as `numItems` and the player's id as `contentType`.
  // Reports that a purchase succeeded. Also call LogPurchased().
  static void LogPurchasedSuccess(int numItems, const std::string& contentType, const std::string& contentId,
                                  const std::string& currency, double price);
  // Reports a purchase that failed or that the player cancelled.
  static void LogPurchasedCancelled(int numItems, const std::string& contentType, const std::string& contentId,
                                    const std::string& currency, double price);
  // Reports the price as revenue.
  static void LogPurchased(int numItems, const std::string& userId, const std::string& itemSeq,
                           const std::string& currency, double price);

  // ---- not used by the app
  static void LogInitiatedCheckoutEvent(const std::string& id, const std::string& type, int numItems,
                                        bool paymentInfoAvailable, const std::string& currency, double totalPrice);
  static void TrackingLevel(const std::string& userId, int level);  // reports only some levels, such as 5 and 50
  static void LogUnlockedAchievementEvent(const std::string& text);
  // For changes of any number.
  static void LogChangeData(const std::string& eventName, const std::string& contentData, const std::string& userId,
                            const std::string& result, double changeInfo);
  // Facebook adds up `valueToSum` over all events with the same name.
  static void LogRetentionRate(const std::string& eventName, double valueToSum, const std::string& rate);
  static void LogAppTimes(double valueToSum, double appTimes);
  static void LogCountPlayGame(int playTime);  // `playTime` is the number of hands, not a duration

 private:
  void ReportAppActivation();  // initializes the SDK first if necessary
  FIELDS(FacebookTrackingManager, Component, settings)
};

}  // namespace plazio
