#pragma once
#include <string>

#include "quellin/cloud/Identifiers.h"

namespace quellin::cloud {

/// What older versions kept of a guest in place of a guest id.
struct LegacyLoginData {
  std::string username;
  std::string guestPassword;

  bool Exists() const { return !username.empty() && !guestPassword.empty(); }

  /// The guest id that stands for the same guest.
  GuestId ToGuestId() const;

  /// Forgets these of all unique ids that are free in a project's pool, and takes those from it.
  static void ClearForProject(const std::string& projectId);
};

/// The stored identity of the guest who plays in this process, of a project and a unique id.
class GuestCredentials {
 public:
  GuestCredentials(const std::string& projectId, const CloudUniqueId& uniqueId);

  /// Makes one up at the first time, or takes that of an older version.
  GuestId GetOrCreate() const;
  void Save(const GuestId& id) const;
  /// Forgets the guest id, and with it the way into that account.
  void Delete() const;

  LegacyLoginData GetLegacy() const;
  void ClearLegacy() const;

 private:
  const std::string legacyPrefix_;
  const std::string guestIdKey_;
};

}  // namespace quellin::cloud
