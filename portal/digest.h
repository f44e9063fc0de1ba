// Digests in lower-case hexadecimal. They sign requests, and let the client check downloads.
#pragma once
#include <openssl/evp.h>

#include <span>
#include <string>

namespace plazio {

std::string ToHex(std::span<const unsigned char> bytes);
std::string Digest(const EVP_MD* algorithm, std::string_view bytes);  // Digest(EVP_sha1(), "…")

}  // namespace plazio
