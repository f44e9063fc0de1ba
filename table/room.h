// The interface of a table for RoomNetworkManager. Seat numbers are the server's.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

// NONE: ignored. RESERVE: the player leaves after the hand. CANCEL: the player has cancelled that. NOMONEY: the player
// has too little gold to stay.
enum class ExitType { NONE, IMMEDIATE, RESERVE, CANCEL, NOMONEY };

class IRoom {
 public:
  virtual PlayerCanvasUI* GetPlayerUI(int seat) const = 0;  // null if the seat is free, or its player doesn't show yet
  virtual bool IsResultOver() const { return true; }        // false while the result of the last hand shows
  // Whether the player on this seat takes no part in what the table still has to show, so that they can leave at once.
  virtual bool CanBeRemovedAtOnce(int) const { return false; }

  virtual void AddProc(Routine procedure) = 0;       // runs after everything that the table still has to show
  virtual void StopProcedure(bool isClear) = 0;      // isClear: also empties the queue
  virtual void LeaveRoom() { StopProcedure(true); }  // stops what the table still shows; sends nothing

  // ---- players
  // Removes another player, and marks the new boss and the new owner.
  virtual Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) = 0;
  // isReserve: the player leaves after this hand. False: the player has cancelled that.
  virtual void ExitReservePlayer(int seat, bool isReserve) = 0;
  virtual void Disconnect(int seat, bool isDisconnect) = 0;  // shows whether the player is disconnected
  virtual void AIOKickOutPlayer() {}  // the room's owner has removed this player; no confirmation is asked
  virtual void BossCanStartGame() {}  // this player is the boss: shows the start button

  // ---- chat
  virtual void Chatting(int seat, const std::string& message) = 0;
  virtual void Emoticon(int seat, int emoticon) = 0;
  virtual void ExpressFeeling(int from, int to, int feeling) = 0;  // an emoticon flies from one player to another
  virtual void CloseChatAndEmoticons() = 0;                        // they cover the player's cards

  // See PlayerCanvasUI::isUpToDate.
  bool IsTakenAndUpToDate(int seat) const {
    const PlayerCanvasUI* player = GetPlayerUI(seat);
    return player && player->isUpToDate;
  }

 protected:
  ~IRoom() = default;
};

}  // namespace plazio
