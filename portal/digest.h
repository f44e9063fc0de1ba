// Digests in lower-case hexadecimal, for signed requests and downloads.
#pragma once
#include <openssl/evp.h>

#include <span>
#include <string>

namespace plazio {

std::string ToHex(std::span<const unsigned char> bytes);
std::string HexDigest(const EVP_MD* algorithm, std::string_view bytes);  // HexDigest(EVP_sha1(), "…")

}  // namespace plazio
