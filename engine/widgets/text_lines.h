// Breaks text into lines that fit into a width.
#pragma once
#include <cstdint>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

struct Picture;

struct CharacterOrPicture {          // one item of a text
  uint32_t code = 0;                 // the Unicode character; 0: a picture from markup
  float advance = 0;                 // distance to the next item; all widths are in the same unit
  const Picture* picture = nullptr;  // null: a character
  Colour colour;                     // from markup; where there is none, multipliesStyleColour is true
  bool bold = false;
};

struct TextLines {
  struct Line {
    size_t begin, end;         // range of `items`, without spaces at the end
    float width;               // with the ellipsis
    bool hasEllipsis = false;  // "…" follows
  };
  std::vector<CharacterOrPicture> items;  // the whole text, also what Truncate hides
  std::vector<Line> lines;

  void BreakLines(float maxWidth);  // at spaces; inside a word only if it is longer than a line
  bool Fits(float maxWidth, size_t maxLines) const;
  void Truncate(float maxWidth, size_t maxLines, float ellipsisWidth);  // replaces text that does not fit by "…"

 private:
  Line MakeLineWithoutTrailingSpaces(size_t begin, size_t end) const;
};

}  // namespace engine
