// Panels for developers, drawn in front of everything else. All positions and sizes are in real pixels, from the upper
// left corner. A component draws its panel again in every frame, and Button returns whether it was clicked:
//   void OnDebugGui() override {
//     if (DebugGui::Button({10, 10, 200, 40}, "hide popup")) Hide();
//   }
#pragma once
#include <SDL_rect.h>

#include "engine/stage/stage.h"
#include "engine/widgets/label.h"

namespace engine {

class Screen;

struct DebugTextStyle {
  float size = 16;
  Colour colour = {};                   // white
  TextAlign align = TextAlign::Middle;  // Middle also centres vertically, Left begins at the top
  bool wrap = true;
};

class DebugGui {
 public:
  using Rect = SDL_FRect;  // x, y, width, height
  static constexpr DebugTextStyle leftAligned{.align = TextAlign::Left};

  // ---- inside OnDebugGui
  static Vec2 ScreenSize();
  static float TextHeight(const std::string& text, float width, const DebugTextStyle& style = leftAligned);

  // Text and Picture only draw. All other elements also block touches, so that these do not reach the game.
  static void Text(Rect rect, const std::string& text, const DebugTextStyle& style = leftAligned);
  static void Picture(Rect rect, const std::string& name);                                   // stretched to `rect`
  static void TouchBlockingBackground(Rect rect);                                            // dark
  static bool Button(Rect rect, const std::string& text, const DebugTextStyle& style = {});  // true if it was clicked
  // Returns true if the value changed.
  static bool TextField(Rect rect, std::string& value, const DebugTextStyle& style = leftAligned);
  // Adds a scrollable area. `drawContent` adds its elements, at positions relative to the area. `offset` is the scroll
  // position in pixels; a value beyond the end is changed to the end.
  static void Scroll(Rect rect, float& offset, const std::function<void()>& drawContent);
  // The elements that this panel adds later in this frame are drawn in front of all other panels.
  static void BringNextElementsToFront() { current->areNextElementsInFront_ = true; }

  // ---- for the code that runs the stage
  DebugGui(Stage& stage, Screen& screen);
  ~DebugGui();
  static inline DebugGui* current = nullptr;

  // ---- events from the window; the result is true if a panel used the event, and false if it is for the game
  bool HandleFingerDown(int64_t finger, Vec2 point);
  bool HandleFingerMove(int64_t finger, Vec2 point);
  bool HandleFingerUp(int64_t finger, Vec2 point);
  bool HandleWheel(Vec2 point, float steps);
  bool HandleTypedText(std::string_view text);  // "\b" deletes the last character

  void Tap(std::string_view text);  // for tests: taps the button or field with this text

 private:
  struct ElementId {  // the same in every frame
    uint32_t panelId = 0;
    int numberInPanel = 0;
    bool IsSet() const { return panelId != 0; }
    bool operator==(const ElementId&) const = default;
  };
  struct Element {
    ElementId id;
    bool isInFront = false, blocksTouches = false, isScrollArea = false;
    Rect rect{};
    Rect clip{};  // the area in which it is visible, for example a scroll area
    Colour background{0, 0, 0, 0};
    Label* label = nullptr;
    std::string picture;
  };
  Element& AddElement(Rect rect);  // the reference is invalid after the next call
  Label& PrepareLabel(const std::string& text, float width, const DebugTextStyle& style);
  void RunPanels();
  void Draw();
  // `kind` is the field that must be true for the element. Returns null if there is none.
  const Element* TopElementAt(Vec2 point, bool Element::*kind = &Element::blocksTouches) const;
  bool ConsumeClick(ElementId id);

  Stage& stageWithPanels_;
  Screen& screen_;
  ScopedSubscription frameSubscription_, drawSubscription_;
  std::vector<Element> elements_;
  Object labelOwner_;
  std::vector<Label*> labels_;  // every frame reuses them, so that only changed text is laid out again
  size_t usedLabelCount_ = 0;
  ElementId lastAddedId_;
  ElementId pressedId_, clickedId_, focusedId_;
  ElementId lastScrolledAreaId_;  // the area that `pendingScrollPixels_` is for
  // While `pressedId_` is set, this finger presses that element, and the panels ignore other fingers.
  int64_t lastPressingFinger_ = 0;
  Vec2 fingerStart_, fingerPosition_;
  float pendingScrollPixels_ = 0;  // how far to move the content down in the next frame
  bool areNextElementsInFront_ = false, isScrolling_ = false;
  std::string pendingText_;
};

}  // namespace engine
