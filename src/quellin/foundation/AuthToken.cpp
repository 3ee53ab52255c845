/*
 * Builds and checks signed JSON web tokens. Custom does the work: it encodes a fixed header and
 * the claims, joins them with a dot, and appends the signature of that text. The local variants
 * call it with the secret from the runtime settings, and the check computes the signature anew and
 * compares.
 */
#include "quellin/foundation/AuthToken.h"

#include <algorithm>
#include <stdexcept>

#include "engine/json/Json.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin {
namespace {

/// Base64 as it may stand in an address.
std::string ToBase64Url(std::string_view octets) {
  auto text = engine::ToBase64(octets);
  // Cuts the padding, so "TQ==" becomes "TQ". For an empty text the search gives npos, and adding
  // 1 wraps to 0.
  text.resize(text.find_last_not_of('=') + 1);
  std::ranges::replace(text, '+', '-');
  std::ranges::replace(text, '/', '_');
  return text;
}

const std::string& LocalDevelopmentSecret() {
  const auto& secret = RuntimeSettings::Instance().localDevelopmentSecret;
  if (secret.empty()) throw std::logic_error("The setting 'localDevelopmentSecret' is missing");
  return secret;
}

std::string Signature(std::string_view signedPart, std::string_view secret) {
  return ToBase64Url(engine::HmacSha256(secret, signedPart));
}

}  // namespace

std::string AuthToken::ForLocalDevelopment(ConnectionType connectionType) {
  return ForLocalDevelopment(engine::NewGuidDigits(), connectionType);
}

std::string AuthToken::ForLocalDevelopment(std::string_view playUserId,
                                           ConnectionType connectionType) {
  return Custom(playUserId, connectionType, LocalDevelopmentSecret());
}

bool AuthToken::IsForLocalDevelopment(std::string_view token) {
  // The signature follows the last dot; the first one only parts header and claims. Without any
  // dot the answer is false, and the secret is not even looked up.
  const auto end = token.rfind('.');
  return end != token.npos &&
         token.substr(end + 1) == Signature(token.substr(0, end), LocalDevelopmentSecret());
}

std::string AuthToken::Custom(std::string_view playUserId, ConnectionType connectionType,
                              std::string_view secret) {
  engine::Json claims;
  claims.Set("sub", playUserId);
  claims.Set("pid", "local");
  claims.Set("type", engine::ToLower(TextOf(connectionType)));
  const auto signedPart =
      ToBase64Url(R"({"alg":"HS256","typ":"JWT"})") + "." + ToBase64Url(engine::WriteJson(claims));
  return signedPart + "." + Signature(signedPart, secret);
}

}  // namespace quellin
