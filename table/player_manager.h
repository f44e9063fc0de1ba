// Who sits where at a table. The server counts seats from 0; on every screen the player's own comes first, at the
// bottom, and the others follow in the order that the game has for so many. Where cards lie, the seats know.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

class PlayerManager : public Component {  // a game derives Seats<its seat>, below
 public:
  virtual std::vector<int> GetSeatOrder(int playerMaxCount) const = 0;  // places on the screen; the first one is 0
  virtual void SetGameStart();
  virtual void SetGameResult();
  virtual void SetGameResultEnd();
  virtual void SetBoss(int bossIndex);  // who may start the next game; below 0 nothing changes

  void SetRoomType(int playerMaxCount, RoomType roomType);                    // all seats are free again
  void SetUserSeat(int serverIndex) { User().serverIndex = serverIndex; }     // before anybody is seated
  bool JoinPlayer(const PlayerCanvasUI::Data& player, bool isRoomStateWait);  // false: there is no place for him
  void LeavePlayer(int serverIndex);

  PlayerCanvasUI& User() const { return *playersUI_.front(); }
  PlayerCanvasUI* GetPlayerUI(int serverIndex) const;              // none: nobody sits there
  PlayerCanvasUI* GetPlayerUI(const std::string& plazioId) const;  // none: he does not sit here
  bool IsJoinedPlayer(int serverIndex) const { return GetPlayerUI(serverIndex); }
  int GetClientIndex(int serverIndex) const;  // -1: nobody sits there
  int GetServerIndex(int clientIndex) const;
  int PlayerCount() const;
  int BossSeat() const { return bossServerIndex_; }
  bool IsFull() const { return PlayerCount() >= static_cast<int>(playerSeatIndex_.size()); }
  static int MinPlayers(RoomType roomType) { return roomType == RoomType::Poker5 ? 3 : 2; }
  bool HasEnoughPlayers(RoomType roomType) const { return PlayerCount() >= MinPlayers(roomType); }
  bool IsAvailableGameStart(RoomType roomType) const;  // by this player

  void SetHostData(int hostIndex);
  // He alone is on turn. flowTime: seconds that are gone already
  virtual void StartTurn(int serverIndex, float maxTime, float flowTime);
  void AllHideWaiting() {
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.ShowWait(false); });
  }
  void AllHideBoss() {
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.SetPlayerIsBoss(false); });
  }
  void AllHideTurnNotice() {
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.ShowTurnNotice(false); });
  }
  void AllStopTimer() {
    ForEachPlayer([](PlayerCanvasUI& seat) { seat.StopTimer(); });
  }

  template <class F> void ForEachPlayer(F&& f) const {  // those where somebody sits, the player's own first
    for (auto& seat : playersUI_) {
      if (seat->serverIndex >= 0) f(*seat);
    }
  }

 protected:
  virtual void OnTurnTimeOut() {}  // the player's own

 private:
  PlayerCanvasUI* SeatUIFor(int serverIndex) const;  // where that seat shows, counted from the player's own
  int bossServerIndex_ = -1;
  std::vector<int> playerSeatIndex_;            // the order of this room
  std::vector<Ref<PlayerCanvasUI>> playersUI_;  // by their places on the screen
  BOOST_DESCRIBE_CLASS(PlayerManager, (Component), (), (), (playersUI_))
};

// The seats of a game, by their own type.
template <class Seat> class Seats : public PlayerManager {
 public:
  Seat& User() const { return dynamic_cast<Seat&>(PlayerManager::User()); }
  template <class Who> Seat* GetPlayerUI(const Who& who) const {
    return dynamic_cast<Seat*>(PlayerManager::GetPlayerUI(who));
  }
  template <class F> void ForEachPlayer(F&& f) const {
    PlayerManager::ForEachPlayer([&](PlayerCanvasUI& seat) { f(dynamic_cast<Seat&>(seat)); });
  }

 private:
  BOOST_DESCRIBE_CLASS(Seats, (PlayerManager), (), (), ())
};

}  // namespace plazio
