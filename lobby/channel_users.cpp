#include "lobby/channel_users.h"

#include "core/game_mode.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "lobby/popup_invite_game.h"
#include "lobby/user_list_popups.h"
#include "session/kick_out.h"
#include "session/network.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(LobbyChannelUserListUI)
COMPONENT(LobbyChatManager)

void LobbyChannelUserListUI::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyChannelUserListUI::RcvChatMessage));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyChannelUserListUI::RcvChannelUserList));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyChannelUserListUI::RcvPlayerInvite));
  ListenUntilInactive(LobbySceneManager::channelEntered, &LobbyChannelUserListUI::SetInfo);
  ListenUntilInactive(ForceKickoutComponent::playerBanned, &LobbyChannelUserListUI::StopRepeateLogic);
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyChannelUserListUI::UpdateInvitationsToggle);
  UpdateInvitationsToggle();
  mauBinhHelpButton_->SetActive(GameModeManager::GetCurrentGameMode() == GameType::Tuvo);
  RefreshChatMessage();
  ResetAllBubble();
  CallLater(0.1s, &LobbyChannelUserListUI::Initailize);  // SetInfo() may replace this call
}

void LobbyChannelUserListUI::OnInactive() {
  loadingAllUsers_.End();
  CancelCalls(&LobbyChannelUserListUI::Initailize);
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  userInfoList_.clear();
  chattingList_.clear();
}

void LobbyChannelUserListUI::OnPause(bool isPaused) {
  if (isPaused) CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
}

void LobbyChannelUserListUI::StopRepeateLogic() {
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  StopRoutines();
}

void LobbyChannelUserListUI::SetInfo(const Common::EnterChannelToC& channel) {
  loadingAllUsers_.End();  // after a lost connection, the reply never arrives
  userInfoList_.assign(channel.user_infos().begin(), channel.user_infos().end());
  const std::pair newChannel{channel.channel_type(), channel.channel_no()};
  if (newChannel != chatChannel_) {
    chatChannel_ = newChannel;
    chattingList_.clear();
    RefreshChatMessage();
  }
  CancelCalls(&LobbyChannelUserListUI::Initailize);
  CallLater(0.1s, &LobbyChannelUserListUI::Initailize);
}

// ---- bubbles ---------------------------------------------------------------------------------------
void LobbyChannelUserListUI::ResetAllBubble() {
  state_ = State::None;
  skipCount_ = 0;
  activeBubbleList_.clear();
  for (auto& bubble : userBubbleList_) bubble->Reset();
}

void LobbyChannelUserListUI::Initailize() {
  ResetAllBubble();
  FillFreeBubbles();
  ScheduleUserListRequest();
}

void LobbyChannelUserListUI::FillFreeBubbles() {
  std::vector<const User*> hiddenUsers;
  for (const User& user : userInfoList_) {
    const bool isShown = std::ranges::any_of(activeBubbleList_, [&](auto& bubble) {
      return bubble->GetInfo() && bubble->GetInfo()->plazioID == user.plazio_id();
    });
    if (!isShown && user.plazio_id() != MyInfo::Instance().PlazioID()) hiddenUsers.push_back(&user);
  }
  while (!hiddenUsers.empty() && std::ssize(activeBubbleList_) < MAX_BUBBLE) {
    const size_t index = RandomBetween<size_t>(0, hiddenUsers.size() - 1);
    const size_t oldCount = activeBubbleList_.size();
    AddUserBubble(*hiddenUsers[index]);
    if (activeBubbleList_.size() == oldCount) return;  // no bubble is free
    hiddenUsers.erase(hiddenUsers.begin() + static_cast<ptrdiff_t>(index));
  }
}

