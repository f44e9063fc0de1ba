#include "engine/widgets/text_lines.h"

#include <algorithm>

namespace engine {

TextLines::Line TextLines::MakeLine(size_t begin, size_t end) const {
  while (end > begin && items[end - 1].code == ' ') --end;
  float width = 0;
  for (size_t i = begin; i < end; ++i) width += items[i].advance;
  return {begin, end, width};
}

void TextLines::BreakLines(float room) {
  lines.clear();
  size_t begin = 0, word = 0;  // where the present line and the present word begin
  float x = 0;
  for (size_t i = 0; i < items.size(); ++i) {
    const TextItem& item = items[i];
    x += item.advance;
    if (item.code == ' ') {
      word = i + 1;
    } else if (item.code == '\n') {
      lines.push_back(MakeLine(begin, i));
      begin = word = i + 1;
      x = 0;
    } else if (x > room && i > begin) {
      size_t end = word > begin ? word : i;
      lines.push_back(MakeLine(begin, end));
      begin = word = end;
      x = 0;
      i = end - 1;
    }
  }
  lines.push_back(MakeLine(begin, items.size()));
}

bool TextLines::Fits(float room, size_t most) const {
  return lines.size() <= most && std::ranges::all_of(lines, [&](auto& line) { return line.width <= room; });
}

void TextLines::Truncate(float room, size_t most, float dotsWidth) {
  if (lines.size() > most) {
    lines.resize(most);
    lines.back().hasEllipsis = true;
  }
  for (Line& line : lines) {
    if (line.width <= room && !line.hasEllipsis) continue;
    while (line.end > line.begin && line.width + dotsWidth > room) line = MakeLine(line.begin, line.end - 1);
    line.width += dotsWidth;
    line.hasEllipsis = true;
  }
}

}  // namespace engine
