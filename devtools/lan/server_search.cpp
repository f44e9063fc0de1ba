#include "devtools/lan/server_search.h"

#include "devtools/lan/client_and_host.h"
#include "toolkit/const.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(LanLobbyClient)
COMPONENT(ServerController)
COMPONENT(ClickStartServer)
COMPONENT(ClientConnect)
COMPONENT(HostListItem)
COMPONENT(HostList)
COMPONENT(ClickConnect)

namespace {

// Server and client send each other keep-alive messages, to notice a lost connection. The UDP ports are random, within
// these ranges.
constexpr int minKeepAlivePort = 10000, maxServerKeepAlivePort = 39999, maxClientKeepAlivePort = 49999;

constexpr const char *thisMachine = "127.0.0.1", *allMachines = "255.255.255.255";

void LogEvent(const std::string& text) { Print(LogType::Log, text); }

// Returns false if the name is empty.
bool SetLocalPlayer(const std::string& name) {
  if (name.empty()) {
    Logger::Error("username can not be null");
    return false;
  }
  LanNetwork& network = *LanNetwork::Instance();
  network.playerName = name;
  network.dataSentOnConnect[Constants::playerID] = name + Storage::current->InstallationId();
  return true;
}

void LogConnectResult(bool success, const std::string& message) {
  LogEvent("Connected: " + ToString(success) + " " + message + " (Player ID #" +
           std::to_string(LanNetwork::Instance()->PlayerId()) + ")");
}

void LogJoinResult(int channelID, bool success, const std::string& msg) {
  LogEvent("Joined channel #" + std::to_string(channelID) + " " + ToString(success) + " " + msg);
}

void LoadSceneIfNotOpen(const std::string& scene) {
  if (Stage::current->SceneName() != scene) Stage::current->LoadScene(scene);
}

}  // namespace

// ---- searching for servers ----------------------------------------------------------------------
void LanLobbyClient::OnFrame() {
  constexpr double searchIntervalSeconds = 1, replyTimeoutSeconds = 3.5;
  constexpr int anyFreePort = 0;
  if (!socket_) socket_.emplace(anyFreePort, reachesOtherMachines);
  if (searchedAt_ < 0 || RealTime() - searchedAt_ >= searchIntervalSeconds) {
    searchedAt_ = RealTime();
    socket_->Send(lan::LanSearch(), {reachesOtherMachines ? allMachines : thisMachine, searchPort});
  }
  lan::LanFound found;
  DatagramSocket::Address from;
  while (socket_->Receive(found, from)) {
    const std::string address = from.host + ":" + std::to_string(found.tcp_port());
    const auto entry = std::ranges::find(servers_, address, &LanServerEntry::addressWithPort);
    const size_t index = entry - servers_.begin();
    if (entry == servers_.end()) {
      servers_.emplace_back();
      repliedAt_.emplace_back();
    }
    servers_[index] = {found.name(), found.player_count(), address};
    repliedAt_[index] = RealTime();
  }
  for (size_t i = servers_.size(); i-- > 0;) {
    if (RealTime() - repliedAt_[i] <= replyTimeoutSeconds) continue;
    servers_.erase(servers_.begin() + i);
    repliedAt_.erase(repliedAt_.begin() + i);
  }
}

// ---- starting a server --------------------------------------------------------------------------
void ServerController::AwakeEx() { serverSceneName = Stage::current->SceneName(); }

void ServerController::StartServer(const std::string& userName) {
  if (!SetLocalPlayer(userName)) return;
  LanNetwork& network = *LanNetwork::Instance();
  LanServer::Settings settings{.name = userName, .tcpPort = serverTcpPort, .saveFile = "server.dat"};
  settings.keepAlivePort = RandomBetween(minKeepAlivePort, maxServerKeepAlivePort);
  if (object.Get<LanLobbyClient>()) settings.searchPort = LanLobbyClient::searchPort;
  settings.reachesOtherMachines = LanLobbyClient::reachesOtherMachines;
  if (network.StartServer(settings)) network.Connect(thisMachine, network.ServerPort());
}

void ServerController::OnConnect(bool success, const std::string& message) {
  LogConnectResult(success, message);
  if (sceneGame.empty()) Logger::Error("SceneGame can not be null");
  const std::string noScene;  // OnJoinChannel opens the scene.
  constexpr bool keepWhenEmpty = false, leaveOtherChannels = false;
  constexpr int noPlayerLimit = 0;
  LanNetwork::Instance()->JoinChannel(lanTableChannel, noScene, keepWhenEmpty, noPlayerLimit, leaveOtherChannels);
}

