// A field for a six-digit PIN, which shows the digits as stars, and the keys on the screen that type into it.
#pragma once
#include "engine/engine.h"

namespace plazio {

class PinField : public Component {  // <PinField name="input" caption.text="@Ui_Password"/>
 public:
  static constexpr size_t maxDigits = 6;
  std::string value;

  // Shows the typed digits as stars. If the field is focused, also highlights the cell for the next digit.
  void UpdateCells(bool isFocused);
  void Focus();  // called by a tap

 private:
  std::vector<Ref<Sprite>> cells_;  // each has a star as its first child
  FIELDS(PinField, Component, value, cells_, Focus)
};

// Types digits into the focused field, and into the next one when it is full. Its object contains the fields and keys.
class PinPad : public Component {
 public:
  void Press(int key);  // a digit from 0 to 9, PinKey::erase or PinKey::clear
  void FocusField(const PinField& field);
  void Clear();  // empties all visible fields, and focuses the first one
  void OnActive() override { Clear(); }
  void OnFrame() override;  // also types the digits from a computer's keyboard

 private:
  std::vector<Ref<PinField>> VisibleFields() const;
  void UpdateFields();
  size_t focusedField_ = 0;  // index in VisibleFields()
  FIELDS(PinPad, Component)
};

class PinKey : public Component {  // on the same object as a Button
 public:
  static constexpr int erase = -1;  // deletes the last digit; in an empty field, returns to the previous field
  static constexpr int clear = -2;  // empties the focused field only
  int key = 0;                      // a digit from 0 to 9, erase, or clear
  void OnActive() override;

 private:
  void Press() { object.GetInSelfOrAncestors<PinPad>()->Press(key); }
  FIELDS(PinKey, Component, key)
};

}  // namespace plazio
