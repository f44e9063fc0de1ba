// How a text input looks, and what fingers do to it.
#include <SDL_keyboard.h>

#include "engine/content/fields.h"
#include "engine/content/texts.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"
#include "engine/widgets/text_input.h"

namespace engine {

namespace {

constexpr Colour cursorColour{0xe8, 0xc0, 0x7a}, chosenColour{0xe8, 0xc0, 0x7a, 96};
constexpr float cursorWidth = 2, cursorRoom = 3;

}  // namespace

class TextInputMarks : public Widget {
 public:
  float cursor = 0;  // places from the left edge, design pixels
  bool cursorIsSeen = false;
  struct Span {
    float from = 0, to = 0;
  } chosen, unsettled;
  float height = 0;  // of a line
  bool hasFocus = false;

  void Draw(Painter& painter, const Matrix& at, Colour tint) override {
    float left = -size.x / 2;
    auto area = [&](float from, float to, float bottom, float top, Colour colour) {
      painter.Quad(at, left + from, bottom, left + to, top, painter.pages.White(), colour.Faded(tint.a / 255.f));
    };
    if (chosen.from < chosen.to) area(chosen.from, chosen.to, -height / 2, height / 2, chosenColour);
    if (unsettled.from < unsettled.to) area(unsettled.from, unsettled.to, -height / 2, 2 - height / 2, cursorColour);
    if (cursorIsSeen) area(cursor, cursor + cursorWidth, -height / 2, height / 2, cursorColour);
    if (hasFocus) {
      TellPlace(painter.renderer, at);
    } else {
      told_ = {};
    }
  }

