// Breaks text into lines that fit into a width.
#pragma once
#include <cstdint>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

struct Picture;

struct TextItem {  // a character or a picture
  uint32_t code = 0;
  float advance = 0;  // distance to the next item; all widths are in the same unit
  const Picture* picture = nullptr;
  Colour colour;
  bool bold = false;
};

struct TextLines {
  struct Line {
    size_t begin, end;  // range of `items`, without spaces at the end
    float width;
    bool hasEllipsis = false;  // "…" follows
  };
  std::vector<TextItem> items;
  std::vector<Line> lines;

  void BreakLines(float maxWidth);  // at spaces; inside a word only if it is longer than a line
  bool Fits(float maxWidth, size_t maxLines) const;
  void Truncate(float maxWidth, size_t maxLines, float ellipsisWidth);  // replaces text that does not fit by "…"

 private:
  Line MakeLine(size_t begin, size_t end) const;
};

}  // namespace engine
