#include "engine/run/debug_gui.h"

#include <SDL_keyboard.h>

#include <algorithm>

#include "engine/screen/screen.h"

namespace engine {

namespace {

constexpr Colour ground{0, 0, 0, 190}, plate{70, 70, 76, 235}, pressedPlate{120, 120, 128, 235}, well{24, 24, 28, 235};
constexpr float margin = 6, tremble = 10;  // real pixels

bool Covers(const SDL_FRect& place, Vec2 point) {
  return point.x >= place.x && point.x < place.x + place.w && point.y >= place.y && point.y < place.y + place.h;
}

SDL_FRect Both(const SDL_FRect& a, const SDL_FRect& b) {
  float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.f, std::min(a.x + a.w, b.x + b.w) - x), std::max(0.f, std::min(a.y + a.h, b.y + b.h) - y)};
}

void TakeLastLetter(std::string& text) {
  while (!text.empty() && (text.back() & 0xc0) == 0x80) text.pop_back();
  if (!text.empty()) text.pop_back();
}

}  // namespace

// ---- inside OnDebugGui --------------------------------------------------------------------------
Vec2 Gui::ScreenSize() { return current->screen_.Visible() * current->screen_.painter.pixels; }

float Gui::Height(const std::string& text, float width, const GuiLook& look) {
  Label& label = current->Write(text, width, look);
  --current->usedLabels_;  // mostly, the same text is drawn next
  return label.Measure().y * current->screen_.painter.pixels + 2 * margin;
}

void Gui::Text(Place place, const std::string& text, const GuiLook& look) {
  Label& label = current->Write(text, place.w, look);
  current->Add(place).label = &label;
}

void Gui::Picture(Place place, const std::string& name) { current->Add(place).picture = name; }

void Gui::Box(Place place) {
  Part& part = current->Add(place);
  part.ground = ground;
  part.catches = true;
}

bool Gui::Button(Place place, const std::string& text, const GuiLook& look) {
  Gui& gui = *current;
  Label& label = gui.Write(text, place.w, look);
  Part& part = gui.Add(place);
  part.label = &label;
  part.catches = true;
  part.ground = gui.held_ == part.id ? pressedPlate : plate;
  return gui.WasClicked(part.id);
}

bool Gui::Field(Place place, std::string& value, const GuiLook& look) {
  Gui& gui = *current;
  Part& part = gui.Add(place);
  part.catches = true;
  part.ground = well;
  if (gui.WasClicked(part.id)) {
    gui.focused_ = part.id;
    SDL_StartTextInput();
  }
  bool isFocused = gui.focused_ == part.id, changed = isFocused && !gui.typed_.empty();
  if (changed) {
    for (char c : std::exchange(gui.typed_, {})) {
      if (c == '\b') {
        TakeLastLetter(value);
      } else {
        value += c;
      }
    }
  }
  part.label = &gui.Write(isFocused ? value + "|" : value, place.w, look);
  return changed;
}

void Gui::Scroll(Place place, float& offset, const std::function<void()>& inside) {
  Gui& gui = *current;
  Part& area = gui.Add(place);
  area.scrolls = area.catches = true;
  Id id = area.id;
  size_t first = gui.parts_.size();
  inside();

  float end = 0;
  for (size_t i = first; i < gui.parts_.size(); ++i) end = std::max(end, gui.parts_[i].place.y + gui.parts_[i].place.h);
  if (gui.scrolled_ == id) offset -= std::exchange(gui.scrolledBy_, 0.f);
  offset = std::clamp(offset, 0.f, std::max(0.f, end - place.h));
  for (size_t i = first; i < gui.parts_.size(); ++i) {
    Part& part = gui.parts_[i];
    part.place.x += place.x;
    part.place.y += place.y - offset;
    part.clip.x += place.x;
    part.clip.y += place.y - offset;
    part.clip = Both(part.clip, place);
  }
  if (end <= place.h) return;
  constexpr float bar = 6;
  gui.Add({place.x + place.w - bar, place.y + place.h * offset / end, bar, place.h * place.h / end}).ground = plate;
}

Gui::Part& Gui::Add(Place place) {
  Part& part = parts_.emplace_back();
  ++next_.number;
  part.id = next_;
  part.front = front_;
  part.place = part.clip = place;
  return part;
}

Label& Gui::Write(const std::string& text, float width, const GuiLook& look) {
  if (usedLabels_ == labels_.size()) {
    Label& made = shelf_.Add<Label>();
    made.font = "body";
    made.markup = Markup::Off;
    labels_.push_back(&made);
  }
  Label& label = *labels_[usedLabels_++];
  float pixels = screen_.painter.pixels;
  label.text = text;
  label.fontSize = look.size / pixels;
  label.colour = look.colour;
  label.align = look.align;
  label.pivot = {0, look.align == TextAlign::Middle ? 0.5f : 1};
  label.fit = look.wrap ? TextFit::Wrap : TextFit::Free;
  label.size.x = std::max(1.f, width - 2 * margin) / pixels;
  return label;
}

