// The four seats of the Mau binh table. The player always sits in the same place, and the others follow round the
// table.
#pragma once
#include "games/maubinh/seat.h"
#include "table/chat_bubbles.h"

namespace plazio {

class MBSeatManager : public Singleton<MBSeatManager>, public IChatSeat {
 public:
  static constexpr int seatCount = 4;
  std::vector<Ref<MBSeatController>> listSeatController;  // by their numbers on the server

  // False, and nothing has changed, when the player is not among them.
  bool UpdateListPLayer(const google::protobuf::RepeatedPtrField<Common::MBRoomPlayerInfo>& players);
  void AddPlayerToRoom(const Common::MBRoomPlayerInfo& info);
  void RemovePlayer(int seatIndex);
  void SetHostIndex(int seatIndex);
  void SetBossIndex(int seatIndex);

  MBSeatController* GetSeatBySeatIndex(int seatIndex) const;         // none for a number that is no seat
  MBSeatController* GetSeatByID(const std::string& plazioId) const;  // none: nobody there is called so
  MBSeatController* GetMySeat() const;
  int GetMySeatIndex() const;  // -1: he does not sit here
  int PlayerCount() const;     // of players
  bool IsFull() const { return PlayerCount() == seatCount; }
  bool IsAbleToPlay() const { return PlayerCount() >= 2; }

  void ExitReservePlayer(int seatIndex, bool isReserve);
  void UpdatePlayerState(const Common::StartGameToC& start);
  void SubmitCardNoti(const std::string& plazioId);
  void Disconnect(int seatIndex, bool isDisconnect);
  Vec2 GetPosAvatarBySeatIndex(int seatIndex) override;

  void ShowEndGame(const Common::MBEndGameNoti& message);  // after what happens on the table now

  void AwakeEx() override { UpdateSeatIndex(0); }
  void OnFirstFrame() override;

 private:
  void UpdateSeatIndex(int mySeat);
  Routine AnimationEndGame(Common::MBEndGameNoti message);
  Routine RevealHandByHand(std::vector<Ref<MBSeatController>> seats, bool isWatching);
  Routine RevealAllHands(std::vector<Ref<MBSeatController>> seats);  // at most one of them has no natural
  Ref<Object> seatsParent_;                                          // its last child is the player's own place
  FIELDS(MBSeatManager, Component, seatsParent_)
};

}  // namespace plazio
