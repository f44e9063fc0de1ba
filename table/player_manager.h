// The seats of a table and their players. PlayerManager converts seat indexes (serverIndex) to seat positions
// (clientIndex). The local player always sits at position 0, at the bottom. The other players' positions depend on the
// game and on the number of seats. Games derive from GamePlayerManager, below.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

class PlayerManager : public Component {
 public:
  // Returns the clientIndex of each seat in a room with this many seats. The first is the local player's (0); the
  // others follow in the server's order.
  virtual std::vector<int> GetSeatOrder(int playerMaxCount) const = 0;
  // ---- phases of a hand, for all seats; see ProcedureManager
  virtual void SetGameStart();      // removes the cards and the boss's mark
  virtual void SetGameResult();     // the hand is over; ends the turn, and keeps the cards
  virtual void SetGameResultEnd();  // the result was shown; removes the cards and the boss's mark

  virtual void SetBoss(int serverIndex);  // marks who may start the next hand; ignores an index below 0

  void SetRoomType(int playerMaxCount, RoomType roomType);  // arranges the seats, and frees them all
  // Sets the local player's seat index. Call this before the first JoinPlayer, since the other players' seat positions
  // depend on it.
  void SetUserSeat(int serverIndex) { User().serverIndex = serverIndex; }
  // Adds a player, or replaces the player with the same seat index. Returns false if there is no free seat position.
  // `isRoomStateWait` says that no hand is in progress, so nobody is marked as waiting for the next hand.
  bool JoinPlayer(const PlayerCanvasUI::Data& player, bool isRoomStateWait);
  void LeavePlayer(int serverIndex);

  PlayerCanvasUI& User() const { return *playersUI_.front(); }     // the local player's seat
  PlayerCanvasUI* GetPlayerUI(int serverIndex) const;              // null if the seat is free
  PlayerCanvasUI* GetPlayerUI(const std::string& plazioId) const;  // null if the player is not at this table
  bool IsJoinedPlayer(int serverIndex) const { return GetPlayerUI(serverIndex); }  // only tests use it
  int GetClientIndex(int serverIndex) const;                                       // -1 if the seat is free
  int GetServerIndex(int clientIndex) const;                                       // -1 if the seat is free
  int PlayerCount() const;
  int BossServerIndex() const { return bossServerIndex_; }  // -1 if there is no boss yet
  bool IsFull() const { return PlayerCount() >= static_cast<int>(playerSeatIndex_.size()); }
  static int MinPlayers(RoomType roomType) { return roomType == RoomType::Poker5 ? 3 : 2; }
  bool HasEnoughPlayers(RoomType roomType) const { return PlayerCount() >= MinPlayers(roomType); }
  // Whether the local player is the boss and there are enough players to start a hand.
  bool IsAvailableGameStart(RoomType roomType) const;

  void SetHostData(int serverIndex);  // marks the room's owner
  // Starts this seat's turn and stops the timers of all others, but keeps their turn marks (see AllHideTurnNotice). The
  // turn lasts `maxTime` seconds, and `flowTime` of them have already passed.
  virtual void StartTurn(int serverIndex, float maxTime, float flowTime);
  void AllHideWaiting() {  // unused; hides the marks of players who wait for the next hand
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.ShowWait(false); });
  }
  void AllHideBoss() {  // hides only the mark; the boss stays the same
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.SetPlayerIsBoss(false); });
  }
  void AllHideTurnNotice() {  // hides the turn marks, but not the timers
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.ShowTurnMark(false); });
  }
  void AllStopTimer() {  // also hides the timers
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.StopTimer(); });
  }

  // Skips free seats. The local player comes first.
  template <class F> void ForEachPlayer(F&& f) const {
    for (auto& seat : playersUI_) {
      if (seat->serverIndex >= 0) f(*seat);
    }
  }

 protected:
  // Is called when the local player's turn times out. Games send the server an automatic move or the timeout.
  virtual void SendMoveOnTimeOut() {}

 private:
  PlayerCanvasUI* SeatUIEvenIfFree(int serverIndex) const;  // the object that shows this seat, also if it is free
  int bossServerIndex_ = -1;
  std::vector<int> playerSeatIndex_;            // the result of GetSeatOrder for this room
  std::vector<Ref<PlayerCanvasUI>> playersUI_;  // by seat position
  BOOST_DESCRIBE_CLASS(PlayerManager, (Component), (), (), (playersUI_))
};

// PlayerManager with the seat class of one game.
template <class Seat> class GamePlayerManager : public PlayerManager {
 public:
  Seat& User() const { return dynamic_cast<Seat&>(PlayerManager::User()); }
  template <class Key> Seat* GetPlayerUI(const Key& serverIndexOrPlazioId) const {
    return dynamic_cast<Seat*>(PlayerManager::GetPlayerUI(serverIndexOrPlazioId));
  }
  template <class F> void ForEachPlayer(F&& f) const {
    PlayerManager::ForEachPlayer([&](PlayerCanvasUI& seat) { f(dynamic_cast<Seat&>(seat)); });
  }

 private:
  BOOST_DESCRIBE_CLASS(GamePlayerManager, (PlayerManager), (), (), ())
};

}  // namespace plazio
