#include "social/popup_player_info.h"

#include "core/app_build.h"
#include "core/game_texts.h"
#include "core/grades.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/lobby_friends.h"
#include "lobby/lobby_scene.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/numbers.h"
#include "session/ask.h"
#include "social/popup_my_info.h"
#include "social/popup_send.h"
#include "table/player_canvas_ui.h"
#include "table/room_avatar.h"
#include "table/room_network_manager.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(PopupPlayerInfo_Feel)
COMPONENT(PlayerInfoNetworkReceiver)
COMPONENT(PopupPlayerInfo)

static constexpr TextSetting CheckKickOutUser{"KickOutUser_"};  // id of the player who was kicked last; only logged

// ---- opened from tables and the lobby --------------------------------------------------------------
// Opens the profile of the player in this seat with the data that the table has. Returns a callback that shows the
// details from the server.
static RoomAvatar::DetailsHandler OpenProfileAwaitingDetails(PlayerCanvasUI& seat) {
  Ref<PopupPlayerInfo> popup(PopupUtil::ShowPopup<PopupPlayerInfo>());
  if (popup) {
    const auto& player = seat.player;
    popup->SetRoomPlayerInfo(player.level, player.nickname, player.gameMoney, player.sex,
                             seat.object.GetInTree<ProfilePhotoComponent>(), player.seatIndex);
  }
  return [popup](const UserDetailInfo& details) {
    constexpr bool isAtSameTable = true;
    if (popup) popup->SetPopupInfo(details, isAtSameTable);
  };
}

[[maybe_unused]] static const bool arePlayerInfoHooksSet = [] {
  RoomAvatar::openPlayerInfo = OpenProfileAwaitingDetails;
  LobbyFriends::showPlayerInfo = PopupPlayerInfo::RequestUserDetailInfo;
  return true;
}();

// ---- things to throw -------------------------------------------------------------------------------
std::string PopupPlayerInfo_Feel::GetFeelName(int feelIndex) {
  return (feelIndex < 10 ? "btn_motion_0" : "btn_motion_") + std::to_string(feelIndex);
}

void PopupPlayerInfo_Feel::OnActive() {
  feel_->picture = GetFeelName(feelIndex);
  ListenUntilInactive(object.Get<Button>()->clicked, &PopupPlayerInfo_Feel::OnBtnFeel);
}

void PopupPlayerInfo_Feel::OnBtnFeel() { object.GetInSelfOrAncestors<PopupPlayerInfo>()->Throw(feelIndex); }

void PopupPlayerInfo::Throw(int feelIndex) {
  RoomNetworkManager::SendExpressFeeling(serverIndex_, feelIndex);
  Hide();
}

// ---- the profile -----------------------------------------------------------------------------------
void PopupPlayerInfo::RequestUserDetailInfo(const std::string& plazioID, ProfilePhotoComponent* profile) {
  Ref<PopupPlayerInfo> popup;
  if (profile) popup = PopupUtil::ShowPopup<PopupPlayerInfo>();
  constexpr bool isAtSameTable = false;
  if (popup) popup->SetProfile(*profile, isAtSameTable);
  auto busy = std::make_shared<BusyIndicator>();
  busy->Begin();
  const bool opensAfterReply = !profile;
  WebAPIManager::Instance()->GetUserDetailInfo(plazioID, /*nickname=*/"", [=](const UserDetailInfo* info) {
    busy->End();
    if (!info) {
      Logger::Error("ReceiveUserDetailInfo fail");
      if (popup) popup->Hide();
      return;
    }
    // If the popup opened before the reply and was closed again, it stays closed.
    auto* profilePopup = opensAfterReply ? PopupUtil::ShowPopup<PopupPlayerInfo>() : popup.Get();
    if (profilePopup) profilePopup->SetPopupInfo(*info, isAtSameTable);
  });
  LobbySceneManager::friendRankingReloadRequested();
}

void PopupPlayerInfo::OnActive() {
  PopupBase::OnActive();
  reportButton_->SetState(State::Disable);
  kickoutButton_->SetState(State::Disable);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PopupPlayerInfo::DisableAddFriendIfNewFriend));
  for (auto& option : reportOptions_) {
    ListenUntilInactive(option->clicked.Add([this, name = option->object.name] { SendReportMessage(name); }));
  }
}

