/*
 * Builds the list in fixed order, adding a comma only behind an earlier name, so no flags give an
 * empty text.
 */
#include "quellin/foundation/HostAuthority.h"

namespace quellin {

std::string GetCommaSeparatedFeatures(HostAuthority flags) {
  std::string features;
  if (Can(flags, HostAuthority::CreateEntities)) features += "create-entities";
  if (Can(flags, HostAuthority::ValidateConnection)) {
    features += features.empty() ? "validate-connection" : ",validate-connection";
  }
  return features;
}

}  // namespace quellin
