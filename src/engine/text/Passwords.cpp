/*
 * Turns a password into "salt:digest" with a fresh random salt, and checks one by taking the salt
 * from the stored text, deriving the digest again and comparing the whole.
 */
#include "engine/text/Passwords.h"

#include <openssl/evp.h>

#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"

namespace engine {
namespace {

// Not kept in the hash: another number here makes existing hashes fail.
constexpr int kRounds = 100'000;

std::string Digest(std::string_view password, std::string_view salt) {
  std::string digest(32, '\0');
  PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                    reinterpret_cast<const unsigned char*>(salt.data()),
                    static_cast<int>(salt.size()), kRounds, EVP_sha256(),
                    static_cast<int>(digest.size()),
                    reinterpret_cast<unsigned char*>(digest.data()));
  return ToHex(digest);
}

}  // namespace

std::string HashPassword(std::string_view password) {
  // The hex text itself is the salt, not the octets behind it.
  const auto salt = ToHex(RandomOctets(16));
  return salt + ':' + Digest(password, salt);
}

bool IsPassword(std::string_view password, std::string_view hash) {
  const auto salt = hash.substr(0, hash.find(':'));
  return hash == std::string(salt) + ':' + Digest(password, salt);
}

}  // namespace engine
