/*
 * Makes and checks Ed25519 signatures with OpenSSL. A Signer derives its private key from a secret
 * once and holds it; checking needs just the raw public key. Failing library calls throw, but a
 * key or signature that does not fit simply counts as not signed.
 */
#include "engine/text/Signature.h"

#include <openssl/evp.h>

#include <stdexcept>

#include "engine/text/Hash.h"

namespace engine {
namespace {

using SigningContext = std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)>;

const unsigned char* OctetsOf(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

// OpenSSL reports success as 1; zero and negative results are both failures.
void MustSucceed(int result) {
  if (result != 1) throw std::runtime_error("Signatures are not available");
}

}  // namespace

Signer::Signer(std::string_view secret) : key_(nullptr, EVP_PKEY_free) {
  // An Ed25519 private key is exactly 32 octets, which is what SHA-256 gives for a secret of any
  // length.
  const std::string seed = Sha256(secret);
  key_.reset(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, OctetsOf(seed), seed.size()));
  MustSucceed(key_ != nullptr);
}

std::string Signer::PublicKey() const {
  std::string key(32, '\0');
  std::size_t size = key.size();
  MustSucceed(
      EVP_PKEY_get_raw_public_key(key_.get(), reinterpret_cast<unsigned char*>(key.data()), &size));
  return key;
}

std::string Signer::Sign(std::string_view text) const {
  const SigningContext context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  std::string signature(64, '\0');
  std::size_t size = signature.size();
  // Ed25519 hashes by itself, so no digest may be named, and the text must be passed in one call.
  MustSucceed(EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key_.get()));
  MustSucceed(EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()),
                             &size, OctetsOf(text), text.size()));
  return signature;
}

bool IsSigned(std::string_view text, std::string_view signature, std::string_view publicKey) {
  const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(
      EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, OctetsOf(publicKey), publicKey.size()),
      EVP_PKEY_free);
  // Comes up for a key of the wrong length, for instance.
  if (!key) return false;
  const SigningContext context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  MustSucceed(EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()));
  return EVP_DigestVerify(context.get(), OctetsOf(signature), signature.size(), OctetsOf(text),
                          text.size()) == 1;
}

}  // namespace engine
