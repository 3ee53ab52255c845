#include "quellin/foundation/SchemaAsset.h"

#include <bitset>

namespace quellin {

std::string SyncedComponent::FieldMasksString() const {
  return std::bitset<32>(fieldMasks).to_string();
}

std::string CommandDescription::Signature() const {
  std::string types;
  for (const auto& parameter : parametersInfo) types += parameter.type;
  return "(" + types + ")";
}

}  // namespace quellin
