// A text field for an amount of gold, with a text below it that says whether the amount is allowed.
#pragma once
#include "engine/engine.h"

namespace plazio {

class GoldField : public Component {
 public:
  // Returns the typed amount, and adds commas between its thousands in the field. Returns 0 if the field is empty, and
  // the largest int64_t if the number is larger than that.
  int64_t ReadAndFormatAmount();
  void ShowTip(const char* tipTextKey, bool isAllowed);

 private:
  Ref<TextInput> InputGold_;
  Ref<Label> lbTip_;
  Ref<Object> errorFrame_, errorIcon_;  // shown while the amount is not allowed
  FIELDS(GoldField, Component, InputGold_, lbTip_, errorFrame_, errorIcon_)
};

}  // namespace plazio
