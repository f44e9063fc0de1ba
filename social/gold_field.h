// Where a player types an amount of gold: in groups of digits, and with a word below that says whether he has so much.
#pragma once
#include "engine/engine.h"

namespace plazio {

class GoldField : public Component {
 public:
  int64_t ReadAmount();  // 0: nothing stands there
  void ShowTip(const char* tip, bool isFine);

 private:
  Ref<TextInput> InputGold_;
  Ref<Label> lbTip_;
  Ref<Object> frame_, error_;  // when it isn't fine
  FIELDS(GoldField, Component, InputGold_, lbTip_, frame_, error_)
};

}  // namespace plazio
