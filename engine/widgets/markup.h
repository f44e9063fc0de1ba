// Markup in texts: colours, bold characters and small pictures. There are two notations, for different screens.
#pragma once
#include <array>
#include <boost/describe/enum.hpp>
#include <concepts>
#include <string>
#include <string_view>

#include "engine/stage/math.h"

namespace engine {

// The notations:
//   Brackets: [ffcc00]gold[-], [ffcc0080] with its alpha
//   Tags: <color=#ffcc00>gold</color>, <#ffcc00>gold</color>, <b>bold</b>, <sprite name=w1>
// Brackets that are no markup are shown as they are: "[Minh] hi", "3 < 4".
BOOST_DEFINE_ENUM_CLASS(Markup, Off, Brackets, Tags)

// Text that a player has written. Send it as `raw`. To show it in a label with markup, insert EscapedForMarkup().
struct PlayerText {
  PlayerText() = default;
  template <std::convertible_to<std::string_view> T> PlayerText(const T& text) : raw(std::string_view(text)) {}
  std::string EscapedForMarkup() const;
  bool empty() const { return raw.empty(); }
  bool operator==(const PlayerText&) const = default;

  std::string raw;
};
inline std::string ToText(const PlayerText& text) { return text.EscapedForMarkup(); }  // so Format() escapes it

class MarkupReader {  // reads a text character by character
 public:
  MarkupReader(std::string_view text, Markup markup) : unreadText_(text), notation_(markup) {}
  bool ReadCharacterOrPicture();  // reads the next character or picture into the fields below; false at the end

  uint32_t code = 0;                             // the Unicode character; 0: a picture
  std::string_view picture;                      // name of the picture
  Colour colour{.multipliesStyleColour = true};  // from markup; where there is none, multipliesStyleColour is true
  bool bold = false;

 private:
  bool TryReadMarkup();  // this and the next two return false, and read nothing, if there is no markup at this place
  bool TryReadBracket();
  bool TryReadTag();
  void BeginColour(Colour inner);
  void EndColour();
  std::string_view unreadText_;
  Markup notation_;
  std::array<Colour, 8> outerColours_;  // of the surrounding markup; deeper levels are not stored
  size_t depth_ = 0;
};

}  // namespace engine