 private:
  void TellPlace(SDL_Renderer* renderer, const Matrix& at) {  // so that a phone's keyboard does not cover it
    Vec2 corner = at * Vec2{-size.x / 2, size.y / 2}, end = at * Vec2{size.x / 2, -size.y / 2};
    SDL_Rect place{};
    SDL_RenderLogicalToWindow(renderer, corner.x, corner.y, &place.x, &place.y);
    SDL_RenderLogicalToWindow(renderer, end.x, end.y, &place.w, &place.h);
    place.w -= place.x;
    place.h -= place.y;
    if (SDL_RectEquals(&place, &told_)) return;
    told_ = place;
    SDL_SetTextInputRect(&place);
  }
  SDL_Rect told_{};
  FIELDS(TextInputMarks, Widget)
};
COMPONENT(TextInputMarks)

void TextInput::OnCreated() {
  Object* copied = object.FindBelow("view");  // this is a copy of a field that was in use
  view_ = copied ? copied->Get<Panel>() : &NewObject(object, "view").Add<Panel>();
  if (Panel* above = copied ? nullptr : object.GetAbove<Panel>()) view_->depth = above->depth;  // not below its field
  marks_ = copied ? copied->GetBelow<TextInputMarks>() : &NewObject(view_->object, "marks").Add<TextInputMarks>();
  if (!text_) text_ = NewObject(object, "text").Add<Label>();
  for (Label* label : {text_.Get(), hint.Get()}) {
    if (!label) continue;
    label->object.SetParent(view_->object);
    label->pivot = {0, 0.5f};
  }
  text_->fit = TextFit::Free;
  text_->markup = Markup::Off;
  cursor_ = anchor_ = value.size();
  known_ = value;
  Show();
}

void TextInput::OnFrame() {
  Follow();
  Widget* field = object.Get<Widget>();
  if (field && field->Extent().x != view_->size.x + 2 * margin) Show();
  if (Focused() == this && IsTouchedElsewhere()) Leave();
  double since = RealTime() - moved_;  // it blinks once a second
  marks_->cursorIsSeen = Focused() == this && !readOnly && cursor_ == anchor_ && since - std::floor(since) < 0.5;
}

void TextInput::OnRelease(const Finger& finger, bool click) {
  if (!click) return;
  Follow();
  Focus();
  size_t place = LetterAt(finger.place);
  bool again = finger.came - tapped_ < 0.4 && (taps_ > 1 || place == cursor_);
  taps_ = again ? taps_ + 1 : 1;
  tapped_ = finger.came;
  if (taps_ == 1) return Move(place, SDL_GetModState() & KMOD_SHIFT);
  bool all = taps_ > 2 || hidden;
  anchor_ = all || place == 0 ? 0 : value.rfind(' ', place - 1) + 1;
  Move(all ? value.size() : std::min(value.find(' ', place), value.size()), true);
}

void TextInput::OnDragBegan(const Finger& finger) {
  Follow();
  Focus();
  Move(LetterAt(finger.start), false);
}

void TextInput::OnDrag(const Finger& finger) {
  if (size_t place = LetterAt(finger.place); place != cursor_) Move(place, true);
}

size_t TextInput::LetterAt(Vec2 finger) {
  float x = ToOwn(finger).x - view_->object.position.x - text_->object.position.x, before = 0;
  size_t place = 0;
  for (auto letter : Letters(value)) {
    float after = text_->WidthOf(Shown(place + letter.size()));
    if (x < (before + after) / 2) break;
    place += letter.size();
    before = after;
  }
  return place;
}

// A finger that is lifted elsewhere takes the focus away, unless what it tapped has just asked for it.
bool TextInput::IsTouchedElsewhere() const {
  if (asked_ == FrameNumber() || !Input::current) return false;
  return std::ranges::any_of(Fingers(), [&](const Finger& finger) {
    Vec2 away = ToOwn(finger.start) - view_->object.position.Flat();
    bool here = std::abs(away.x) < view_->size.x / 2 + margin && std::abs(away.y) < view_->size.y / 2;
    return finger.ended && finger.isMeant && !here;
  });
}

bool TextInput::IsCovered() const {  // a tap in its middle would be for something else
  const Vec2 middle = view_->object.ToWorld() * Vec2() * (1 / Stage::current->Scene().scale.x);
  const Object* top = Input::current->Find(middle);
  return top && top != &object;
}

std::string TextInput::Shown(size_t end) const {
  std::string shown = value.substr(0, end);
  if (!hidden) return shown;
  size_t letters = Letters(shown).size();
  shown.clear();
  while (letters-- > 0) shown += "•";
  return shown;
}

void TextInput::Show() {
  Widget* field = object.Get<Widget>();
  Vec2 extent = field ? field->Extent() : Vec2{};
  float room = std::max(extent.x - 2 * margin, cursorRoom);
  view_->size = marks_->size = {room, extent.y};
  if (field) view_->object.position = {extent.x * (0.5f - field->pivot.x), extent.y * (0.5f - field->pivot.y)};
  if (hint) {
    hint->object.SetActive(value.empty());
    hint->object.position = {-room / 2, 0};
    hint->size.x = room;
  }

  text_->text = Shown(value.size());
  auto place = [&](size_t end) { return text_->WidthOf(Shown(end)); };
  marks_->hasFocus = Focused() == this;
  float cursor = place(cursor_), longest = place(value.size()) + cursorRoom;
  scrolled_ = std::clamp(scrolled_, cursor + cursorRoom - room, cursor);
  scrolled_ = marks_->hasFocus ? std::clamp(scrolled_, 0.f, std::max(longest - room, 0.f)) : 0;
  text_->object.position = {-room / 2 - scrolled_, 0};
  view_->clip = longest > room;
  marks_->height = text_->Measure().y;
  marks_->cursor = cursor + 1 - scrolled_;
  auto [from, to] = Chosen();
  marks_->chosen =
      marks_->hasFocus ? TextInputMarks::Span{place(from) - scrolled_, place(to) - scrolled_} : TextInputMarks::Span{};
  marks_->unsettled = {};
  if (around_ && value.starts_with(around_->before) && value.ends_with(around_->after)) {  // not rewritten
    marks_->unsettled = {place(around_->before.size()) - scrolled_,
                         place(value.size() - around_->after.size()) - scrolled_};
  }
}

}  // namespace engine
