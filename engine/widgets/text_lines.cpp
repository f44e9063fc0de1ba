#include "engine/widgets/text_lines.h"

#include <algorithm>

namespace engine {

TextLines::Line TextLines::MakeLine(size_t begin, size_t end) const {
  while (end > begin && items[end - 1].code == ' ') --end;
  float width = 0;
  for (size_t i = begin; i < end; ++i) width += items[i].advance;
  return {begin, end, width};
}

void TextLines::BreakLines(float maxWidth) {
  lines.clear();
  size_t begin = 0, wordBegin = 0;  // where the current line and the current word begin
  float x = 0;
  for (size_t i = 0; i < items.size(); ++i) {
    const TextItem& item = items[i];
    x += item.advance;
    if (item.code == ' ') {
      wordBegin = i + 1;
    } else if (item.code == '\n') {
      lines.push_back(MakeLine(begin, i));
      begin = wordBegin = i + 1;
      x = 0;
    } else if (x > maxWidth && i > begin) {
      size_t end = wordBegin > begin ? wordBegin : i;
      lines.push_back(MakeLine(begin, end));
      begin = wordBegin = end;
      x = 0;
      i = end - 1;  // goes on with the first item of the new line
    }
  }
  lines.push_back(MakeLine(begin, items.size()));
}

bool TextLines::LinesFit(float maxWidth, size_t maxLines) const {
  return lines.size() <= maxLines && std::ranges::all_of(lines, [&](auto& line) { return line.width <= maxWidth; });
}

void TextLines::TruncateLines(float maxWidth, size_t maxLines, float ellipsisWidth) {
  if (lines.size() > maxLines) {
    lines.resize(maxLines);
    lines.back().hasEllipsis = true;
  }
  for (Line& line : lines) {
    if (line.width <= maxWidth && !line.hasEllipsis) continue;
    while (line.end > line.begin && line.width + ellipsisWidth > maxWidth) line = MakeLine(line.begin, line.end - 1);
    line.width += ellipsisWidth;
    line.hasEllipsis = true;
  }
}

}  // namespace engine
