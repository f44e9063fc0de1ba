// Marks inside a text: colours, heavy letters and small pictures. In two ways of writing, one for each kind of screen.
#pragma once
#include <array>
#include <boost/describe/enum.hpp>
#include <concepts>
#include <string>
#include <string_view>

#include "engine/stage/math.h"

namespace engine {

BOOST_DEFINE_ENUM_CLASS(Markup, Off, Brackets, Tags)
// Brackets: [ffcc00]gold[-], [ffcc0080] with its alpha
// Tags: <color=#ffcc00>gold</color>, <#ffcc00>gold</color>, <b>heavy</b>, <sprite name=w1>
// What is no mark stands as it is written: "[Minh] hi", "3 < 4".

// What a player wrote: `raw` is for sending, Shown() for a text with markup: no mark begins, ends or goes on in it.
struct PlayerText {
  PlayerText() = default;
  template <std::convertible_to<std::string_view> T> PlayerText(const T& words) : raw(std::string_view(words)) {}
  std::string Escaped() const;
  bool empty() const { return raw.empty(); }
  bool operator==(const PlayerText&) const = default;

  std::string raw;
};
inline std::string ToText(const PlayerText& words) { return words.Escaped(); }  // as Format() puts it into its place

class MarkupReader {  // from letter to letter
 public:
  MarkupReader(std::string_view text, Markup markup) : rest_(text), markup_(markup) {}
  bool Next();  // false at the end

  uint32_t code = 0;         // the letter; 0: a picture
  std::string_view picture;  // its name
  Colour colour{.isStyleFactor = true};
  bool bold = false;

 private:
  bool ReadMark();  // takes it away, if there is one
  bool ReadBracket();
  bool ReadTag();
  void BeginColour(Colour inner);
  void EndColour();
  std::string_view rest_;
  Markup markup_;
  std::array<Colour, 8> outerColours_;  // colours that come back; deeper ones are not kept
  size_t depth_ = 0;
};

}  // namespace engine
