// In the lobby of all games: the three ways to play Tien len. The one for two has a lobby of its own, so the choice may
// lead there and back; the others say which rooms the player is led to.
#pragma once
#include "core/game_ids.h"
#include "widgets/radio_group.h"

namespace plazio {

class AIOSelectGameType : public Component {
 public:
  void ResetRadioButton();  // a lobby was entered, and GameModeManager knows its game: shows, and may lead on
  void UndoChoice();        // the other lobby did not let him in: what he plays is chosen again
  void ChangeGameTypeTienLenVS(int value);  // 0: into the other lobby of Tien len
  static int GetTienlenGametype() { return tienlenGametype_; }
  static int GetGametype(GameType game);  // the room type that a player is led to
  void OnCreated() override;
  void OnActive() override;

 private:
  void ChangeGameTypeTienLen(int index);
  static inline PerRun<int> tienlenGametype_;  // as servers count room types, for the whole run; 0: not chosen yet
  Ref<RidioButtonController> gameTypeButtonsTienlen_;
  FIELDS(AIOSelectGameType, Component, gameTypeButtonsTienlen_)
};

}  // namespace plazio
