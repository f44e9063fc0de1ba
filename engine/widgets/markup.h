// Markup in texts: colours, bold characters and small pictures.
#pragma once
#include <array>
#include <boost/describe/enum.hpp>
#include <concepts>
#include <string>
#include <string_view>

#include "engine/stage/math.h"

namespace engine {

// A label uses one of these notations, or none:
//   Brackets: [ffcc00]gold[-], [ffcc0080] with alpha
//   Tags: <color=#ffcc00>gold</color>, <#ffcc00>gold</color>, <b>bold</b>, <sprite name=w1>
// Other brackets are shown unchanged: "[Minh] hi", "3 < 4".
BOOST_DEFINE_ENUM_CLASS(Markup, Off, Brackets, Tags)

// Text that a player wrote. Send it as `raw`. To show it in a label with markup, insert EscapedForMarkup().
struct PlayerText {
  PlayerText() = default;
  template <std::convertible_to<std::string_view> T> PlayerText(const T& text) : raw(std::string_view(text)) {}
  std::string EscapedForMarkup() const;  // never empty, since it begins with an invisible character
  bool empty() const { return raw.empty(); }
  bool operator==(const PlayerText&) const = default;

  std::string raw;
};
inline std::string ToText(const PlayerText& text) { return text.EscapedForMarkup(); }  // so Format() escapes it

class MarkupReader {
 public:
  MarkupReader(std::string_view text, Markup markup) : unreadText_(text), notation_(markup) {}
  // Fills in the fields below. Returns false at the end of the text.
  bool ReadCharacterOrPicture();

  uint32_t code = 0;                             // the Unicode character, or 0 for a picture
  std::string_view picture;                      // empty for a character
  Colour colour{.multipliesStyleColour = true};  // `multipliesStyleColour` stays true where no markup sets a colour
  bool bold = false;

 private:
  // If the unread text does not begin with markup, the Try functions read nothing and return false.
  bool TryReadMarkup();
  bool TryReadBracket();
  bool TryReadTag();
  void BeginColour(Colour inner);
  void EndColour();
  std::string_view unreadText_;
  Markup notation_;
  std::array<Colour, 8> outerColours_;  // the surrounding markup's colours, restored only up to this depth
  size_t depth_ = 0;
};

}  // namespace engine
