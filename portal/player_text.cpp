#include "portal/player_text.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <utility>

namespace plazio {

namespace {

// Uses only the beginning of a text that is too long for any field. The time for combining marks in a row grows with
// the square of their number, so a text of 1 MB would stop the server for a minute.
icu::UnicodeString ToNfc(std::string_view utf8) {
  constexpr size_t maxBytes = 10'000;
  utf8 = utf8.substr(0, maxBytes);
  UErrorCode error = U_ZERO_ERROR;
  const auto text = icu::UnicodeString::fromUTF8({utf8.data(), static_cast<int32_t>(utf8.size())});
  return icu::Normalizer2::getNFCInstance(error)->normalize(text, error);
}

// Returns the text in NFKC. Unlike NFC, it replaces full-width, superscript, circled and styled letters by plain ones.
icu::UnicodeString ToNfkc(const icu::UnicodeString& text) {
  UErrorCode error = U_ZERO_ERROR;
  return icu::Normalizer2::getNFKCInstance(error)->normalize(text, error);
}

// Returns the Vietnamese mark that a mark of another language looks like in small text, as in Ngǫc and Vŭ.
// Returns all other characters unchanged.
UChar32 ToVietnameseMark(UChar32 mark, UChar32 markedLetter) {
  constexpr UChar32 acute = 0x301, tilde = 0x303, macron = 0x304, breve = 0x306, dotAbove = 0x307, diaeresis = 0x308,
                    hookAbove = 0x309, ringAbove = 0x30a, doubleAcute = 0x30b, dotBelow = 0x323;
  constexpr int belowLetter = 220, attachedBelowLetter = 202;  // combining classes
  const int combiningClass = u_getCombiningClass(mark);
  if (combiningClass == belowLetter || combiningClass == attachedBelowLetter) return dotBelow;
  switch (mark) {
    case macron:
    case diaeresis: return tilde;
    case dotAbove:
    case ringAbove: return hookAbove;
    case doubleAcute: return acute;
    case breve: return markedLetter == 'a' ? breve : tilde;  // ă is Vietnamese, ŭ is not
    default: return mark;
  }
}

// Applies ToVietnameseMark to text in which marks are separate characters.
icu::UnicodeString ReplaceMarksByVietnameseLookalikes(const icu::UnicodeString& text) {
  icu::UnicodeString replaced;
  UChar32 letter = 0;
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    const UChar32 character = text.char32At(i);
    const bool isMark = u_getCombiningClass(character) != 0;
    if (!isMark) letter = character;
    replaced.append(ToVietnameseMark(character, letter));
  }
  return replaced;
}

// Returns whether the predicate is true for a character of the text in NFC.
template <class Predicate> bool HasCharacter(std::string_view utf8, Predicate predicate) {
  const icu::UnicodeString text = ToNfc(utf8);
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    if (predicate(text.char32At(i))) return true;
  }
  return false;
}

// Returns whether names may have the character: the app can draw it, and Vietnamese players use it. Other characters
// would appear as a box, or look like a supported one, as Ƙ looks like K.
bool IsSupportedInNames(UChar32 character) {
  constexpr UChar32 firstSymbol = 0x2190;  // from here on, the app can draw only emoji
  // In this order: Latin letters, ơ, ư, phonetic, Greek, Cyrillic and Vietnamese letters, punctuation, "…", currencies.
  constexpr std::pair<UChar32, UChar32> supportedRanges[] = {
      {0, 0x17f},     {0x1a0, 0x1a1},   {0x1af, 0x1b0},   {0x250, 0x2ff},   {0x384, 0x3ce},
      {0x400, 0x45f}, {0x1ea0, 0x1ef9}, {0x2000, 0x2022}, {0x2026, 0x2026}, {0x20a0, 0x20b5}};
  if (character >= firstSymbol) return u_hasBinaryProperty(character, UCHAR_EMOJI);
  return std::ranges::any_of(supportedRanges,
                             [=](auto& range) { return range.first <= character && character <= range.second; });
}

