// Games as the app for all of them gets them: one is downloaded, and opened without a server.
#pragma once
#include "core/game_ids.h"
#include "engine/engine.h"

namespace plazio {

class TestAIO : public Component {  // by number: Xi to, Tien len, Mau binh, rummy; any other is none of them
 public:
  void OnClickDownload(int index);  // from then on no other game's content is in memory
  void OnClickLoadGame(int index);
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  std::vector<Ref<Button>> downloads_, loads_;
  FIELDS(TestAIO, Component, downloads_, loads_)
};

}  // namespace plazio
