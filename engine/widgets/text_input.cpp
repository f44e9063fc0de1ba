#include "engine/widgets/text_input.h"

#include <SDL_clipboard.h>
#include <SDL_keyboard.h>

#include "engine/content/fields.h"
#include "engine/content/texts.h"
#include "engine/stage/per_run.h"
#include "engine/stage/stage.h"

namespace engine {

COMPONENT(TextInput)

namespace {

// If the app ends a composition, for example after a tap on another field, some keyboards send its text again as soon
// as a field accepts text.
struct CompositionToIgnore {
  std::string text;
  double ignoredFrom = 0;  // real time; a second later, the keyboard no longer sends the text
};
PerRun<CompositionToIgnore> compositionToIgnore;

std::string KeepAllowedCharacters(std::string_view text, bool digitsOnly) {
  std::string allowed;
  for (char c : text) {
    bool isAllowed = digitsOnly ? c >= '0' && c <= '9' : static_cast<uint8_t>(c) >= ' ' && c != 0x7f;
    if (isAllowed) allowed += c;
  }
  return allowed;
}

}  // namespace

void TextInput::OnInactive() {
  if (FocusedField() == this) UnfocusWithoutEvent();
}

void TextInput::Focus() {
  lastFocusCallFrame_ = FrameNumber();
  if (FocusedField() == this || !IsActive()) return;
  if (TextInput* other = FocusedField()) other->Unfocus();
  if (!IsActive()) return;  // a handler of the other field's `focusLost` can close this one
  focused_ = this;
  if (auto* sprite = object.Get<Sprite>(); sprite && !focusPicture.empty()) {
    unfocusedPicture_ = std::exchange(sprite->picture, focusPicture);
  }
  if (!readOnly) SDL_StartTextInput();
  compositionToIgnore->ignoredFrom = RealTime();
  UpdateView();
}

void TextInput::UnfocusWithoutEvent() {
  focused_ = nullptr;
  CommitComposition();
  SDL_StopTextInput();
  auto* sprite = object.Get<Sprite>();
  if (sprite && sprite->picture == focusPicture && !focusPicture.empty()) sprite->picture = unfocusedPicture_;
}

void TextInput::Unfocus() {
  if (FocusedField() != this) return;
  UnfocusWithoutEvent();
  selectionAnchor_ = cursor_;
  UpdateView();
  focusLost();
}

void TextInput::FocusNextField(bool backwards) {
  for (Object* ancestor = object.Parent(); ancestor; ancestor = ancestor->Parent()) {
    std::vector<TextInput*> fields;
    ancestor->ForEachInTree<TextInput>([&](TextInput& field) { fields.push_back(&field); }, /*includeInactive=*/false);
    if (fields.size() > 1) {
      size_t index = std::ranges::find(fields, this) - fields.begin();
      size_t step = backwards ? fields.size() - 1 : 1;
      TextInput& next = *fields[(index + step) % fields.size()];
      next.Focus();
      if (FocusedField() != &next) return;
      return next.SelectAll();
    }
    if (ancestor->Get<Panel>()) return;  // fields outside this panel may be covered by it
  }
}

void TextInput::HandleValueSetByCode() {
  if (value == lastHandledValue_) return;
  lastHandledValue_ = value;
  cursor_ = selectionAnchor_ = value.size();
  CommitComposition();
  UpdateView();
}

void TextInput::CommitComposition() {
  if (!composition_) return;
  compositionToIgnore = {composition_->text, RealTime()};
  composition_.reset();
  SDL_StopTextInput();  // so that the keyboard begins a new composition with the next character
  if (FocusedField() == this) SDL_StartTextInput();
}

void TextInput::InsertTypedText(std::string_view text) {
  HandleValueSetByCode();
  const bool canBeRepeated = RealTime() - compositionToIgnore->ignoredFrom < 1;
  if (!composition_ && !text.empty() && canBeRepeated && compositionToIgnore->text.starts_with(text)) {
    compositionToIgnore->text.erase(0, text.size());  // a long text arrives in parts
    return;
  }
  ReplaceCompositionOrSelection(text);
}

void TextInput::SetComposition(std::string_view text) {
  HandleValueSetByCode();
  if (text.empty() && !composition_) return;
  // Some keyboards send the old text as a composition again, before they insert it. Any other text is new, and must not
  // be ignored.
  if (!composition_ && text != compositionToIgnore->text) compositionToIgnore->text.clear();
  const bool isComposing = !text.empty();
  ReplaceCompositionOrSelection(text, isComposing);
}

void TextInput::ReplaceCompositionOrSelection(std::string_view text, bool isComposing) {
  if (readOnly) return;
  const auto [from, to] = Selection();
  const std::string before = composition_ ? composition_->before : value.substr(0, from);
  const std::string after = composition_ ? composition_->after : value.substr(to);
  // A diacritic that arrives alone is joined with the character before it.
  std::string newBefore = NormalizeUnicode(before + KeepAllowedCharacters(text, digitsOnly));
  if (maxLetters > 0) {
    auto characters = SplitCharacters(newBefore);
    const size_t available = maxLetters - std::min<size_t>(SplitCharacters(after).size(), maxLetters);
    const size_t maxBeforeCursor = std::max(available, SplitCharacters(before).size());  // old text is never cut off
    while (characters.size() > maxBeforeCursor) {
      newBefore.resize(newBefore.size() - characters.back().size());
      characters.pop_back();
    }
  }
  cursor_ = selectionAnchor_ = newBefore.size();
  composition_.reset();
  if (isComposing) composition_ = Composition{.before = before, .after = after, .text = std::string(text)};
  value = newBefore + after;
  cursorMovedAt_ = RealTime();
  if (value != lastHandledValue_) {
    lastHandledValue_ = value;
    changedByPlayer();
    if (!IsAlive()) return;
  }
  if (value != lastHandledValue_) {  // a handler changed it; the cursor keeps its distance from the end
    size_t fromEnd = lastHandledValue_.size() - cursor_;
    lastHandledValue_ = value;
    cursor_ = value.size() - std::min(fromEnd, value.size());
    auto isInsideCharacter = [&] { return cursor_ < value.size() && (value[cursor_] & 0xc0) == 0x80; };
    while (cursor_ > 0 && isInsideCharacter()) --cursor_;
    selectionAnchor_ = cursor_;
  }
  UpdateView();
}

void TextInput::EraseSelectionOrTo(size_t to) {
  CommitComposition();
  if (cursor_ == selectionAnchor_) selectionAnchor_ = to;
  const size_t otherEnd = selectionAnchor_;
  const std::string oldValue = value;
  ReplaceCompositionOrSelection("");
  // The cursor moves past a character that a handler restores, such as a comma.
  if (IsAlive() && value == oldValue) MoveCursor(otherEnd);
}

bool TextInput::HandleKeyPress(int key, int modifiers) {
  HandleValueSetByCode();
  const bool shift = modifiers & KMOD_SHIFT;
  const bool control = modifiers & (KMOD_CTRL | KMOD_GUI) && !(modifiers & KMOD_RALT);  // AltGr can also set KMOD_CTRL
  const auto [from, to] = Selection();
  const bool leavesSelection = from < to && !shift;  // an arrow key moves the cursor to an edge of the selection
  switch (key) {
    case SDLK_LEFT: MoveCursor(leavesSelection ? from : PreviousPosition(control), shift); return true;
    case SDLK_RIGHT: MoveCursor(leavesSelection ? to : NextPosition(control), shift); return true;
    case SDLK_HOME:
    case SDLK_UP: MoveCursor(0, shift); return true;
    case SDLK_END:
    case SDLK_DOWN: MoveCursor(value.size(), shift); return true;
    case SDLK_BACKSPACE: EraseSelectionOrTo(PreviousPosition(control)); return true;
    case SDLK_DELETE: EraseSelectionOrTo(NextPosition(control)); return true;
    case SDLK_TAB: FocusNextField(shift); return true;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: HandleReturnKey(); return true;
  }
  return control && HandleCtrlKey(key);
}

void TextInput::HandleReturnKey() {
  CommitComposition();
  UpdateView();
  if (SDL_HasScreenKeyboardSupport()) Unfocus();  // closes the keyboard, which covers half of the screen
  if (IsCovered()) return;                        // a popup covers the field, or the app waits for a reply
  Ref<TextInput> self(*this);                     // a handler may destroy this field
  submitted();
  if (self) CallNearestMethod(object, calls);
}

bool TextInput::HandleCtrlKey(int key) {
  const auto [from, to] = Selection();
  switch (key) {
    case SDLK_a: SelectAll(); return true;
    case SDLK_c:
    case SDLK_x:
      if (from == to || hidden) return true;
      SDL_SetClipboardText(value.substr(from, to - from).c_str());
      if (key == SDLK_x) EraseSelectionOrTo(to);
      return true;
    case SDLK_v: {
      std::unique_ptr<char, decltype(&SDL_free)> clipboard(SDL_GetClipboardText(), SDL_free);
      CommitComposition();
      if (clipboard && *clipboard) ReplaceCompositionOrSelection(clipboard.get());
      return true;
    }
  }
  return false;
}

void TextInput::MoveCursor(size_t to, bool extendsSelection) {
  if (!extendsSelection) selectionAnchor_ = to;
  SelectTo(to);
}

void TextInput::SelectTo(size_t to) {
  CommitComposition();
  cursor_ = to;
  cursorMovedAt_ = RealTime();
  UpdateView();
}

void TextInput::SelectAll() {
  selectionAnchor_ = 0;
  SelectTo(value.size());
}

size_t TextInput::PreviousPosition(bool byWord) const {
  if (byWord && hidden) return 0;
  if (byWord) {
    const size_t end = cursor_ > 0 ? value.find_last_not_of(' ', cursor_ - 1) : value.npos;
    return end == value.npos ? 0 : value.rfind(' ', end) + 1;
  }
  const auto characters = SplitCharacters(std::string_view(value).substr(0, cursor_));
  return characters.empty() ? cursor_ : cursor_ - characters.back().size();
}

size_t TextInput::NextPosition(bool byWord) const {
  if (byWord && hidden) return value.size();
  if (byWord) return std::min(value.find(' ', value.find_first_not_of(' ', cursor_)), value.size());
  const auto characters = SplitCharacters(std::string_view(value).substr(cursor_));
  return characters.empty() ? cursor_ : cursor_ + characters.front().size();
}

}  // namespace engine