void ServerController::OnJoinChannel(int channelID, bool success, const std::string& msg) {
  LogJoinResult(channelID, success, msg);
  if (Stage::current->SceneName() == *serverSceneName) Stage::current->LoadScene(sceneGame);
}

void ServerController::OnDisconnect() {
  LogEvent("Disconnected");
  if (Stage::current->SceneName() == *serverSceneName) return;
  Stage::current->LoadScene(serverSceneName);
  object.DestroyAtFrameEnd();  // The opened scene has its own controller.
}

void ServerController::OnLeaveChannel(int channelID) { LogEvent("Left channel #" + std::to_string(channelID)); }

void ClickStartServer::OnClick_StartServer() {
  name = inputName_->value;
  LogEvent(name);
  ServerController::Instance()->StartServer(name);
}

// ---- joining ------------------------------------------------------------------------------------
void ClientConnect::AwakeEx() {
  clientSceneName = Stage::current->SceneName();
  LanNetwork::Instance()->dataSentOnConnect[Constants::userID] = Storage::current->InstallationId();
}

void ClientConnect::OnFrame() {
  const auto& foundServers = object.Get<LanLobbyClient>()->FoundServers();
  const auto list = HostList::Instance();
  if (!list || list->Count() == static_cast<int>(foundServers.size())) return;
  list->SetData(foundServers);
  servers.clear();
  for (auto& entry : foundServers) servers.push_back(HostListItem::AddressText(entry));
}

void ClientConnect::Connect(const LanServerEntry& entry) {
  if (!SetLocalPlayer(ClickConnect::nickname)) return;
  const size_t colon = entry.addressWithPort.find(':');
  LanNetwork::Instance()->Connect(entry.addressWithPort.substr(0, colon),
                                  std::stoi(entry.addressWithPort.substr(colon + 1)));
}

void ClientConnect::OnConnect(bool success, const std::string& message) {
  LogConnectResult(success, message);
  if (!success) return Logger::Error("Failed Connect: " + message);
  LanNetwork::Instance()->StartKeepAlives(RandomBetween(minKeepAlivePort, maxClientKeepAlivePort));
  constexpr bool keepWhenEmpty = true, leaveOtherChannels = true;
  constexpr int playerLimit = 255;
  LanNetwork::Instance()->JoinChannel(lanTableChannel, sceneGame, keepWhenEmpty, playerLimit, leaveOtherChannels);
}

void ClientConnect::OnDisconnect() {
  LogEvent("Disconnected");
  ClickConnect::returnReason = "Disconnected";
  LoadSceneIfNotOpen(clientSceneName);
}

void ClientConnect::OnJoinChannel(int channelID, bool success, const std::string& msg) {
  LogJoinResult(channelID, success, msg);
}

void ClientConnect::OnLeaveChannel(int channelID) {
  LogEvent("Left channel #" + std::to_string(channelID));
  if (!LanNetwork::Instance()->IsInChannel()) LoadSceneIfNotOpen(clientSceneName);
}

std::string HostListItem::AddressText(const LanServerEntry& server) {
  return Format("{0}/{1}", server.addressWithPort, server.addressWithPort.substr(server.addressWithPort.find(':') + 1));
}

void HostListItem::Show(const LanServerEntry& server) {
  entry = server;
  address_->text = AddressText(server);
}

void HostList::OnCreated() {
  RecycleListController::OnCreated();
  instance_ = *this;
}

void HostList::SetData(const std::vector<LanServerEntry>& data) {
  data_ = data;
  list->ReloadData();
}

void HostList::SetDataAtIndex(int index, RecycleItem& recycleItem) {
  dynamic_cast<HostListItem&>(recycleItem).Show(data_[index]);
}

void HostList::OnClickCell(RecycleItem& item) {
  ClientConnect::Instance()->Connect(dynamic_cast<HostListItem&>(item).entry);
}

void ClickConnect::OnFirstFrame() {
  inputName_->value = nickname;
  news_->text = std::exchange(*returnReason, {});
  ListenUntilInactive(inputName_->changedByPlayer, &ClickConnect::OnChangeNickName);
}

void ClickConnect::OnChangeNickName() {
  nickname = inputName_->value;
  LogEvent(nickname);
}

}  // namespace plazio
