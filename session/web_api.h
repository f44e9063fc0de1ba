// Requests to the server's web API: friends, profiles, player classes, advertising. Each request calls its callback
// once. But a change of scene cancels the running requests, and their callbacks are not called.
#pragma once
#include <boost/describe/class.hpp>

#include "core/game_ids.h"
#include "engine/widgets/markup.h"
#include "toolkit/singleton.h"

namespace com::korvex::plazio::protocol::common {
class ChannelUserInfo;
}

namespace plazio {

struct GameFriendInfo {  // a friend, or a player whom the local player blocked
  std::string plazioId, photoUrl;
  PlayerText nickName;
  int sex = 0;  // 1: man, 2: woman
  int64_t gold = 0;
  std::string lastLoginDate;  // date and time in Vietnam
  std::string lastGiftDate;   // date of the local player's last daily gift to this friend; can be empty
  std::string channelId;      // the lobby or channel where the player is; can be empty
  std::string sessionState;   // such as inRoomState, see core/game_texts.h
  std::string sessionData;    // the location, as "game:type:channel:room" or only the first parts of that
  std::string vipType;        // the VIP level, as a number
};
BOOST_DESCRIBE_STRUCT(GameFriendInfo, (),
                      (plazioId, nickName, photoUrl, sex, gold, lastLoginDate, lastGiftDate, channelId, sessionState,
                       sessionData, vipType))
struct GameFriendList {
  int totalFriendCount = 0;                // counts the friends on all pages
  std::vector<GameFriendInfo> friendList;  // one page
};
BOOST_DESCRIBE_STRUCT(GameFriendList, (), (totalFriendCount, friendList))
struct BlockFriendList {
  int totalBlockFriendCount = 0;                // blocked players on all pages
  std::vector<GameFriendInfo> blockFriendList;  // one page
};
BOOST_DESCRIBE_STRUCT(BlockFriendList, (), (totalBlockFriendCount, blockFriendList))

struct UserLCSInfo {  // a player's location, with the same fields as in GameFriendInfo
  std::string plazioId, channelId, sessionState, sessionData;
};
BOOST_DESCRIBE_STRUCT(UserLCSInfo, (), (plazioId, channelId, sessionState, sessionData))

struct UserDetailInfo {  // a player's profile
  std::string plazioId, photoUrl;
  PlayerText nickName;
  int likeCount = 0;         // how many players like this player
  PlayerText statusMessage;  // written by the player; can be empty
  int64_t gold = 0;
  double level = 0;                                  // the fraction is the progress to the next level
  int sex = 0;                                       // 1: man, 2: woman
  int win = 0, lose = 0;                             // numbers of hands
  std::string channelId, sessionState, sessionData;  // the location, as in GameFriendInfo
  std::string vipType;                               // the VIP level, as a number
  // ---- not used by the app
  std::string lastGiftData, lastLoginDate;
};
BOOST_DESCRIBE_STRUCT(UserDetailInfo, (),
                      (plazioId, nickName, photoUrl, likeCount, statusMessage, gold, level, sex, win, lose,
                       lastGiftData, channelId, sessionState, sessionData, lastLoginDate, vipType))

struct FriendStatusInfoItem {  // a friend who is online
  int id = 0;                  // the number of the player's account, not the plazioId
  PlayerText nickName;
  std::string photoUrl;
  int64_t gold = 0;
  int sex = 0;  // 1: man, 2: woman
  int level = 0;
  std::string plazioId;
  std::string sessionState, sessionData, channelId;  // the location, as in GameFriendInfo
  // ---- not used by the app
  std::string lastGiftDate, lastLoginDate;
};
BOOST_DESCRIBE_STRUCT(FriendStatusInfoItem, (),
                      (id, nickName, photoUrl, lastGiftDate, lastLoginDate, gold, sex, level, plazioId, sessionState,
                       sessionData, channelId))
struct FriendStatusInfo {  // the friends who are online
  int totalCount = 0;      // unused
  std::vector<FriendStatusInfoItem> friendList;

