// The part of TextInput that draws the field and handles fingers.
#include <SDL_keyboard.h>

#include "engine/content/fields.h"
#include "engine/content/texts.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"
#include "engine/widgets/text_input.h"

namespace engine {

namespace {

constexpr Colour cursorColour{0xe8, 0xc0, 0x7a}, selectionColour{0xe8, 0xc0, 0x7a, 96};
// Design pixels.
constexpr float cursorWidth = 2, cursorGap = 1;  // the gap separates the cursor from the text before it
constexpr float cursorWidthWithGap = cursorGap + cursorWidth;
constexpr float underlineHeight = 2;  // of the line under a composition

}  // namespace

class TextInputOverlay : public Widget {
 public:
  float cursorFromLeftEdge = 0;  // design pixels
  bool isCursorVisible = false;
  struct Span {
    float from = 0, to = 0;  // design pixels from the left edge
  } selection, composition;
  float cursorHeight = 0;
  bool hasFocus = false;

  void Draw(Painter& painter, const Matrix& transform, Colour tint) override {
    float left = -size.x / 2;
    auto addArea = [&](float from, float to, float bottom, float top, Colour colour) {
      painter.AddQuad(transform, left + from, bottom, left + to, top, painter.atlas.WhiteRegion(),
                      colour.Faded(tint.a / 255.f));
    };
    const float bottom = -cursorHeight / 2, top = cursorHeight / 2;
    if (selection.from < selection.to) addArea(selection.from, selection.to, bottom, top, selectionColour);
    if (composition.from < composition.to) {
      addArea(composition.from, composition.to, bottom, bottom + underlineHeight, cursorColour);
    }
    if (isCursorVisible) addArea(cursorFromLeftEdge, cursorFromLeftEdge + cursorWidth, bottom, top, cursorColour);
    if (hasFocus) {
      ReportFieldAreaToKeyboard(painter.renderer, transform);
    } else {
      reportedArea_ = {};
    }
  }

