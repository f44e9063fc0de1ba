// The player's buttons at the rummy table. What they offer follows from his state, from the cards that he has picked
// and from the rules; the server judges every wish again. Cards that a button would use are marked.
#pragma once
#include "core/popup_button.h"
#include "games/rummy/hand.h"
#include "table/table_notice.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummySeatController;

class RummyActionButtonsController : public BaseControllerSingleTon<RummyActionButtonsController> {
 public:
  void SetSeatController(RummySeatController& seat);  // the player's own
  void OnChangePickedCardList(RummyCardUIs cardUIList);
  void UpdatePlayerActionButtons() { OnChangePickedCardList(cachedCardUIs_); }

  void AwakeEx() override { DisableAllButtons(); }
  void OnActive() override;

 private:
  // ---- what he may do
  void UpdateDrawButtons();
  void UpdateDiscardButtons();
  bool CheckSteal();
  bool CheckEditMeld();
  bool CheckRummy();
  bool CheckLayDown();
  void DisableAllButtons();
  void ShowOnlyRummyButton();                     // then nothing else can be pressed
  void MarkPickedCards(RummyCardRummyMark mark);  // on what he has picked

  // ---- what he does
  void RequestStealCard();
  void RequestDrawCard();
  void RequestDiscardCard();
  void RequestLaydownCards();
  void RequestRummy();
  void RequestStartGame();
  void RequestEditMeld();
  // Melds that need the same card: he chooses between them. Without an answer nothing is laid down.
  Routine AskAndLayDown();

  RummySeatCardsUI& Hand() const;
  RummyCards HandCards() const;
  const std::vector<RummyMeld>* LayOffTargets() const;  // where he can lay cards off; none: not in this room
  // All that can go now. Those that are given go alone, with the cards that they take along.
  std::vector<RummyMeld> MeldsToLayDown(const std::vector<RummyMeld>& given) const;

  Ref<RummySeatController> seatController_;
  RummyCardUIs cachedCardUIs_;  // picked
  RummyCards cachedCards_;
  std::vector<RummyMeld> melds_;
  std::optional<std::pair<RummyMeld, RummyMeld>> conflictingMelds_;  // among them
  RummyCards layoffCards_;
  std::optional<RummyDeclaration> possibleRummy_;
  bool isRummyBySteal_ = false;  // he takes the last discard for it
  RunningRoutine layDownRoutine_;
  Ref<PopupButton> createRummyButton_, drawCardButton_, discardButton_, laydownButton_, rummyButton_, startButton_,
      editMeldButton_;
  FIELDS(RummyActionButtonsController, BaseController, createRummyButton_, drawCardButton_, discardButton_,
         laydownButton_, rummyButton_, startButton_, editMeldButton_)
};

// Asks which of two melds a card shall go to: the set or the run.
class RummyPickerController : public BaseControllerSingleTon<RummyPickerController> {
 public:
  struct Choice : Wait {
    Ref<RummyPickerController> picker;
    bool IsOver() override { return !picker || picker->hasEnded_; }
    std::optional<RummyMeld> Result() { return picker ? picker->chosen_ : std::nullopt; }  // none: his time is over
  };
  Choice AskPlayer(const RummyMeld& setMeld, const RummyMeld& runMeld, Seconds time);
  void Dismiss() { CloseWithAnswer({}); }

  void OnActive() override;
  void OnFrame() override;

 private:
  void OnTouchSetRummy() { CloseWithAnswer(setMeld_); }
  void OnTouchRunRummy() { CloseWithAnswer(runMeld_); }
  void CloseWithAnswer(std::optional<RummyMeld> chosen);
  bool hasEnded_ = true;
  double endsAt_ = 0;
  RummyMeld setMeld_, runMeld_;
  std::optional<RummyMeld> chosen_;
  Ref<RummySeatCardsUI> setRummyGroup_, runRummyGroup_;
  Ref<Button> setButton_, runButton_;
  Ref<Label> remainTimeText_;
  Ref<Object> panel_;
  Ref<TableNotice> turnPlate_;
  FIELDS(RummyPickerController, BaseController, setRummyGroup_, runRummyGroup_, setButton_, runButton_, remainTimeText_,
         panel_, turnPlate_)
};

// Gestures that sort the hand: two fingers that come down together and move, or the right mouse button.
class RummyUserInteractManager : public Singleton<RummyUserInteractManager> {
 public:
  static constexpr float DRAG_DISTANCE = 200;            // design pixels
  static constexpr double DELAY_DURATION = 0.5;          // seconds until the next one
  static constexpr double maxTwoFingerGapSeconds = 0.1;  // so much may lie between the first finger and the second
  Event<> OnTwoTouchDrag, OnRightClick;
  void OnFrame() override;

 private:
  bool isStartPosSetted_ = false;
  double nextGestureAt_ = 0, firstTouchAt_ = 0;
  FIELDS(RummyUserInteractManager, Component)
};

}  // namespace plazio
