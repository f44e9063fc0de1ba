// A card of the casino's schema as one picture that turns.
#pragma once
#include "devtools/schemas/GameProto.pb.h"
#include "engine/engine.h"

namespace plazio {

class TexasCardView : public Component {
 public:
  com::korvex::vn::casino::protocol::Card Model;  // for the owner; the picture follows CardID
  std::string CardID;                             // the picture of its face

  void SetSpriteCard(const std::string& cardId);  // shows its face at once
  void ShowCard(bool doAnimate);
  void HideCard(bool doAnimate);  // animated: its picture stays off from then on; otherwise its face shows
  void DoHightLightEffect();
  void DoBlackoutEffect();
  void SetCardSize(float size) { cardSprite_->object.scale = {size, size, size}; }
  void OnCreated() override;

 private:
  Routine CoShow();
  Routine CoHide();
  void Mark(bool isLit);
  Ref<Sprite> cardSprite_;
  OptionalRef<Sprite> hightLightImage_;
  FIELDS(TexasCardView, Component, cardSprite_, hightLightImage_)
};

}  // namespace plazio
