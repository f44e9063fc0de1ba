#include "engine/run/debug_gui.h"

#include <SDL_keyboard.h>

#include <algorithm>

#include "engine/screen/screen.h"

namespace engine {

namespace {

constexpr Colour backgroundColour{0, 0, 0, 190}, buttonColour{70, 70, 76, 235}, pressedButtonColour{120, 120, 128, 235},
    fieldColour{24, 24, 28, 235};
constexpr float textMargin = 6, pixelsBeforeScrolling = 10, pixelsPerGuiWheelStep = 60;  // real pixels

bool Covers(const SDL_FRect& rect, Vec2 point) {
  return point.x >= rect.x && point.x < rect.x + rect.w && point.y >= rect.y && point.y < rect.y + rect.h;
}

SDL_FRect Intersection(const SDL_FRect& a, const SDL_FRect& b) {
  float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.f, std::min(a.x + a.w, b.x + b.w) - x), std::max(0.f, std::min(a.y + a.h, b.y + b.h) - y)};
}

void RemoveLastCharacter(std::string& text) {
  // In UTF-8, a character is one first byte and up to three continuation bytes.
  const auto isContinuationByte = [](char byte) { return (byte & 0xc0) == 0x80; };
  while (!text.empty() && isContinuationByte(text.back())) text.pop_back();
  if (!text.empty()) text.pop_back();
}

}  // namespace

// ---- inside OnDebugGui --------------------------------------------------------------------------
Vec2 DebugGui::ScreenSize() { return current->screen_.VisibleSize() * current->screen_.painter.pixelScale; }

float DebugGui::TextHeight(const std::string& text, float width, const DebugTextStyle& style) {
  Label& label = current->PrepareLabel(text, width, style);
  --current->usedLabelCount_;  // the next element gets this label, and usually has the same text
  return label.MeasureText().y * current->screen_.painter.pixelScale + 2 * textMargin;
}

void DebugGui::Text(Rect rect, const std::string& text, const DebugTextStyle& style) {
  Label& label = current->PrepareLabel(text, rect.w, style);
  current->AddElement(rect).label = &label;
}

void DebugGui::Picture(Rect rect, const std::string& name) { current->AddElement(rect).picture = name; }

void DebugGui::TouchBlockingBackground(Rect rect) {
  Element& element = current->AddElement(rect);
  element.background = backgroundColour;
  element.blocksTouches = true;
}

bool DebugGui::Button(Rect rect, const std::string& text, const DebugTextStyle& style) {
  DebugGui& gui = *current;
  Label& label = gui.PrepareLabel(text, rect.w, style);
  Element& element = gui.AddElement(rect);
  element.label = &label;
  element.blocksTouches = true;
  element.background = gui.pressedId_ == element.id ? pressedButtonColour : buttonColour;
  return gui.ConsumeClick(element.id);
}

bool DebugGui::TextField(Rect rect, std::string& value, const DebugTextStyle& style) {
  DebugGui& gui = *current;
  Element& element = gui.AddElement(rect);
  element.blocksTouches = true;
  element.background = fieldColour;
  if (gui.ConsumeClick(element.id)) {
    gui.focusedId_ = element.id;
    SDL_StartTextInput();
  }
  const bool isFocused = gui.focusedId_ == element.id;
  const bool changed = isFocused && !gui.pendingText_.empty();
  if (changed) {
    for (char c : std::exchange(gui.pendingText_, {})) {
      if (c == '\b') {
        RemoveLastCharacter(value);
      } else {
        value += c;
      }
    }
  }
  element.label = &gui.PrepareLabel(isFocused ? value + "|" : value, rect.w, style);
  return changed;
}