// Phones add modifiers to emoji automatically. The app draws the emoji without them.
bool IsEmojiModifier(UChar32 character) {
  constexpr UChar32 joiner = 0x200d, textStyle = 0xfe0e, emojiStyle = 0xfe0f, keycap = 0x20e3;
  return character == joiner || character == textStyle || character == emojiStyle || character == keycap ||
         u_hasBinaryProperty(character, UCHAR_EMOJI_MODIFIER);
}

// Also returns true for the line separator, U+2028.
bool IsControlOrFormatCharacter(UChar32 character) {
  const int8_t kind = u_charType(character);
  return kind == U_CONTROL_CHAR || kind == U_FORMAT_CHAR || kind == U_LINE_SEPARATOR;
}

}  // namespace

std::string NormalizeUnicode(std::string_view text) {
  std::string composed;
  return ToNfc(text).toUTF8String(composed);
}

std::string NormalizeNickname(std::string_view input) {
  const icu::UnicodeString text = ToNfc(input);
  icu::UnicodeString name;
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    const UChar32 character = text.char32At(i);
    if (IsEmojiModifier(character)) continue;
    if (u_isUWhiteSpace(character)) {
      if (!name.endsWith(u" ")) name.append(u' ');
    } else if (IsSupportedInNames(character)) {
      name.append(character);
    } else {
      name.append(ToNfkc(character));
    }
  }
  std::string utf8;
  return NormalizeUnicode(name.trim().toUTF8String(utf8));
}

std::string FoldCase(std::string_view name) {
  std::string folded;
  return ToNfc(name).foldCase().toUTF8String(folded);
}

std::string LookalikeKey(std::string_view name) {
  UErrorCode error = U_ZERO_ERROR;
  static USpoofChecker* const checker = uspoof_open(&error);
  // A skeleton is the same for all texts that look alike.
  const auto toSkeleton = [&](const icu::UnicodeString& text) {
    icu::UnicodeString skeleton;
    uspoof_getSkeletonUnicodeString(checker, 0, text, skeleton, &error);
    return skeleton;
  };
  // Some lookalikes are found only before ToNfkc, and others only after it.
  icu::UnicodeString skeleton = toSkeleton(ToNfkc(toSkeleton(ToNfc(name))));
  if (U_FAILURE(error)) return FoldCase(name);
  std::string key;
  return ReplaceMarksByVietnameseLookalikes(skeleton.foldCase()).toUTF8String(key);
}

int CountCharacters(std::string_view text) { return ToNfc(text).countChar32(); }

bool HasForbiddenWord(std::string_view text) {
  const std::string folded = FoldCase(text);
  return std::ranges::any_of(forbiddenWords, [&](auto word) { return folded.find(word) != folded.npos; });
}

int FindCredentialsError(const std::string& name, const std::string& password) {
  if (name.empty()) return NoName;
  if (name.size() < 4 || name.size() > 16) return NameLength;
  if (!std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c); })) return NameCharacters;
  if (HasForbiddenWord(name)) return NameHasForbiddenWord;
  return FindPasswordError(password);
}

int FindPasswordError(const std::string& password) {
  if (password.empty()) return NoPassword;
  // The app also counts characters, not bytes. Vietnamese letters have up to three bytes.
  const int length = CountCharacters(password);
  return length < 6 || length > 32 ? PasswordLength : 0;
}

std::string NameFromSimulatedFacebookToken(const std::string& token) {
  return token.starts_with("fb:") ? token.substr(3) : "";
}

bool HasControlCharacter(std::string_view text) {
  return HasCharacter(text, [](UChar32 character) {
    const int8_t kind = u_charType(character);
    return kind == U_CONTROL_CHAR || kind == U_LINE_SEPARATOR || kind == U_PARAGRAPH_SEPARATOR ||
           u_hasBinaryProperty(character, UCHAR_BIDI_CONTROL);
  });
}

bool HasUnsupportedCharacter(std::string_view name) {
  return HasCharacter(
      name, [](UChar32 character) { return u_charType(character) == U_UNASSIGNED || !IsSupportedInNames(character); });
}

bool HasInvisibleCharacter(std::string_view name) {
  return HasCharacter(name, [](UChar32 character) {
    constexpr UChar32 emptyBraille = 0x2800;
    return IsControlOrFormatCharacter(character) || character == emptyBraille ||
           u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
  });
}

}  // namespace plazio
