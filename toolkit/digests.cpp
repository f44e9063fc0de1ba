#include "toolkit/digests.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace plazio {

static std::string Digest(const EVP_MD* algorithm, std::string_view bytes) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, algorithm, nullptr)) {
    throw std::runtime_error("OpenSSL does not support this digest algorithm");
  }
  std::string text;
  for (unsigned i = 0; i < length; ++i) {
    text += "0123456789abcdef"[digest[i] >> 4];
    text += "0123456789abcdef"[digest[i] & 15];
  }
  return text;
}

std::string CreateMD5(std::string_view text) {
  std::string ascii;
  for (unsigned char byte : text) {
    if (byte < 0x80) {
      ascii += char(byte);
    } else if (byte >= 0xc0) {  // the first byte of a character
      ascii += '?';
    }
  }
  return Digest(EVP_md5(), ascii);
}

std::string CreateSHA1String(std::string_view text) { return Digest(EVP_sha1(), text); }
std::string CreateSHA256Hex(std::string_view bytes) { return Digest(EVP_sha256(), bytes); }

}  // namespace plazio
