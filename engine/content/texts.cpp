#include "engine/content/texts.h"

#include <unicode/brkiter.h>
#include <unicode/bytestream.h>
#include <unicode/casemap.h>
#include <unicode/coll.h>
#include <unicode/normalizer2.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

namespace engine {

namespace {

void ThrowIfFailed(UErrorCode error) {
  if (U_FAILURE(error)) {
    throw std::runtime_error(std::string("ICU cannot process Vietnamese text: ") + u_errorName(error));
  }
}

icu::StringPiece ToStringPiece(std::string_view text) { return {text.data(), static_cast<int32_t>(text.size())}; }

template <class Write> std::string WriteToString(Write write) {
  std::string result;
  icu::StringByteSink<std::string> sink(&result);
  UErrorCode error = U_ZERO_ERROR;
  write(sink, error);
  ThrowIfFailed(error);
  return result;
}

std::string UnescapeLineBreaks(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text.substr(i, 2) == "\\n") {
      result += '\n';
      ++i;  // two characters are one line break
    } else {
      result += text[i];
    }
  }
  return result;
}

}  // namespace

void Texts::AddMissingTexts(std::string_view tsvTable) {
  while (!tsvTable.empty()) {
    std::string_view line = tsvTable.substr(0, tsvTable.find('\n'));
    tsvTable.remove_prefix(std::min(line.size() + 1, tsvTable.size()));
    if (line.empty() || line[0] == '#') continue;
    auto takeCell = [&] {  // removes the next cell from the line
      std::string_view text = line.substr(0, line.find('\t'));
      line.remove_prefix(std::min(text.size() + 1, line.size()));
      return text;
    };
    std::string key(takeCell());
    std::string vietnamese = UnescapeLineBreaks(takeCell()), english = UnescapeLineBreaks(takeCell());
    textsByKey.emplace(std::move(key), std::array{std::move(vietnamese), std::move(english)});
  }
}

const std::string* Texts::Find(std::string_view key, Language language) const {
  auto found = textsByKey.find(key);
  return found == textsByKey.end() ? nullptr : &found->second[static_cast<size_t>(language)];
}

std::string Format(std::string_view text, std::initializer_list<NamedValue> values) {
  std::string result;
  while (!text.empty()) {
    size_t open = std::min(text.find('{'), text.size());
    result += text.substr(0, open);
    text.remove_prefix(open);
    if (text.empty()) break;
    size_t close = text.find('}');
    auto* value =
        close == text.npos ? values.end() : std::ranges::find(values, text.substr(1, close - 1), &NamedValue::first);
    if (value != values.end()) {
      result += value->second;
      text.remove_prefix(close + 1);
    } else {  // without a value, the brace stays
      result += '{';
      text.remove_prefix(1);
    }
  }
  return result;
}

std::string NormalizeUnicode(std::string_view text) {
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* composer = icu::Normalizer2::getNFCInstance(error);
  ThrowIfFailed(error);
  return WriteToString([&](auto& sink, auto& status) {
    composer->normalizeUTF8(/*options=*/0, ToStringPiece(text), sink, nullptr, status);
  });
}

std::string LowerCase(std::string_view text) {
  return WriteToString([&](auto& sink, auto& error) {
    icu::CaseMap::utf8ToLower("vi", /*options=*/0, ToStringPiece(text), sink, nullptr, error);
  });
}

int CompareInVietnameseOrder(std::string_view left, std::string_view right) {
  UErrorCode error = U_ZERO_ERROR;
  static const std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(icu::Locale("vi"), error));
  ThrowIfFailed(error);
  return collator->compareUTF8(ToStringPiece(left), ToStringPiece(right), error);
}

std::vector<std::string_view> SplitCharacters(std::string_view text) {
  UErrorCode error = U_ZERO_ERROR;
  static const std::unique_ptr<icu::BreakIterator> boundaries(
      icu::BreakIterator::createCharacterInstance(icu::Locale("vi"), error));
  UText* source = utext_openUTF8(nullptr, text.data(), static_cast<int64_t>(text.size()), &error);
  ThrowIfFailed(error);
  boundaries->setText(source, error);
  std::vector<std::string_view> characters;
  int32_t start = boundaries->first();
  for (int32_t end = boundaries->next(); end != icu::BreakIterator::DONE; end = boundaries->next()) {
    characters.push_back(text.substr(start, end - start));
    start = end;
  }
  utext_close(source);
  return characters;
}

}  // namespace engine
