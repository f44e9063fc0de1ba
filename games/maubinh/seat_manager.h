#pragma once
#include "games/maubinh/seat.h"
#include "table/chat_bubbles.h"

namespace plazio {

// The four seats of the Mau binh table. The local player's seat is always at the same position on the screen, and the
// others follow around the table.
class MBSeatManager : public Singleton<MBSeatManager>, public IChatSeat {
 public:
  static constexpr int seatCount = 4;
  std::vector<Ref<MBSeatController>> listSeatController;  // by seat index

  // Seats the players. Players who are not in the list keep their seats. Returns false and changes nothing if the local
  // player is not in the list.
  bool UpdateListPLayer(const google::protobuf::RepeatedPtrField<Common::MBRoomPlayerInfo>& players);
  // Ignores another player who is given the local player's seat.
  void AddPlayerToRoom(const Common::MBRoomPlayerInfo& info);

  void RemovePlayer(int seatIndex);
  void SetHostIndex(int seatIndex);  // marks the owner of the room
  void SetBossIndex(int seatIndex);  // marks the player who can start the next hand

  MBSeatController* GetSeatBySeatIndex(int seatIndex) const;         // null if there is no such seat
  MBSeatController* GetSeatByID(const std::string& plazioId) const;  // null if the player is not at this table
  MBSeatController* GetMySeat() const;                               // null until the local player is seated
  int GetMySeatIndex() const;                                        // -1 until the local player is seated

  int PlayerCount() const;                                    // includes those who only watch
  bool IsFull() const { return PlayerCount() == seatCount; }  // ignores that a room can allow fewer players
  bool IsAbleToPlay() const { return PlayerCount() >= 2; }

  // Marks a player who leaves after this hand. Also plays a sound if it is the local player.
  void ExitReservePlayer(int seatIndex, bool isReserve);
  void UpdatePlayerState(const Common::StartGameToC& start);  // sets who plays and who only watches
  // Marks a player who finished arranging. If the player is not at this table, reconnects to get the server's state.
  void SubmitCardNoti(const std::string& plazioId);
  void Disconnect(int seatIndex, bool isDisconnect);     // shows whether the player is disconnected
  Vec2 GetPosAvatarBySeatIndex(int seatIndex) override;  // in world units

  void ShowEndGame(const Common::MBEndGameNoti& message);  // after the queued actions

  void AwakeEx() override { UpdateSeatIndex(/*mySeat=*/0); }  // until the server sends the local player's seat
  void OnFirstFrame() override;  // sets ChatSeat, so that the chat bubbles appear at these seats

 private:
  // Fills listSeatController. `mySeat` is the local player's seat index.
  void UpdateSeatIndex(int mySeat);
  Routine AnimationEndGame(Common::MBEndGameNoti message);  // ends when the table is cleared
  // If the local player's rows are not compared, `isOutcomeHidden` is true, and no row shows whether it won.
  Routine RevealRowByRow(std::vector<Ref<MBSeatController>> seats, bool isOutcomeHidden);
  // Used if all players, or all but one, have a natural. No rows are compared then.
  Routine RevealAllRows(std::vector<Ref<MBSeatController>> seats);
  Ref<Object> seatsParent_;  // its last child is the local player's seat
  FIELDS(MBSeatManager, Component, seatsParent_)
};

}  // namespace plazio