void PopupPlayerInfo::SetPopupInfo(const UserDetailInfo& info, bool isShowEmotion) {
  if (const std::string id = CheckKickOutUser.Get(); !id.empty()) Logger::Info("Last kicked player: " + id);
  // Taps on buttons that just appeared are normally ignored. Here, the local player was waiting for them.
  AcceptTapsOnLastTapResult();
  userInfo_ = info;
  lbLikeCount_->text = ToCommaString(info.likeCount);
  lbMessage_->text =
      info.statusMessage.empty() ? Translate("@PopupPlayerInfo_NoMessage") : info.statusMessage.EscapedForMarkup();
  ShowLevelAndGold(static_cast<float>(info.level), info.gold);
  lbNickName_->text = info.nickName.EscapedForMarkup();
  const int vipLevel = ParseInteger<int>(info.vipType).value_or(0);
  vip_->SetLevel(vipLevel);
  LobbyVIP::SetPhotoFrame(*frame_, vipLevel);
  lbWinCount_->text = ToCommaString(info.win);
  lbLoseCount_->text = ToCommaString(info.lose);
  lbLocation_->text = AppBuild::IsAllInOne() ? ConvertAIOLCSInfo2LocationString(info.sessionState, info.channelId)
                                             : ConvertLCSInfo2LocationString(info.sessionState, info.sessionData);
  profilePhoto_->SetInfo(ProfilePhotoInfo{info.sex, info.photoUrl});
  ShowTableActions(isShowEmotion);

  const std::string ownId = MyInfo::Instance().PlazioID();
  const bool isOwnProfile = !ownId.empty() && info.plazioId == ownId;
  const State state = isOwnProfile ? State::Disable : State::Normal;
  for (auto* button : {&likeButton_, &reportButton_, &kickoutButton_}) (*button)->SetState(state);
  SetContactButtonStates(state);
  if (isShowEmotion) giftButton_->SetState(State::Disable);  // at a table, players can't send gold
  if (isOwnProfile) return;
  DisableAddFriendIfFriend();
  WebAPIManager::Instance()->CheckUserReport(ownId, info.plazioId, DisableIfYes(*reportButton_));
}

WebAPIManager::Callback<std::string> PopupPlayerInfo::DisableIfYes(GameButton& button) {
  return WhileAlive([&button](const std::string* response) {  // null if the response is no
    if (response) button.SetState(State::Disable);
  });
}

void PopupPlayerInfo::DisableAddFriendIfFriend() {
  WebAPIManager::Instance()->CheckUserFriend(userInfo_->plazioId, DisableIfYes(*addFriendButton_));
}

void PopupPlayerInfo::DisableAddFriendIfNewFriend(const Common::NewMailAlarmToC& alarm) {
  if (userInfo_ && alarm.sender_id() == userInfo_->plazioId) DisableAddFriendIfFriend();
}

void PopupPlayerInfo::SetRoomPlayerInfo(float level, const PlayerText& nickName, int64_t money, int sex,
                                        ProfilePhotoComponent* profilePhoto, int serverIndex) {
  serverIndex_ = serverIndex;
  lbLikeCount_->text.clear();
  lbMessage_->text = Translate("@PopupPlayerInfo_NoMessage");
  ShowLevelAndGold(level, money);
  lbNickName_->text = nickName.EscapedForMarkup();
  if (profilePhoto) {
    profilePhoto_->CopyProfile(*profilePhoto);
  } else {
    profilePhoto_->SetAvatarImage(sex);
  }
  ShowTableActions(/*isShown=*/true);
  likeButton_->SetState(State::Disable);
  SetContactButtonStates(State::Disable);
}

void PopupPlayerInfo::SetProfile(ProfilePhotoComponent& profile, bool isShowEmotion) {
  profilePhoto_->CopyProfile(profile);
  ShowTableActions(isShowEmotion);
  likeButton_->SetState(State::Disable);
  SetContactButtonStates(State::Disable);
}

void PopupPlayerInfo::ShowTableActions(bool isShown) {
  constexpr float offsetBesideTableActions = -132;
  emoticonParent_->SetActive(isShown);
  kickoutButton_->object.SetActive(isShown);  // players can only be kicked from a room
  mainParent_->position.x = isShown ? offsetBesideTableActions : 0;
}

void PopupPlayerInfo::ShowLevelAndGold(float level, int64_t money) {
  grade_->picture = GetLevelIcon(level);
  lbLevel_->text = Format("LV. {0}", WholeLevel(level));
  lbMoney_->text = ToMoneyString(money);
  className_->text = GetClassNameFromMoney(money);
  classIcon_->picture = GetClassSpriteNameFromMoney(money);
}

void PopupPlayerInfo::SetContactButtonStates(State state) {
  for (auto* button : {&addFriendButton_, &messageButton_, &giftButton_, &giftRequestButton_}) {
    (*button)->SetState(state);
  }
  giftButton_->SetVisible(MailAndGiftRequests::HasLevelToSendGold());
  giftRequestButton_->SetVisible(MailAndGiftRequests::HasLevelToSendGold());
}

