// Panels for developers, over everything else, in real pixels from the upper left corner. A component draws them anew
// in every frame, and hears at once what was pressed:
//   void OnDebugGui() override {
//     if (Gui::Button({10, 10, 200, 40}, "hide popup")) Hide();
//   }
#pragma once
#include <SDL_rect.h>

#include "engine/stage/stage.h"
#include "engine/widgets/label.h"

namespace engine {

class Screen;

struct DebugTextStyle {
  float size = 16;  // of the letters
  Colour colour = {};
  TextAlign align = TextAlign::Middle;  // Left: from the upper left corner
  bool wrap = true;
};

class DebugGui {
 public:
  using Rect = SDL_FRect;  // x, y, width, height
  static constexpr DebugTextStyle leftAligned{.align = TextAlign::Left};

  // ---- inside OnDebugGui
  static Vec2 ScreenSize();
  static float Height(const std::string& text, float width, const DebugTextStyle& look = leftAligned);  // that it needs
  static void Text(Rect place, const std::string& text, const DebugTextStyle& look = leftAligned);
  static void Picture(Rect place, const std::string& name);
  static void Box(Rect place);                                                               // a dark ground
  static bool Button(Rect place, const std::string& text, const DebugTextStyle& look = {});  // true when it was pressed
  static bool TextField(Rect place, std::string& value,
                        const DebugTextStyle& look = leftAligned);  // true when it was changed
  // Shows more than it has room for: `inside` draws with places in it. `offset` is how far it is scrolled; one beyond
  // the end goes to the end.
  static void Scroll(Rect place, float& offset, const std::function<void()>& inside);
  static void BringToFront() { current->isInFront_ = true; }  // what follows in this panel covers all others

  // ---- for whoever runs the stage
  DebugGui(Stage& stage, Screen& screen);
  ~DebugGui();
  static inline DebugGui* current = nullptr;
  // Each says whether a panel has taken it; if not, it is meant for the game. Places are real pixels.
  bool Down(int64_t finger, Vec2 place);
  bool Move(int64_t finger, Vec2 place);
  bool Up(int64_t finger, Vec2 place);
  bool Wheel(Vec2 place, float steps);
  bool Type(std::string_view text);  // "\b" takes the last letter away
  void Tap(std::string_view text);   // the button or field that shows this: for tests

 private:
  struct Id {  // the same part of the same panel, frame after frame
    uint32_t component = 0;
    int number = 0;
    bool operator==(const Id&) const = default;
  };
  struct Element {
    Id id;
    bool isInFront = false, blocksGame = false,
         isScrollArea = false;  // catches: what is pressed there is not meant for the game
    Rect rect{}, clip{};
    Colour background{0, 0, 0, 0};
    Label* label = nullptr;
    std::string picture;
  };
  Element& Add(Rect place);
  Label& PrepareLabel(const std::string& text, float width, const DebugTextStyle& look);
  void RunPanels();
  void Draw();
  const Element* ElementAt(Vec2 place, bool scrolling = false) const;
  bool TakeClick(Id id);

  Stage& stage_;
  Screen& screen_;
  Subscription frameSubscription_, drawSubscription_;
  std::vector<Element> elements_;
  Object labelOwner_;  // its labels are used frame after frame, so that a text is laid out only when it changes
  std::vector<Label*> labels_;
  size_t usedLabels_ = 0;
  Id lastId_, pressedId_, clicked_, focused_, scrolled_;
  int64_t fingerNumber_ = 0;
  Vec2 start_, place_;  // of the finger
  float scrolledBy_ = 0;
  bool isInFront_ = false, isScrolling_ = false;
  std::string typed_;
};

}  // namespace engine
