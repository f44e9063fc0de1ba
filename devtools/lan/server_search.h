// Lets programs on the local network find each other: one starts a server, the others see it in a list and join.
#pragma once
#include "devtools/kit/recycle_list.h"
#include "devtools/lan/lan_network.h"
#include "engine/widgets/text_input.h"

namespace plazio {

struct LanServerEntry {
  std::string name;  // of the player who has started the server
  int playerCount = 0;
  std::string addressWithPort;  // 192.168.1.5:5127
};

class LanLobbyClient : public Component {  // searches for servers once a second
 public:
  static inline PerRun<bool> reachesOtherMachines;  // false: only programs on this machine
  static inline PerRun<int> searchPort{5129};
  const std::vector<LanServerEntry>& FoundServers() const { return servers_; }
  void OnFrame() override;

 private:
  std::optional<DatagramSocket> socket_;
  std::vector<LanServerEntry> servers_;
  std::vector<double> repliedAt_;  // time of each server's last reply
  double searchedAt_ = -1;
  FIELDS(LanLobbyClient, Component)
};

// ---- starting a server --------------------------------------------------------------------------

// Starts this player's server, joins it, and opens the game's scene.
class ServerController : public LanEventReceiver<ServerController, true> {
 public:
  int serverTcpPort = 5127;                           // port on which the server accepts players; 0: a free one
  std::string sceneGame;                              // the game's scene
  static inline PerRun<std::string> serverSceneName;  // The app returns to this scene after a disconnect.

  // Also connects to the server, with this name for the player. An empty name is an error, and starts nothing.
  void StartServer(const std::string& userName);
  void AwakeEx() override;                                            // stores the current scene in serverSceneName
  void OnConnect(bool success, const std::string& message) override;  // joins the table's channel
  void OnDisconnect() override;                                       // returns to serverSceneName
  void OnJoinChannel(int channelID, bool success, const std::string& msg) override;  // opens the game's scene
  void OnLeaveChannel(int channelID) override;                                       // only logs it
  FIELDS(ServerController, Component, serverTcpPort, sceneGame)
};

class ClickStartServer : public Component {  // the field for the player's name, and the start button
 public:
  static inline PerRun<std::string> name;  // the name that the player has typed
  void OnClick_StartServer();
  void OnFirstFrame() override { inputName_->value = name; }

 private:
  Ref<TextInput> inputName_;
  FIELDS(ClickStartServer, Component, OnClick_StartServer, inputName_)
};

// ---- joining ------------------------------------------------------------------------------------

// Shows the servers that the LanLobbyClient on the same object has found, and joins the one that the player chooses.
class ClientConnect : public LanEventReceiver<ClientConnect, false> {
 public:
  std::string sceneGame = "Poker";                    // the game's scene
  static inline PerRun<std::string> clientSceneName;  // The app returns to this scene after a disconnect.
  std::vector<std::string> servers;                   // the texts in the list of servers

  void Connect(const LanServerEntry& entry);  // with ClickConnect::nickname as the player's name
  void AwakeEx() override;  // stores the current scene in clientSceneName; also sets the player's userID
  void OnFrame() override;  // refreshes the list when the number of servers has changed
  // Joins the table's channel, which also opens its scene. Starts the pulses, by which both sides notice if the other
  // one is gone. After a failure, only logs the error.
  void OnConnect(bool success, const std::string& message) override;
  void OnDisconnect() override;                                                      // returns to clientSceneName
  void OnJoinChannel(int channelID, bool success, const std::string& msg) override;  // only logs it
  void OnLeaveChannel(int channelID) override;  // returns to clientSceneName if this was the only channel
  FIELDS(ClientConnect, Component, sceneGame)
};

class HostListItem : public RecycleItem {  // a row of the list of servers
 public:
  LanServerEntry entry;
  void Show(const LanServerEntry& server);                       // shows only the server's address
  static std::string AddressText(const LanServerEntry& server);  // 192.168.1.5:5127/5127

 private:
  Ref<Label> address_;
  FIELDS(HostListItem, RecycleItem, address_)
};

class HostList : public RecycleListController {  // the list of servers; a tap joins one
 public:
  static Ref<HostList> Instance() { return instance_; }   // null if the scene has no list
  void SetData(const std::vector<LanServerEntry>& data);  // shows these servers in place of the earlier ones
  void OnCreated() override;
  int NumberOfRow(RecycleList&) override { return Count(); }
  int Count() const { return static_cast<int>(data_.size()); }
  void SetDataAtIndex(int index, RecycleItem& recycleItem) override;  // shows the server in this row
  void OnClickCell(RecycleItem& item) override;                       // joins the row's server

 private:
  static inline Ref<HostList> instance_;
  std::vector<LanServerEntry> data_;
  FIELDS(HostList, RecycleListController)
};

// The field for the name of a player who joins, and a text that says why they have returned from a table.
class ClickConnect : public Component {
 public:
  static inline PerRun<std::string> nickname;      // name of the player who joins
  static inline PerRun<std::string> returnReason;  // shown when a player returns from a table to this scene
  void OnFirstFrame() override;

 private:
  void OnChangeNickName();
  Ref<TextInput> inputName_;
  Ref<Label> news_;
  FIELDS(ClickConnect, Component, inputName_, news_)
};

}  // namespace plazio
