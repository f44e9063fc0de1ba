// Downloads a game in the same way as the app with all games, and opens it without a server.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"

namespace plazio {

class TestAIO : public Component {  // `index` of a game: 0 Xi to, 1 Tien len, 2 Mau binh, 3 rummy
 public:
  void OnClickDownload(int index);  // afterwards the content of all other games is unloaded
  void OnClickLoadGame(int index);  // opens the game, and downloads it first if necessary
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  std::vector<Ref<Button>> downloads_, loads_;  // one button for each game
  FIELDS(TestAIO, Component, downloads_, loads_)
};

}  // namespace plazio
