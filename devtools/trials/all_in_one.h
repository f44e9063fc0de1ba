// Downloads a game in the same way as the app with all games, and opens it without a server.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"

namespace plazio {

// Has buttons that download and open the games. `index` of a game: 0 Xi to, 1 Tien len, 2 Mau binh, 3 rummy.
class TestAIO : public Component {
 public:
  void OnClickDownload(int index);  // downloads the game, and then unloads the content of all others
  void OnClickLoadGame(int index);  // opens the game, and downloads it first if necessary
  void OnActive() override;         // connects the buttons
  void OnFirstFrame() override;     // loads the configuration, which has the address of the games' content

 private:
  std::vector<Ref<Button>> downloads_, loads_;  // one button for each game
  FIELDS(TestAIO, Component, downloads_, loads_)
};

}  // namespace plazio
