// What the server's road to a table asks of it: see RoomNetworkManager. Seats are counted as the server does.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

enum class ExitType { NONE, IMMEDIATE, RESERVE, CANCEL, NOMONEY };  // how a player goes: RESERVE after the hand

class IRoom {
 public:
  virtual PlayerCanvasUI* GetPlayerUI(int seat) const = 0;  // none: nobody sits there, or not yet
  virtual bool IsResultOver() const { return true; }        // false: he still reads what the last hand has brought
  virtual bool IsSpectator(int) const { return false; }     // nothing that the table still shows is about this player

  virtual void AddProc(Routine procedure) = 0;       // in its turn, after what the table still shows
  virtual void StopProcedure(bool isClear) = 0;      // and with isClear forgets what would have followed
  virtual void LeaveRoom() { StopProcedure(true); }  // the player goes

  // ---- what becomes of who sits there
  virtual Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) = 0;  // another one
  virtual void ExitReservePlayer(int seat, bool isReserve) = 0;                   // he leaves after this hand
  virtual void Disconnect(int seat, bool isDisconnect) = 0;
  virtual void AIOKickOutPlayer() {}  // the player, by whose room it is: he has no say in it
  virtual void BossCanStartGame() {}

  // ---- what they say
  virtual void Chatting(int seat, const std::string& message) = 0;
  virtual void Emoticon(int seat, int emoticon) = 0;
  virtual void ExpressFeeling(int from, int to, int feeling) = 0;
  virtual void CloseChat() = 0;  // the player's own panels, which lie over his cards

  bool IsSeated(int seat) const {  // by whoever the server speaks of now
    const PlayerCanvasUI* player = GetPlayerUI(seat);
    return player && player->isUpToDate;
  }

 protected:
  ~IRoom() = default;
};

}  // namespace plazio
