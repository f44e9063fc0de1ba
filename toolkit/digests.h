// Digests in small hexadecimal digits: the first two sign requests to the portal's accounts, the last one tells whether
// a download is what it should be.
#pragma once
#include <string>

namespace plazio {

std::string CreateMD5(std::string_view text);  // each letter outside ASCII counts as "?"
std::string CreateSHA1String(std::string_view text);
std::string CreateSHA256(std::string_view bytes);

}  // namespace plazio
