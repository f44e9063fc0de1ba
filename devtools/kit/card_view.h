// A card that is shown as one picture and can turn over, and the dealer that moves such cards to the seats.
#pragma once
#include "protocol/card.h"
#include "toolkit/singleton.h"

namespace plazio {

struct CardSpriteHolder {                                   // names of the cards' pictures
  static std::string GetSprite(const std::string& cardID);  // the card's back for an unknown id
  static std::string GetFaceDownCard() { return "folded_card"; }
  static std::string GetNameByCard(const Card& card) { return card.GetName(); }  // such as "ace_spades"
};

class CardView : public Component {
 public:
  std::optional<Card> Model;    // if empty or face down, ShowCard doesn't animate
  std::string CardID;           // name of the picture that ShowCard shows
  float timeCardRotate = 0.75;  // seconds

  void SetSpriteCard(const std::string& cardId);  // without animation; also changes `CardID`
  void ShowCard(bool doAnimate);                  // shows the card and turns it face up
  void HideCard();                                // turns the card, which disappears halfway
  // Turns the card face down. The callback runs halfway through the turn.
  void FoldCard(std::function<void()> callback = {});
  void DoHightLightEffect() { cardSprite_->colour = {255, 235, 4}; }  // makes the card yellow
  void DoBlackoutEffect(bool isImmediately);                          // makes the card darker
  void ResetNormalEffect();                                           // ends both effects and stops the card's movement
  void ResetCard();                                                   // ends the effects, and makes the card unknown
  void OnCreated() override;

 private:
  // Turns the card in `timeCardRotate` seconds. `onHalfTurn` is called when only the edge is visible.
  void Turn(float fromDegrees, float toDegrees, std::function<void()> onHalfTurn);
  Ref<Sprite> cardSprite_;
  FIELDS(CardView, Component, timeCardRotate, cardSprite_)
};

class CardController : public Singleton<CardController> {  // deals cards to the seats; not used by the app
 public:
  void DeadlCardToSeat(int seat, const std::string& cardId);  // moves a new card to the seat
  void HideAll();                                             // also stops cards that are moving

 private:
  float timeMove_ = 1;  // seconds in which a card moves to its seat
  float cardScale_ = 1;
  TemplateRef cardViewSample_;  // has a CardView
  Ref<Object> cardStart_;       // Cards move from here to the seats.
  // Positions of the cards, by seat. A card is shown face up on arrival if the position's parent has the tag "own" or
  // "shared".
  std::vector<Ref<Object>> seats_;
  std::vector<Ref<CardView>> listCard_;  // all dealt cards; inactive ones are reused
  FIELDS(CardController, Component, timeMove_, cardScale_, cardViewSample_, cardStart_, seats_)
};

}  // namespace plazio
