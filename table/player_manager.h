// The seats of a table. The server counts them from 0; on every screen the player's own comes first, at the bottom, and
// the others follow in the order that the game has for so many.
#pragma once
#include "table/player_ui.h"

namespace plazio {

class PlayerManager : public Component {
 public:
  virtual std::vector<int> GetSeatOrder(int playerMaxCount) const = 0;  // places on the screen; the first one is 0
  virtual void SetGameStart();
  virtual void SetGameResult();
  virtual void SetGameResultEnd();
  virtual void SetBoss(int bossIndex);  // who may start the next game; below 0 nothing changes

  void SetRoomType(int playerMaxCount, RoomType roomType);                   // all seats are free again
  void SetUserSeat(int serverIndex) { User().serverIndex = serverIndex; }    // before anybody is seated
  PlayerUI* JoinPlayer(const PlayerUI::Data& player, bool isRoomStateWait);  // none: there is no place for him
  void LeavePlayer(int serverIndex);

  PlayerUI& User() const { return *playersUI_.front(); }
  PlayerUI* GetPlayerUI(int serverIndex) const;  // none: nobody sits there
  bool IsJoinedPlayer(int serverIndex) const { return GetPlayerUI(serverIndex); }
  int GetClientIndex(int serverIndex) const;  // -1: nobody sits there
  int GetServerIndex(int clientIndex) const;
  bool IsFull() const { return JoinedCount() >= static_cast<int>(playerSeatIndex_.size()); }
  bool IsAvailableGameStart(RoomType roomType) const;  // by this player

  void SetHostData(int hostIndex);
  void AllHideWaiting() {
    Each([](PlayerUI& seat) { seat.ShowWait(false); });
  }
  void AllHideBoss() {
    Each([](PlayerUI& seat) { seat.SetPlayerIsBoss(false); });
  }
  void AllHideTurnNotice() {
    Each([](PlayerUI& seat) { seat.ShowTurnNotice(false); });
  }
  void AllStopTimer() {
    Each([](PlayerUI& seat) { seat.StopTimer(); });
  }

 protected:
  template <class F> void Each(F&& f) const {  // those where somebody sits, the player's own first
    for (auto& seat : playersUI_) {
      if (seat->serverIndex >= 0) f(*seat);
    }
  }
  int BossIndex() const { return bossServerIndex_; }

 private:
  int JoinedCount() const;
  int bossServerIndex_ = -1;
  std::vector<int> playerSeatIndex_;      // the order of this room
  std::vector<Ref<PlayerUI>> playersUI_;  // by their places on the screen
  std::vector<CardSpaceInfo> cardSpaceList_;
  BOOST_DESCRIBE_CLASS(PlayerManager, (Component), (), (), (playersUI_, cardSpaceList_))
};

}  // namespace plazio
