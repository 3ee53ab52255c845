/*
 * Computes digests and draws random values through OpenSSL. Md5, Sha1 and Sha256 share Digest for
 * input in one piece, while Sha256Digest keeps a context from its constructor through the calls of
 * Add to Finish. SecureRandom and the GUID functions draw on RandomOctets, which throws if the
 * generator fails. Digests and random strings are raw octets and may contain zeros, so their
 * length counts, not a terminator.
 */
#include "engine/text/Hash.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <stdexcept>

#include "engine/text/Encoding.h"

namespace engine {
namespace {

std::string Digest(std::string_view octets, const EVP_MD* method) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!EVP_Digest(octets.data(), octets.size(), digest, &size, method, nullptr)) {
    throw std::runtime_error("The digest is not available");
  }
  return std::string(reinterpret_cast<const char*>(digest), size);
}

}  // namespace

std::string Md5(std::string_view octets) {
  return Digest(octets, EVP_md5());
}
std::string Sha1(std::string_view octets) {
  return Digest(octets, EVP_sha1());
}
std::string Sha256(std::string_view octets) {
  return Digest(octets, EVP_sha256());
}

Sha256Digest::Sha256Digest() : context_(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
  if (!EVP_DigestInit_ex(context_.get(), EVP_sha256(), nullptr)) {
    throw std::runtime_error("The digest is not available");
  }
}
void Sha256Digest::Add(std::string_view octets) {
  EVP_DigestUpdate(context_.get(), octets.data(), octets.size());
}
// Closes the context. OpenSSL takes no more octets on it until it is initialised again, which only
// the constructor does.
std::string Sha256Digest::Finish() {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_DigestFinal_ex(context_.get(), digest, &size);
  return std::string(reinterpret_cast<const char*>(digest), size);
}

std::string HmacSha256(std::string_view key, std::string_view octets) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
            reinterpret_cast<const unsigned char*>(octets.data()), octets.size(), digest, &size)) {
    throw std::runtime_error("The digest is not available");
  }
  return std::string(reinterpret_cast<const char*>(digest), size);
}

std::string RandomOctets(std::size_t count) {
  std::string octets(count, '\0');
  if (RAND_bytes(reinterpret_cast<unsigned char*>(octets.data()), static_cast<int>(count)) != 1) {
    throw std::runtime_error("The system has no random numbers");
  }
  return octets;
}

std::uint32_t SecureRandom(std::uint32_t limit) {
  // Without this, the remainder below would divide by zero.
  if (limit == 0) return 0;
  // 2^32 does not fit into 32 bits, hence the wider type.
  const std::uint64_t all = std::uint64_t{1} << 32;
  for (;;) {
    std::uint32_t number;
    std::memcpy(&number, RandomOctets(sizeof number).data(), sizeof number);
    // Accepts only numbers below the largest multiple of the limit. For a limit of 10 that is
    // 4294967290; the six numbers from there on are drawn again, or else 0 to 5 would each have
    // one chance more. Less than half of the range is ever refused, so the loop soon ends.
    if (number < all - all % limit)
      return number % limit;  // above it, small ones would come more often
  }
}

std::string NewGuidDigits() {
  std::string octets = RandomOctets(16);
  octets[6] = static_cast<char>((octets[6] & 0x0f) | 0x40);  // version 4: random
  // Sets the top two bits to 10, the variant of standard GUIDs, so the 17th digit is 8, 9, a or b.
  // The line before makes the 13th digit a 4.
  octets[8] = static_cast<char>((octets[8] & 0x3f) | 0x80);
  return ToHex(octets);
}

std::string NewGuid() {
  std::string guid = NewGuidDigits();
  // The places count the hyphens already put in, so they must go in ascending order; the groups
  // become 8-4-4-4-12 digits.
  for (const int place : {8, 13, 18, 23}) guid.insert(place, 1, '-');
  return guid;
}

}  // namespace engine
