#pragma once
#include <memory>
#include <optional>
#include <string>

#include "quellin/cloud/Identifiers.h"

namespace quellin::cloud {

/// Lends the accounts of a project their unique ids, and remembers them: the first account of the
/// next start gets the id that the first one has now, and so on. Main thread only.
class CloudUniqueIdPool {
 public:
  /// The one given back last, else the oldest that is free, else a new one.
  static CloudUniqueId Get(const std::string& projectId);
  /// The same, given back with its last holder.
  static std::shared_ptr<const CloudUniqueId> Borrow(const std::string& projectId);
  /// Get(), but never a new one.
  static std::optional<CloudUniqueId> TryGet(const std::string& projectId);
  static void Release(const std::string& projectId, const CloudUniqueId& id);
  /// Forgets all ids of a project, the stored ones too.
  static void RemoveProjectPool(const std::string& projectId);
};

}  // namespace quellin::cloud
