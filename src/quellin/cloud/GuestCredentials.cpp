/*
 * Stores a guest's id in the preferences, under a key made of the project, the unique id and the
 * number of the process. The older name and password lie under the same prefix but without a
 * process number, and GetOrCreate() turns them into a guest id when none is stored yet.
 */
#include "quellin/cloud/GuestCredentials.h"

#include "engine/text/Hash.h"
#include "engine/text/Texts.h"
#include "quellin/cloud/CloudUniqueIdPool.h"
#include "quellin/cloud/ProcessId.h"
#include "quellin/cloud/SavePrefs.h"
#include "quellin/foundation/Prefs.h"
#include "quellin/foundation/Text.h"

namespace quellin::cloud {
namespace {

constexpr std::size_t kPartLength = 16;  // of each half of a guest id that was a name and password

// Gives each process its own guest: process 1 uses "GuestId" after the prefix, process 2 uses
// "Nth2.GuestId".
std::string GuestIdKey(const std::string& prefix, int processId) {
  return processId == 1 ? prefix + "GuestId" : TextOf(prefix, "Nth", processId, ".GuestId");
}

}  // namespace

GuestId LegacyLoginData::ToGuestId() const {
  return {engine::PartInUnits(username, 0, kPartLength) +
          engine::PartInUnits(guestPassword, 0, kPartLength)};
}

void LegacyLoginData::ClearForProject(const std::string& projectId) {
  // Ends because TryGet() takes each id out of the free ones and nothing here gives it back.
  while (const auto uniqueId = CloudUniqueIdPool::TryGet(projectId)) {
    GuestCredentials(projectId, *uniqueId).ClearLegacy();
  }
}

// The key is built from the prefix, so legacyPrefix_ must stay declared before guestIdKey_.
GuestCredentials::GuestCredentials(const std::string& projectId, const CloudUniqueId& uniqueId)
    : legacyPrefix_(TextOf("Quellin.Proj", projectId, ".Id", uniqueId, ".")),
      guestIdKey_(GuestIdKey(legacyPrefix_, GetProcessId(projectId))) {}

GuestId GuestCredentials::GetOrCreate() const {
  GuestId id{Prefs().GetString(guestIdKey_)};
  if (!id.text.empty()) return id;
  const auto legacy = GetLegacy();
  id = legacy.Exists() ? legacy.ToGuestId() : GuestId{engine::NewGuidDigits()};
  // Saved before it is returned, so that the next call finds the same guest. The older data stays
  // until ClearLegacy().
  Save(id);
  return id;
}

void GuestCredentials::Save(const GuestId& id) const {
  // Spares a write when nothing has changed.
  if (Prefs().GetString(guestIdKey_) == id.text) return;
  Prefs().SetString(guestIdKey_, id.text);
  SavePrefs();
}

void GuestCredentials::Delete() const {
  Prefs().DeleteKey(guestIdKey_);
  SavePrefs();
}

LegacyLoginData GuestCredentials::GetLegacy() const {
  return {Prefs().GetString(legacyPrefix_ + "AuthUserName"),
          Prefs().GetString(legacyPrefix_ + "AuthGuestPassword")};
}

void GuestCredentials::ClearLegacy() const {
  // Also removes the session token, which GetLegacy() does not read.
  for (const auto* name : {"AuthUserName", "AuthGuestPassword", "AuthSessionToken"}) {
    Prefs().DeleteKey(legacyPrefix_ + name);
  }
  SavePrefs();
}

}  // namespace quellin::cloud
