// Digests as lower-case hexadecimal text. MD5 and SHA-1 sign requests to the account server, SHA-256 verifies
// downloads.
#pragma once
#include <string>

namespace plazio {

std::string CreateMD5(std::string_view text);  // characters outside ASCII count as "?"
std::string CreateSHA1String(std::string_view text);
std::string CreateSHA256Hex(std::string_view bytes);

}  // namespace plazio
