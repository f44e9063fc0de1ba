// Lets programs on the local network find each other: one starts a server, the others see it in a list and join.
#pragma once
#include "devtools/kit/recycle_list.h"
#include "devtools/lan/lan_network.h"
#include "engine/widgets/text_input.h"

namespace plazio {

struct LanServerEntry {
  std::string name;  // name of the player who started the server
  int playerCount = 0;
  std::string addressWithPort;  // 192.168.1.5:5127
};

class LanLobbyClient : public Component {  // searches for servers once a second
 public:
  static inline PerRun<bool> reachesOtherMachines;  // If false, only programs on this machine find each other.
  static inline PerRun<int> searchPort{5129};       // UDP port on which servers receive searches
  const std::vector<LanServerEntry>& FoundServers() const { return servers_; }
  void OnFrame() override;

 private:
  std::optional<DatagramSocket> socket_;
  std::vector<LanServerEntry> servers_;
  std::vector<double> repliedAt_;  // RealTime() of each server's last reply
  double searchedAt_ = -1;         // RealTime() of the last search; -1 before the first
  FIELDS(LanLobbyClient, Component)
};

// ---- starting a server --------------------------------------------------------------------------

// Starts a server, joins it as the local player and opens the game's scene. Searches only find the server if a
// LanLobbyClient is on the same object.
class ServerController : public LanConnectionListener<ServerController, /*isForServerDevice=*/true> {
 public:
  int serverTcpPort = 5127;  // port for players; 0 means any free one
  std::string sceneGame;
  static inline PerRun<std::string> serverSceneName;  // The app returns to this scene after a disconnect.

  // Also connects the local player to the server. An empty name is only logged as an error.
  void StartServer(const std::string& userName);
  void AwakeEx() override;
  void OnConnect(bool success, const std::string& message) override;  // joins the table's channel
  void OnDisconnect() override;
  void OnJoinChannel(int channelID, bool success, const std::string& msg) override;  // opens the game's scene
  void OnLeaveChannel(int channelID) override;
  FIELDS(ServerController, Component, serverTcpPort, sceneGame)
};

class ClickStartServer : public Component {  // the field for the local player's name, and the start button
 public:
  static inline PerRun<std::string> name;  // the field's initial text; the start button stores the entered name here
  void OnClick_StartServer();
  void OnFirstFrame() override { inputName_->value = name; }

 private:
  Ref<TextInput> inputName_;
  FIELDS(ClickStartServer, Component, OnClick_StartServer, inputName_)
};

// ---- joining ------------------------------------------------------------------------------------

// Lists the servers that the LanLobbyClient on the same object finds. A tap on a server joins it.
class ClientConnect : public LanConnectionListener<ClientConnect, /*isForServerDevice=*/false> {
 public:
  std::string sceneGame = "Poker";
  static inline PerRun<std::string> clientSceneName;  // The app returns to this scene after a disconnect.
  std::vector<std::string> servers;                   // the texts in the list of servers

  void Connect(const LanServerEntry& entry);  // joins under the name ClickConnect::nickname, which must not be empty
  void AwakeEx() override;
  void OnFrame() override;  // refreshes the list when the number of servers changes
  // Joins the table's channel, which also opens `sceneGame`. Starts the keep-alive messages by which both sides
  // notice a lost connection.
  void OnConnect(bool success, const std::string& message) override;
  void OnDisconnect() override;
  void OnJoinChannel(int channelID, bool success, const std::string& msg) override;
  void OnLeaveChannel(int channelID) override;  // returns to clientSceneName after the last channel
  FIELDS(ClientConnect, Component, sceneGame)
};

class HostListItem : public RecycleItem {  // a row of the list of servers
 public:
  LanServerEntry entry;
  void Show(const LanServerEntry& server);                       // shows the address, not the name
  static std::string AddressText(const LanServerEntry& server);  // has the port twice: 192.168.1.5:5127/5127

 private:
  Ref<Label> address_;
  FIELDS(HostListItem, RecycleItem, address_)
};

class HostList : public RecycleListController {  // the list of servers
 public:
  static Ref<HostList> Instance() { return instance_; }  // null if the scene has no list
  void SetData(const std::vector<LanServerEntry>& data);
  void OnCreated() override;
  int NumberOfRow(RecycleList&) override { return Count(); }
  int Count() const { return static_cast<int>(data_.size()); }
  void SetDataAtIndex(int index, RecycleItem& recycleItem) override;
  void OnClickCell(RecycleItem& item) override;

 private:
  static inline Ref<HostList> instance_;
  std::vector<LanServerEntry> data_;
  FIELDS(HostList, RecycleListController)
};

// The field for the local player's name, and a label that says why they returned from a table.
class ClickConnect : public Component {
 public:
  static inline PerRun<std::string> nickname;      // the text in the field
  static inline PerRun<std::string> returnReason;  // empty if the local player does not come from a table
  void OnFirstFrame() override;

 private:
  void OnChangeNickName();
  Ref<TextInput> inputName_;
  Ref<Label> news_;
  FIELDS(ClickConnect, Component, inputName_, news_)
};

}  // namespace plazio
