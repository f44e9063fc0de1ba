// A card of the casino's schema, shown as one picture that turns over. The test tables use CardView instead.
#pragma once
#include "devtools/schemas/GameProto.pb.h"
#include "engine/engine.h"

namespace plazio {

class TexasCardView : public Component {
 public:
  com::korvex::vn::casino::protocol::Card Model;  // unused; CardID decides which picture appears
  std::string CardID;                             // name of the face's picture

  void SetSpriteCard(const std::string& cardId);  // also changes CardID
  void ShowCard(bool doAnimate);
  // Without animation, shows the face in spite of its name. After the animation, the card stays invisible, even if
  // ShowCard is called.
  void HideCard(bool doAnimate);

  void DoHightLightEffect();  // ends DoBlackoutEffect
  void DoBlackoutEffect();    // darkens the card; ends DoHightLightEffect
  void SetCardSize(float scale) { cardSprite_->object.scale = {scale, scale, scale}; }
  void OnCreated() override;

 private:
  Routine TurnFaceUp();
  Routine TurnAndHide();
  void Mark(bool isHighlighted);  // highlights or darkens the card
  Ref<Sprite> cardSprite_;        // shows the face or the back
  OptionalRef<Sprite> hightLightImage_;
  FIELDS(TexasCardView, Component, cardSprite_, hightLightImage_)
};

}  // namespace plazio