void DebugGui::Scroll(Rect rect, float& offset, const std::function<void()>& drawContent) {
  DebugGui& gui = *current;
  Element& area = gui.AddElement(rect);
  area.isScrollArea = true;
  area.blocksTouches = true;
  const ElementId id = area.id;  // `area` is invalid after drawContent adds elements
  const size_t firstInArea = gui.elements_.size();
  drawContent();

  float contentHeight = 0;
  for (size_t i = firstInArea; i < gui.elements_.size(); ++i)
    contentHeight = std::max(contentHeight, gui.elements_[i].rect.y + gui.elements_[i].rect.h);
  if (gui.lastScrolledAreaId_ == id) {
    offset -= gui.pendingScrollPixels_;
    gui.pendingScrollPixels_ = 0;
  }
  offset = std::clamp(offset, 0.f, std::max(0.f, contentHeight - rect.h));
  for (size_t i = firstInArea; i < gui.elements_.size(); ++i) {
    Element& element = gui.elements_[i];
    element.rect.x += rect.x;
    element.rect.y += rect.y - offset;
    element.clip.x += rect.x;
    element.clip.y += rect.y - offset;
    element.clip = Intersection(element.clip, rect);
  }
  if (contentHeight <= rect.h) return;
  constexpr float barWidth = 6;
  const float barY = rect.y + rect.h * offset / contentHeight, barHeight = rect.h * rect.h / contentHeight;
  gui.AddElement({rect.x + rect.w - barWidth, barY, barWidth, barHeight}).background = buttonColour;
}

DebugGui::Element& DebugGui::AddElement(Rect rect) {
  Element& element = elements_.emplace_back();
  ++lastAddedId_.numberInPanel;
  element.id = lastAddedId_;
  element.isInFront = areNextElementsInFront_;
  element.rect = element.clip = rect;
  return element;
}

Label& DebugGui::PrepareLabel(const std::string& text, float width, const DebugTextStyle& style) {
  if (usedLabelCount_ == labels_.size()) {
    Label& newLabel = labelOwner_.Add<Label>();
    newLabel.font = "body";
    newLabel.markup = Markup::Off;
    labels_.push_back(&newLabel);
  }
  Label& label = *labels_[usedLabelCount_++];
  const float pixelScale = screen_.painter.pixelScale;
  label.text = text;
  label.fontSize = style.size / pixelScale;  // labels have their sizes in design pixels
  label.colour = style.colour;
  label.align = style.align;
  label.pivot = {0, style.align == TextAlign::Middle ? 0.5f : 1};
  label.fit = style.wrap ? TextFit::Wrap : TextFit::Free;
  label.size.x = std::max(1.f, width - 2 * textMargin) / pixelScale;
  return label;
}

bool DebugGui::ConsumeClick(ElementId id) {
  if (clickedId_ != id) return false;
  clickedId_ = {};
  return true;
}

// ---- for the code that runs the stage -----------------------------------------------------------
DebugGui::DebugGui(Stage& stage, Screen& screen) : stageWithPanels_(stage), screen_(screen) {
  current = this;
  frameSubscription_ = stage.updatesEnded.Add([this] { RunPanels(); });
  drawSubscription_ = screen.widgetsDrawn.Add([this] { Draw(); });
}

DebugGui::~DebugGui() { current = nullptr; }

void DebugGui::RunPanels() {
  elements_.clear();
  usedLabelCount_ = 0;
  if (stageWithPanels_.componentsWithDebugGui.empty()) return;
  std::erase_if(stageWithPanels_.componentsWithDebugGui, [](auto& panel) { return !panel || !panel->IsActive(); });
  for (size_t i = 0; i < stageWithPanels_.componentsWithDebugGui.size(); ++i) {  // a panel may open another panel
    Component* panel = stageWithPanels_.componentsWithDebugGui[i].Get();
    if (!panel || !panel->IsActive()) continue;
    lastAddedId_ = {panel->Id(), 0};
    areNextElementsInFront_ = false;
    TryOrLog(*panel, "OnDebugGui", [&] { panel->OnDebugGui(); });
  }
  clickedId_ = {};
  pendingText_.clear();
  // Draw() draws the last elements in front.
  std::ranges::stable_partition(elements_, [](const Element& element) { return !element.isInFront; });
}

