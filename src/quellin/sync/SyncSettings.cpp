/*
 * Converts between a template's choice of authority transfer and the type in force, by number, and
 * asks the runtime settings when the template leaves it open.
 */
#include "quellin/sync/SyncSettings.h"

#include <stdexcept>

#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::sync {

// Default is -1 and so has to be handled before the range check. The other names have equal
// numbers in both enums, as Stealing is 2 in each.
AuthorityTransferType MapToType(AuthorityTransferConfig config) {
  if (config == AuthorityTransferConfig::Default) {
    return static_cast<AuthorityTransferType>(
        RuntimeSettings::Instance().defaultAuthorityTransferType);
  }
  const int value = static_cast<int>(config);
  if (value >= 0 && value <= 2) return static_cast<AuthorityTransferType>(value);
  throw std::out_of_range(TextOf("Unknown authority transfer config: ", value));
}

AuthorityTransferConfig MapToConfig(AuthorityTransferType type) {
  const int value = static_cast<int>(type);
  if (value >= 0 && value <= 2) return static_cast<AuthorityTransferConfig>(value);
  throw std::out_of_range(TextOf("Unknown authority transfer type: ", value));
}

}  // namespace quellin::sync
