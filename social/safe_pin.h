// Six cells for a number that nobody looks over, and the keys to type it with.
#pragma once
#include "engine/engine.h"

namespace plazio {

class PinField : public Component {  // <PinField name="input" caption.text="@Ui_Password"/>
 public:
  static constexpr size_t maxDigits = 6;
  std::string value;

  void Show(bool isChosen);  // its next cell is lit
  void Choose();             // by a tap

 private:
  std::vector<Ref<Sprite>> cells_;  // each with a star on it
  FIELDS(PinField, Component, value, cells_, Choose)
};

class PinPad : public Component {  // above fields and keys: types into one field, and goes on to the next
 public:
  void Press(int key);
  void Choose(const PinField& field);
  void Clear();  // all that show, from the first on
  void OnActive() override { Clear(); }
  void OnFrame() override;  // the keys of a computer do the same

 private:
  std::vector<Ref<PinField>> VisibleFields() const;
  void Show();
  size_t focusedField_ = 0;  // of the fields that show
  FIELDS(PinPad, Component)
};

class PinKey : public Component {  // beside a button
 public:
  static constexpr int erase = -1, clear = -2;
  int key = 0;
  void OnActive() override;

 private:
  void Press() { object.GetInParents<PinPad>()->Press(key); }
  FIELDS(PinKey, Component, key)
};

}  // namespace plazio
