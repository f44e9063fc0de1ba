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

// What the keyboard was still making when it was left as it stood, as by a tap on another field. The keyboard tells it
// once more, if at all: as soon as a field listens, and before it makes anything new.
struct Left {
  std::string words;
  double time = -1;  // real: since when it can be heard
};
PerRun<Left> left;

std::string Cleaned(std::string_view words, bool digitsOnly) {
  std::string clean;
  for (char c : words) {
    bool fits = digitsOnly ? c >= '0' && c <= '9' : static_cast<uint8_t>(c) >= ' ' && c != 0x7f;
    if (fits) clean += c;
  }
  return clean;
}

}  // namespace

void TextInput::OnInactive() {
  if (Focused() == this) LoseFocus();
}

void TextInput::Focus() {
  asked_ = FrameNumber();
  if (Focused() == this || !IsActive()) return;
  if (TextInput* other = Focused()) other->Leave();
  if (!IsActive()) return;  // whoever heard of that may have closed it
  focused_ = this;
  if (auto* sprite = object.Get<Sprite>(); sprite && !focusPicture.empty()) {
    picture_ = std::exchange(sprite->picture, focusPicture);
  }
  if (!readOnly) SDL_StartTextInput();
  left->time = RealTime();
  Show();
}

void TextInput::LoseFocus() {
  focused_ = nullptr;
  Settle();
  SDL_StopTextInput();
  auto* sprite = object.Get<Sprite>();
  if (sprite && sprite->picture == focusPicture && !focusPicture.empty()) sprite->picture = picture_;
}

void TextInput::Leave() {
  if (Focused() != this) return;
  LoseFocus();
  anchor_ = cursor_;
  Show();
  ended();
}

void TextInput::FocusNext(bool backwards) {
  for (Object* above = object.Parent(); above; above = above->Parent()) {
    std::vector<TextInput*> fields;
    above->EachBelow<TextInput>([&](TextInput& field) { fields.push_back(&field); }, false);
    if (fields.size() > 1) {
      size_t own = std::ranges::find(fields, this) - fields.begin();
      TextInput& next = *fields[(own + (backwards ? fields.size() - 1 : 1)) % fields.size()];
      next.Focus();
      if (Focused() != &next) return;
      next.anchor_ = 0;
      return next.Move(next.value.size(), true);
    }
    if (above->Get<Panel>()) return;  // fields beside it may be covered by it
  }
}

void TextInput::Follow() {  // what code has written
  if (value == known_) return;
  known_ = value;
  cursor_ = anchor_ = value.size();
  Settle();
  Show();
}

void TextInput::Settle() {  // the words stay as they are seen, and the keyboard begins new ones
  if (!around_) return;
  left = {around_->words, RealTime()};
  around_.reset();
  SDL_StopTextInput();
  if (Focused() == this) SDL_StartTextInput();
}

void TextInput::Type(std::string_view words) {
  Follow();
  if (!around_ && !words.empty() && RealTime() - left->time < 1 && left->words.starts_with(words)) {
    left->words.erase(0, words.size());  // a long word comes in parts
    return;
  }
  Write(words, true);
}

void TextInput::Edit(std::string_view words) {
  Follow();
  if (words.empty() && !around_) return;
  if (!around_ && words != left->words) left->words.clear();  // some show the old one again before they tell it
  Write(words, words.empty());
}

