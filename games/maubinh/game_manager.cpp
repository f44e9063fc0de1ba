#include "games/maubinh/game_manager.h"

#include "core/all_in_one.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "core/sound_manager.h"
#include "games/maubinh/help.h"
#include "games/maubinh/network.h"
#include "session/kick_out.h"
#include "session/web_api.h"
#include "table/countdowns.h"
#include "table/room_network_manager.h"

namespace plazio {

COMPONENT(MBGameManager)

static MBNetWork& Network() { return *MBNetWork::Instance(); }

void MBGameManager::OnActive() {
  Listen(arrange_->exchangeAsked.Add([](const auto& cards) { Network().RequestArrangementCardUpdate(cards); }));
  Listen(arrange_->submitAsked, &MBGameManager::RequestSubmitCards);
  Listen(arrange_->unanswered, &MBGameManager::ReloadGame);
}

void MBGameManager::OnFirstFrame() {
  ChatManagerCanvasUI::Instance()->ChatRequest = *this;
  checkNoInput_->requestNoInput = *this;
  Network().RequestRoomInfo();
  Input::current->manyFingers = false;  // one card at a time
}

void MBGameManager::OnInactive() {
  if (Input::current) Input::current->manyFingers = true;
}

// ---- the room -----------------------------------------------------------------------------------
namespace {
enum TuvoRoomState { WAITTING = 10, PLAYING = 20, ARRANG = 50, RESULT = 300 };
}

bool MBGameManager::IsRoomPlaying() const {
  return roomInfo_.room_state() == PLAYING || roomInfo_.room_state() == ARRANG;
}

void MBGameManager::UpdateRoomInfo(const Common::RoomInfoReply& reply) {
  Common::RoomInfoReply room = reply;
  roomInfo_ = room.room_info();
  controls_->UpdateRoomInfo(roomInfo_);
  if (roomInfo_.room_state() == RESULT) {
    for (auto& player : *room.mutable_room_player_infos()) player.set_is_submit(false);
  }
  if (!seatManager_->UpdateListPLayer(room.room_player_infos()) || roomInfo_.totaltime() <= 0) {
    if (ProcedureManager::tellInLobby) ProcedureManager::tellInLobby("@Lobby_CommonErrorMessage");
    return ExitRoom(Return::InChannel);
  }
  seatManager_->SetHostIndex(roomInfo_.room_owner_seat_index());
  seatManager_->SetBossIndex(roomInfo_.boss_seat_index());
  IsRoomPlaying() ? ShowRunningGame() : CheckAbleToStart();
  if (isInitScene) Welcome();
  controls_->SetAbleToInvite(ChannelType(roomInfo_.channel_type()) == ChannelType::Friend);
}

void MBGameManager::Welcome() {
  const MBSeatController& own = *seatManager_->GetMySeat();
  SoundManager::PlaySound("e_In");
  SoundManager::PlaySound(own.IsWoman() ? "W_1_1" : "M_1_1");
  const bool hasTime = !IsRoomPlaying() || !own.IsPlaying();  // the app may have been started anew in his game
  if (hasTime && HelpPopup::IsWanted(HELP_POPUP_NOT_SHOW_KEY)) PopupUtil::ShowPopup<PopupTuvoHelp>();
}

void MBGameManager::ShowRunningGame() {
  const MBSeatController& own = *seatManager_->GetMySeat();
  if (!own.IsPlaying()) return deckController_->DealCardToPlayingPlayer(nullptr);
  const CardList cards = MBCardArrangement(own.PlayerInfo->hand_cards()).GetListCard();
  deckController_->DealCardToPlayingPlayer(&cards);
}

void MBGameManager::CheckAbleToStart() {  // only the server shows the button
  const bool isBoss = roomInfo_.boss_seat_index() == seatManager_->GetMySeatIndex();
  if (!isBoss || !seatManager_->IsAbleToPlay()) controls_->ShowStart(false);
}

void MBGameManager::CheckAbleToInvite() {
  controls_->SetAbleToInvite(ChannelType(roomInfo_.channel_type()) == ChannelType::Friend &&
                             roomInfo_.room_owner_seat_index() == seatManager_->GetMySeatIndex() &&
                             !seatManager_->IsFull());
}

void MBGameManager::AddPlayerToRoom(const Common::AddRoomPlayerInfoToC& added) {
  ActionQueue::AddAction([self = Ref(*this), info = added.room_player_info()](auto finished) {
    if (self) {
      self->seatManager_->AddPlayerToRoom(info);
      if (!self->IsRoomPlaying()) self->CheckAbleToStart();
    }
    finished();
  });
}

void MBGameManager::PlayerExitRoom(const Common::ExitRoomToC& exit) {
  enum { Immediate = 1, Reserve = 2, Cancel = 3, NoMoney = 4 };
  MBSeatController* seat = seatManager_->GetSeatBySeatIndex(exit.seat_index());
  if (!seat) return;
  if (exit.exit_type() == Reserve || exit.exit_type() == Cancel) {
    seatManager_->ExitReservePlayer(exit.seat_index(), exit.exit_type() == Reserve);
  } else if (exit.exit_type() != Immediate && exit.exit_type() != NoMoney) {
    return;
  } else if (!seat->IsPlaying()) {
    RemovePlayer(exit);
  } else {
    ActionQueue::AddAction([self = Ref(*this), exit](auto finished) {
      if (self) self->RemovePlayer(exit);
      finished();
    });
  }
}

void MBGameManager::RemovePlayer(const Common::ExitRoomToC& exit) {
  constexpr int noMoney = 4;
  seatManager_->SetBossIndex(exit.boss_seat_index());
  seatManager_->SetHostIndex(exit.room_owner_seat_index());
  roomInfo_.set_boss_seat_index(exit.boss_seat_index());
  roomInfo_.set_room_owner_seat_index(exit.room_owner_seat_index());
  if (exit.seat_index() == seatManager_->GetMySeatIndex()) {
    BrovikNetworkSender::Send(Common::ExitChannelToS());
    return ExitRoom(exit.exit_type() == noMoney ? Return::InLobby : Return::InChannel);
  }
  seatManager_->RemovePlayer(exit.seat_index());
  CheckAbleToInvite();
  CheckAbleToStart();
}

// ---- a game -------------------------------------------------------------------------------------
void MBGameManager::StartGame(const Common::StartGameToC& start) {
  seatManager_->UpdatePlayerState(start);
  roomInfo_.set_room_state(PLAYING);
  ActionQueue::AddAction([self = Ref(*this), cards = MBCardArrangement(start.playercards())](auto finished) {
    if (!self) return;
    self->deckController_->ClearTable();
    self->deckController_->DealCardToSeat(cards.GetListCard(), finished);
    self->controls_->ShowStart(false);
    SoundManager::PlaySound("e_CardShuffle");
    SoundManager::PlaySound("e_start");
  });
  checkNoInput_->StopCheckInputTime();
  checkNoInput_->StartCheckInputTime();
}

void MBGameManager::ReMainTimeNoti(const Common::MBRemainTimeNoti& notice) {
  const MBSeatController* own = seatManager_->GetMySeat();
  if (own && own->IsPlaying() && !own->IsSubmit()) {
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) help->Hide();  // his minute begins
    arrange_->ShowPanelArrangement(notice.remaintime(), roomInfo_.totaltime());
  } else {
    arrange_->ShowTimer(notice.remaintime(), roomInfo_.totaltime());
  }
}

