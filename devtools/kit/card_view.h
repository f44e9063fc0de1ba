// A protocol card that is shown as one picture and can turn over, and the dealer that moves such cards to the seats.
#pragma once
#include "protocol/card.h"
#include "toolkit/singleton.h"

namespace plazio {

struct CardSpriteHolder {                                                        // names of the pictures of whole cards
  static std::string GetSprite(const std::string& cardID);                       // the card's back for an unknown id
  static std::string GetFaceDownCard() { return "folded_card"; }                 // the picture of a card's back
  static std::string GetNameByCard(const Card& card) { return card.GetName(); }  // such as "ace_spades"
};

class CardView : public Component {  // a card that can turn over
 public:
  // Does not set the picture, see CardID. ShowCard only animates if this is set and not face down.
  std::optional<Card> Model;
  std::string CardID;           // name of the face's picture, which ShowCard shows
  float timeCardRotate = 0.75;  // seconds

  void SetSpriteCard(const std::string& cardId);  // without animation
  void ShowCard(bool doAnimate);                  // shows the card, and turns it face up
  void HideCard();                                // turns the card until only its edge shows, and hides it
  // Turns the card face down. The callback runs when the card has turned halfway.
  void FoldCard(std::function<void()> callback = {});
  void DoHightLightEffect() { cardSprite_->colour = {255, 235, 4}; }  // makes the card yellow
  void DoBlackoutEffect(bool isImmediately);                          // makes the card darker
  void ResetNormalEffect();   // ends both effects, and stops the card's movement
  void ResetCard();           // also forgets which card it is, and shows a card's back
  void OnCreated() override;  // shows a card's back if no card has been set

 private:
  // Turns the card in `timeCardRotate` seconds. `onHalfTurn` is called when only its edge shows.
  void Turn(float fromDegrees, float toDegrees, std::function<void()> onHalfTurn);
  Ref<Sprite> cardSprite_;
  FIELDS(CardView, Component, timeCardRotate, cardSprite_)
};

class CardController : public Singleton<CardController> {  // deals cards to the seats; not used by the app
 public:
  void DeadlCardToSeat(int seat, const std::string& cardId);  // deals a card: moves it from `cardStart_` to its seat
  void HideAll();                                             // also stops cards that are moving

 private:
  float timeMove_ = 1;          // seconds in which a card moves to its seat
  float cardScale_ = 1;         // of all dealt cards
  TemplateRef cardViewSample_;  // has a CardView
  Ref<Object> cardStart_;       // Cards move from here to the seats.
  // Positions of the cards, by seat. Only the player's own cards and shared ones are turned face up on arrival.
  std::vector<Ref<Object>> seats_;
  std::vector<Ref<CardView>> listCard_;  // Inactive cards are reused for the next deal.
  FIELDS(CardController, Component, timeMove_, cardScale_, cardViewSample_, cardStart_, seats_)
};

}  // namespace plazio
