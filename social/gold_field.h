// A text field for an amount of gold, with a text below it that says whether the amount is allowed.
#pragma once
#include "engine/engine.h"

namespace plazio {

class GoldField : public Component {
 public:
  // Returns the typed amount, and groups its digits in the field. An empty field is 0, and a number that is too long
  // for int64_t counts as the largest one.
  int64_t ReadAmount();
  void ShowTip(const char* tipKey, bool isAllowed);

 private:
  Ref<TextInput> InputGold_;
  Ref<Label> lbTip_;
  Ref<Object> errorFrame_, errorIcon_;  // shown while the amount is not allowed
  FIELDS(GoldField, Component, InputGold_, lbTip_, errorFrame_, errorIcon_)
};

}  // namespace plazio
