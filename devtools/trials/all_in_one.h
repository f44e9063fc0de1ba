// Buttons that download a game in the same way as the all-in-one app, and open it without a server.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"

namespace plazio {

class TestAIO : public Component {
 public:
  // The games are Xi to, Tien len, Mau binh and rummy, in this order.
  void OnClickDownload(int index);  // also unloads the content of all other games
  void OnClickLoadGame(int index);  // opens the game's scene; downloads the game first if necessary
  void OnActive() override;
  void OnFirstFrame() override;  // loads the configuration, which has the address of the downloads

 private:
  std::vector<Ref<Button>> downloads_, loads_;  // one button for each game
  FIELDS(TestAIO, Component, downloads_, loads_)
};

}  // namespace plazio
