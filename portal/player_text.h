// Checks and compares names and other texts that players type.
#pragma once
#include <string>
#include <string_view>

namespace plazio {

// Returns the text in NFC, which joins letters with marks that were typed separately.
std::string NormalizeUnicode(std::string_view name);
// Returns the name in NFC, with single spaces between words, plain letters instead of full-width and styled ones, and
// emoji without their modifiers.
std::string TidyName(std::string_view input);
std::string FoldCase(std::string_view name);      // equal for names that differ only in case
std::string LookalikeKey(std::string_view name);  // equal for names that look alike, for example with Cyrillic letters
int CountCharacters(std::string_view text);       // a letter with its marks counts as one if NFC can join them
// Line breaks, and characters that change the text's direction. Joined emoji are allowed.
bool HasControlCharacter(std::string_view text);
// Control characters, and others that can't be seen. With them, different names could look the same.
bool HasInvisibleCharacter(std::string_view name);
// Characters that the app can't draw. Also marks that NFC can't join with their letter, because they would cover the
// letter or other lines.
bool HasUnsupportedCharacter(std::string_view name);
constexpr std::string_view forbiddenWords[] = {"badword"};  // in lower case
bool HasForbiddenWord(std::string_view text);               // ignores case

// What can be wrong with a new user name and password. The numbers are the client's error codes. NameCharacters: the
// name has other characters than letters and digits.
enum CredentialsError { NoName = 430, NameLength, NameCharacters, NameForbidden, NoPassword = 435, PasswordLength };
int CheckNewCredentials(const std::string& name, const std::string& password);  // 0: both are valid
// Returns the name of the Facebook user, or an empty string if the token is not valid. The portal simulates Facebook: a
// valid token is "fb:" and the name.
std::string FacebookName(const std::string& token);

}  // namespace plazio
