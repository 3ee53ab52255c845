#include "quellin/cloud/Identity.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace engine {

using quellin::cloud::IdentityType;

namespace {

/// In the order of IdentityType.
constexpr std::array<std::string_view, 12> kIdentityNames{"",     "guest", "userpass", "steam",
                                                          "epic", "psn",   "xbox",     "nintendo",
                                                          "jwt",  "code",  "google",   "apple"};

}  // namespace

bool JsonForm<IdentityType>::Read(JsonReader&, const Json& json, IdentityType& type) {
  const auto found = std::ranges::find(kIdentityNames, json.Text());
  type = found == kIdentityNames.end() ? IdentityType::Unknown
                                       : static_cast<IdentityType>(found - kIdentityNames.begin());
  return true;
}

Json JsonForm<IdentityType>::Write(IdentityType type) {
  return kIdentityNames.at(static_cast<std::size_t>(type));
}

}  // namespace engine