void MBGameManager::CardArrangementUpdateRes(const Common::MBCardArangementUpdateRes& answer) {
  Indicator::Instance()->UnBlockUI();
  arrange_->AnswerCame();
  if (answer.result() == Common::MBCardArangementUpdateRes::SUCCESS) arrange_->OnChangeArrangementSuccess();
}

void MBGameManager::RequestSubmitCards(const MBCardArrangement& cards) {
  Network().RequestSubmitCards(cards);
  checkNoInput_->StopCheckInputTime();
}

void MBGameManager::SubmitCardRes(const Common::MBSubmitCardRes& answer) {
  Indicator::Instance()->UnBlockUI();
  arrange_->AnswerCame();
  if (answer.result() == Common::MBSubmitCardRes::SUCCESS) arrange_->OnCardSubmited();
}

void MBGameManager::SubmitCardUpdateNoti(const Common::MBSubmitCardUpdateNoti& notice) {
  seatManager_->SubmitCardNoti(notice.plazioid());
}

void MBGameManager::EndGameNoti(const Common::MBEndGameNoti& message) {
  arrange_->HideTimer();
  arrange_->OnCardSubmited();
  seatManager_->ShowEndGame(message);
}

void MBGameManager::Disconnect(const Common::DisconnectRoomToC& message) {
  seatManager_->Disconnect(message.seat_index(), message.is_disconnect());
}

