#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/loop/Task.h"
#include "engine/scene/Scene.h"
#include "quellin/sync/QuellinClientConnection.h"

namespace quellin::bridge {

class QuellinBridge;

/// Tells the server which scene this client is in, and takes the client to other ones.
class QuellinSceneManager {
 public:
  explicit QuellinSceneManager(QuellinBridge& bridge);

  /// What the server calls the scene: no negative number. It hears of it as soon as it can,
  /// and with each further connection.
  void SetClientScene(std::int64_t index);
  std::uint32_t GetClientScene() const;

  /// Opens a scene, in which the objects of others appear from then on. Networked objects come
  /// along once this client decides over them; others are left to whoever wants them. The bridge
  /// must outlive its scene, as a main one does, or the scene be added to the others.
  using Objects = std::vector<engine::Ref<sync::QuellinSync>>;
  engine::Task<engine::Scene> LoadScene(std::string key, std::uint32_t index,
                                        Objects bringAlong = {}, Objects leaveBehind = {},
                                        engine::LoadMode mode = engine::LoadMode::Single);
  /// Opens a scene beside the others whose networked objects use this bridge, too; or moves all
  /// that is in it into the bridge's own scene, or into the active one if the bridge is kept.
  engine::Task<> LoadSceneAdditive(std::string key, bool merge);

 private:
  void GotMyClientConnection(sync::QuellinClientConnection& connection);
  void Secure(Objects& bringAlong) const;

  QuellinBridge& bridge_;
  std::optional<std::uint32_t> pendingNewScene_, lastSetScene_;
};

}  // namespace quellin::bridge
