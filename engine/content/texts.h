// The app's texts in its two languages, and what Vietnamese words need: composing, case, order, counting.
#pragma once
#include <array>
#include <concepts>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class Language { Vietnamese, English };

class Texts {
 public:
  Texts() { current = this; }
  ~Texts() { current = nullptr; }
  static inline Texts* current = nullptr;

  // A line is a key, its text in both languages, and notes; "\n" is a line break. The first text of a key holds.
  void Add(std::string_view table);
  const std::string* Find(std::string_view key, Language language) const;  // none: no such key

  std::map<std::string, std::array<std::string, 2>, std::less<>> all;
};

// Puts values into places: Format("{gold} vàng", {{"gold", "12K"}}). Values are not looked through again, and places
// that nobody fills stay.
using NamedValue = std::pair<std::string_view, std::string_view>;
std::string Format(std::string_view text, std::initializer_list<NamedValue> values);

inline std::string ToText(std::string_view value) { return std::string(value); }
inline std::string ToText(std::integral auto value) { return std::to_string(value); }
// The same for numbered places: Format("{0} / {1}", 3, "13")
template <class... Values> std::string Format(std::string_view text, const Values&... values) {
  static constexpr std::string_view names[] = {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9"};
  size_t next = 0;
  return [&](const auto&... words) { return Format(text, {NamedValue{names[next++], words}...}); }(ToText(values)...);
}

std::string NormalizeUnicode(std::string_view text);  // letters and marks that were typed apart become one: NFC
std::string LowerCase(std::string_view text);
int Compare(std::string_view left, std::string_view right);  // below 0: left stands first in a Vietnamese dictionary
std::vector<std::string_view> SplitCharacters(std::string_view text);  // as a reader counts them, with all their marks

}  // namespace engine
