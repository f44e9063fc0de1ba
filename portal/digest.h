// Digests in lower-case hexadecimal. They sign requests, and let the client check downloads.
#pragma once
#include <openssl/evp.h>

#include <span>
#include <string>

namespace plazio {

std::string ToHex(std::span<const unsigned char> bytes);
std::string HexDigest(const EVP_MD* algorithm, std::string_view bytes);  // HexDigest(EVP_sha1(), "…")

}  // namespace plazio
