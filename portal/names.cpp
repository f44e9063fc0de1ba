#include "portal/names.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <algorithm>

namespace plazio {

namespace {
icu::UnicodeString Composed(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  auto text = icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())});
  return icu::Normalizer2::getNFCInstance(error)->normalize(text, error);
}
}  // namespace

std::string Compose(std::string_view name) {
  std::string composed;
  return Composed(name).toUTF8String(composed);
}

std::string Fold(std::string_view name) {
  std::string folded;
  return Composed(name).foldCase().toUTF8String(folded);
}

int CountLetters(std::string_view composed) { return Composed(composed).countChar32(); }

bool HasForbiddenWord(std::string_view text) {
  const std::string folded = Fold(text);
  return std::ranges::any_of(forbiddenWords, [&](auto word) { return folded.find(word) != folded.npos; });
}

bool HasControl(std::string_view name) {
  icu::UnicodeString text = Composed(name);
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    int8_t kind = u_charType(text.char32At(i));
    if (kind == U_CONTROL_CHAR || kind == U_FORMAT_CHAR || kind == U_LINE_SEPARATOR) return true;
  }
  return false;
}

}  // namespace plazio
