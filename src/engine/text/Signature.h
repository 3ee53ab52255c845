#pragma once
#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

namespace engine {

/// Signs texts, so that all who know the public key can tell who wrote them (Ed25519).
class Signer {
 public:
  /// The same secret always gives the same key.
  explicit Signer(std::string_view secret);

  std::string PublicKey() const;                  // 32 octets
  std::string Sign(std::string_view text) const;  // 64 octets

 private:
  std::unique_ptr<evp_pkey_st, void (*)(evp_pkey_st*)> key_;
};

bool IsSigned(std::string_view text, std::string_view signature, std::string_view publicKey);

}  // namespace engine
