// The buttons for the three modes of Tien len in the all-in-one app. The two-player mode has its own lobby, so choosing
// it or leaving it changes the lobby. The other two modes only decide which rooms the player joins.
#pragma once
#include "core/game_ids.h"
#include "widgets/radio_group.h"

namespace plazio {

class AIOSelectGameType : public Component {
 public:
  // Selects the chosen mode again after the player enters a lobby. Changes the lobby if the mode has a different one.
  void ResetRadioButton();
  void SelectDefaultMode();  // selects the current lobby's default mode; called if changing the lobby fails
  static int GetGametype(GameType game);  // returns the protocol value for the type of rooms that the player joins
  void OnCreated() override;
  void OnActive() override;  // hides the buttons in the lobbies of other games

  // ---- not used by the app
  void ChangeGameTypeTienLenVS(int value);  // changes to the other lobby of Tien len if `value` is 0
  static int GetTienlenGametype() { return tienlenGametype_; }

 private:
  void ChangeGameTypeTienLen(int index);       // also changes the lobby if the mode has a different one
  static inline PerRun<int> tienlenGametype_;  // the selected room type; 0 before the first lobby of Tien len
  Ref<RidioButtonController> gameTypeButtonsTienlen_;
  FIELDS(AIOSelectGameType, Component, gameTypeButtonsTienlen_)
};

}  // namespace plazio
