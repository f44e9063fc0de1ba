// The choice between the three modes of Tien len in the app for all games. The mode for two players has its own lobby,
// so choosing it or leaving it changes the lobby. The other two modes only decide which rooms the player joins.
#pragma once
#include "core/game_ids.h"
#include "widgets/radio_group.h"

namespace plazio {

// The buttons for the three modes of Tien len.
class AIOSelectGameType : public Component {
 public:
  // Selects the chosen mode again after the player has entered a lobby. If the mode belongs to the other lobby, this
  // changes the lobby.
  void ResetRadioButton();
  void SelectDefaultMode();                 // of the present lobby; called if the other lobby has refused the player
  void ChangeGameTypeTienLenVS(int value);  // not used yet; 0: changes to the other lobby of Tien len
  static int GetTienlenGametype() { return tienlenGametype_; }  // not used yet; the chosen mode; 0: none
  static int GetGametype(GameType game);  // the server's number for the type of rooms that the player joins
  void OnCreated() override;              // handles taps on the buttons, and selects the mode
  void OnActive() override;               // hides the buttons in the lobbies of other games

 private:
  void ChangeGameTypeTienLen(int index);       // chooses a mode; changes the lobby if the mode belongs to the other one
  static inline PerRun<int> tienlenGametype_;  // the server's number of the chosen room type; 0: none yet
  Ref<RidioButtonController> gameTypeButtonsTienlen_;
  FIELDS(AIOSelectGameType, Component, gameTypeButtonsTienlen_)
};

}  // namespace plazio
