// Bombs that cut a play, and hands that win as they are dealt.
#pragma once
#include "games/tienlen/rules_codes.h"
#include "games/tienlen/seat.h"

namespace plazio {

class TienlenEffectManager : public Component {
 public:
  void SetBomb(PlayerUI& at, int multiple);  // one that lies there already
  Routine ThrowBombAnimation(PlayerUI& from, PlayerUI& to, int multiple);
  Routine FireBomb(PlayerUI& from, PlayerUI& to, int64_t money);  // the one wins what the other loses
  Routine ShowSpecialEffect(TienlenJocbo hand);
  Routine ShowDrawGameEffect();
  void HideBomb();  // and all else

 private:
  Routine ShowWords(std::string key);
  Vec2 PlaceAt(const PlayerUI& seat) const;
  Ref<Sprite> bomb_, boom_;
  Ref<Label> multiple_, special_;
  FIELDS(TienlenEffectManager, Component, bomb_, boom_, multiple_, special_)
};

}  // namespace plazio
