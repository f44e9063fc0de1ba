#include "devtools/lan/meeting.h"

#include "devtools/lan/table_talk.h"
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

constexpr int lowestUdpPort = 10000;

void Say(const std::string& text) { Print(LogType::Log, text); }

bool TakeName(const std::string& name) {
  if (name.empty()) {
    Logger::Error("username can not be null");
    return false;
  }
  LanNetwork& network = *LanNetwork::Instance();
  network.playerName = name;
  network.playerData[Constants::playerID] = name + Storage::current->Id();
  return true;
}

void Connected(bool success, const std::string& message) {
  LanNetwork& network = *LanNetwork::Instance();
  Say("Connected: " + ToString(success) + " " + message + " (Player ID #" + std::to_string(network.PlayerId()) + ")");
  if (success && !network.HasServer()) network.StartUDP(RandomBetween(lowestUdpPort, 49999));
}

void Joined(int channelID, bool success, const std::string& msg) {
  Say("Joined channel #" + std::to_string(channelID) + " " + ToString(success) + " " + msg);
}

void GoTo(const std::string& scene) {
  if (Stage::current->SceneName() != scene) Stage::current->LoadScene(scene);
}

}  // namespace

// ---- searching for servers ----------------------------------------------------------------------
void LanLobbyClient::OnFrame() {
  constexpr double askEvery = 1, forgetAfter = 3.5;  // seconds
  if (!socket_) socket_.emplace(0, isForNetwork);
  if (asked_ < 0 || RealTime() - asked_ >= askEvery) {
    asked_ = RealTime();
    socket_->Send(lan::LanSearch(), {isForNetwork ? "255.255.255.255" : "127.0.0.1", remotePort});
  }
  lan::LanFound found;
  Datagrams::Address from;
  while (socket_->Receive(found, from)) {
    const std::string address = from.host + ":" + std::to_string(found.tcp_port());
    const auto old = std::ranges::find(known_, address, &LanServerEntry::internalAddress);
    const size_t place = old - known_.begin();
    if (old == known_.end()) {
      known_.emplace_back();
      heard_.emplace_back();
    }
    known_[place] = {found.name(), found.player_count(), address};
    heard_[place] = RealTime();
  }
  for (size_t i = known_.size(); i-- > 0;) {
    if (RealTime() - heard_[i] <= forgetAfter) continue;
    known_.erase(known_.begin() + i);
    heard_.erase(heard_.begin() + i);
  }
}

// ---- starting a server --------------------------------------------------------------------------
void ServerController::AwakeEx() { serverSceneName = Stage::current->SceneName(); }

void ServerController::StartServer(const std::string& userName) {
  if (!TakeName(userName)) return;
  LanNetwork& network = *LanNetwork::Instance();
  LanServer::Settings settings{.name = userName, .tcpPort = serverTcpPort, .saveFile = "server.dat"};
  settings.udpPort = RandomBetween(lowestUdpPort, 39999);
  settings.lobbyPort = object.Get<LanLobbyClient>() ? LanLobbyClient::remotePort : 0;
  settings.isForNetwork = LanLobbyClient::isForNetwork;
  if (network.StartServer(settings)) network.Connect("127.0.0.1", network.ServerPort());
}

void ServerController::OnConnect(bool success, const std::string& message) {
  Connected(success, message);
  if (sceneGame.empty()) Logger::Error("SceneGame can not be null");
  LanNetwork::Instance()->JoinChannel(lanTableChannel, "", false, 0, false);
}

void ServerController::OnJoinChannel(int channelID, bool success, const std::string& msg) {
  Joined(channelID, success, msg);
  if (Stage::current->SceneName() == *serverSceneName) Stage::current->LoadScene(sceneGame);
}

void ServerController::OnDisconnect() {
  Say("Disconnected");
  if (Stage::current->SceneName() == *serverSceneName) return;
  Stage::current->LoadScene(serverSceneName);
  if (Object* server = Stage::current->Find("_Server")) server->Destroy();
}

void ServerController::OnLeaveChannel(int channelID) { Say("Left channel #" + std::to_string(channelID)); }

void ClickStartServer::OnClick_StartServer() {
  name = inputName_->value;
  Say(name);
  ServerController::Instance()->StartServer(name);
}

// ---- joining ------------------------------------------------------------------------------------
void ClientConnect::AwakeEx() {
  clientSceneName = Stage::current->SceneName();
  LanNetwork::Instance()->playerData[Constants::userID] = Storage::current->Id();
}

void ClientConnect::OnFrame() {
  const auto& known = object.Get<LanLobbyClient>()->KnownServers();
  const auto list = HostList::Instance();
  if (!list || list->Count() == static_cast<int>(known.size())) return;
  list->SetData(known);
  servers.clear();
  for (auto& entry : known) servers.push_back(HostListItem::TextOf(entry));
}

void ClientConnect::Connect(const LanServerEntry& entry) {
  if (!TakeName(ClickConnect::nickname)) return;
  const size_t colon = entry.internalAddress.find(':');
  LanNetwork::Instance()->Connect(entry.internalAddress.substr(0, colon),
                                  std::stoi(entry.internalAddress.substr(colon + 1)));
}

void ClientConnect::OnConnect(bool success, const std::string& message) {
  Connected(success, message);
  if (!success) return Logger::Error("Failed Connect: " + message);
  LanNetwork::Instance()->JoinChannel(lanTableChannel, sceneGame, true, 255, true);
}

void ClientConnect::OnDisconnect() {
  Say("Disconnected");
  ClickConnect::news = "Disconnected";
  GoTo(clientSceneName);
}

void ClientConnect::OnJoinChannel(int channelID, bool success, const std::string& msg) {
  Joined(channelID, success, msg);
}

void ClientConnect::OnLeaveChannel(int channelID) {
  Say("Left channel #" + std::to_string(channelID));
  if (!LanNetwork::Instance()->IsInChannel()) GoTo(clientSceneName);
}

std::string HostListItem::TextOf(const LanServerEntry& server) {
  return Format("{0}/{1}", server.internalAddress, server.internalAddress.substr(server.internalAddress.find(':') + 1));
}

void HostListItem::Show(const LanServerEntry& server) {
  entry = server;
  address_->text = TextOf(server);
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
  news_->text = std::exchange(*news, {});
  Listen(inputName_->changed, &ClickConnect::OnChangeNickName);
}

void ClickConnect::OnChangeNickName() {
  nickname = inputName_->value;
  Say(nickname);
}

}  // namespace plazio
