#include "core/text_markup.h"

namespace plazio {

std::string SetTextColor(std::string_view text, TextColor color) {
  constexpr const char* codes[] = {"68FF00FF", "F9CA40FF", "FF0000FF", "FFD800FF"};  // in the order of TextColor
  return Format("[{0}]{1}[-]", codes[int(color)], text);
}

void SetTextSprite(Label& label, std::string_view text, bool isWin) {
  Print(LogType::Log, "SetTextSprite--->" + std::string(text));
  label.markup = Markup::Tags;
  label.text.clear();
  for (char character : LowerCase(text))
    label.text += Format("<sprite name={0}{1}>", isWin ? "w" : "l", std::string(1, character));
}

}  // namespace plazio