void LobbyChannelUserListUI::AddUserBubble(const User& info) {
  std::vector<LobbyUserBubble*> freeBubbles;
  for (auto& bubble : userBubbleList_) {
    if (bubble->GetState() == LobbyUserBubble::State::None) freeBubbles.push_back(bubble.Get());
  }
  if (freeBubbles.empty()) return;
  LobbyUserBubble& bubble = *freeBubbles[RandomBetween<size_t>(0, freeBubbles.size() - 1)];
  bubble.SetInfo({.userID = info.user_id(),
                  .plazioID = info.plazio_id(),
                  .nickname = info.nickname(),
                  .photoInfo = {info.sex(), info.photo_path()},
                  .level = info.level(),
                  .vipType = info.vip_type()});
  bubble.Show();
  activeBubbleList_.push_back(bubble);
  SortBubbleDepth();
}

void LobbyChannelUserListUI::SortBubbleDepth() {
  int depth = 5;  // the oldest bubble's depth
  for (auto& bubble : activeBubbleList_) bubble->SetDepth(depth++);
}

void LobbyChannelUserListUI::RemoveUserBubble(const std::string& plazioId) {
  std::erase_if(activeBubbleList_, [&](auto& bubble) {
    const bool belongsToUser = bubble->GetInfo() && bubble->GetInfo()->plazioID == plazioId;
    if (belongsToUser) bubble->Hide();
    return belongsToUser;
  });
}

void LobbyChannelUserListUI::AddUser(const User& user) {
  if (std::ranges::count(userInfoList_, user.plazio_id(), &User::plazio_id)) return;
  userInfoList_.push_back(user);
  const bool isOwn = user.plazio_id() == MyInfo::Instance().PlazioID();
  if (!isOwn && std::ssize(activeBubbleList_) < MAX_BUBBLE) AddUserBubble(user);
}

void LobbyChannelUserListUI::RemoveUser(const User& user) {
  RemoveUserBubble(user.plazio_id());
  std::erase_if(userInfoList_, [&](const User& other) { return other.plazio_id() == user.plazio_id(); });
}

void LobbyChannelUserListUI::RefreshUserList(const Common::ChannelUserListToC& reply) {
  const std::vector<User> oldUsers = userInfoList_;
  for (const User& user : oldUsers) {
    if (!std::ranges::count(reply.user_infos(), user.plazio_id(), &User::plazio_id)) RemoveUser(user);
  }
  for (const User& user : reply.user_infos()) AddUser(user);
  FillFreeBubbles();  // bubbles may be free again since the last update
}

// ---- requests --------------------------------------------------------------------------------------
bool LobbyChannelUserListUI::ReserveRequest(State request, const char* requestName) {
  const std::string state = ToString(state_);
  if (skipCount_ > MAX_SKIP_COUNT) {  // the earlier reply counts as lost, so the new request is sent
    Logger::Error(Format("{0} skip count over / state = {1}", requestName, state));
  } else if (state_ != State::None) {
    ++skipCount_;
    Logger::Info(Format("{0} skip already request / state = {1}", requestName, state));
    return false;
  }
  state_ = request;
  skipCount_ = 0;
  return true;
}

void LobbyChannelUserListUI::ReqChannelUserList() {
  if (!ReserveRequest(State::RequestChannelUserList, "ReqChannelUserList")) return;
  Common::ChannelUserListToS request;
  constexpr int maxUsers = 10;
  request.set_size(maxUsers);
  BrovikNetworkSender::Send(request, SendMode::Immediate);
}

void LobbyChannelUserListUI::ScheduleUserListRequest() {
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  CallLater(refreshInterval, &LobbyChannelUserListUI::ReqChannelUserList);
}

void LobbyChannelUserListUI::OnBtnAllUsers() {
  const auto onCancel = [this] {
    state_ = State::None;
    ScheduleUserListRequest();
  };
  loadingAllUsers_.Begin(onCancel);
  ReqChannelAllUserList();
}

void LobbyChannelUserListUI::ReqChannelAllUserList() {
  // If an earlier request is still running, RcvChannelUserList() sends this one later.
  if (!ReserveRequest(State::RequestAllUserList, "ReqChannelAllUserList")) return;
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  BrovikNetworkSender::Send(Common::ChannelAllUserListToS());
}