  // Returns the friends who can be invited to a table: those in the lobby or a channel of this game.
  std::vector<Common::ChannelUserInfo> ConvertToChannelUserInfo(GameType gameType) const;
};
BOOST_DESCRIBE_STRUCT(FriendStatusInfo, (), (totalCount, friendList))

struct BannerInfoJson {  // an advertising banner
  int id = 0;            // banners with lower ids come first
  std::string link_url;  // opens when the player taps the banner: a web page, or "IAPSHOP" for the shop
  std::string img;       // the picture's URL
};
BOOST_DESCRIBE_STRUCT(BannerInfoJson, (), (id, link_url, img))

struct ToppopupItemData {  // an advertising popup, see lobby/top_popup.h
  int id = 0;
  std::string popUpName;                          // only for the log
  int displayCondition = 0;                       // 1: shown only once a day
  std::string startDate, endDate;                 // the popup is only shown between these dates and times in Vietnam
  int heavy = 0;                                  // popups with higher values come first
  std::string imageURL, destinationURL;           // without a picture, the destination opens immediately
  std::vector<std::string> gameTarget, osTarget;  // such as "xito" and "android", or "ALL"
  int clickTime = 0;                              // unused
  int showAgain = 0;                              // 1: the player can hide the popup until tomorrow
  int active = 0;                                 // 1: the popup may be shown
  int windowTarget = 0;                           // the screen on which it is shown; a value of EWindowTarget
};
BOOST_DESCRIBE_STRUCT(ToppopupItemData, (),
                      (id, popUpName, displayCondition, startDate, endDate, heavy, imageURL, destinationURL, gameTarget,
                       osTarget, clickTime, showAgain, active, windowTarget))
struct TopPopupData {     // the advertising popups of all screens
  std::string resetTime;  // after this date and time in Vietnam, all popups can be shown again
  int restTime = 0;       // minutes without popups after all of them were shown
  // What appears when a screen opens. 1: all its popups; 2: only the next one. restTime and resetTime are only for 2.
  int conditionType = 0;
  std::vector<ToppopupItemData> data;
};
BOOST_DESCRIBE_STRUCT(TopPopupData, (), (resetTime, restTime, conditionType, data))

struct TopPopupJson {        // the response to CountClickTopPopUp()
  std::string ErrorMessage;  // only for the log
  // ---- not used by the app
  std::string Status, ResetTime, Data, ErrorCode;
  int RestTime = 0, ConditionType = 0;
};
BOOST_DESCRIBE_STRUCT(TopPopupJson, (), (Status, ResetTime, RestTime, ConditionType, Data, ErrorCode, ErrorMessage))

class WebAPIManager : public MonoSingleton<WebAPIManager> {  // sends the client's requests to the web API
 public:
  // Called with null if the request failed or the response contains no data. Callers may pass an empty function.
  template <class T> using Callback = std::function<void(const T*)>;

  // Gets one page of the local player's friends. `page` begins at 1. `size` is the number of players per page.
  void GetGameFriendList(const std::string& plazioID, int page, int size, Callback<GameFriendList> callback);
  // Gets one page of the players whom the local player blocked, with the same arguments.
  void GetBlockFriendList(const std::string& plazioID, int page, int size, Callback<BlockFriendList> callback);
  // Gets the locations of these players, at most 100. `tokenID` is the local player's access token, not the token id.
  void GetUserLCSInfo(const std::vector<std::string>& plazioIDs, const std::string& tokenID,
                      Callback<std::vector<UserLCSInfo>> callback);
  // Gets the profile of the player with this id or, if the id is empty, with this name.
  void GetUserDetailInfo(const std::string& plazioID, const std::string& nickname, Callback<UserDetailInfo> callback);
  // Gets the same profile as GetUserDetailInfo(), but only by name. The player need not be a friend. `plazioID` is the
  // local player's id.
  void GetUserFriend(const std::string& plazioID, const std::string& nickname, Callback<UserDetailInfo> callback);
  // Gets the friends who are online. `plazioID` is the local player's id.
  void GetFriendStatusList(const std::string& plazioID, Callback<FriendStatusInfo> callback);
  // Asks whether this player is a friend of the local player. The callback gets any text for "yes", and null for "no"
  // or a failed request.
  void CheckUserFriend(const std::string& friendPlazioID, Callback<std::string> callback);
  // Asks whether the reporter already reported the other player today. The callback is as for CheckUserFriend().
  void CheckUserReport(const std::string& reporterId, const std::string& targetId, Callback<std::string> callback);
  void GetClassInfo();  // gets the gold limits of the player classes; stores them in listClassInfo (core/grades.h)
  // Gets the advertising banners. `game` is the app's service id in lower case. `category` is 2 for the lobby.
  void GetBannerAds(const std::string& game, int category, Callback<std::vector<BannerInfoJson>> callback);
  void GetTopPopup(Callback<TopPopupData> callback);  // gets the advertising popups of all screens
  // Reports that the player tapped an advertising popup.
  void CountClickTopPopUp(const std::string& popupID, Callback<TopPopupJson> callback = {});

  void SetAccessTokenV3();  // lets later requests use the signed-in player's token

  void OnActive() override;

 private:
  struct ApiRequest;
  Routine RunRequest(ApiRequest apiRequest);  // does not repeat a failed request
  void Send(ApiRequest request);              // returns immediately; RunRequest() then waits for the response
  std::string GetAccessTokenV3();             // returns the value of the Authorization header
  // Cancels the running requests. If the list of player classes is still missing, requests it again.
  void OnSceneLoaded(const std::string& /*sceneName*/);
  std::string accessToken_;  // while it is empty, GetAccessTokenV3() gets it from the platform SDK
  FIELDS(WebAPIManager, Component)
};

std::string EncodeQuery(std::string_view value);  // percent-encodes a value for a URL

}  // namespace plazio
