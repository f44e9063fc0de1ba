// The seats of the rummy table, and whose turn it is. The local player's seat position is 0, at the bottom. The
// other seats follow in the order of their seat indexes.
#pragma once
#include "games/rummy/seat.h"
#include "table/chat_bubbles.h"
#include "toolkit/base_controller.h"

namespace plazio {

// The mission of a hand is to steal a card: the last player who does so wins or pays a multiple. This mark shows the
// multiplier and moves to each player who steals.
class RummyMultiMark : public Component {
 public:
  static constexpr float BEGIN_SIZE = 5;      // scale from which the mark shrinks to 1
  static constexpr Seconds SHOW_TIME = 0.5s;  // duration of the shrinking
  void SetMultiText(int multiNumber);         // hides the mark if the number is below 2
  // Shrinks the mark in its parent's centre and then calls `callback`.
  void Show(std::function<void()> callback);

 private:
  Ref<Label> multiText_;
  FIELDS(RummyMultiMark, Component, multiText_)
};

// All seats in arguments, also those named `seatPos`, are seat indexes, not positions on the screen.
class RummyTableController : public BaseControllerSingleTon<RummyTableController>, public IChatSeat {
 public:
  static constexpr int maxSeats = 4;

  // Replaces the players, their marks, and all cards except the local player's hand.
  void UpdateRoomState(const Kimbo::RummyRoomStateInfo& info);
  void UpdateSeatByInfo(int seatPos, const Kimbo::RummyPlayerInfo* info);  // `info` is null if the seat is free
  void ClearTable();                                                       // the players and the chips stay
  // Updates the marks and counts all players at the table as playing. RummyDeckController deals the cards.
  void GameStart(const Kimbo::RummyGameStartedNoti& data);

  // ---- marks
  // Moves the mark with the mission's multiplier to `missionSeat`, and plays a sound. Before the first steal,
  // `missionSeat` is -1, and the mark moves to its default position. Hides the mark if `missionMulti` is 1 or the room
  // has no missions.
  void UpdateMissionMark(int missionSeat, int missionMulti);
  void UpdateStarterMark(const std::string& starterId);
  void UpdateHostMark(int hostIndex);                    // the host is the room's owner
  void UpdateSeatTurnMark(const std::string& playerId);  // `playerId` is empty if it is nobody's turn
  // Starts the player's turn timer and stops all other timers. `time` is what remains of `totalTime`, in milliseconds.
  // If `time` is 0, stops all timers.
  void UpdateRemainTime(const std::string& playerId, int time, int totalTime);
  void ResetAllTimer();  // stops and hides the turn timers
  void UpdateHandcardState(const std::string& playerId, RummyPlayerHandCardState state);
  void UpdateRequestToLeaveMark(int seatPos, bool isRequested);  // also plays a sound
  void UpdateDisconnectMark(int seatPos, bool isDisconnected);

  // ---- moving cards
  // Lays down melds. Returns the time until the cards arrive.
  Seconds AddCardsToLaydownZone(const std::string& playerId, const std::vector<RummyMeld>& melds);
  // Lays off cards. Returns the time until the cards arrive.
  Seconds AddCardsToLaydownZone(const std::string& playerId, const RummyCards& cards);
  // Moves the discard `info` to the thief's hand, where it forms a meld with `cardsToBeMelds`, or with two hidden cards
  // if that list is empty. Returns false if a player or a card is missing.
  bool MoveStolenCardToThief(const std::string& discarderId, const std::string& thiefId, const RummyCard& info,
                             const RummyCards& cardsToBeMelds);
  // After a steal, the server can give another discard to the player whose card was stolen. Moves this discard, `info`,
  // from its row to the row of that player, `discarderId`.
  void MoveDiscardCardAfterHaveSteal(const RummyCard& info, const std::string& discarderId);
  void ShowAllCards(const Kimbo::RummyGameEndNoti& data);          // reveals the cards of the other players
  RummyCardUI* GetDiscardCardByInfo(const RummyCard& info) const;  // in any player's row; null if it is missing

  // ---- lookups
  RummySeatController& GetSeatOnTable(int seatPos) const;
  RummySeatController* GetSeatOnTable(const std::string& playerId) const;  // null if the player is not at this table
  // Turns a seat index into a seat position, where 0 is the local player's.
  int GetSeatPosOnTable(int seatPos) const;
  int GetSeatPosOnTable(const std::string& playerId) const;  // unused; -1 if the player is not at this table
  std::string GetPlayerID(int serverSeatPos) const;          // empty if the seat is free
  RummySeatController* GetCurrentTurnSeat() const;           // null if it is nobody's turn
  int GetServerSeatPos(const std::string& playerId) const;   // the seat index; -1 if the player is not at this table
  Kimbo::RummyPlayerInfo* GetPlayerInfo(const std::string& playerId);      // null if the player is not at this table
  Kimbo::RummyPlayerInfo* GetPlayerInfo(int seatPos);                      // null if the seat is free
  RummySeatController& GetUserSeat() const { return *seatList_.front(); }  // the local player's
  int GetUserSeatPosition() const { return userSeatPosition_; }            // seat index
  // Returns the seat whose turn is before this player's; null if the player is not in the hand.
  RummySeatController* GetPreviousTurnSeat(const std::string& playerId) const;
  // Counts all players at the table, see GetPlayingSeatPosList.
  int GetNumberOfPlayingUsers() const { return static_cast<int>(players_.size()); }
  bool IsHaveEnoughtPlayer() const { return players_.size() > 1; }  // whether a hand can start
  bool IsFull() const { return players_.size() == maxSeats; }
  bool IsUserHost() const { return userSeatPosition_ == hostPosition_; }  // whether the local player owns the room
  // Returns the seat indexes of all players at the table. At the deal, all of them get cards, because the server has
  // already reported who left.
  std::vector<int> GetPlayingSeatPosList() const;
  Vec2 GetPosAvatarBySeatIndex(int seatPos) override {  // world position
    return GetSeatOnTable(seatPos).GetPlayerUI().object.WorldPosition();
  }

  void OnFirstFrame() override;  // sets ChatSeat, so that the chat bubbles appear at these seats

 private:
  // Moves the mark to its default position if `seatPos` is -1. Also plays a sound.
  void MoveMultiMarkToSeatPos(int seatPos);
  std::map<int, Kimbo::RummyPlayerInfo> players_;  // by seat index
  int userSeatPosition_ = -1;                      // the local player's seat index, or -1 if it is unknown
  int hostPosition_ = -1;                          // the seat index of the room's owner

  std::vector<Ref<RummySeatController>> seatList_;  // in their order on the screen
  Ref<RummyLaydownZoneCardsUI> laydownZoneUI_;      // the melds of all players
  Ref<RummyMultiMark> multiMark_;
  Ref<Object> defaultMultiMarkTransform_;  // position of the mark while no player has it
  FIELDS(RummyTableController, BaseController, seatList_, laydownZoneUI_, multiMark_, defaultMultiMarkTransform_)
};

}  // namespace plazio
