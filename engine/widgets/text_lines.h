// Breaks text into lines that fit into a width.
#pragma once
#include <cstdint>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

struct Picture;

struct TextItem {                    // a character or a picture
  uint32_t code = 0;                 // the Unicode character, or 0 for a picture from markup
  float advance = 0;                 // distance to the next item; like all widths here, in real pixels
  const Picture* picture = nullptr;  // of an emoji or from markup, otherwise null
  Colour markupColour;               // `multipliesStyleColour` is true where no markup sets a colour
  bool bold = false;
};

struct TextLines {
  struct Line {
    size_t begin, end;         // range of `items`, without spaces at the end
    float width;               // includes the ellipsis
    bool hasEllipsis = false;  // "…" follows
  };
  std::vector<TextItem> items;  // the whole text, with the part that TruncateLines hides
  std::vector<Line> lines;

  void BreakLines(float maxWidth);  // at spaces; inside a word only if it is longer than a line
  // LinesFit and TruncateLines use the lines of the last BreakLines.
  bool LinesFit(float maxWidth, size_t maxLines) const;
  void TruncateLines(float maxWidth, size_t maxLines, float ellipsisWidth);  // puts "…" where text is cut

 private:
  Line MakeLine(size_t begin, size_t end) const;
};

}  // namespace engine
