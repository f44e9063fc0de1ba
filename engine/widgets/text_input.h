// A line of text that the player types, with Vietnamese letters however the keyboard sends them.
//   <Sprite.TextInput name="nickname" picture="input" focusPicture="input-focus" size="376 68" maxLetters="12">
//     <Label name="hint" colour="8c7264" text="@Ui_PlayerName"/>
//   </Sprite.TextInput>
// A Label "text" below gives the letters another look. What is longer than the field scrolls in it.
#pragma once
#include "engine/screen/touch.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"

namespace engine {

class TextInput : public TouchArea {
 public:
  TextInput() { repeats = true; }  // the second tap takes the word
  std::string value;               // what is seen; may be set at any time, also by a handler of `changed`
  int maxLetters = 0;              // 0: any number
  bool digitsOnly = false, hidden = false, readOnly = false;
  std::string focusPicture;  // of the sprite that it stands on
  float margin = 22;         // left and right of the text
  OptionalRef<Label> hint;   // seen while there is no value
  std::string calls;         // as a Button's, after `submitted`

  Event<> changed;    // by the player
  Event<> submitted;  // Return was pressed
  Event<> focusLost;  // the focus has left; not when the field itself goes

  void Focus();
  void Unfocus();
  static TextInput* Focused() { return focused_.Get(); }

  // ---- from the window, for the one that has the focus
  void Type(std::string_view words);            // SDL_TEXTINPUT
  void SetComposition(std::string_view words);  // SDL_TEXTEDITING: the keyboard may still change these words
  bool Press(int key, int modifiers);           // SDL_KEYDOWN, repeats too; false: not a key for texts
  // Whether the keyboard is making words, which begin so.
  bool IsComposing(std::string_view begun = "") const { return composition_ && composition_->text.starts_with(begun); }

  // A tap brings the cursor, the second one takes the word, the third one everything; what a finger draws over is
  // taken.
  bool CanBePressed() const override { return true; }
  void OnRelease(const Finger& finger, bool click) override;
  float DragDistance(Vec2 way) override { return std::abs(way.x); }
  void OnDragBegan(const Finger& finger) override;
  void OnDrag(const Finger& finger) override;

  void OnCreated() override;
  void OnFrame() override;
  void OnInactive() override;

 private:
  struct Range {  // bytes of the value
    size_t from = 0, to = 0;
  };
  Range Selection() const { return {std::min(cursor_, anchor_), std::max(cursor_, anchor_)}; }
  void SyncValue();
  void ReplaceSelection(std::string_view words, bool isFinal);
  void EndComposition();
  void Erase(size_t to);
  void Move(size_t to, bool extendsSelection);
  size_t NextCursorPosition(size_t from, bool right, bool word) const;
  size_t CursorPositionAt(Vec2 finger);
  bool IsTouchedElsewhere() const;
  bool IsCovered() const;
  void FocusNext(bool backwards);
  void UnfocusSilently();
  std::string DisplayText(size_t end) const;  // how the value is shown up to there
  void Show();

  static inline Ref<TextInput> focused_;
  OptionalRef<Label> text_;
  Ref<Panel> view_;
  Ref<class TextInputOverlay> overlay_;  // the cursor, and what is chosen
  std::string lastValue_;                // the value as this left it
  size_t cursor_ = 0, anchor_ = 0;       // what lies between them is chosen
  struct Composition {
    std::string before, after, text;
  };
  std::optional<Composition> composition_;  // the words that the keyboard may still change, which it sends whole
  std::string normalPicture_;               // of the sprite while the focus is elsewhere
  float scrollOffset_ = 0;
  double cursorMovedAt_ = 0, tappedAt_ = -1;  // real time of the cursor's last move, of the last tap
  int tapCount_ = 0;
  uint64_t focusFrame_ = 0;  // the frame in which Focus was called
  FIELDS(TextInput, TouchArea, value, maxLetters, digitsOnly, hidden, readOnly, focusPicture, margin, hint, calls,
         text_)
};

}  // namespace engine
