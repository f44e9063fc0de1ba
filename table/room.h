// The interface of a table for RoomNetworkManager. Seats are given as seat indexes.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

enum class ExitType {
  NONE,  // ignored
  IMMEDIATE,
  RESERVE,  // the player leaves after this hand
  CANCEL,   // cancels a RESERVE; the player stays
  NOMONEY   // the player has too little gold to stay
};

class IRoom {
 public:
  virtual PlayerCanvasUI* GetPlayerUI(int seat) const = 0;  // null if the seat is free or its player is not visible yet
  // Returns false while the result of a hand is visible. Procedures that remove a player wait until the result is over.
  // Tables that show the result in a queued procedure need no override, since the next procedure starts after it.
  virtual bool IsResultOver() const { return true; }
  // Whether the player on this seat can be removed without waiting for the queued procedures.
  virtual bool CanRemoveWithoutQueue(int /*seat*/) const { return false; }

  virtual void AddProc(Routine procedure) = 0;   // runs after the earlier procedures
  virtual void StopProcedure(bool isClear) = 0;  // `isClear` also empties the queue
  // Only resets the table. RoomNetworkManager::Leave calls this and opens the next scene.
  virtual void LeaveRoom() { StopProcedure(/*isClear=*/true); }

  // ---- players
  // Removes another player and marks the new boss and the new owner.
  virtual Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) = 0;
  // Shows whether the player leaves after this hand.
  virtual void ExitReservePlayer(int seat, bool isReserve) = 0;
  virtual void Disconnect(int seat, bool isDisconnect) = 0;  // shows whether the player is disconnected
  virtual void AIOKickOutPlayer() {}  // shows that the room's owner removes the local player after this hand
  virtual void BossCanStartGame() {}  // shows the start button to the local player

  // ---- shows what players sent to the chat
  virtual void Chatting(int seat, const std::string& message) = 0;
  virtual void Emoticon(int seat, int emoticon) = 0;
  virtual void ExpressFeeling(int from, int to, int feeling) = 0;  // an emoticon flies from one player to another
  virtual void CloseChatPanels() = 0;  // the chat and emoticon panels cover the local player's cards

  // Returns false if the seat is free or doesn't show the server's newest state yet.
  bool HasUpToDatePlayer(int seat) const {
    const PlayerCanvasUI* player = GetPlayerUI(seat);
    return player && player->isSeatUpToDate;
  }

 protected:
  ~IRoom() = default;
};

}  // namespace plazio
