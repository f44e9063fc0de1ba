// Names, and what else players write, as the portal compares and measures them.
#pragma once
#include <string>
#include <string_view>

namespace plazio {

std::string NormalizeUnicode(std::string_view name);  // letters and marks that were typed apart become one
// Composed, with single blanks between its words, none around them, plain letters in place of wide and painted ones,
// and emoji without colours and joints of their own.
std::string TidyName(std::string_view typed);
std::string FoldCase(std::string_view name);  // equal for names that differ only in case
std::string LookalikeKey(
    std::string_view name);  // equal for names that look alike, as with Cyrillic letters among them
int CountCharacters(std::string_view composed);
bool HasControlCharacter(
    std::string_view line);  // ends of lines, and what turns the text after it around; no joined emoji
bool HasInvisibleCharacter(std::string_view name);  // these, and letters that nobody sees: two names would look alike
// Those that nobody types here, and marks that make no letter with theirs: they would lie over it, or over other lines.
bool HasUnsupportedCharacter(std::string_view name);
constexpr std::string_view forbiddenWords[] = {"badword"};
bool HasForbiddenWord(std::string_view text);  // in any case

// What is wrong with a name and a password that somebody wants to sign in with; the numbers are the clients'.
enum LoginInputError { NoName = 430, NameLength, NameLetters, NameForbidden, NoPassword = 435, PasswordLength };
int CheckLogin(const std::string& name, const std::string& password);  // 0: nothing
std::string FacebookName(const std::string& token);  // "fb:NAME" from the simulated Facebook; empty: it is not its own

}  // namespace plazio
