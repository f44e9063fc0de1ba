// Names, and what else players write, as the portal compares and measures them.
#pragma once
#include <string>
#include <string_view>

namespace plazio {

std::string Compose(std::string_view name);  // letters and marks that were typed apart become one
std::string Fold(std::string_view name);     // equal for names that differ only in case
int CountLetters(std::string_view composed);
bool HasControl(std::string_view name);  // characters that nobody sees
constexpr std::string_view forbiddenWords[] = {"badword"};
bool HasForbiddenWord(std::string_view text);  // in any case

}  // namespace plazio
