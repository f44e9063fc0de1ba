// Who sits where at the rummy table, and whose turn it is. The server counts the seats from 0; on the screen the
// player's own comes first, at the bottom, and the others follow in the server's order.
#pragma once
#include "games/rummy/seat.h"
#include "table/chat_bubbles.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummyMultiMark : public Component {  // what the mission multiplies; it goes to whoever takes a card
 public:
  static constexpr float BEGIN_SIZE = 5;  // of what it grows down from
  static constexpr Seconds SHOW_TIME = 0.5s;
  void SetMultiText(int multiNumber);  // below 2: it is hidden
  void Show(std::function<void()> callback);

 private:
  Ref<Label> multiText_;
  FIELDS(RummyMultiMark, Component, multiText_)
};

class RummyTableController : public BaseControllerSingleTon<RummyTableController>, public IChatSeat {
 public:
  static constexpr int maxSeats = 4;

  void UpdateRoomState(const Kimbo::RummyRoomStateInfo& info);
  void UpdateSeatByInfo(int seatPos, const Kimbo::RummyPlayerInfo* info);  // none: it is free
  void ClearTable();                                                       // between games: the players stay
  void GameStart(const Kimbo::RummyGameStartedNoti& data);

  // ---- marks; each is at one seat at most
  void UpdateMissionMark(int missionSeat, int missionMulti);  // -1: nobody has taken a card yet
  void UpdateStarterMark(const std::string& starterId);
  void UpdateHostMark(int hostIndex);
  void UpdateSeatTurnMark(const std::string& playerId);
  void UpdateRemainTime(const std::string& playerId, int time, int totalTime);  // milliseconds
  void ResetAllTimer();
  void UpdateHandcardState(const std::string& playerId, RummyPlayerHandCardState state);
  void UpdateRequestToLeaveMark(int seatPos, bool isRequested);
  void UpdateDisconnectMark(int seatPos, bool isDisconnected);

  // ---- cards on their way
  Seconds AddCardsToLaydownZone(const std::string& playerId, const std::vector<RummyMeld>& melds);
  Seconds AddCardsToLaydownZone(const std::string& playerId, const RummyCards& cards);  // laid off
  // false: the card is not there, or makes no meld with these.
  bool MoveStolenCardToThief(const std::string& beStolenId, const std::string& thiefId, const RummyCard& card,
                             const RummyCards& cardsToBeMelds);
  void MoveDiscardCardAfterHaveSteal(const RummyCard& card, const std::string& beStolenId);
  void ShowAllCards(const Kimbo::RummyGameEndNoti& data);
  RummyCardUI* GetDiscardCardByInfo(const RummyCard& info) const;

  // ---- who is who. Seats are the server's.
  RummySeatController& GetSeatOnTable(int seatPos) const;
  RummySeatController* GetSeatOnTable(const std::string& playerId) const;
  int GetSeatPosOnTable(int seatPos) const;
  int GetSeatPosOnTable(const std::string& playerId) const;  // -1: he is not here
  std::string GetPlayerID(int serverSeatPos) const;          // empty: nobody sits there
  RummySeatController* GetCurrentTurnSeat() const;           // none: nobody is on turn
  int GetServerSeatPos(const std::string& playerId) const;   // -1: he is not here
  Kimbo::RummyPlayerInfo* GetPlayerInfo(const std::string& playerId);
  Kimbo::RummyPlayerInfo* GetPlayerInfo(int seatPos);
  RummySeatController& GetUserSeat() const { return *seatList_.front(); }
  int GetUserSeatPosition() const { return userSeatPosition_; }
  RummySeatController* GetPreviousTurnSeat(const std::string& playerId) const;
  int GetNumberOfPlayingUsers() const { return static_cast<int>(players_.size()); }
  bool IsHaveEnoughtPlayer() const { return players_.size() > 1; }
  bool IsFull() const { return players_.size() == maxSeats; }
  bool IsUserHost() const { return userSeatPosition_ == hostPosition_; }
  std::vector<int> GetPlayingSeatPosList() const;
  Vec2 GetPosAvatarBySeatIndex(int seatPos) override {
    return GetSeatOnTable(seatPos).GetPlayerUI().object.WorldPosition();
  }

  void OnFirstFrame() override;

 private:
  void MoveMultiMarkToSeatPos(int seatPos);
  std::map<int, Kimbo::RummyPlayerInfo> players_;  // by their seats
  int userSeatPosition_ = -1, hostPosition_ = -1;
  std::vector<Ref<RummySeatController>> seatList_;  // by their places on the screen
  Ref<RummyLaydownZoneCardsUI> laydownZoneUI_;
  Ref<RummyMultiMark> multiMark_;
  Ref<Object> defaultMultiMarkTransform_;  // where the mark rests while nobody has it
  FIELDS(RummyTableController, BaseController, seatList_, laydownZoneUI_, multiMark_, defaultMultiMarkTransform_)
};

}  // namespace plazio
