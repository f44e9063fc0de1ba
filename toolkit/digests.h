// The two digests with which requests to the portal's accounts are signed, in small hexadecimal digits.
#pragma once
#include <string>

namespace plazio {

std::string CreateMD5(std::string_view text);  // each letter outside ASCII counts as "?"
std::string CreateSHA1String(std::string_view text);

}  // namespace plazio
