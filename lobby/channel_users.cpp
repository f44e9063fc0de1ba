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
  Listen(ClientNetwork::AddHandler(this, &LobbyChannelUserListUI::RcvChatMessage));
  Listen(ClientNetwork::AddHandler(this, &LobbyChannelUserListUI::RcvChannelUserList));
  Listen(ClientNetwork::AddHandler(this, &LobbyChannelUserListUI::RcvPlayerInvite));
  Listen(LobbySceneManager::channelEntered, &LobbyChannelUserListUI::SetInfo);
  Listen(ForceKickoutComponent::playerBanned, &LobbyChannelUserListUI::StopRepeateLogic);
  Listen(MyInfo::Instance().changed, &LobbyChannelUserListUI::UpdateInviteButton);
  UpdateInviteButton();
  mauBinhHelpButton_->SetActive(GameModeManager::GetCurrentGameMode() == GameType::Tuvo);
  RefreshChatMessage();
  ResetAllBubble();
  CallLater(0.1s, &LobbyChannelUserListUI::Initailize);
}

void LobbyChannelUserListUI::OnInactive() {
  loadingAllUsers_.End();
  CancelCalls(&LobbyChannelUserListUI::Initailize);
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  userInfoList_.clear();
  chattingList_.clear();
}

void LobbyChannelUserListUI::OnPause(bool paused) {
  if (paused) CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
}

void LobbyChannelUserListUI::StopRepeateLogic() {
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  StopRoutines();
}

