#include "portal/player_text.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <utility>

namespace plazio {

namespace {
icu::UnicodeString ToNfc(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  const auto letters = icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())});
  return icu::Normalizer2::getNFCInstance(error)->normalize(letters, error);
}
// Replaces full-width, raised, circled and styled letters by plain ones.
icu::UnicodeString ToNfkc(const icu::UnicodeString& letters) {
  UErrorCode error = U_ZERO_ERROR;
  return icu::Normalizer2::getNFKCInstance(error)->normalize(letters, error);
}

// Replaces marks of other languages by the Vietnamese ones that they look like at the size of a name, as in Ngǫc and
// Vŭ. Marks must be separate characters.
icu::UnicodeString ReplaceLookalikeMarks(const icu::UnicodeString& letters) {
  constexpr std::u32string_view foreign = U"\u0304\u0308\u0307\u030a\u030b", alike = U"\u0303\u0303\u0309\u0309\u0301";
  constexpr UChar32 dotBelow = 0x323, breve = 0x306, tilde = 0x303;
  constexpr int below = 220, joinedBelow = 202;  // combining classes
  icu::UnicodeString marked;
  UChar32 bearer = 0;
  for (int32_t i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
    UChar32 letter = letters.char32At(i);
    const int place = u_getCombiningClass(letter);
    if (place == 0) bearer = letter;
    if (place == below || place == joinedBelow) letter = dotBelow;
    if (letter == breve && bearer != 'a') letter = tilde;
    const size_t at = foreign.find(static_cast<char32_t>(letter));
    marked.append(at == foreign.npos ? letter : static_cast<UChar32>(alike[at]));
  }
  return marked;
}

template <class Test> bool HasCharacter(std::string_view text, Test isMeant) {
  const icu::UnicodeString letters = ToNfc(text);
  for (int32_t i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
    if (isMeant(letters.char32At(i))) return true;
  }
  return false;
}

// Characters that Vietnamese players type and the app can draw. Others appear as a box, or look like one of these, as
// an African K does.
bool IsSupportedCharacter(UChar32 letter) {
  constexpr UChar32 firstSymbol = 0x2190;  // from here on the app has emoji only
  constexpr std::pair<UChar32, UChar32> common[] = {
      {0, 0x17f},     {0x1a0, 0x1a1},   {0x1af, 0x1b0},   {0x250, 0x2ff},   {0x384, 0x3ce},
      {0x400, 0x45f}, {0x1ea0, 0x1ef9}, {0x2000, 0x2022}, {0x2026, 0x2026}, {0x20a0, 0x20b5}};
  if (letter >= firstSymbol) return u_hasBinaryProperty(letter, UCHAR_EMOJI);
  return std::ranges::any_of(common, [=](auto& range) { return range.first <= letter && letter <= range.second; });
}

bool IsEmojiModifier(UChar32 letter) {  // phones add them to emoji by themselves; the app draws the plain emoji
  constexpr UChar32 joiner = 0x200d, plain = 0xfe0e, coloured = 0xfe0f, keycap = 0x20e3;
  return letter == joiner || letter == plain || letter == coloured || letter == keycap ||
         u_hasBinaryProperty(letter, UCHAR_EMOJI_MODIFIER);
}

bool IsFormatCharacter(UChar32 letter) {
  const int8_t kind = u_charType(letter);
  return kind == U_CONTROL_CHAR || kind == U_FORMAT_CHAR || kind == U_LINE_SEPARATOR;
}

}  // namespace

std::string NormalizeUnicode(std::string_view name) {
  std::string composed;
  return ToNfc(name).toUTF8String(composed);
}

std::string TidyName(std::string_view typed) {
  const icu::UnicodeString text = ToNfc(typed);
  icu::UnicodeString name;
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    const UChar32 letter = text.char32At(i);
    const bool isBlank = u_isUWhiteSpace(letter);
    if (IsEmojiModifier(letter) || (isBlank && name.endsWith(u" "))) continue;
    name.append(isBlank ? u" " : IsSupportedCharacter(letter) ? icu::UnicodeString(letter) : ToNfkc(letter));
  }
  std::string tidy;
  return NormalizeUnicode(name.trim().toUTF8String(tidy));
}

std::string FoldCase(std::string_view name) {
  std::string folded;
  return ToNfc(name).foldCase().toUTF8String(folded);
}

std::string LookalikeKey(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  static USpoofChecker* const looks = uspoof_open(&error);
  icu::UnicodeString shape = ToNfc(name);
  for (int i = 0; i < 2; ++i) {  // ToNfkc makes wide and raised letters plain; these may again look like others
    if (i) shape = ToNfkc(shape);
    uspoof_getSkeletonUnicodeString(looks, 0, icu::UnicodeString(shape), shape, &error);
  }
  if (U_FAILURE(error)) return FoldCase(name);
  std::string look;
  return ReplaceLookalikeMarks(shape.foldCase()).toUTF8String(look);
}

int CountCharacters(std::string_view composed) { return ToNfc(composed).countChar32(); }

bool HasForbiddenWord(std::string_view text) {
  const std::string folded = FoldCase(text);
  return std::ranges::any_of(forbiddenWords, [&](auto word) { return folded.find(word) != folded.npos; });
}

int CheckNewCredentials(const std::string& name, const std::string& password) {
  if (name.empty()) return NoName;
  if (name.size() < 4 || name.size() > 16) return NameLength;
  if (!std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c); })) return NameCharacters;
  if (HasForbiddenWord(name)) return NameForbidden;
  if (password.empty()) return NoPassword;
  return password.size() < 6 || password.size() > 32 ? PasswordLength : 0;
}

std::string FacebookName(const std::string& token) { return token.starts_with("fb:") ? token.substr(3) : ""; }

bool HasControlCharacter(std::string_view line) {
  return HasCharacter(line, [](UChar32 letter) {
    const int8_t kind = u_charType(letter);
    return kind == U_CONTROL_CHAR || kind == U_LINE_SEPARATOR || kind == U_PARAGRAPH_SEPARATOR ||
           u_hasBinaryProperty(letter, UCHAR_BIDI_CONTROL);
  });
}

bool HasUnsupportedCharacter(std::string_view name) {
  return HasCharacter(
      name, [](UChar32 letter) { return u_charType(letter) == U_UNASSIGNED || !IsSupportedCharacter(letter); });
}

bool HasInvisibleCharacter(std::string_view name) {
  return HasCharacter(name, [](UChar32 letter) {
    constexpr UChar32 emptyBraille = 0x2800;
    return IsFormatCharacter(letter) || letter == emptyBraille ||
           u_hasBinaryProperty(letter, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
  });
}

}  // namespace plazio
