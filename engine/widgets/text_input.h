// A text field with one line. It accepts Vietnamese characters in every form that keyboards send.
//   <Sprite.TextInput name="nickname" picture="input" focusPicture="input-focus" size="376 68" maxLetters="12">
//     <Label name="hint" colour="8c7264" text="@Ui_PlayerName"/>
//   </Sprite.TextInput>
// A child Label "text" gives the text another look. Text that is too long scrolls.
#pragma once
#include "engine/screen/touch.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"

namespace engine {

class TextInput : public TouchArea {
 public:
  TextInput() { repeats = true; }  // so that a second tap can select the word
  std::string value;               // code can set it at any time, also in a handler of `changedByPlayer`
  int maxLetters = 0;              // 0 for no limit
  bool digitsOnly = false;
  bool readOnly = false;     // the text can still be selected and copied
  bool hidden = false;       // for passwords; shows dots, and the text can't be copied
  std::string focusPicture;  // if set, the sprite on this object shows it while the field has the focus
  float margin = 22;         // left and right of the text, in design pixels
  OptionalRef<Label> hint;   // shown while the field is empty
  std::string calls;         // name of a method that is called after `submitted`; see Button::calls

  Event<> changedByPlayer;  // also raised while the keyboard composes a word
  Event<> submitted;        // the player pressed Return, and nothing covers the field
  Event<> focusLost;        // not raised when the field itself becomes inactive

  void Focus();    // also opens the keyboard, unless `readOnly`; does nothing while the field is inactive
  void Unfocus();  // also closes the keyboard
  static TextInput* FocusedField() { return focused_.Get(); }

  // ---- called by the window, for the field that has the focus
  void InsertTypedText(std::string_view text);  // for SDL_TEXTINPUT
  void SetComposition(std::string_view text);   // for SDL_TEXTEDITING; the keyboard may still change this text
  bool HandleKeyPress(int key, int modifiers);  // for SDL_KEYDOWN; returns false if text fields don't use the key
  // Whether the keyboard is composing text that begins with `prefix`.
  bool IsComposing(std::string_view prefix = "") const {
    return composition_ && composition_->text.starts_with(prefix);
  }

  // A tap places the cursor, a second one selects the word, a third one everything. Dragging also selects text.
  bool HandlesPresses() const override { return true; }  // even if `readOnly`, to select and copy text
  void OnPressEnded(const Finger& finger, bool isClick) override;
  float DistanceDraggedBy(Vec2 movement) override { return std::abs(movement.x); }
  void OnDragBegan(const Finger& finger) override;  // also gives the field the focus
  void OnDragFrame(const Finger& finger) override;

  void OnCreated() override;  // creates the objects that show the text and the cursor
  void OnFrame() override;    // also removes the focus after a tap elsewhere
  void OnInactive() override;

 private:
  struct ByteRange {  // a part of `value`
    size_t from = 0, to = 0;
  };
  ByteRange Selection() const { return {std::min(cursor_, selectionAnchor_), std::max(cursor_, selectionAnchor_)}; }
  void HandleValueSetByCode();  // moves the cursor to the end and ends the composition
  // Replaces the composition if there is one, otherwise the selection, and raises `changedByPlayer`. Does nothing if
  // `readOnly`. If `isComposing`, the keyboard may still change `text`.
  void ReplaceCompositionOrSelection(std::string_view text, bool isComposing = false);
  void CommitComposition();  // keeps the composed text
  void HandleReturnKey();
  bool HandleCtrlKey(int key);  // a key that is pressed together with Ctrl

  // Cursor positions are byte offsets in `value`, not numbers of characters.
  // Deletes the selection. If there is none, deletes the text between the cursor and `to`.
  void EraseSelectionOrTo(size_t to);
  void MoveCursor(size_t to, bool extendsSelection = false);
  void SelectTo(size_t to);  // moves the cursor and extends the selection
  void SelectAll();
  size_t PreviousPosition(bool byWord) const;  // before the cursor
  size_t NextPosition(bool byWord) const;      // after the cursor
  size_t CursorPositionAt(Vec2 fingerPosition);

  bool WasTappedElsewhere() const;  // in this frame
  bool IsCovered() const;           // whether a tap on the centre of the field would touch something else
  // Focuses the next field in the same panel and selects its text. After the last field comes the first one.
  void FocusNextField(bool backwards);
  void UnfocusWithoutEvent();
  std::string DisplayTextUpTo(size_t endByte) const;  // a dot for each character if `hidden`
  void UpdateView();

  static inline Ref<TextInput> focused_;
  OptionalRef<Label> text_;                    // shows `value`
  Ref<Panel> view_;                            // contains the text, the hint and the cursor; clips long text
  Ref<class TextInputOverlay> cursorOverlay_;  // draws the cursor and the selection
  std::string lastHandledValue_;               // differs from `value` if code set a new value
  size_t cursor_ = 0, selectionAnchor_ = 0;    // the text between them is selected
  struct Composition {  // text that the keyboard is still composing, and the parts of `value` around it
    std::string before, after, text;
  };
  std::optional<Composition> composition_;  // after each change, the keyboard sends its whole text again
  std::string unfocusedPicture_;            // the sprite's picture while the field does not have the focus
  float scrollOffset_ = 0;                  // how far long text is moved to the left, in design pixels
  double cursorMovedAt_ = 0;                // real time
  double lastTappedAt_ = -1;                // real time; -1 before the first tap
  int successiveTapCount_ = 0;
  uint64_t lastFocusCallFrame_ = 0;  // a tap in that frame does not remove the focus
  FIELDS(TextInput, TouchArea, value, maxLetters, digitsOnly, hidden, readOnly, focusPicture, margin, hint, calls,
         text_)
};

}  // namespace engine
