// The four seats of the Mau binh table. The player's own seat is always at the same position on the screen, and the
// others follow around the table.
#pragma once
#include "games/maubinh/seat.h"
#include "table/chat_bubbles.h"

namespace plazio {

class MBSeatManager : public Singleton<MBSeatManager>, public IChatSeat {
 public:
  static constexpr int seatCount = 4;
  std::vector<Ref<MBSeatController>> listSeatController;  // by seat number on the server

  // Puts the players on their seats. Returns false and changes nothing if the player on this device is not in the list.
  bool UpdateListPLayer(const google::protobuf::RepeatedPtrField<Common::MBRoomPlayerInfo>& players);
  // Puts the player on their seat. Nobody else can take the seat of the player on this device.
  void AddPlayerToRoom(const Common::MBRoomPlayerInfo& info);

  void RemovePlayer(int seatIndex);  // also removes the player's cards
  void SetHostIndex(int seatIndex);  // marks the owner of the room
  void SetBossIndex(int seatIndex);  // marks the player who can start the next game

  MBSeatController* GetSeatBySeatIndex(int seatIndex) const;         // null: no such seat
  MBSeatController* GetSeatByID(const std::string& plazioId) const;  // null: not at this table
  MBSeatController* GetMySeat() const;                               // null: the player has no seat
  int GetMySeatIndex() const;                                        // -1: the player has no seat
  int PlayerCount() const;                                           // with those who only watch
  bool IsFull() const { return PlayerCount() == seatCount; }         // a room can also allow fewer players
  bool IsAbleToPlay() const { return PlayerCount() >= 2; }           // there are enough players for a game

  void ExitReservePlayer(int seatIndex, bool isReserve);      // `isReserve`: the player leaves after this game
  void UpdatePlayerState(const Common::StartGameToC& start);  // sets who plays and who only watches
  // Marks a player who has finished arranging. If the player is not at this table, reconnects.
  void SubmitCardNoti(const std::string& plazioId);
  void Disconnect(int seatIndex, bool isDisconnect);     // marks a player whose connection is lost
  Vec2 GetPosAvatarBySeatIndex(int seatIndex) override;  // in world units

  void ShowEndGame(const Common::MBEndGameNoti& message);  // queues the reveal of the hands and the result

  void AwakeEx() override { UpdateSeatIndex(0); }  // provisional, until the server has sent the own seat's number
  void OnFirstFrame() override;                    // lets the chat show its bubbles at the seats

 private:
  // Fills listSeatController. `mySeat`: the player's own seat number on the server. This seat is always at the same
  // position on the screen.
  void UpdateSeatIndex(int mySeat);
  Routine AnimationEndGame(Common::MBEndGameNoti message);  // reveals the hands, shows the result and clears the table
  // `isOutcomeHidden`: shows no wins and losses, because the player on this device takes no part in the comparison.
  Routine RevealHandByHand(std::vector<Ref<MBSeatController>> seats, bool isOutcomeHidden);
  // Used if all players, or all but one, have a natural, because then no hands are compared.
  Routine RevealAllHands(std::vector<Ref<MBSeatController>> seats);
  Ref<Object> seatsParent_;  // its last child is the player's own seat
  FIELDS(MBSeatManager, Component, seatsParent_)
};

}  // namespace plazio
