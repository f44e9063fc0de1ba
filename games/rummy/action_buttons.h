// The action buttons at the rummy table. The player's state, the picked cards and the rules decide which buttons are
// enabled; the server checks every request again. Cards that a button would use are marked.
#pragma once
#include "core/popup_button.h"
#include "games/rummy/hand.h"
#include "table/table_notice.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummySeatController;

class RummyActionButtonsController : public BaseControllerSingleTon<RummyActionButtonsController> {
 public:
  void SetSeatController(RummySeatController& seat);  // the player's own seat
  // Updates the buttons for these picked cards, and marks the cards that a button would use. Closes the meld picker
  // unless the player has to discard.
  void OnChangePickedCardList(RummyCardUIs cardUIList);
  void UpdatePlayerActionButtons() { OnChangePickedCardList(cachedCardUIs_); }

  void AwakeEx() override { DisableAllButtons(); }
  void OnActive() override;  // connects the buttons

 private:
  // ---- what the player can do now
  // Both also mark the cards that a button would use, and store what its request needs.
  void UpdateDrawButtons();
  void UpdateDiscardButtons();
  bool CanStealWithPickedCards() const;
  // These three return whether the move is possible. The last two also store what its request needs.
  bool MarkMeldEditIfPossible();
  bool FindPossibleRummy();    // before drawing, also one that needs the last discard and the two picked cards
  bool MarkMeldsAndLayoffs();  // that the player can lay down or lay off now
  void DisableAllButtons();    // hides those for rummy, for starting a hand, and for changing a meld
  void EnableOnlyRummyButton();
  void MarkPickedCards(RummyCardRummyMark mark);

  // ---- button actions
  void RequestStealCard();     // with the picked cards
  void RequestDrawCard();      // if several cards are picked, unpicks them first
  void RequestDiscardCard();   // the highest picked card; if none is picked, the one that ChooseDiscard returns
  void RequestLaydownCards();  // lays down `melds_`; if there are none, lays off `layoffCards_`
  void RequestRummy();         // first steals the last discard if the rummy needs it
  void RequestStartGame();     // also hides the start button
  void RequestEditMeld();      // the two picked cards replace those in the meld of a stolen card
  // Lays down melds. If a set and a run need the same card, first asks the player which of them to lay down. Without an
  // answer, nothing is laid down.
  Routine AskAndLayDown();

  RummySeatCardsUI& Hand() const;  // at the player's own seat
  RummyCards HandCards() const;    // all cards of that hand, not only the picked ones
  // Returns the melds on the table; null if this room does not allow laying off.
  const std::vector<RummyMeld>* LayOffTargets() const;
  // Returns the melds that the player can lay down now, or only `limitTo` if there are any. If this room does not
  // allow laying off, each meld also gets all cards of the hand that extend it.
  std::vector<RummyMeld> MeldsToLayDown(const std::vector<RummyMeld>& limitTo) const;

  Ref<RummySeatController> seatController_;                          // the player's own seat
  RummyCardUIs cachedCardUIs_;                                       // the cards that the player has picked in the hand
  RummyCards cachedCards_;                                           // the same cards, without their widgets
  std::vector<RummyMeld> melds_;                                     // can be laid down now
  std::optional<std::pair<RummyMeld, RummyMeld>> conflictingMelds_;  // a set and a run that need the same card
  RummyCards layoffCards_;                                           // can be laid off now
  std::optional<RummyDeclaration> possibleRummy_;
  bool isRummyBySteal_ = false;  // declaring rummy steals the last discard first
  RunningRoutine layDownRoutine_;
  // `createRummyButton_` steals the last discard. `rummyButton_` declares rummy.
  Ref<PopupButton> createRummyButton_, drawCardButton_, discardButton_, laydownButton_, rummyButton_, startButton_;
  Ref<PopupButton> editMeldButton_;  // changes the meld of a stolen card
  FIELDS(RummyActionButtonsController, BaseController, createRummyButton_, drawCardButton_, discardButton_,
         laydownButton_, rummyButton_, startButton_, editMeldButton_)
};

// Lets the player choose between a set and a run that need the same card.
class RummyPickerController : public BaseControllerSingleTon<RummyPickerController> {
 public:
  struct Choice : Wait {  // co_await it to get the player's answer
    Ref<RummyPickerController> picker;
    bool IsOver() override { return !picker || !picker->isQuestionOpen_; }
    // Returns the meld that the player has chosen; empty if the time ran out or the question was dismissed.
    std::optional<RummyMeld> Result() { return picker ? picker->chosen_ : std::nullopt; }
  };
  // Opens the question. After `time`, closes it without an answer.
  Choice AskPlayer(const RummyMeld& setMeld, const RummyMeld& runMeld, Seconds time);
  void Dismiss() { CloseWithAnswer({}); }  // closes the question without an answer

  void OnActive() override;  // connects the buttons, and hides the question
  void OnFrame() override;   // shows the remaining time, and closes the question at its end

 private:
  void OnTouchSetRummy() { CloseWithAnswer(setMeld_); }
  void OnTouchRunRummy() { CloseWithAnswer(runMeld_); }
  void CloseWithAnswer(std::optional<RummyMeld> chosen);
  bool isQuestionOpen_ = false;
  double questionEndsAt_ = 0;
  RummyMeld setMeld_, runMeld_;
  std::optional<RummyMeld> chosen_;                      // the last answer; empty if the player gave none
  Ref<RummySeatCardsUI> setRummyGroup_, runRummyGroup_;  // show the two melds
  Ref<Button> setButton_, runButton_;                    // choose the set or the run
  Ref<Label> remainTimeText_;                            // seconds that are left for the answer
  Ref<Object> panel_;                                    // the whole question
  // The notice that it is the player's turn; hidden while the question is open.
  Ref<TableNotice> turnPlate_;
  FIELDS(RummyPickerController, BaseController, setRummyGroup_, runRummyGroup_, setButton_, runButton_, remainTimeText_,
         panel_, turnPlate_)
};

// Detects the gestures that sort the hand: a drag with two fingers that came down together, or a right click.
class RummyUserInteractManager : public Singleton<RummyUserInteractManager> {
 public:
  static constexpr float minDragDistance = 200;          // design pixels; a shorter drag has no effect
  static constexpr double DELAY_DURATION = 0.5;          // seconds until the next gesture counts
  static constexpr double maxTwoFingerGapSeconds = 0.1;  // between the first finger and the second
  Event<> OnTwoTouchDrag, OnRightClick;                  // the player's seat then sorts the hand
  void OnFrame() override;                               // detects the gestures

 private:
  bool isStartPosSetted_ = false;  // two fingers have come down together; a drag now sorts the hand
  double nextGestureAt_ = 0, firstTouchAt_ = 0;
  FIELDS(RummyUserInteractManager, Component)
};

}  // namespace plazio