void TextInput::Write(std::string_view words, bool settled) {
  if (readOnly) return;
  const auto [from, to] = Chosen();
  const std::string before = around_ ? around_->before : value.substr(0, from);
  const std::string after = around_ ? around_->after : value.substr(to);
  std::string begun = Compose(before + Cleaned(words, digitsOnly));  // a mark that comes alone joins the letter before
  if (maxLetters > 0) {
    auto letters = Letters(begun);
    size_t room = std::max(maxLetters - std::min<size_t>(Letters(after).size(), maxLetters), Letters(before).size());
    while (letters.size() > room) {
      begun.resize(begun.size() - letters.back().size());
      letters.pop_back();
    }
  }
  cursor_ = anchor_ = begun.size();
  around_ = settled ? std::nullopt : std::optional(Around{before, after, std::string(words)});
  value = begun + after;
  moved_ = RealTime();
  if (value != known_) {
    known_ = value;
    changed();
    if (!IsAlive()) return;
  }
  if (value != known_) {  // rewritten by a handler: the cursor keeps its distance from the end
    size_t behind = known_.size() - cursor_;
    known_ = value;
    cursor_ = value.size() - std::min(behind, value.size());
    while (cursor_ > 0 && cursor_ < value.size() && (value[cursor_] & 0xc0) == 0x80) --cursor_;
    anchor_ = cursor_;
  }
  Show();
}

void TextInput::Erase(size_t to) {  // what is chosen, or else up to there
  Settle();
  if (cursor_ == anchor_) anchor_ = to;
  const size_t goal = anchor_;
  const std::string old = value;
  Write("", true);
  if (IsAlive() && value == old) Move(goal, false);  // what a handler brings back, as a comma, holds up nobody
}

bool TextInput::Press(int key, int modifiers) {
  Follow();
  bool shift = modifiers & KMOD_SHIFT, control = modifiers & (KMOD_CTRL | KMOD_GUI) && !(modifiers & KMOD_RALT);
  auto [from, to] = Chosen();
  bool some = from < to;
  switch (key) {
    case SDLK_LEFT:
    case SDLK_RIGHT: {
      bool right = key == SDLK_RIGHT;
      Move(some && !shift ? (right ? to : from) : Beside(cursor_, right, control), shift);
      return true;
    }
    case SDLK_HOME:
    case SDLK_UP: Move(0, shift); return true;
    case SDLK_END:
    case SDLK_DOWN: Move(value.size(), shift); return true;
    case SDLK_BACKSPACE: Erase(Beside(cursor_, false, control)); return true;
    case SDLK_DELETE: Erase(Beside(cursor_, true, control)); return true;
    case SDLK_TAB: FocusNext(shift); return true;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: {
      Settle();
      Show();
      if (SDL_HasScreenKeyboardSupport()) Leave();  // the keyboard covers half of the screen
      if (IsCovered()) return true;                 // he reads what lies above, or waits for what he has sent
      Ref<TextInput> self(*this);
      submitted();
      if (self) CallAbove(object, calls);
      return true;
    }
  }
  if (!control) return false;
  switch (key) {
    case SDLK_a:
      anchor_ = 0;
      Move(value.size(), true);
      return true;
    case SDLK_c:
    case SDLK_x:
      if (!some || hidden) return true;
      SDL_SetClipboardText(value.substr(from, to - from).c_str());
      if (key == SDLK_x) Erase(to);
      return true;
    case SDLK_v: {
      std::unique_ptr<char, decltype(&SDL_free)> words(SDL_GetClipboardText(), SDL_free);
      Settle();
      if (words && *words) Write(words.get(), true);
      return true;
    }
  }
  return false;
}

void TextInput::Move(size_t to, bool choosing) {
  Settle();
  cursor_ = to;
  if (!choosing) anchor_ = to;
  moved_ = RealTime();
  Show();
}

size_t TextInput::Beside(size_t from, bool right, bool word) const {
  if (word && hidden) return right ? value.size() : 0;
  if (word && right) return std::min(value.find(' ', value.find_first_not_of(' ', from)), value.size());
  if (word) {
    size_t end = from > 0 ? value.find_last_not_of(' ', from - 1) : value.npos;
    return end == value.npos ? 0 : value.rfind(' ', end) + 1;
  }
  auto letters = Letters(std::string_view(value).substr(right ? from : 0, right ? value.npos : from));
  if (letters.empty()) return from;
  return right ? from + letters.front().size() : from - letters.back().size();
}

}  // namespace engine
