// Letters one after the other become lines that fit into a room.
#pragma once
#include <cstdint>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

struct Picture;

struct TextItem {  // a letter or a picture
  uint32_t code = 0;
  float advance = 0;  // to the next one; rooms are in the same unit
  const Picture* picture = nullptr;
  Colour colour;
  bool bold = false;
};

struct TextLines {
  struct Line {
    size_t begin, end;  // without the blanks at its end
    float width;
    bool hasEllipsis = false;  // "…" follows
  };
  std::vector<TextItem> items;
  std::vector<Line> lines;

  void BreakLines(float maxWidth);  // at blanks; inside a word only when it is longer than a line
  bool Fits(float room, size_t maxLines) const;
  void Truncate(float room, size_t most, float dotsWidth);  // what does not fit gives way to "…"

 private:
  Line MakeLine(size_t begin, size_t end) const;
};

}  // namespace engine