void LobbyChannelUserListUI::RcvChannelUserList(const Common::ChannelUserListToC& reply) {
  const bool hasAllUsers = state_ == State::RequestAllUserList;
  state_ = State::None;
  if (!hasAllUsers) {
    RefreshUserList(reply);
    // The local player asked for the list of all players while this request was running.
    if (loadingAllUsers_.IsWaiting()) return ReqChannelAllUserList();
  }
  loadingAllUsers_.End();
  ScheduleUserListRequest();
  if (!hasAllUsers) return;
  if (auto* popup = PopupUtil::ShowPopup<PopupUserList>()) popup->SetPopupInfo(reply);
}

// ---- invitations -----------------------------------------------------------------------------------
void LobbyChannelUserListUI::UpdateInvitationsToggle() {
  inviteButton_->picture = MyInfo::Instance().settingInfo.is_game_invite() ? "Btn_Invite_On" : "Btn_Invite_Off";
}

void LobbyChannelUserListUI::OnBtnInvite() {
  Common::SettingInfo settings = MyInfo::Instance().settingInfo;
  settings.set_is_game_invite(!settings.is_game_invite());
  LobbySceneManager::Instance()->ReqSettingUpdate(settings);
}

void LobbyChannelUserListUI::RcvPlayerInvite(const Common::PlayerInviteToC& invitation) {
  PopupInviteGame::Open(invitation);
}

// ---- chat ------------------------------------------------------------------------------------------
std::string FormatLastMessages(const std::vector<ChattingInfo>& messages,
                               std::string (*getColourMarkup)(const PlayerText&), size_t maxMessages) {
  if (messages.empty()) return Translate("@Ui_Chat");
  constexpr auto endOfColour = "[-]";
  std::string text;
  for (auto& chat : std::span(messages).last(std::min(messages.size(), maxMessages))) {
    if (!text.empty()) text += '\n';
    text += getColourMarkup(chat.nickname) + chat.nickname.EscapedForMarkup() + " : " +
            chat.message.EscapedForMarkup() + endOfColour;
  }
  return text;
}

void LobbyChannelUserListUI::RcvChatMessage(const Common::ChannelChatMessageToC& chat) {
  chattingList_.push_back({chat.nickname(), chat.message()});
  RefreshChatMessage();
}

void LobbyChannelUserListUI::RefreshChatMessage() {
  chatMessage_->text = FormatLastMessages(chattingList_, GetChatMessageColor);
  chatPreview_->text = chatMessage_->text;
}

void LobbyChannelUserListUI::OnBtnChatting() {
  const int channelType = LobbySceneManager::Instance()->GetCurrentChannelID();  // despite its name, not the id
  const std::string channelName = GetString(ParseChannelType(channelType));
  auto* popup = PopupUtil::ShowPopup<PopupChatting>();
  if (popup) popup->SetPopupInfo(chattingList_, Format(Translate("@Ui_ChannelName"), channelName));
}

void LobbyChannelUserListUI::OnBtnUIMauBinhHelp() { PopupUtil::ShowPopup("PopupMauBinhHelpUI"); }

void LobbyChatManager::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyChatManager::RcvChatMessage));
  RefreshChatMessage();
}

void LobbyChatManager::RcvChatMessage(const Common::ChannelChatMessageToC& chat) {
  chattingList_.push_back({chat.nickname(), chat.message()});
  RefreshChatMessage();
}

void LobbyChatManager::RefreshChatMessage() {
  if (chattingList_.empty()) {
    chatMessage_->text = Translate("@Ui_NobodyTalked");  // the title above already says "Chat"
    return;
  }
  constexpr size_t maxMessages = 20;  // more than fit on any screen
  auto getColourMarkup = [](const PlayerText& nickname) -> std::string {
    return nickname == MyInfo::Instance().NIckname() ? "[dddddd]" : "[999999]";
  };
  chatMessage_->text = FormatLastMessages(chattingList_, getColourMarkup, maxMessages);
}

void LobbyChatManager::ClearChatMessage() {
  chattingList_.clear();
  RefreshChatMessage();
}

void LobbyChatManager::OnBtnChatting() {
  if (auto* popup = PopupUtil::ShowPopup<PopupChatting>()) popup->SetPopupInfo(chattingList_);
}

}  // namespace plazio
