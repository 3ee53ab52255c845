/*
 * Keeps two lists of ids for each project: all that are known, which are stored as JSON in the
 * preferences, and those that are free, which live in memory only. Lending takes an id from the
 * free ones and giving back returns it, so neither writes anything; only a new id or the removal
 * of a pool does. A project's stored list is read once, at its first use.
 */
#include "quellin/cloud/CloudUniqueIdPool.h"

#include <algorithm>
#include <map>
#include <vector>

#include "engine/text/Hash.h"
#include "quellin/cloud/SavePrefs.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/Prefs.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::cloud {
namespace {

using Ids = std::vector<std::string>;

struct Pool {
  std::string prefsKey;
  Ids all;   // as stored
  Ids free;  // the last one goes out next
};

Pool ReadPool(const std::string& projectId) {
  Pool pool;
  pool.prefsKey = "Quellin.Proj" + projectId + ".UniqueIdPool";
  const auto stored = Prefs().GetString(pool.prefsKey);
  try {
    // If this throws, the list stays empty, and the next new id overwrites the stored text.
    if (!stored.empty()) pool.all = QuellinJson::DeserializeObject<Ids>(stored);
  } catch (const std::exception& error) {
    Log::GetLogger<CloudUniqueIdPool>().Warning("The stored unique ids cannot be read.",
                                                {{"exception", error}});
  }
  // Reversed, because ids are taken from the back: stored a, b, c become c, b, a, so a goes out
  // first. If a and b are lent and a comes back, the list is c, a, and a is next again.
  pool.free.assign(pool.all.rbegin(), pool.all.rend());
  return pool;
}

Pool& PoolOf(const std::string& projectId) {
  // Never destroyed, so that ids whose last holder goes away during the program's exit can still
  // be given back.
  static auto* pools = new std::map<std::string, Pool>;
  const auto found = pools->find(projectId);
  return found != pools->end() ? found->second
                               : pools->emplace(projectId, ReadPool(projectId)).first->second;
}

}  // namespace

CloudUniqueId CloudUniqueIdPool::Get(const std::string& projectId) {
  if (const auto id = TryGet(projectId)) return *id;
  auto& pool = PoolOf(projectId);
  // Enters only the full list, as the id is lent at once; it becomes free through Release().
  pool.all.push_back(engine::NewGuid());
  Prefs().SetString(pool.prefsKey, QuellinJson::SerializeObject(pool.all));
  SavePrefs();
  return {pool.all.back()};
}

std::shared_ptr<const CloudUniqueId> CloudUniqueIdPool::Borrow(const std::string& projectId) {
  const auto giveBack = [projectId](const CloudUniqueId* id) {
    // Reads the id, so it must come before the delete.
    Release(projectId, *id);
    delete id;
  };
  return {new CloudUniqueId(Get(projectId)), giveBack};
}

std::optional<CloudUniqueId> CloudUniqueIdPool::TryGet(const std::string& projectId) {
  auto& free = PoolOf(projectId).free;
  if (free.empty()) return std::nullopt;
  CloudUniqueId id{free.back()};
  free.pop_back();
  return id;
}

void CloudUniqueIdPool::Release(const std::string& projectId, const CloudUniqueId& id) {
  auto& free = PoolOf(projectId).free;
  // An id given back twice must not be listed twice, or two accounts would get it at the same
  // time.
  if (std::ranges::find(free, id.text) == free.end()) free.push_back(id.text);
}

void CloudUniqueIdPool::RemoveProjectPool(const std::string& projectId) {
  auto& pool = PoolOf(projectId);
  pool.all.clear();
  pool.free.clear();
  Prefs().DeleteKey(pool.prefsKey);
  SavePrefs();
}

}  // namespace quellin::cloud