 private:
  // Tells the system where the field is, so that a phone's keyboard does not cover it.
  void ReportFieldAreaToKeyboard(SDL_Renderer* renderer, const Matrix& transform) {
    Vec2 upperLeft = transform * Vec2{-size.x / 2, size.y / 2}, lowerRight = transform * Vec2{size.x / 2, -size.y / 2};
    SDL_Rect area{};
    SDL_RenderLogicalToWindow(renderer, upperLeft.x, upperLeft.y, &area.x, &area.y);
    int right = 0, bottom = 0;
    SDL_RenderLogicalToWindow(renderer, lowerRight.x, lowerRight.y, &right, &bottom);
    area.w = right - area.x;
    area.h = bottom - area.y;
    if (SDL_RectEquals(&area, &reportedArea_)) return;
    reportedArea_ = area;
    SDL_SetTextInputRect(&area);
  }
  SDL_Rect reportedArea_{};
  FIELDS(TextInputOverlay, Widget)
};
COMPONENT(TextInputOverlay)

void TextInput::OnCreated() {
  if (Object* copiedView = object.FindDescendant("view")) {  // this field is a copy of a complete one
    view_ = copiedView->Get<Panel>();
    cursorOverlay_ = copiedView->GetInTree<TextInputOverlay>();
  } else {
    view_ = NewObject(object, "view").Add<Panel>();
    const Panel* parentPanel = object.GetInSelfOrAncestors<Panel>();
    if (parentPanel) view_->depth = parentPanel->depth;  // otherwise the field would cover the text
    cursorOverlay_ = NewObject(view_->object, "marks").Add<TextInputOverlay>();
  }
  if (!text_) text_ = NewObject(object, "text").Add<Label>();
  for (Label* label : {text_.Get(), hint.Get()}) {
    if (!label) continue;
    label->object.SetParent(view_->object);
    label->pivot = {0, 0.5f};
  }
  text_->fit = TextFit::Free;
  text_->markup = Markup::Off;
  cursor_ = selectionAnchor_ = value.size();
  lastHandledValue_ = value;
  UpdateView();
}

void TextInput::OnFrame() {
  HandleValueSetByCode();
  Widget* field = object.Get<Widget>();
  const bool wasResized = field && field->Extent().x != view_->size.x + 2 * margin;
  if (wasResized) UpdateView();
  if (FocusedField() == this && WasTappedElsewhere()) Unfocus();
  const double sinceCursorMoved = RealTime() - cursorMovedAt_;
  const bool isBlinkOn = sinceCursorMoved - std::floor(sinceCursorMoved) < 0.5;  // the cursor blinks once a second
  cursorOverlay_->isCursorVisible = FocusedField() == this && !readOnly && cursor_ == selectionAnchor_ && isBlinkOn;
}

void TextInput::OnPressEnded(const Finger& finger, bool isClick) {
  if (!isClick) return;
  HandleValueSetByCode();
  Focus();
  size_t position = CursorPositionAt(finger.position);
  const double maxSecondsBetweenTaps = 0.4;
  const bool isSoonEnough = finger.downAt - lastTappedAt_ < maxSecondsBetweenTaps;
  // A third tap need not be at the cursor, because the second tap has moved the cursor to the end of the word.
  const bool continuesTaps = isSoonEnough && (successiveTapCount_ > 1 || position == cursor_);
  successiveTapCount_ = continuesTaps ? successiveTapCount_ + 1 : 1;
  lastTappedAt_ = finger.downAt;
  if (successiveTapCount_ == 1) return MoveCursor(position, SDL_GetModState() & KMOD_SHIFT);
  if (successiveTapCount_ > 2 || hidden) return SelectAll();
  selectionAnchor_ = position == 0 ? 0 : value.rfind(' ', position - 1) + 1;
  SelectTo(std::min(value.find(' ', position), value.size()));
}

void TextInput::OnDragBegan(const Finger& finger) {
  HandleValueSetByCode();
  Focus();
  MoveCursor(CursorPositionAt(finger.start));
}

void TextInput::OnDragFrame(const Finger& finger) {
  if (size_t position = CursorPositionAt(finger.position); position != cursor_) SelectTo(position);
}

size_t TextInput::CursorPositionAt(Vec2 fingerPosition) {
  float x = ToLocal(fingerPosition).x - view_->object.position.x - text_->object.position.x, widthBefore = 0;
  size_t position = 0;
  for (auto character : SplitCharacters(value)) {
    float widthAfter = text_->WidthInOneLine(DisplayTextUpTo(position + character.size()));
    if (x < (widthBefore + widthAfter) / 2) break;
    position += character.size();
    widthBefore = widthAfter;
  }
  return position;
}

bool TextInput::WasTappedElsewhere() const {
  if (lastFocusCallFrame_ == FrameNumber()) return false;  // the tap was on a button that focuses this field
  if (!Input::current) return false;
  return std::ranges::any_of(FingersThisFrame(), [&](const Finger& finger) {
    Vec2 distance = ToLocal(finger.start) - view_->object.position.Flat();
    bool isOnField = std::abs(distance.x) < view_->size.x / 2 + margin && std::abs(distance.y) < view_->size.y / 2;
    return finger.ended && finger.isTouchAccepted && !isOnField;
  });
}

bool TextInput::IsCovered() const {
  const Vec2 centre = view_->object.ToWorld() * Vec2() * (1 / Stage::current->WorldUnitsPerDesignPixel());
  const Object* top = Input::current->FindTopmostTouchable(centre);
  return top && top != &object;
}

std::string TextInput::DisplayTextUpTo(size_t endByte) const {
  std::string shown = value.substr(0, endByte);
  if (!hidden) return shown;
  const size_t characterCount = SplitCharacters(shown).size();
  shown.clear();
  for (size_t i = 0; i < characterCount; ++i) shown += "•";
  return shown;
}

void TextInput::UpdateView() {
  Widget* field = object.Get<Widget>();
  Vec2 extent = field ? field->Extent() : Vec2{};
  float viewWidth = std::max(extent.x - 2 * margin, cursorWidthWithGap);
  view_->size = cursorOverlay_->size = {viewWidth, extent.y};
  if (field) view_->object.position = {extent.x * (0.5f - field->pivot.x), extent.y * (0.5f - field->pivot.y)};
  if (hint) {
    hint->object.SetActive(value.empty());
    hint->object.position = {-viewWidth / 2, 0};
    hint->size.x = viewWidth;
  }

  text_->text = DisplayTextUpTo(value.size());
  auto widthUpTo = [&](size_t end) { return text_->WidthInOneLine(DisplayTextUpTo(end)); };
  cursorOverlay_->hasFocus = FocusedField() == this;
  float cursor = widthUpTo(cursor_), textWidth = widthUpTo(value.size()) + cursorWidthWithGap;
  // Scrolls only as far as the cursor needs and leaves no space after the text.
  scrollOffset_ = std::clamp(scrollOffset_, cursor + cursorWidthWithGap - viewWidth, cursor);
  scrollOffset_ = cursorOverlay_->hasFocus ? std::clamp(scrollOffset_, 0.f, std::max(textWidth - viewWidth, 0.f)) : 0;
  text_->object.position = {-viewWidth / 2 - scrollOffset_, 0};
  view_->clip = textWidth > viewWidth;
  cursorOverlay_->cursorHeight = text_->MeasureText().y;
  cursorOverlay_->cursorFromLeftEdge = cursor + cursorGap - scrollOffset_;
  auto [from, to] = Selection();
  cursorOverlay_->selection =
      cursorOverlay_->hasFocus ? TextInputOverlay::Span{widthUpTo(from) - scrollOffset_, widthUpTo(to) - scrollOffset_}
                               : TextInputOverlay::Span{};
  cursorOverlay_->composition = {};
  // The composition is not underlined if a handler changed the value.
  if (composition_ && value.starts_with(composition_->before) && value.ends_with(composition_->after)) {
    cursorOverlay_->composition = {widthUpTo(composition_->before.size()) - scrollOffset_,
                                   widthUpTo(value.size() - composition_->after.size()) - scrollOffset_};
  }
}

}  // namespace engine
