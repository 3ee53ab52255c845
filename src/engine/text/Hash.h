#pragma once
#include <memory>
#include <string>
#include <string_view>

// Digests, as octets: ToHex(Md5(text)). And what must not be guessed.

struct evp_md_ctx_st;

namespace engine {

std::string Md5(std::string_view octets);
std::string Sha1(std::string_view octets);
std::string Sha256(std::string_view octets);
std::string HmacSha256(std::string_view key, std::string_view octets);

/// The SHA-256 of octets that come in parts.
class Sha256Digest {
 public:
  Sha256Digest();
  void Add(std::string_view octets);
  std::string Finish();  // once, after the last part

 private:
  std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context_;
};

/// From the system's source for secrets.
std::string RandomOctets(std::size_t count);
/// From 0 to below the limit, all equally likely. For ids and nonces; play uses Random.
std::uint32_t SecureRandom(std::uint32_t limit);

/// A new random id: "3f2504e0-4f89-41d3-9a0c-0305e82c3301".
std::string NewGuid();
/// The same without hyphens.
std::string NewGuidDigits();

}  // namespace engine
