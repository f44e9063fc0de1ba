// A card of the casino's schema, shown as one picture that turns over.
#pragma once
#include "devtools/schemas/GameProto.pb.h"
#include "engine/engine.h"

namespace plazio {

class TexasCardView : public Component {  // only for the casino's schema; the test tables use CardView
 public:
  com::korvex::vn::casino::protocol::Card Model;  // not used here; the picture only depends on CardID
  std::string CardID;                             // name of the face's picture

  void SetSpriteCard(const std::string& cardId);  // changes CardID, and shows its face without animation
  void ShowCard(bool doAnimate);                  // turns the card face up
  // With animation, the card turns over and its picture stays disabled. Without animation, the face is shown.
  void HideCard(bool doAnimate);

  void DoHightLightEffect();  // shows the highlight; the card is no longer dark
  void DoBlackoutEffect();    // makes the card darker, and hides the highlight
  void SetCardSize(float scale) { cardSprite_->object.scale = {scale, scale, scale}; }  // 1: normal
  void OnCreated() override;                                                            // shows the card's back

 private:
  Routine TurnFaceUp();
  Routine TurnAndHide();
  void Mark(bool isHighlighted);         // highlights or darkens the card
  Ref<Sprite> cardSprite_;               // shows the face or the back
  OptionalRef<Sprite> hightLightImage_;  // only visible while the card is highlighted
  FIELDS(TexasCardView, Component, cardSprite_, hightLightImage_)
};

}  // namespace plazio
