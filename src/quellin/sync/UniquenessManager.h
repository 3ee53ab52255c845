#pragma once
#include <deque>
#include <functional>
#include <string>
#include <unordered_map>

#include "engine/core/Ref.h"
#include "quellin/foundation/Logger.h"
#include "quellin/sync/SpawnInfo.h"

namespace quellin::sync {

struct NetworkEntityState;

/// Sees to it that there is one object for each unique id. When somebody else's entity has an id,
/// the object of this scene that has it stands for that entity: no second one is made.
class UniquenessManager {
 public:
  explicit UniquenessManager(const Logger& logger) : logger_(logger.With<UniquenessManager>()) {}

  /// Whether an object has got its id in the run: a GUID. Those of scenes are their authors' words.
  static bool IsOfRun(std::string_view id);

  /// The id of a unique object that is made next, when its template names none.
  void RegisterUniqueId(std::string id);
  /// The next registered id, or an empty one.
  std::string GetUniqueId();

  /// Whether there is such an object already: then the given one is destroyed. But one that is
  /// switched off makes way.
  bool RegisterUniqueQuellinSyncAndDestroyIfDuplicate(QuellinSync& sync, const std::string& id);
  /// Whether an object of this scene now stands for an entity that has arrived. Before that object
  /// starts anew, the callback runs.
  bool FindUniqueObjectForNewRemoteNetworkEntity(const SpawnInfo& info,
                                                 const std::function<void()>& onBeforeInit);
  /// The server has ended this client's entity because there was one with its id. The object then
  /// waits for that one. False when nothing is known of the id.
  bool ReplaceRemoteDuplicatedEntity(QuellinSync& sync, const NetworkEntityState& state);

  void OnUniqueObjectDestroyed(const QuellinSync& sync);
  /// Once a frame.
  void LetComeAgain() const;

  /// The object of this scene with that id; none if there is none.
  QuellinSync* Find(const std::string& id) const;

 private:
  Logger logger_;
  std::deque<std::string> registeredUniqueIds_;
  std::unordered_map<std::string, engine::Ref<QuellinSync>> objects_;  // by id
};

}  // namespace quellin::sync
