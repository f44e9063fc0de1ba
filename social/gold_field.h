// A text field for an amount of gold, with a text below it that says whether the amount is allowed.
#pragma once
#include "engine/engine.h"

namespace plazio {

class GoldField : public Component {
 public:
  static constexpr Colour tipColour{0xd2, 0xbb, 0x9c}, errorColour{0xff, 0x8a, 0x73};

  // Adds commas to the typed amount, and returns it. Returns 0 if the field is empty, and the largest int64_t if the
  // number doesn't fit.
  int64_t FormatAndReadAmount();
  void ShowTip(const char* textKey);    // for an allowed amount
  void ShowError(const char* textKey);  // for an amount that is not allowed

 private:
  void ShowText(const char* textKey, bool isError);
  Ref<TextInput> InputGold_;
  Ref<Label> lbTip_;
  Ref<Object> errorFrame_, errorIcon_;
  FIELDS(GoldField, Component, InputGold_, lbTip_, errorFrame_, errorIcon_)
};

}  // namespace plazio
