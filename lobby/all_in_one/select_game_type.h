// The buttons for the three modes of Tien len in the all-in-one app. The two-player mode has its own lobby, so choosing
// it or leaving it changes the lobby. The other two modes only decide which rooms the player joins.
#pragma once
#include "core/game_ids.h"
#include "widgets/radio_group.h"

namespace plazio {

class AIOSelectGameType : public Component {
 public:
  // Selects the chosen mode again after the player enters a lobby. Changes the lobby if the mode belongs to the other
  // one.
  void ResetRadioButton();
  void SelectDefaultMode();  // selects the current lobby's mode; called if the other lobby refuses the player
  // Not used yet. Changes to the other lobby of Tien len if `value` is 0.
  void ChangeGameTypeTienLenVS(int value);
  // Not used yet. Returns the protocol value of the chosen room type, or 0 if the player has not chosen one.
  static int GetTienlenGametype() { return tienlenGametype_; }
  static int GetGametype(GameType game);  // returns the protocol value for the type of rooms that the player joins
  void OnCreated() override;
  void OnActive() override;  // hides the buttons in the lobbies of other games

 private:
  void ChangeGameTypeTienLen(int index);       // also changes the lobby if the mode belongs to the other one
  static inline PerRun<int> tienlenGametype_;  // the protocol value of the chosen room type, or 0
  Ref<RidioButtonController> gameTypeButtonsTienlen_;
  FIELDS(AIOSelectGameType, Component, gameTypeButtonsTienlen_)
};

}  // namespace plazio
