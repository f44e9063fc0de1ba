#include "portal/names.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <utility>

namespace plazio {

namespace {
icu::UnicodeString Composed(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  const auto letters = icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())});
  return icu::Normalizer2::getNFCInstance(error)->normalize(letters, error);
}
icu::UnicodeString Plain(const icu::UnicodeString& letters) {  // in place of wide, raised, round and painted ones
  UErrorCode error = U_ZERO_ERROR;
  return icu::Normalizer2::getNFKCInstance(error)->normalize(letters, error);
}

// At the size of a name, marks of other languages look like Vietnamese ones, as in Ngǫc.
UChar32 AsVietnamese(UChar32 mark) {
  constexpr std::u32string_view foreign = U"\u0304\u0308\u0311\u0307\u030a\u0313\u0314\u030b\u030f",
                                alike = U"\u0303\u0303\u0303\u0309\u0309\u0309\u0309\u0301\u0300";
  constexpr UChar32 dotBelow = 0x323;
  constexpr int below = 220, joinedBelow = 202;  // the classes of marks there
  const int place = u_getCombiningClass(mark);
  if (place == below || place == joinedBelow) return dotBelow;
  const size_t at = foreign.find(static_cast<char32_t>(mark));
  return at == foreign.npos ? mark : static_cast<UChar32>(alike[at]);
}

// An i has a dot already, and a second one is drawn in its place. Marks stand apart from their letters here.
icu::UnicodeString WithoutSecondDots(const icu::UnicodeString& letters) {
  constexpr UChar32 dot = 0x307;
  constexpr int above = 230;  // the class of marks there
  icu::UnicodeString plain;
  bool hasDot = false;
  for (int32_t i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
    const UChar32 letter = letters.char32At(i);
    if (letter == dot && std::exchange(hasDot, false)) continue;
    const int place = u_getCombiningClass(letter);
    if (place == 0) hasDot = u_hasBinaryProperty(letter, UCHAR_SOFT_DOTTED);
    if (place == above) hasDot = false;
    plain.append(AsVietnamese(letter));
  }
  return plain;
}

template <class Test> bool HasAny(std::string_view text, Test isMeant) {
  const icu::UnicodeString letters = Composed(text);
  for (int32_t i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
    if (isMeant(letters.char32At(i))) return true;
  }
  return false;
}

// By the app: for all others it shows the same box.
bool IsDrawn(UChar32 letter) {
  constexpr UChar32 firstSymbol = 0x2190;  // from here on it has emoji only
  constexpr std::pair<UChar32, UChar32> known[] = {{0, 0x4ff}, {0x1e00, 0x2026}, {0x20a0, 0x20b5}};
  if (letter >= firstSymbol) return u_hasBinaryProperty(letter, UCHAR_EMOJI);
  return std::ranges::any_of(known, [=](auto& range) { return range.first <= letter && letter <= range.second; });
}

bool IsVariation(UChar32 letter) {  // of an emoji: a phone types it by itself, and the app draws the plain one
  constexpr UChar32 joiner = 0x200d, plain = 0xfe0e, coloured = 0xfe0f, keycap = 0x20e3;
  return letter == joiner || letter == plain || letter == coloured || letter == keycap ||
         u_hasBinaryProperty(letter, UCHAR_EMOJI_MODIFIER);
}

bool IsSteering(UChar32 letter) {  // how the others are written
  const int8_t kind = u_charType(letter);
  return kind == U_CONTROL_CHAR || kind == U_FORMAT_CHAR || kind == U_LINE_SEPARATOR;
}

}  // namespace

std::string Compose(std::string_view name) {
  std::string composed;
  return Composed(name).toUTF8String(composed);
}

std::string TidyName(std::string_view typed) {
  const icu::UnicodeString text = Composed(typed);
  icu::UnicodeString name;
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    const UChar32 letter = text.char32At(i);
    const bool isBlank = u_isUWhiteSpace(letter);
    if (IsVariation(letter) || (isBlank && name.endsWith(u" "))) continue;
    name.append(isBlank ? u" " : IsDrawn(letter) ? icu::UnicodeString(letter) : Plain(letter));
  }
  std::string tidy;
  return Compose(name.trim().toUTF8String(tidy));
}

std::string Fold(std::string_view name) {
  std::string folded;
  return Composed(name).foldCase().toUTF8String(folded);
}

std::string Look(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  static USpoofChecker* const looks = uspoof_open(&error);
  icu::UnicodeString shape = Composed(name);
  shape.findAndReplace(u"\u04cf", u"\u04c0");  // drawn as this one, not as the i that ICU takes it for
  for (int i = 0; i < 2; ++i) {  // wide and raised letters become plain ones between, which look like others again
    if (i) shape = Plain(shape);
    uspoof_getSkeletonUnicodeString(looks, 0, icu::UnicodeString(shape), shape, &error);
  }
  if (U_FAILURE(error)) return Fold(name);
  std::string look;
  return WithoutSecondDots(shape.foldCase()).toUTF8String(look);
}

int CountLetters(std::string_view composed) { return Composed(composed).countChar32(); }

bool HasForbiddenWord(std::string_view text) {
  const std::string folded = Fold(text);
  return std::ranges::any_of(forbiddenWords, [&](auto word) { return folded.find(word) != folded.npos; });
}

int CheckLogin(const std::string& name, const std::string& password) {
  if (name.empty()) return NoName;
  if (name.size() < 4 || name.size() > 16) return NameLength;
  if (!std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c); })) return NameLetters;
  if (HasForbiddenWord(name)) return NameForbidden;
  if (password.empty()) return NoPassword;
  return password.size() < 6 || password.size() > 32 ? PasswordLength : 0;
}

std::string FacebookName(const std::string& token) { return token.starts_with("fb:") ? token.substr(3) : ""; }

bool HasControl(std::string_view line) {
  return HasAny(line, [](UChar32 letter) {
    const int8_t kind = u_charType(letter);
    return kind == U_CONTROL_CHAR || kind == U_LINE_SEPARATOR || kind == U_PARAGRAPH_SEPARATOR ||
           u_hasBinaryProperty(letter, UCHAR_BIDI_CONTROL);
  });
}

bool HasOddLetter(std::string_view name) {
  // On one letter, beside those that are part of it: Vietnamese can come so, and Thai does.
  constexpr int mostMarks = 2;
  const icu::UnicodeString letters = Composed(name);
  int marks = 0;
  bool hasLetter = false;  // that could bear one
  for (int32_t i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
    const UChar32 letter = letters.char32At(i);
    const int8_t kind = u_charType(letter);
    if (kind == U_UNASSIGNED || !IsDrawn(letter)) return true;
    const bool isAbove = kind == U_NON_SPACING_MARK || kind == U_ENCLOSING_MARK;  // or below; others stand beside it
    marks = isAbove ? marks + 1 : 0;
    if (marks > mostMarks || (!hasLetter && (isAbove || kind == U_COMBINING_SPACING_MARK))) return true;
    hasLetter = kind != U_SPACE_SEPARATOR;
  }
  return false;
}

bool HasInvisible(std::string_view name) {
  return HasAny(name, [](UChar32 letter) {
    constexpr UChar32 emptyBraille = 0x2800;
    return IsSteering(letter) || letter == emptyBraille ||
           u_hasBinaryProperty(letter, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
  });
}

}  // namespace plazio
