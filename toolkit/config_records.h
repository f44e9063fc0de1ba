// The configuration's records of channels, games and servers.
#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

namespace plazio {

struct ChannelData {                              // a channel of a game, in which players choose a table
  std::string channelID;                          // "TIENLEN:FREE-1": the game's prefix, a colon, the channel's name
  int channelType = 0;                            // a ChannelType
  int channelIndex = 0;                           // the channel's number within its type
  std::vector<int> seedMoneyList;                 // the stakes, lowest first
  std::vector<int64_t> roomCreateLimitMoneyList;  // unused; gold needed to create a room with each of the stakes
  int64_t channelEnterLimitMoney = 0;             // maximum gold to enter the channel; the highest int64_t if unlimited
  int64_t channelEnterMinMoney = 0;
  int userMaxCnt = 0;
  int userCurrentCnt = 0;
  int lobbyUserCurrentCnt = 0;  // players in the channel's lobby; the portal sends the same number as userCurrentCnt
  // True if the entry is not a channel, but a lobby of the all-in-one app, such as "AIO:TIENLEN". The app offers the
  // games that these entries name.
  bool isLobby = false;
  int capacity = 0;  // how full the channel is, in percent
};
BOOST_DESCRIBE_STRUCT(ChannelData, (),
                      (channelID, channelType, channelIndex, seedMoneyList, roomCreateLimitMoneyList,
                       channelEnterLimitMoney, channelEnterMinMoney, userMaxCnt, userCurrentCnt, lobbyUserCurrentCnt,
                       isLobby, capacity))

struct AIOChannelData : ChannelData {  // for the lobby of the all-in-one app
  // ---- not used by the app
  std::string channelName;
  std::vector<int> levels;  // player levels
  int64_t minRangeMoney = 0, maxRangeMoney = 0;
};
BOOST_DESCRIBE_STRUCT(AIOChannelData, (ChannelData), (levels, channelName, minRangeMoney, maxRangeMoney))

struct GameInfo {  // a game in the configuration; the app only logs it
  int gameId = 0;
  std::string gameName;    // the game's prefix in lower case, such as "tienlen"
  int status = 0;          // 0 inactive, 1 active, 2 being updated
  int gameIndex = 0;       // position in the list of games
  int userCurrentCnt = 0;  // players in the game now
};
BOOST_DESCRIBE_STRUCT(GameInfo, (), (gameId, gameName, status, gameIndex, userCurrentCnt))

struct SessionServer {  // a game server in the configuration
  std::string name;
  std::string ipAddress;
  std::string dns;  // the host name
  int portNo = 0;
  int userCount = 0;           // number of connections
  bool blocking = false;       // accepts no new players
  std::string connectType;     // always "TCP_SOCKET"
  bool isUsingSequre = false;  // whether the connection is encrypted with TLS
};
BOOST_DESCRIBE_STRUCT(SessionServer, (),
                      (name, ipAddress, dns, portNo, userCount, blocking, connectType, isUsingSequre))

// ---- records that a configuration document may contain, but the app does not use
struct GameInfoList {
  std::vector<GameInfo> gameInfo;
};
BOOST_DESCRIBE_STRUCT(GameInfoList, (), (gameInfo))

struct SessionServerList {
  std::vector<SessionServer> session_server;
};
BOOST_DESCRIBE_STRUCT(SessionServerList, (), (session_server))

struct AvatarData {  // an avatar's names, and the files for its voice, faces and gestures
  int Avatar_ID = 0;
  std::string Avatar_Name_En, Avatar_Name_kr, Avatar_Voice, Avatar_Emoticon, Avatar_Hand, Avatar_Lobby, Avatar_Win,
      Avatar_Regame;
};
BOOST_DESCRIBE_STRUCT(AvatarData, (),
                      (Avatar_ID, Avatar_Name_En, Avatar_Name_kr, Avatar_Voice, Avatar_Emoticon, Avatar_Hand,
                       Avatar_Lobby, Avatar_Win, Avatar_Regame))

struct AvatarDataList {
  std::vector<AvatarData> AvatarList;
};
BOOST_DESCRIBE_STRUCT(AvatarDataList, (), (AvatarList))

struct BannerInfo {  // the lobby shows the banners of BannerInfoJson instead
  int StoreType = 0, AccountType = 0, LinkType = 0;
  std::string LinkURL, BannerImageName;
};
BOOST_DESCRIBE_STRUCT(BannerInfo, (), (StoreType, AccountType, LinkType, LinkURL, BannerImageName))

struct GameRecommendInfo {  // advertises another game by the same company
  std::string ImageName, StoreURL, BundleID;
};
BOOST_DESCRIBE_STRUCT(GameRecommendInfo, (), (ImageName, StoreURL, BundleID))

}  // namespace plazio
