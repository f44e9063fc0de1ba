// The app's texts in both languages, and functions for Vietnamese text: normalization, lower case, order, characters.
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

  // Each line has a key, its text in Vietnamese and English, and notes, separated by tabs; "\n" is a line break.
  void AddMissingTexts(std::string_view tsvTable);
  const std::string* Find(std::string_view key, Language language) const;  // null if there is no such key

  std::map<std::string, std::array<std::string, 2>, std::less<>> textsByKey;  // the array's index is a Language
};

// Replaces placeholders: Format("{gold} vàng", {{"gold", "12K"}}). Placeholders that have no value, or that are inside
// a value, stay as they are.
using NamedValue = std::pair<std::string_view, std::string_view>;
std::string Format(std::string_view text, std::initializer_list<NamedValue> values);

inline std::string ToText(std::string_view value) { return std::string(value); }
inline std::string ToText(std::integral auto value) { return std::to_string(value); }
// Replaces numbered placeholders: Format("{0} / {1}", 3, "13")
template <class... Values> std::string Format(std::string_view text, const Values&... values) {
  static constexpr std::string_view names[] = {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9"};
  static_assert(sizeof...(values) <= std::size(names));
  size_t count = 0;
  const auto withNextName = [&](const std::string& value) {
    const std::string_view name = names[count];
    ++count;
    return NamedValue{name, value};
  };
  return Format(text, {withNextName(ToText(values))...});
}

// Converts the text to NFC, in which separate diacritics are joined with their characters.
std::string NormalizeUnicode(std::string_view text);
std::string LowerCase(std::string_view text);
// Returns a negative number if `left` comes first in a Vietnamese dictionary, and a positive one if `right` does.
int CompareInVietnameseOrder(std::string_view left, std::string_view right);
std::vector<std::string_view> SplitCharacters(std::string_view text);  // as a reader counts them, with diacritics

}  // namespace engine
