// A seat, free or taken: its player, the marks that show their state, and the turn timer. It has no cards. PlayerUI
// adds them, and tables that place cards elsewhere use this class as it is.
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
    std::string userId;    // only used to find the local player's seat
    std::string plazioId;  // identifies the player in requests
    PlayerText nickname;
    std::string photoPath;
    float level = -1;  // the fraction is the progress to the next level
    PlayerState state = PlayerState::NONE;
    int64_t gameMoney = 0;                         // the player's gold
    int64_t changeMoney = 0, roomChangeMoney = 0;  // unused
    int sex = 0;                                   // 2 is a woman
    int vipType = 0;                               // VIP level; 0 means none
    bool isExitReserve = false;                    // the player leaves after this hand
    bool isDisconnect = false, isMobile = false;
    std::vector<CardData> handCards;  // the cards in the message; not updated later

    template <class PlayerInfo>
    static Data FromMessage(const PlayerInfo& info);  // accepts the player info of any game's messages
  };

  int clientIndex = 0;   // seat position: 0 is the local player's, the others follow counter-clockwise
  int serverIndex = -1;  // seat index; -1 if the seat is free
  Data player;
  // False while the seat still shows an old state, because its player left or the client reconnected.
  bool isSeatUpToDate = true;

  bool IsUser() const { return clientIndex == 0; }  // whether this is the local player's seat
  // Returns false for a player who waits for the next hand, folded, or has no cards left.
  bool IsPlaying() const { return player.state == PlayerState::PLAYER; }

  virtual void Reset();  // frees the seat
  // Shows this player on the seat, without the owner's mark. `enableShowWait` allows the mark of a player who waits for
  // the next hand.
  virtual void SitDown(const Data& data, bool enableShowWait);
  virtual void SetLocationInfo(RoomType) {}  // prepares the seat for this type of room
  virtual void SetGameStart() { SetPlayerIsBoss(false); }
  virtual void SetGameResult() {}  // the hand is over, and its result follows
  virtual void SetGameResultEnd() { SetPlayerIsBoss(false); }

  void SetState(PlayerState state) { player.state = state; }  // does not change the marks
  virtual void SetGameMoney(int64_t money);                   // also sets player.gameMoney
  void ShowDisconnect(bool isShow);        // also dims the avatar; player.isDisconnect stays the same
  void ExitReservePlayer(bool isReserve);  // marks a player who leaves after this hand; also sets player.isExitReserve
  void SetPlayerIsHost(bool isHost) { Show(hostMark_, isHost); }  // marks the room's owner
  void SetPlayerIsBoss(bool isBoss) { Show(bossMark_, isBoss); }  // marks who may start the next hand
  void ShowTurnMark(bool isPlayersTurn);                          // shows or hides the turn mark, not the timer
  void ShowWait(bool isShow) { Show(waiting_, isShow); }          // marks a player who waits for the next hand
  void PlayBettingSound(BettingType betting) const;  // in a man's or a woman's voice, depending on player.sex
  // Moves the progress bar. If the player reached a new whole level, also updates the level and returns true.
  virtual bool RefreshLevel(float newLevel, bool isShowAnimation);
  Vec2 AvatarPositionOnTable() const { return PositionOnTable(avatar_->object); }
  static Vec2 PositionOnTable(const Object& part);  // relative to the centre of the table

  // Starts the turn timer, a ring that runs empty. The turn lasts `maxTime` seconds, and `flowTime` of them have
  // already passed. The last five seconds tick. At the local player's seat, this also closes the chat, the help and
  // similar popups, and starts the AFK check.
  void StartTimer(float maxTime, float flowTime, std::function<void()> endCallback = {});
  void StopTimer();                 // also hides the timer, without calling its endCallback
  float GetRemainingTimer() const;  // in seconds; 0 if no timer is running

  void OnCreated() override { Reset(); }
  void OnFrame() override;  // lets the mark of a waiting player blink

 protected:
  // Shows or hides a mark. Many templates have only some of the marks; the others are null.
  template <class W> static void Show(const Ref<W>& mark, bool isShow) {
    if (mark) mark->object.SetActive(isShow);
  }
  Ref<Label> gold_;
  OptionalRef<Widget> bossMark_;

 private:
  void ShowLevel();
  Routine RunTimer(float maxTime, float flowTime, std::function<void()> endCallback);
  RunningRoutine timer_;
  double timerEndsAt_ = 0;      // in GameTime
  bool isPlayersTurn_ = false;  // while true, turnPlate_ shows the remaining seconds
  Ref<Object> group_;           // hidden while the seat is free
  Ref<Label> nickname_;
  OptionalRef<Label> lbLevel_;
  Ref<RoomAvatar> avatar_;
  OptionalRef<Sprite> levelIcon_, spriteVip_, timerGauge_;
  OptionalRef<Widget> disconnect_, mobileMark_, hostMark_, exitReserve_, turnNotice_, waiting_;
  OptionalRef<LevelProgressBar> progressBar_;
  OptionalRef<TableNotice> turnPlate_;  // the table's notice; says "your turn"; null at other players' seats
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
