// A text field with one line. It accepts Vietnamese characters in every form that keyboards send.
//   <Sprite.TextInput name="nickname" picture="input" focusPicture="input-focus" size="376 68" maxLetters="12">
//     <Label name="hint" colour="8c7264" text="@Ui_PlayerName"/>
//   </Sprite.TextInput>
// A child Label "text" gives the text another look. A text that is too long scrolls.
#pragma once
#include "engine/screen/touch.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"

namespace engine {

class TextInput : public TouchArea {
 public:
  TextInput() { repeats = true; }  // so that a second tap counts, which selects the word
  std::string value;               // the text; code can set it at any time, also in a handler of `changedByPlayer`
  int maxLetters = 0;              // 0: any number
  bool digitsOnly = false, readOnly = false;  // readOnly: the text can still be selected and copied
  bool hidden = false;                        // for passwords: shows dots, and the text can't be copied
  std::string focusPicture;  // the sprite on this object shows it while the field has the focus; empty: no change
  float margin = 22;         // left and right of the text, in design pixels
  OptionalRef<Label> hint;   // shown while the field is empty
  std::string calls;         // name of a method that is called after `submitted`; see Button::calls

  Event<> changedByPlayer;  // raised after each change by keyboard or clipboard, also while a word is being composed
  Event<> submitted;        // the player has pressed Return, and nothing covers the field
  Event<> focusLost;        // not raised when the field itself becomes inactive

  void Focus();    // also opens the keyboard, unless `readOnly`; does nothing while the field is inactive
  void Unfocus();  // also closes the keyboard, and raises `focusLost`
  static TextInput* FocusedField() { return focused_.Get(); }

  // ---- called by the window, for the field that has the focus
  void InsertTypedText(std::string_view text);  // SDL_TEXTINPUT
  void SetComposition(std::string_view text);   // SDL_TEXTEDITING: the keyboard may still change this text
  bool HandleKeyPress(int key, int modifiers);  // SDL_KEYDOWN, also repeated; false: not a key for text fields
  // Whether the keyboard is composing a text that begins like this.
  bool IsComposing(std::string_view prefix = "") const {
    return composition_ && composition_->text.starts_with(prefix);
  }

  // A tap places the cursor, a second one selects the word, a third one everything. Dragging selects text, too.
  bool HandlesPresses() const override { return true; }  // even if `readOnly`, to select and copy text
  void OnRelease(const Finger& finger, bool click) override;
  float DistanceDraggedBy(Vec2 movement) override { return std::abs(movement.x); }
  void OnDragBegan(const Finger& finger) override;  // also gives the field the focus
  void OnDragFrame(const Finger& finger) override;

  void OnCreated() override;   // creates the objects that show the text and the cursor
  void OnFrame() override;     // also removes the focus after a tap elsewhere
  void OnInactive() override;  // removes the focus, without raising `focusLost`

 private:
  struct ByteRange {  // in `value`
    size_t from = 0, to = 0;
  };
  ByteRange Selection() const { return {std::min(cursor_, selectionAnchor_), std::max(cursor_, selectionAnchor_)}; }
  void HandleValueSetByCode();  // moves the cursor to the end, and ends the composition
  // Replaces the composition if there is one, otherwise the selection, and raises `changedByPlayer`. Does nothing if
  // `readOnly`. Unless `endsComposition`, the keyboard may still change `text`.
  void ReplaceSelectionOrComposition(std::string_view text, bool endsComposition);
  void CommitComposition();  // keeps the composed text
  // Cursor positions are byte offsets in `value`, not numbers of characters.
  void EraseSelectionOrUpTo(size_t to);
  void MoveCursor(size_t to, bool extendsSelection);
  size_t NextCursorPosition(size_t from, bool toRight, bool byWord) const;
  size_t CursorPositionAt(Vec2 fingerPlace);
  bool WasTappedElsewhereThisFrame() const;
  bool IsCovered() const;
  // Focuses the next field in the same panel, or after the last field the first one. Selects its whole text.
  void FocusNextField(bool backwards);
  void UnfocusWithoutEvent();
  std::string DisplayTextUpTo(size_t endByte) const;  // a dot for each character if `hidden`
  void UpdateView();

  static inline Ref<TextInput> focused_;
  OptionalRef<Label> text_;                    // shows `value`
  Ref<Panel> view_;                            // contains the text, the hint and the cursor, and clips a long text
  Ref<class TextInputOverlay> cursorOverlay_;  // draws the cursor and the selection
  std::string lastHandledValue_;               // differs from `value` if code has set a new value
  size_t cursor_ = 0, selectionAnchor_ = 0;    // the text between them is selected
  struct Composition {  // text that the keyboard is still composing, and the parts of `value` around it
    std::string before, after, text;
  };
  std::optional<Composition> composition_;        // after each change, the keyboard sends its whole text again
  std::string unfocusedPicture_;                  // of the sprite while the field does not have the focus
  float scrollOffset_ = 0;                        // how far a long text is moved to the left, in design pixels
  double cursorMovedAt_ = 0, lastTappedAt_ = -1;  // real time of the cursor's last move, of the last tap
  int successiveTapCount_ = 0;
  uint64_t lastFocusCallFrame_ = 0;
  FIELDS(TextInput, TouchArea, value, maxLetters, digitsOnly, hidden, readOnly, focusPicture, margin, hint, calls,
         text_)
};

}  // namespace engine
