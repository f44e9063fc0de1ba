// The action buttons at the rummy table. The local player's state, the picked cards and the rules decide which
// buttons are enabled; the server checks every request again. Cards that a button would use are marked.
#pragma once
#include "core/popup_button.h"
#include "games/rummy/hand.h"
#include "table/table_notice.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummySeatController;

class RummyActionButtonsController : public BaseControllerSingleTon<RummyActionButtonsController> {
 public:
  void SetSeatController(RummySeatController& seat);  // the local player's seat
  // Updates the buttons for these picked cards, and marks the cards that a button would use. Closes the meld picker
  // unless the player has to discard.
  void OnChangePickedCardList(RummyCardUIs cardUIList);
  void UpdatePlayerActionButtons() { OnChangePickedCardList(cachedCardUIs_); }

  void AwakeEx() override { DisableAllButtons(); }
  void OnActive() override;

 private:
  // ---- what the local player can do now
  void UpdateButtonsBeforeDraw();     // while the player has to draw; also plays a sound if the picked cards can steal
  void UpdateButtonsBeforeDiscard();  // while the player has to discard
  bool CanStealWithPickedCards() const;  // only valid while the player has to draw
  // Returns whether the two picked cards can replace the player's own two in a stolen meld. If so, marks all four.
  bool MarkSwapWithPickedCards();
  // Returns whether the player can declare rummy, and updates `possibleRummy_` and `isRummyBySteal_`. Before drawing,
  // the last discard may complete the rummy, together with the two picked cards.
  bool FindPossibleRummy();
  // Returns whether the player can lay down or lay off cards. Marks the melds. Also marks the cards that can be laid
  // off, unless one of them is picked. Updates `melds_`, `conflictingMelds_` and `layoffCards_`.
  bool FindAndMarkMeldsAndLayoffs();
  void DisableAllButtons();  // also hides the buttons for rummy, starting a hand, and changing a meld
  void EnableOnlyRummyButton();
  void MarkPickedCards(RummyCardRummyMark mark);

  // ---- button actions
  void RequestStealCard();     // steals with the picked cards
  void RequestDrawCard();      // if several cards are picked, unpicks them first
  void RequestDiscardCard();   // discards the highest picked card, or the result of ChooseDiscard if none is picked
  void RequestLaydownCards();  // lays down `melds_`; if there are none, lays off `layoffCards_`
  void RequestRummy();         // first steals the last discard if the rummy needs it
  void RequestStartGame();     // also hides the start button
  void RequestEditMeld();      // the two picked cards replace the player's own two in a stolen meld
  // Lays down melds. If a set and a run need the same card, first asks the local player which of them to lay down.
  // Without an answer, nothing is laid down.
  Routine LayDownMelds();

  RummySeatCardsUI& Hand() const;  // the local player's row of cards
  RummyCards HandCards() const;    // all cards of that row, not only the picked ones
  // Returns the melds on the table; null if this room does not allow laying off.
  const std::vector<RummyMeld>* TableMeldsIfLayoffsAllowed() const;
  // Returns the local player's best melds, or only those in `limitTo` if it isn't empty. If this room does not allow
  // laying off, each meld also gets all other cards that extend it.
  std::vector<RummyMeld> MeldsToLayDown(const std::vector<RummyMeld>& limitTo) const;

  Ref<RummySeatController> seatController_;
  RummyCardUIs cachedCardUIs_;                                       // the picked cards
  RummyCards cachedCards_;                                           // the picked cards, without their widgets
  std::vector<RummyMeld> melds_;                                     // can be laid down now
  std::optional<std::pair<RummyMeld, RummyMeld>> conflictingMelds_;  // a set and a run that need the same card
  // Can be laid off now. If some of the picked cards can be laid off, contains only these.
  RummyCards layoffCards_;
  std::optional<RummyDeclaration> possibleRummy_;
  bool isRummyBySteal_ = false;  // declaring rummy steals the last discard first
  RunningRoutine layDownRoutine_;
  Ref<PopupButton> createRummyButton_;  // steals the last discard
  Ref<PopupButton> rummyButton_;        // declares rummy
  Ref<PopupButton> editMeldButton_;     // changes the meld of a stolen card
  Ref<PopupButton> drawCardButton_, discardButton_, laydownButton_, startButton_;
  FIELDS(RummyActionButtonsController, BaseController, createRummyButton_, drawCardButton_, discardButton_,
         laydownButton_, rummyButton_, startButton_, editMeldButton_)
};

// Lets the local player choose between a set and a run that need the same card.
class RummyPickerController : public BaseControllerSingleTon<RummyPickerController> {
 public:
  struct Choice : Wait {  // co_await it to get the answer
    Ref<RummyPickerController> picker;
    bool IsOver() override { return !picker || !picker->isQuestionOpen_; }
    // Returns the chosen meld, or nothing if the time ran out or the question was dismissed.
    std::optional<RummyMeld> Result() { return picker ? picker->chosen_ : std::nullopt; }
  };
  // Opens the question. After `time`, closes it without an answer.
  Choice AskPlayer(const RummyMeld& setMeld, const RummyMeld& runMeld, Seconds time);
  void Dismiss() { CloseWithAnswer(std::nullopt); }  // closes the question without an answer

  void OnActive() override;  // also hides the question
  void OnFrame() override;   // shows the remaining time and closes the question at its end

 private:
  void OnTouchSetRummy() { CloseWithAnswer(setMeld_); }
  void OnTouchRunRummy() { CloseWithAnswer(runMeld_); }
  void CloseWithAnswer(std::optional<RummyMeld> chosen);
  bool isQuestionOpen_ = false;  // the caller of AskPlayer waits until this is false
  double questionEndsAt_ = 0;    // by GameTime()
  RummyMeld setMeld_, runMeld_;
  std::optional<RummyMeld> chosen_;                      // the last answer, if there was one
  Ref<RummySeatCardsUI> setRummyGroup_, runRummyGroup_;  // show the two melds
  Ref<Button> setButton_, runButton_;                    // choose the set or the run
  Ref<Label> remainTimeText_;                            // seconds that are left for the answer
  Ref<Object> panel_;                                    // the whole question
  // The notice that it is the local player's turn; hidden while the question is open.
  Ref<TableNotice> turnPlate_;
  FIELDS(RummyPickerController, BaseController, setRummyGroup_, runRummyGroup_, setButton_, runButton_, remainTimeText_,
         panel_, turnPlate_)
};

// Detects the gestures that sort the local player's cards: a drag with two fingers that came down together, or a
// right click.
class RummyUserInteractManager : public Singleton<RummyUserInteractManager> {
 public:
  static constexpr float minSortGestureDistance = 200;   // design pixels; a shorter drag does not sort the cards
  static constexpr double DELAY_DURATION = 0.5;          // seconds until the next gesture counts
  static constexpr double maxTwoFingerGapSeconds = 0.1;  // between the first finger and the second
  Event<> OnTwoTouchDrag, OnRightClick;
  void OnFrame() override;

 private:
  bool isStartPosSetted_ = false;                     // two fingers came down together; a drag now sorts the cards
  double nextGestureAt_ = 0, firstFingerDownAt_ = 0;  // by GameTime()
  FIELDS(RummyUserInteractManager, Component)
};

}  // namespace plazio