void LobbyChannelUserListUI::SetInfo(const Common::EnterChannelToC& channel) {
  loadingAllUsers_.End();  // after a lost connection, no reply will come
  userInfoList_.assign(channel.user_infos().begin(), channel.user_infos().end());
  const std::pair now{channel.channel_type(), channel.channel_no()};
  if (std::exchange(chatChannel_, now) != now) {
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

// Fills them with random players who are not shown yet.
void LobbyChannelUserListUI::FillFreeBubbles() {
  std::vector<const User*> others;
  for (const User& user : userInfoList_) {
    const bool isShown = std::ranges::any_of(activeBubbleList_, [&](auto& bubble) {
      return bubble->GetInfo() && bubble->GetInfo()->plazioID == user.plazio_id();
    });
    if (!isShown && user.plazio_id() != MyInfo::Instance().PlazioID()) others.push_back(&user);
  }
  while (!others.empty() && std::ssize(activeBubbleList_) < MAX_BUBBLE) {
    const size_t next = RandomBetween<size_t>(0, others.size() - 1);
    const auto before = activeBubbleList_.size();
    AddUserBubble(*others[next]);
    if (activeBubbleList_.size() == before) return;  // no bubble is free
    others.erase(others.begin() + static_cast<ptrdiff_t>(next));
  }
}

void LobbyChannelUserListUI::AddUserBubble(const User& info) {
  std::vector<LobbyUserBubble*> free;
  for (auto& bubble : userBubbleList_) {
    if (bubble->GetState() == LobbyUserBubble::State::None) free.push_back(bubble.Get());
  }
  if (free.empty()) return;
  LobbyUserBubble& bubble = *free[RandomBetween<size_t>(0, free.size() - 1)];
  bubble.SetInfo({info.user_id(),
                  info.plazio_id(),
                  info.nickname(),
                  {info.sex(), info.photo_path()},
                  info.level(),
                  info.vip_type()});
  bubble.Show();
  activeBubbleList_.push_back(bubble);
  SortBubbleDepth();
}

void LobbyChannelUserListUI::SortBubbleDepth() {
  int depth = 5;
  for (auto& bubble : activeBubbleList_) bubble->SetDepth(depth++);
}

void LobbyChannelUserListUI::RemoveUserBubble(const std::string& plazioId) {
  std::erase_if(activeBubbleList_, [&](auto& bubble) {
    const bool isHis = bubble->GetInfo() && bubble->GetInfo()->plazioID == plazioId;
    if (isHis) bubble->Hide();
    return isHis;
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
  std::erase_if(userInfoList_, [&](const User& one) { return one.plazio_id() == user.plazio_id(); });
}

void LobbyChannelUserListUI::RefreshUserList(const Common::ChannelUserListToC& page) {
  for (const User& user : std::vector(userInfoList_)) {
    if (!std::ranges::count(page.user_infos(), user.plazio_id(), &User::plazio_id)) RemoveUser(user);
  }
  for (const User& user : page.user_infos()) AddUser(user);
  FillFreeBubbles();  // also bubbles that were still shrinking at the last update
}

// ---- requests --------------------------------------------------------------------------------------
bool LobbyChannelUserListUI::SkipIfRequestPending(const char* what) {
  const std::string state = ToString(state_);
  if (skipCount_ > MAX_SKIP_COUNT) {
    Logger::Error(Format("{0} skip count over / state = {1}", what, state));
  } else if (state_ != State::None) {
    ++skipCount_;
    Logger::Info(Format("{0} skip already request / state = {1}", what, state));
    return true;
  }
  state_ = State::None;
  skipCount_ = 0;
  return false;
}

void LobbyChannelUserListUI::ReqChannelUserList() {
  if (SkipIfRequestPending("ReqChannelUserList")) return;
  state_ = State::RequestChannelUserList;
  Common::ChannelUserListToS request;
  request.set_size(10);
  BrovikNetworkSender::Send(request, SendMode::Immediate);
}

void LobbyChannelUserListUI::ScheduleUserListRequest() {
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  CallLater(refreshInterval, &LobbyChannelUserListUI::ReqChannelUserList);
}

void LobbyChannelUserListUI::OnBtnAllUsers() {
  loadingAllUsers_.Begin([this] {
    state_ = State::None;
    ScheduleUserListRequest();
  });
  ReqChannelAllUserList();
}

void LobbyChannelUserListUI::ReqChannelAllUserList() {
  if (SkipIfRequestPending("ReqChannelAllUserList")) return;  // RcvChannelUserList() repeats this request
  state_ = State::RequestAllUserList;
  CancelCalls(&LobbyChannelUserListUI::ReqChannelUserList);
  BrovikNetworkSender::Send(Common::ChannelAllUserListToS());
}

void LobbyChannelUserListUI::RcvChannelUserList(const Common::ChannelUserListToC& reply) {
  const bool isOfAll = std::exchange(state_, State::None) == State::RequestAllUserList;
  if (!isOfAll) RefreshUserList(reply);
  if (!isOfAll && loadingAllUsers_.IsOn()) return ReqChannelAllUserList();
  loadingAllUsers_.End();
  ScheduleUserListRequest();
  if (!isOfAll) return;
  if (auto* popup = PopupUtil::ShowPopup<PopupUserList>()) popup->SetPopupInfo(reply);
}

// ---- invitations -----------------------------------------------------------------------------------
void LobbyChannelUserListUI::UpdateInviteButton() {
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
std::string FormatLastMessages(const std::vector<ChattingInfo>& lines, std::string (*colour)(const PlayerText&),
                               size_t most) {
  if (lines.empty()) return Translate("@Ui_Chat");  // the button's usual text
  std::string text;
  for (auto& line : std::span(lines).last(std::min(lines.size(), most))) {
    if (!text.empty()) text += '\n';
    text += colour(line.nickname) + line.nickname.Escaped() + " : " + line.message.Escaped() + "[-]";
  }
  return text;
}

void LobbyChannelUserListUI::RcvChatMessage(const Common::ChannelChatMessageToC& said) {
  chattingList_.push_back({said.nickname(), said.message()});
  RefreshChatMessage();
}

void LobbyChannelUserListUI::RefreshChatMessage() {
  chatMessage_->text = chatPreview_->text = FormatLastMessages(chattingList_, GetChatMessageColor);
}

void LobbyChannelUserListUI::OnBtnChatting() {
  const std::string channel = GetString(ParseChannelType(LobbySceneManager::Instance()->GetCurrentChannelID()));
  auto* popup = PopupUtil::ShowPopup<PopupChatting>();
  if (popup) popup->SetPopupInfo(chattingList_, Format(Translate("@Ui_ChannelName"), channel));
}

void LobbyChannelUserListUI::OnBtnUIMauBinhHelp() { PopupUtil::ShowPopup("PopupMauBinhHelpUI"); }

void LobbyChatManager::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &LobbyChatManager::RcvChatMessage));
  RefreshChatMessage();
}

void LobbyChatManager::RcvChatMessage(const Common::ChannelChatMessageToC& said) {
  chattingList_.push_back({said.nickname(), said.message()});
  RefreshChatMessage();
}

void LobbyChatManager::RefreshChatMessage() {
  if (chattingList_.empty()) {
    chatMessage_->text = Translate("@Ui_NobodyTalked");  // the title above it says "Chat" already
    return;
  }
  constexpr size_t maxMessages = 20;  // more than fit on any screen
  auto colour = [](const PlayerText& nickname) -> std::string {
    return nickname == MyInfo::Instance().NIckname() ? "[dddddd]" : "[999999]";
  };
  chatMessage_->text = FormatLastMessages(chattingList_, colour, maxMessages);
}

void LobbyChatManager::ClearChatMessage() {
  chattingList_.clear();
  RefreshChatMessage();
}

void LobbyChatManager::OnBtnChatting() {
  if (auto* popup = PopupUtil::ShowPopup<PopupChatting>()) popup->SetPopupInfo(chattingList_);
}

}  // namespace plazio
