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

struct GuiLook {
  float size = 16;  // of the letters
  Colour colour = {};
  TextAlign align = TextAlign::Middle;  // Left: from the upper left corner
  bool wrap = true;
};

class Gui {
 public:
  using Place = SDL_FRect;  // x, y, width, height
  static constexpr GuiLook left{.align = TextAlign::Left};

  // ---- inside OnDebugGui
  static Vec2 ScreenSize();
  static float Height(const std::string& text, float width, const GuiLook& look = left);  // that it needs
  static void Text(Place place, const std::string& text, const GuiLook& look = left);
  static void Picture(Place place, const std::string& name);
  static void Box(Place place);                                                        // a dark ground
  static bool Button(Place place, const std::string& text, const GuiLook& look = {});  // true when it was pressed
  static bool Field(Place place, std::string& value, const GuiLook& look = left);      // true when it was changed
  // Shows more than it has room for: `inside` draws with places in it. `offset` is how far it is scrolled; one beyond
  // the end goes to the end.
  static void Scroll(Place place, float& offset, const std::function<void()>& inside);
  static void InFront() { current->front_ = true; }  // what follows in this panel covers all others

  // ---- for whoever runs the stage
  Gui(Stage& stage, Screen& screen);
  ~Gui();
  static inline Gui* current = nullptr;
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
  struct Part {
    Id id;
    bool front = false, catches = false, scrolls = false;  // catches: what is pressed there is not meant for the game
    Place place{}, clip{};
    Colour ground{0, 0, 0, 0};
    Label* label = nullptr;
    std::string picture;
  };
  Part& Add(Place place);
  Label& Write(const std::string& text, float width, const GuiLook& look);
  void RunPanels();
  void Draw();
  const Part* Find(Vec2 place, bool scrolling = false) const;
  bool WasClicked(Id id);

  Stage& stage_;
  Screen& screen_;
  Subscription frames_, drawing_;
  std::vector<Part> parts_;
  Object shelf_;  // its labels are used frame after frame, so that a text is laid out only when it changes
  std::vector<Label*> labels_;
  size_t usedLabels_ = 0;
  Id next_, held_, clicked_, focused_, scrolled_;
  int64_t finger_ = 0;
  Vec2 start_, place_;  // of the finger
  float scrolledBy_ = 0;
  bool front_ = false, isScrolling_ = false;
  std::string typed_;
};

}  // namespace engine
