// The seats of the rummy table, and whose turn it is. The server numbers the seats from 0. On the screen the player's
// own seat comes first, at the bottom, and the others follow in the server's order.
#pragma once
#include "games/rummy/seat.h"
#include "table/chat_bubbles.h"
#include "toolkit/base_controller.h"

namespace plazio {

// Shows the mission's multiplier. The mark moves to each player who steals a card.
class RummyMultiMark : public Component {
 public:
  static constexpr float BEGIN_SIZE = 5;      // scale from which the mark shrinks to 1
  static constexpr Seconds SHOW_TIME = 0.5s;  // until the mark has shrunk
  void SetMultiText(int multiNumber);         // below 2: hidden
  // Shrinks the mark in the middle of its parent, and then calls `callback`.
  void Show(std::function<void()> callback);

 private:
  Ref<Label> multiText_;
  FIELDS(RummyMultiMark, Component, multiText_)
};

class RummyTableController : public BaseControllerSingleTon<RummyTableController>, public IChatSeat {
 public:
  static constexpr int maxSeats = 4;

  // Replaces the players, their marks, and the cards on the table. The player's own hand does not change.
  void UpdateRoomState(const Kimbo::RummyRoomStateInfo& info);
  void UpdateSeatByInfo(int seatPos, const Kimbo::RummyPlayerInfo* info);  // null: the seat is free
  void ClearTable();                                                       // between hands; the players stay
  void GameStart(const Kimbo::RummyGameStartedNoti& data);  // updates the marks; the deck deals the cards

  // ---- marks; each is at one seat at most
  void UpdateMissionMark(int missionSeat, int missionMulti);  // seat -1: no player has it yet
  void UpdateStarterMark(const std::string& starterId);       // the player who has begun the hand
  void UpdateHostMark(int hostIndex);                         // the mark of the room's owner
  void UpdateSeatTurnMark(const std::string& playerId);       // empty: no player is on turn
  // Starts the player's turn timer, and stops the others. `time`: milliseconds that remain of `totalTime`;
  // 0: stops all timers.
  void UpdateRemainTime(const std::string& playerId, int time, int totalTime);
  void ResetAllTimer();  // stops and hides the turn timers
  // Shows who has laid down a meld or is burned.
  void UpdateHandcardState(const std::string& playerId, RummyPlayerHandCardState state);
  void UpdateRequestToLeaveMark(int seatPos, bool isRequested);  // the player leaves after this hand; plays a sound
  void UpdateDisconnectMark(int seatPos, bool isDisconnected);   // does nothing if the seat is free

  // ---- moving cards
  // Moves melds from the player's hand to the table. Returns the time until they have arrived.
  Seconds AddCardsToLaydownZone(const std::string& playerId, const std::vector<RummyMeld>& melds);
  // Moves cards that are laid off from the hand to the table. Returns the time until they have arrived.
  Seconds AddCardsToLaydownZone(const std::string& playerId, const RummyCards& cards);
  // Moves a discard to the thief's hand, where it forms a meld with `cardsToBeMelds`. If these are empty, it takes two
  // hidden cards. Returns false if the discard or the other cards are not there.
  bool MoveStolenCardToThief(const std::string& beStolenId, const std::string& thiefId, const RummyCard& info,
                             const RummyCards& cardsToBeMelds);
  // After a steal, the server can move an earlier discard to the player whose card was stolen.
  void MoveDiscardCardAfterHaveSteal(const RummyCard& info, const std::string& beStolenId);
  void ShowAllCards(const Kimbo::RummyGameEndNoti& data);          // reveals the cards of the other players
  RummyCardUI* GetDiscardCardByInfo(const RummyCard& info) const;  // null: not among the discards

  // ---- lookups. Seats in arguments are those of the server.
  RummySeatController& GetSeatOnTable(int seatPos) const;
  RummySeatController* GetSeatOnTable(const std::string& playerId) const;  // null: not at this table
  // Converts the server's seat number to the index on the screen. There, 0 is the player's own seat.
  int GetSeatPosOnTable(int seatPos) const;
  int GetSeatPosOnTable(const std::string& playerId) const;  // the same index for a player; -1: not at this table
  std::string GetPlayerID(int serverSeatPos) const;          // empty: nobody sits there
  RummySeatController* GetCurrentTurnSeat() const;           // null: nobody is on turn
  int GetServerSeatPos(const std::string& playerId) const;   // -1: not at this table
  Kimbo::RummyPlayerInfo* GetPlayerInfo(const std::string& playerId);      // null: not at this table
  Kimbo::RummyPlayerInfo* GetPlayerInfo(int seatPos);                      // null: the seat is free
  RummySeatController& GetUserSeat() const { return *seatList_.front(); }  // of the player on this device
  int GetUserSeatPosition() const { return userSeatPosition_; }            // the server's seat number
  // Returns the seat whose turn is before the turn of this player. Returns null if the player is not in the hand.
  RummySeatController* GetPreviousTurnSeat(const std::string& playerId) const;
  // The players at the table, including those who wait for the next hand.
  int GetNumberOfPlayingUsers() const { return static_cast<int>(players_.size()); }
  bool IsHaveEnoughtPlayer() const { return players_.size() > 1; }  // to start a hand
  bool IsFull() const { return players_.size() == maxSeats; }
  bool IsUserHost() const { return userSeatPosition_ == hostPosition_; }  // the player on this device owns the room
  std::vector<int> GetPlayingSeatPosList() const;       // the server's seats, including those of players who wait
  Vec2 GetPosAvatarBySeatIndex(int seatPos) override {  // world position
    return GetSeatOnTable(seatPos).GetPlayerUI().object.WorldPosition();
  }

  void OnFirstFrame() override;  // lets the chat show its bubbles beside these seats

 private:
  void MoveMultiMarkToSeatPos(int seatPos);        // -1: to its default position
  std::map<int, Kimbo::RummyPlayerInfo> players_;  // by server seat
  // Server seats of the player on this device and of the room's owner; -1: not known yet.
  int userSeatPosition_ = -1, hostPosition_ = -1;
  std::vector<Ref<RummySeatController>> seatList_;  // in their order on the screen
  Ref<RummyLaydownZoneCardsUI> laydownZoneUI_;      // the melds of all players
  Ref<RummyMultiMark> multiMark_;
  Ref<Object> defaultMultiMarkTransform_;  // position of the mark while no player has it
  FIELDS(RummyTableController, BaseController, seatList_, laydownZoneUI_, multiMark_, defaultMultiMarkTransform_)
};

}  // namespace plazio