void PopupPlayerInfo::Refresh(const Image& picture) {
  if (!userInfo_) return;
  const PlayerText comment = MyInfo::Instance().Comment();
  lbMessage_->text = comment.empty() ? Translate("@PopupPlayerInfo_NoMessage") : comment.EscapedForMarkup();
  if (picture) profilePhoto_->SetTexturePhoto(picture);
}

// ---- like, report, kick ----------------------------------------------------------------------------
void PopupPlayerInfo::OnBtnUpdateUserLike() {
  if (userInfo_) object.Get<PlayerInfoNetworkReceiver>()->ReqUpdateFriendLikeState(userInfo_->plazioId);
}

static Routine PlayAndHide(Animator& effect) {
  effect.object.SetActive(true);
  co_await effect.Play();
  effect.object.SetActive(false);
}

void PopupPlayerInfo::AddLikeCount() {
  ++userInfo_->likeCount;
  lbLikeCount_->text = ToCommaString(userInfo_->likeCount);
  Start(PlayAndHide(*likeEffect_));
}

void PopupPlayerInfo::OnBtnReportPlayer() {
  if (isCanShowReport_) reportPopup_->SetActive(true);
}

void PopupPlayerInfo::SendReportMessage(const std::string& option) {
  using Request = Common::ReportUserRequest;
  if (!userInfo_) return;
  static const std::map<std::string, Request::report_type> types{
      {"PlayingCheat", Request::PLAYING_CHEAT}, {"FarmGold", Request::FARM_GOLD}, {"TrashTalk", Request::TRASH_TALK}};
  const auto type = types.find(option);
  if (!userInfo_->plazioId.empty()) {
    ReqReportUser(userInfo_->plazioId, type == types.end() ? Request::OTHER : type->second);
  }
  isCanShowReport_ = false;
  ClosePopupReport();
  reportButton_->SetState(State::Disable);
}

void PopupPlayerInfo::ReqReportUser(const std::string& targetReportId,
                                    Common::ReportUserRequest::report_type reportType) {
  Common::ReportUserRequest request;
  request.set_target_id(targetReportId);
  request.set_content(reportType);
  BrovikNetworkSender::Send(request);
}

void PopupPlayerInfo::OnBtnKickPlayer() {
  if (!userInfo_) return;
  ReqKickOutUser(userInfo_->plazioId);
  kickoutButton_->SetState(State::Disable);
  CheckKickOutUser.Set(userInfo_->plazioId);
}

void PopupPlayerInfo::ReqKickOutUser(const std::string& targetId) {
  Aiocommon::AIOKickOutToS request;
  request.set_plazio_id_target(targetId);
  BrovikNetworkSender::Send(request);
}

// ---- mail and gold ---------------------------------------------------------------------------------
void PopupPlayerInfo::OnBtnAddFriend() {
  if (userInfo_) MailAndGiftRequests::ReqSendMail(*userInfo_, Common::MailInfo::FRIEND_REQUEST, /*message=*/"");
}

void PopupPlayerInfo::OpenMailForm(const char* hintKey) {
  if (!userInfo_) return;
  if (auto* popup = PopupUtil::ShowPopup<PopupSendMessage>()) {
    popup->SetPopupInfo(*userInfo_, Translate(hintKey), *profilePhoto_);
  }
}
void PopupPlayerInfo::OnBtnMessage() { OpenMailForm("@PopupSendMessage_InputMessage"); }
void PopupPlayerInfo::OnBtnGiftRequest() { OpenMailForm("@PopupSendMessage_RequestGold"); }

void PopupPlayerInfo::OnBtnGift() {
  if (!userInfo_) return;
  if (auto* popup = PopupUtil::ShowPopup<PopupSendGold>()) popup->SetPopupInfo(*userInfo_);
}

void PopupPlayerInfo::OnBtnChangeInfo() {
  const bool isAtTable = userInfo_ && userInfo_->sessionState == inRoomState;
  if (!userInfo_ || userInfo_->plazioId != MyInfo::Instance().PlazioID() || isAtTable) return;
  PopupUtil::ShowPopup<PopupMyInfo>();
}

Routine PlayerInfoNetworkReceiver::SendLike(std::string plazioId) {
  using Reply = Common::UpdateFriendLikeStateReply;
  Common::UpdateFriendLikeStateRequest request;
  request.set_friend_plazio_id(plazioId);
  request.set_islike(true);
  const auto reply = co_await Ask<Reply>(request);
  if (!reply) co_return;
  switch (reply->ret_code()) {
    case Reply::RET_OK: object.Get<PopupPlayerInfo>()->AddLikeCount(); break;
    case Reply::RET_ALREADY_LIKE: PopupUtil::ShowAlert(Translate("@PopupPlayerInfo_FailUpdateLikeCount")); break;
    case Reply::NONE:
    case Reply::RET_FAIL: PopupUtil::ShowErrorAlert(); break;
    default: break;
  }
}

}  // namespace plazio
