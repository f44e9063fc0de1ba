// Checks and compares names and other texts that players type.
#pragma once
#include <string>
#include <string_view>

namespace plazio {

// Returns the text in the Unicode form NFC, in which a letter and its accents are one character if possible. Drops
// everything after the first 10,000 bytes.
std::string NormalizeUnicode(std::string_view text);
// Returns the name in NFC, with single spaces between words, plain letters instead of full-width and styled ones, and
// emoji without their modifiers.
std::string NormalizeNickname(std::string_view input);
// Returns the same text for all names that differ only in case.
std::string FoldCase(std::string_view name);
// Returns the same text for all names that look alike, for example because one of them has Cyrillic letters.
std::string LookalikeKey(std::string_view name);
int CountCharacters(std::string_view text);  // a letter with its marks counts as one if NFC can join them
// Returns whether the text has line breaks, or characters that change its direction. Joined emoji are allowed.
bool HasControlCharacter(std::string_view text);
// Returns whether the name has control characters, or others that can't be seen. With them, different names could look
// the same.
bool HasInvisibleCharacter(std::string_view name);
// Returns whether the name has characters that the app can't draw, or marks that NFC can't join with their letter. Such
// marks would cover the letter or other lines.
bool HasUnsupportedCharacter(std::string_view name);
constexpr std::string_view forbiddenWords[] = {"badword"};  // in lower case
// Ignores case. Also returns true if a longer word contains a forbidden one.
bool HasForbiddenWord(std::string_view text);

// What can be wrong with a new user name and password. The numbers are the client's error codes.
enum CredentialsError {
  NoName = 430,
  NameLength,
  NameCharacters,  // only letters and digits are allowed
  NameHasForbiddenWord,
  NoPassword = 435,
  PasswordLength
};
// Returns a CredentialsError, or 0 if both are valid. Does not check whether the name is taken.
int FindCredentialsError(const std::string& name, const std::string& password);
int FindPasswordError(const std::string& password);  // the same for the password alone
// Returns the name of the Facebook user, or an empty string if the token is not valid. The portal simulates Facebook: a
// valid token is "fb:" and the name.
std::string NameFromSimulatedFacebookToken(const std::string& token);

}  // namespace plazio