void DebugGui::Draw() {
  Painter& painter = screen_.painter;
  const Matrix noTransform{};  // the elements' positions are already real pixels
  const Colour white{};
  for (const Element& element : elements_) {
    const Rect& rect = element.rect;
    const Rect& clip = element.clip;
    if (clip.w <= 0 || clip.h <= 0) continue;
    SDL_Rect wholePixels{static_cast<int>(clip.x), static_cast<int>(clip.y), static_cast<int>(std::ceil(clip.w)),
                         static_cast<int>(std::ceil(clip.h))};
    painter.SetClip(wholePixels);
    if (element.background.a) {  // 1 pixel smaller, which separates neighbours
      painter.AddQuad(noTransform, rect.x, rect.y + rect.h - 1, rect.x + rect.w - 1, rect.y,
                      painter.atlas.WhiteRegion(), element.background);
    }
    if (!element.picture.empty()) {
      painter.AddQuad(noTransform, rect.x, rect.y + rect.h, rect.x + rect.w, rect.y,
                      screen_.pictures.Get(element.picture).region, white);
    }
    if (!element.label) continue;
    float textY = element.label->align == TextAlign::Middle ? rect.y + rect.h / 2 : rect.y + textMargin;
    Matrix at{.xAxisX = painter.pixelScale,
              .yAxisY = -painter.pixelScale,
              .x = std::round(rect.x + textMargin),
              .y = std::round(textY)};
    element.label->Draw(painter, at, element.label->colour);
  }
  painter.SetClip({});
}

const DebugGui::Element* DebugGui::TopElementAt(Vec2 point, bool Element::*kind) const {
  for (size_t i = elements_.size(); i-- > 0;) {
    const Element& element = elements_[i];
    if (element.*kind && Covers(element.rect, point) && Covers(element.clip, point)) return &element;
  }
  return nullptr;
}

bool DebugGui::HandleFingerDown(int64_t finger, Vec2 point) {
  const Element* element = TopElementAt(point);
  if (pressedId_.IsSet()) return element != nullptr;  // another finger is down
  if (focusedId_.IsSet()) SDL_StopTextInput();
  focusedId_ = {};
  if (!element) return false;
  pressedId_ = element->id;
  lastPressingFinger_ = finger;
  fingerStart_ = fingerPosition_ = point;
  return true;
}

bool DebugGui::HandleFingerMove(int64_t finger, Vec2 point) {
  if (!pressedId_.IsSet() || finger != lastPressingFinger_) return false;
  if (!isScrolling_ && (point - fingerStart_).Length() > pixelsBeforeScrolling) {
    const Element* scrollArea = TopElementAt(fingerStart_, &Element::isScrollArea);
    isScrolling_ = scrollArea != nullptr;
    if (scrollArea) lastScrolledAreaId_ = scrollArea->id;
  }
  if (isScrolling_) pendingScrollPixels_ += point.y - fingerPosition_.y;
  fingerPosition_ = point;
  return true;
}

bool DebugGui::HandleFingerUp(int64_t finger, Vec2 point) {
  if (!HandleFingerMove(finger, point)) return false;
  const Element* element = TopElementAt(point);
  if (element && element->id == pressedId_ && !isScrolling_) clickedId_ = pressedId_;
  pressedId_ = {};
  isScrolling_ = false;
  return true;
}

bool DebugGui::HandleWheel(Vec2 point, float steps) {
  const Element* scrollArea = TopElementAt(point, &Element::isScrollArea);
  if (!scrollArea) return TopElementAt(point) != nullptr;
  lastScrolledAreaId_ = scrollArea->id;
  pendingScrollPixels_ += steps * pixelsPerGuiWheelStep;
  return true;
}

bool DebugGui::HandleTypedText(std::string_view text) {
  if (!focusedId_.IsSet()) return false;
  pendingText_ += text;
  return true;
}

void DebugGui::Tap(std::string_view text) {
  for (const Element& element : elements_) {
    if (!element.blocksTouches || !element.label || element.label->text != text) continue;
    clickedId_ = element.id;
    return;
  }
  throw std::runtime_error("no panel shows a button \"" + std::string(text) + "\"");
}

}  // namespace engine
