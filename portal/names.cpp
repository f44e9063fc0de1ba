#include "portal/names.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uscript.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <utility>

namespace plazio {

namespace {
icu::UnicodeString Normal(std::string_view name, const icu::Normalizer2* form) {
  UErrorCode error = U_ZERO_ERROR;
  return form->normalize(icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())}), error);
}
icu::UnicodeString Composed(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  return Normal(name, icu::Normalizer2::getNFCInstance(error));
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
    plain.append(letter);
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

bool IsForeign(UChar32 letter) {  // the app draws all of them as the same box
  UErrorCode error = U_ZERO_ERROR;
  constexpr UScriptCode known[] = {USCRIPT_LATIN, USCRIPT_GREEK, USCRIPT_CYRILLIC, USCRIPT_COMMON, USCRIPT_INHERITED};
  return !std::ranges::count(known, uscript_getScript(letter, &error));
}

bool IsVariation(UChar32 letter) {  // of an emoji: a phone types it by itself, and the app draws the plain one
  constexpr UChar32 joiner = 0x200d, coloured = 0xfe0f, keycap = 0x20e3;
  return letter == joiner || letter == coloured || letter == keycap ||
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
    name.append(isBlank ? u' ' : letter);
  }
  std::string tidy;
  return name.trim().toUTF8String(tidy);
}

std::string Fold(std::string_view name) {
  std::string folded;
  return Composed(name).foldCase().toUTF8String(folded);
}

std::string Look(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  static USpoofChecker* const looks = uspoof_open(&error);
  icu::UnicodeString shape = Composed(name);
  for (int i = 0; i < 2; ++i) {  // wide and raised letters become plain ones between, which look like others again
    if (i) shape = icu::Normalizer2::getNFKCInstance(error)->normalize(shape, error);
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
    if (kind == U_UNASSIGNED || kind == U_PRIVATE_USE_CHAR || IsForeign(letter)) return true;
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
