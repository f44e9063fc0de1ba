// What players do, told to Facebook's app events.
#pragma once
#include <cstdint>
#include <string>

#include "platform/facebook.h"

namespace plazio {

struct FacebookTrackingManager {
  static void LogCompletedRegistrationEvent(const std::string& method);  // the provider's name, never a token
  static void LogCreateNickName(const std::string& nickname, const std::string& result, bool isSuccess);
  static void LogSuccessLogin(const std::string& loginType, const std::string& loginAction, bool success);
  // The event of any screen: "Enter Lobby", "OpenShop", "OutofGold" …
  static void LogPlazioEvent(const std::string& eventName, const std::string& detail, int64_t changeValue = 0,
                             bool success = true);
  static void LogCompleteJoinRoomEvent(const std::string& roomInfo, const std::string& result, bool isFriendChannel);

  static void LogPurchasedSuccess(int numItems, const std::string& contentType, const std::string& contentId,
                                  const std::string& currency, double price);
  static void LogPurchasedCancelled(int numItems, const std::string& contentType, const std::string& contentId,
                                    const std::string& currency, double price);
  static void LogPurchased(int numItems, const std::string& userId, const std::string& itemSeq,
                           const std::string& currency, double price);

  static void LogAchievedLevelEvent(const std::string& userId, int level);
  static void LogChangeMoney(const std::string& userId, const std::string& result, int64_t changeMoney);
};

}  // namespace plazio
