// Who sits at a seat, the marks that say what he is and does, and his clock. It knows no cards: tables whose cards lie
// somewhere else use it as it is.
#pragma once
#include "core/game_ids.h"
#include "table/cards.h"
#include "table/room_avatar.h"
#include "table/table_notice.h"
#include "widgets/small_effects.h"

namespace plazio {

class PlayerCanvasUI : public Component {
 public:
  struct Data {
    int seatIndex = -1;
    std::string userId, plazioId;
    PlayerText nickname;
    std::string photoPath;
    float level = -1;  // the fraction is the way to the next one
    PlayerState state = PlayerState::NONE;
    int64_t gameMoney = 0, changeMoney = 0, roomChangeMoney = 0;
    int sex = 0, vipType = 0;
    bool isExitReserve = false, isDisconnect = false, isMobile = false;
    std::vector<CardData> handCards;

    template <class PlayerInfo>
    static Data FromMessage(const PlayerInfo& info);  // what any game's server tells of a player
  };

  int clientIndex = 0;   // where it is on the screen: 0 is the player's own, the others follow against the clock
  int serverIndex = -1;  // -1: free
  Data player;
  bool isUpToDate = true;  // false: he has left, or the line was lost, and what is newer has still to be shown

  bool IsUser() const { return clientIndex == 0; }
  bool IsPlaying() const { return player.state == PlayerState::PLAYER; }

  virtual void Reset();  // it is free
  virtual void SitDown(const Data& data, bool enableShowWait);
  virtual void SetLocationInfo(RoomType) {}  // before anybody sits down in a room
  virtual void SetGameStart() { SetPlayerIsBoss(false); }
  virtual void SetGameResult() {}
  virtual void SetGameResultEnd() { SetPlayerIsBoss(false); }

  void SetState(PlayerState state) { player.state = state; }
  virtual void SetGameMoney(int64_t money);
  void ShowDisconnect(bool isShow);
  void ExitReservePlayer(bool isReserve);
  void SetPlayerIsHost(bool isHost) { Show(hostMark_, isHost); }
  void SetPlayerIsBoss(bool isBoss) { Show(bossMark_, isBoss); }
  void ShowTurnNotice(bool isShow);
  void ShowWait(bool isShow) { Show(waiting_, isShow); }
  void PlayBettingSound(BettingType betting) const;
  virtual bool RefreshLevel(float newLevel, bool isShowAnimation);  // he has reached another one
  Vec2 AvatarPosition() const { return PositionOnTable(avatar_->object); }
  static Vec2 PositionOnTable(const Object& part);  // where it is, as seen from the middle of the table

  // The clock: its ring runs empty, and the last five seconds tick. flowTime: seconds that are gone already
  void StartTimer(float maxTime, float flowTime, std::function<void()> endCallback = {});
  void StopTimer();
  float GetRemainingTimer() const;  // seconds; 0: no clock runs

  void OnCreated() override { Reset(); }
  void OnFrame() override;

 protected:
  template <class W> static void Show(const Ref<W>& mark, bool isShow) {  // many seats do without some of them
    if (mark) mark->object.SetActive(isShow);
  }
  Ref<Label> gold_;
  OptionalRef<Widget> bossMark_;

 private:
  void ShowLevel();
  Routine RunTimer(float maxTime, float flowTime, std::function<void()> endCallback);
  RunningRoutine timer_;
  double timerEndsAt_ = 0;
  bool isOnTurn_ = false;
  Ref<Object> group_;  // all that shows a player
  Ref<Label> nickname_;
  OptionalRef<Label> lbLevel_;
  Ref<RoomAvatar> avatar_;
  OptionalRef<Sprite> levelIcon_, spriteVip_, timerGauge_;
  OptionalRef<Widget> disconnect_, hostMark_, exitReserve_, mobileMark_, turnNotice_, waiting_;
  OptionalRef<LevelProgressBar> progressBar_;
  OptionalRef<TableNotice> turnPlate_;  // of the own seat: says that it is his turn
  FIELDS(PlayerCanvasUI, Component, clientIndex, group_, nickname_, gold_, lbLevel_, avatar_, levelIcon_, spriteVip_,
         timerGauge_, disconnect_, hostMark_, bossMark_, exitReserve_, mobileMark_, turnNotice_, waiting_, progressBar_,
         turnPlate_)
};

template <class PlayerInfo> PlayerCanvasUI::Data PlayerCanvasUI::Data::FromMessage(const PlayerInfo& info) {
  constexpr int mobile = 1;
  Data data{.seatIndex = info.seat_index(),
            .userId = info.user_id(),
            .plazioId = info.plazio_id(),
            .nickname = info.nickname(),
            .photoPath = info.photo_path(),
            .level = info.level(),
            .state = ParsePlayerState(info.player_type()),
            .gameMoney = info.game_money(),
            .changeMoney = 0,
            .roomChangeMoney = 0,
            .sex = info.sex(),
            .vipType = info.vip_type(),
            .isExitReserve = info.is_exit_reserve(),
            .isDisconnect = info.is_disconnect(),
            .isMobile = info.device_type() == mobile,
            .handCards = {}};
  if constexpr (requires { info.room_change_money(); }) {
    data.changeMoney = info.change_money();
    data.roomChangeMoney = info.room_change_money();
  }
  if constexpr (requires { info.hand_cards().begin(); }) {
    data.handCards = CardData::ConvertCardList(info.hand_cards());
  }
  return data;
}

}  // namespace plazio
