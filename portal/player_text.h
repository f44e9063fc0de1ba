// Checks and compares names and other texts that players type.
#pragma once
#include <string>
#include <string_view>

namespace plazio {

std::string NormalizeUnicode(std::string_view name);  // NFC: joins letters with marks that were typed separately
// Returns the name in NFC, with single spaces between words, plain letters instead of full-width and styled ones, and
// emoji without their modifiers.
std::string TidyName(std::string_view typed);
std::string FoldCase(std::string_view name);      // equal for names that differ only in case
std::string LookalikeKey(std::string_view name);  // equal for names that look alike, for example with Cyrillic letters
int CountCharacters(std::string_view composed);
// Line breaks, and characters that change the text's direction. Joined emoji are allowed.
bool HasControlCharacter(std::string_view line);
// Control characters, and others that can't be seen. With them, different names could look the same.
bool HasInvisibleCharacter(std::string_view name);
// Characters that the app can't draw, and marks that don't join with their letter, which would cover it or other lines.
bool HasUnsupportedCharacter(std::string_view name);
constexpr std::string_view forbiddenWords[] = {"badword"};
bool HasForbiddenWord(std::string_view text);  // ignores case

// What can be wrong with a new user name and password. The numbers are the client's error codes.
enum CredentialsError { NoName = 430, NameLength, NameCharacters, NameForbidden, NoPassword = 435, PasswordLength };
int CheckNewCredentials(const std::string& name, const std::string& password);  // 0: both are valid
std::string FacebookName(const std::string& token);  // tokens of the simulated Facebook are "fb:NAME"; empty: invalid

}  // namespace plazio