bool Gui::WasClicked(Id id) {
  if (clicked_ != id) return false;
  clicked_ = {};
  return true;
}

// ---- for whoever runs the stage -----------------------------------------------------------------
Gui::Gui(Stage& stage, Screen& screen) : stage_(stage), screen_(screen) {
  current = this;
  frames_ = stage.frameEnds.Add([this] { RunPanels(); });
  drawing_ = screen.drawsOver.Add([this] { Draw(); });
}

Gui::~Gui() {
  frames_.end();
  drawing_.end();
  current = nullptr;
}

void Gui::RunPanels() {
  parts_.clear();
  usedLabels_ = 0;
  if (stage_.debugPanels.empty()) return;
  std::erase_if(stage_.debugPanels, [](auto& panel) { return !panel || !panel->IsActive(); });
  for (size_t i = 0; i < stage_.debugPanels.size(); ++i) {  // a panel may open another one
    Component* panel = stage_.debugPanels[i].Get();
    if (!panel || !panel->IsActive()) continue;
    next_ = {panel->Id(), 0};
    front_ = false;
    Guard(*panel, "OnDebugGui", [&] { panel->OnDebugGui(); });
  }
  clicked_ = {};
  typed_.clear();
  std::ranges::stable_partition(parts_, [](const Part& part) { return !part.front; });
}

void Gui::Draw() {
  Painter& painter = screen_.painter;
  for (const Part& part : parts_) {
    const Place &p = part.place, &clip = part.clip;
    if (clip.w <= 0 || clip.h <= 0) continue;
    SDL_Rect cut{static_cast<int>(clip.x), static_cast<int>(clip.y), static_cast<int>(std::ceil(clip.w)),
                 static_cast<int>(std::ceil(clip.h))};
    painter.SetClip(cut);
    if (part.ground.a) {  // neighbours show a line between them
      painter.Quad({}, p.x, p.y + p.h - 1, p.x + p.w - 1, p.y, painter.pages.White(), part.ground);
    }
    if (!part.picture.empty()) {
      painter.Quad({}, p.x, p.y + p.h, p.x + p.w, p.y, screen_.pictures.Get(part.picture).region, {});
    }
    if (!part.label) continue;
    float high = part.label->align == TextAlign::Middle ? p.y + p.h / 2 : p.y + margin;
    Matrix at{painter.pixels, 0, 0, -painter.pixels, std::round(p.x + margin), std::round(high)};
    part.label->Draw(painter, at, part.label->colour);
  }
  painter.SetClip({});
}

const Gui::Part* Gui::Find(Vec2 place, bool scrolling) const {
  for (size_t i = parts_.size(); i-- > 0;) {
    const Part& part = parts_[i];
    if ((scrolling ? part.scrolls : part.catches) && Covers(part.place, place) && Covers(part.clip, place))
      return &part;
  }
  return nullptr;
}

bool Gui::Down(int64_t finger, Vec2 place) {
  const Part* part = Find(place);
  if (held_ != Id{}) return part;
  if (std::exchange(focused_, Id{}) != Id{}) SDL_StopTextInput();
  if (!part) return false;
  held_ = part->id;
  finger_ = finger;
  start_ = place_ = place;
  isScrolling_ = false;
  return true;
}

bool Gui::Move(int64_t finger, Vec2 place) {
  if (held_ == Id{} || finger != finger_) return false;
  if (!isScrolling_ && (place - start_).Length() > tremble) {
    const Part* list = Find(start_, true);
    isScrolling_ = list;
    if (list) scrolled_ = list->id;
  }
  if (isScrolling_) scrolledBy_ += place.y - place_.y;
  place_ = place;
  return true;
}

bool Gui::Up(int64_t finger, Vec2 place) {
  if (!Move(finger, place)) return false;
  const Part* part = Find(place);
  if (part && part->id == held_ && !isScrolling_) clicked_ = held_;
  held_ = {};
  return true;
}

bool Gui::Wheel(Vec2 place, float steps) {
  const Part* list = Find(place, true);
  if (!list) return Find(place);
  scrolled_ = list->id;
  scrolledBy_ += steps * 60;
  return true;
}

bool Gui::Type(std::string_view text) {
  if (focused_ == Id{}) return false;
  typed_ += text;
  return true;
}

void Gui::Tap(std::string_view text) {
  for (const Part& part : parts_) {
    if (!part.catches || !part.label || part.label->text != text) continue;
    clicked_ = part.id;
    return;
  }
  throw std::runtime_error("no panel shows a button \"" + std::string(text) + "\"");
}

}  // namespace engine
