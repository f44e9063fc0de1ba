// The protocol's card as one picture that turns, and the dealer that sends such cards to their seats.
#pragma once
#include "protocol/card.h"
#include "toolkit/singleton.h"

namespace plazio {

struct CardSpriteHolder {                                   // the pictures of whole cards
  static std::string GetSprite(const std::string& cardID);  // the back, for a name that nobody knows
  static std::string GetFaceDownCard() { return "folded_card"; }
  static std::string GetNameByCard(const Card& card) { return card.GetName(); }
};

class CardView : public Component {
 public:
  std::optional<Card> Model;
  std::string CardID;           // the picture of its face
  float timeCardRotate = 0.75;  // seconds

  void SetSpriteCard(const std::string& cardId);  // at once
  void ShowCard(bool doAnimate);
  void HideCard();
  void FoldCard(std::function<void()> callback = {});  // it has turned half way
  void DoHightLightEffect() { cardSprite_->colour = {255, 235, 4}; }
  void DoBlackoutEffect(bool isImmediately);
  void ResetNormalEffect();
  void ResetCard();
  void OnCreated() override;

 private:
  void Turn(float from, float to, std::function<void()> half);
  Ref<Sprite> cardSprite_;
  FIELDS(CardView, Component, timeCardRotate, cardSprite_)
};

class CardController : public Singleton<CardController> {
 public:
  void DeadlCardToSeat(int seat, const std::string& cardId);
  void HideAll();

 private:
  float timeMove_ = 1, cardScale_ = 1;  // seconds
  Template cardViewSample_;
  Ref<Object> cardStart_;
  std::vector<Ref<Object>> seats_;  // where their cards lie; what is the player's own or shared shows its face
  std::vector<Ref<CardView>> listCard_;
  FIELDS(CardController, Component, timeMove_, cardScale_, cardViewSample_, cardStart_, seats_)
};

}  // namespace plazio