void MBGameManager::RequestStartGame() { Network().RequestStartGame(); }

// ---- ways out -----------------------------------------------------------------------------------
void MBGameManager::ExitRoom(Return where) {
  ActionQueue::KillAll();
  isInitScene = true;
  if (ProcedureManager::leaveTable) ProcedureManager::leaveTable(where);
}

void MBGameManager::RequestExitGame(bool isPause) { Network().RequestExitGame(isPause); }

void MBGameManager::KickOut(const Aiocommon::AIOKickOutToC&) {  // he stays until his seat is taken
  if (ProcedureManager::tellInLobby) ProcedureManager::tellInLobby("@PopupMessage_AIOKickOutRoom");
}

void MBGameManager::ReloadGame() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->StartRestoreConnect();
}

void MBGameManager::OnReconnect(ConnectResult result) {
  switch (result) {
    case ConnectResult::OK:
    case ConnectResult::ReconnectRoom:  // the table begins anew, with what the server holds
      ActionQueue::KillAll();
      isInitScene = false;
      return AllinOneAssetBundleManager::OpenTable();
    case ConnectResult::Reconnect:
    case ConnectResult::ReconnectLobby:
      if (auto notice = WebGLVisibilityChangeEvent::Instance()) notice->ShowPopupKickOut();
      return ExitRoom(Return::InChannel);
    default:
      if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
      ExitRoom(Return::Login);
  }
}

void MBGameManager::OnPause(bool isPaused) {
  if (!isPaused) return;
  ActionQueue::KillAll();
  RequestExitGame(true);
}

// ---- talk ---------------------------------------------------------------------------------------
void MBGameManager::RequestChat(const std::string& text) {
  Network().RequestChat(QuenvarConfigData::Instance().CheckForbiddenWords(text));
}

void MBGameManager::RequestEmoticon(int index) { Network().RequestEmoticon(index); }

void MBGameManager::ChatMessage(const Common::ChatMessageToC& said) {
  const MBSeatController* seat = seatManager_->GetSeatBySeatIndex(said.seat_index());
  if (!seat) return;
  auto chat = ChatManagerCanvasUI::Instance();
  chat->ShowChatMessage(seat->PlayerInfo ? seat->PlayerInfo->nickname() : "", said.message());
  chat->ShowBubbleChat(said.message(), said.seat_index());
}

void MBGameManager::Emoticon(const Common::EmoticonToC& said) {
  ChatManagerCanvasUI::Instance()->ShowBubbleEmoticon(said.emoticon_type(), said.seat_index());
}

void MBGameManager::ExpressFeeling(const Common::ExpressFeelingToC& felt) {
  const int from = felt.from_seat_index(), to = felt.to_seat_index();
  if (!seatManager_->GetSeatBySeatIndex(from) || !seatManager_->GetSeatBySeatIndex(to)) return;
  ChatManagerCanvasUI::Instance()->ShowExpressFeeling(felt.feeling_type(), from, to);
}

// ---- invitations --------------------------------------------------------------------------------
void MBGameManager::RequestInvite() {
  if (!AllinOneAssetBundleManager::UseAssetBundle) return Network().RequestChannelUserList();
  inviting_.Begin();
  WebAPIManager::Instance()->GetFriendStatusList(
      MyInfo::Instance().PlazioID(), [self = Ref(*this)](const FriendStatusInfo* friends) {
        if (!self) return;
        self->inviting_.End();
        if (!friends) {
          PopupUtil::Tell(Translate("@PopupFriend_EmptyFriendList"));
          return;
        }
        Common::ChannelUserListToC users;
        for (const auto& user : friends->ConvertToChannelUserInfo(GameType::Tuvo)) *users.add_user_infos() = user;
        self->ShowChannelUserList(users);
      });
}

void MBGameManager::ShowChannelUserList(const Common::ChannelUserListToC& users) {
  if (RoomNetworkManager::showInvite) RoomNetworkManager::showInvite(users);
}

void MBGameManager::PlayerInviteResult(const Common::PlayerInviteResultToC& result) {
  const char* text = result.ret_code() == 0 ? "@popup_Message_InviteSuccess" : "@popup_Message_InviteFail";
  PopupUtil::Tell(Format(Translate(text), PlayerText(result.other_nickname())));
}

}  // namespace plazio
