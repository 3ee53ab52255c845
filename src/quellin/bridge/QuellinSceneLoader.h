#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/Event.h"
#include "engine/scene/Scene.h"
#include "quellin/core/IClient.h"
#include "quellin/foundation/Logger.h"
#include "quellin/sync/QuellinBehaviour.h"

namespace quellin::bridge {

class QuellinBridge;
class QuellinScene;

/// Whether a loaded scene's bodies meet those of the others. Flat bodies and others are in one
/// physics, so both kinds keep the whole scene apart.
enum class LocalPhysicsMode { None, Physics2D, Physics3D };
BOOST_DESCRIBE_ENUM(LocalPhysicsMode, None, Physics2D, Physics3D)

/// Loads a scene beside the others, with a connection of its own to the room that this client is
/// in: a second client, or a simulator, in the same process. Its bridge must not be a main one, and
/// there must be none: scenes would share that one's connection.
class QuellinSceneLoader : public sync::QuellinBehaviour {
 public:
  /// On an object of its own.
  static QuellinSceneLoader& CreateInstance(const std::string& name = "Local Client Loader");
  /// For a second client, unless it is to be something else, whose bodies meet no others. Gives
  /// itself.
  QuellinSceneLoader& Configure(std::string scene,
                                quellin::ConnectionType type = quellin::ConnectionType::Client,
                                LocalPhysicsMode physics = LocalPhysicsMode::Physics3D);

  std::string sceneName;  // "scenes/Simulation"
  quellin::ConnectionType connectionType = quellin::ConnectionType::Simulator;
  LocalPhysicsMode localPhysicsMode = LocalPhysicsMode::None;

  /// Loads when the bridge of this scene connects, and unloads when it disconnects.
  bool Attach() const { return attach_; }
  void SetAttach(bool attach);

  // With the bridge of the loaded scene.
  engine::Event<engine::Ref<QuellinBridge>> onLoaded;
  engine::Event<engine::Ref<QuellinBridge>> onBeforeUnload;  // none if it has none

  /// Whatever is under way comes first.
  void Load(EndpointData endpoint);
  void Unload();

  engine::Scene LoadedScene() const { return scene_; }

  /// A scene that a loader has opened.
  struct Loaded {
    engine::Scene scene;
    quellin::ConnectionType connectionType;
    EndpointData endpoint;
    engine::Ref<QuellinSceneLoader> loader;
    engine::Ref<QuellinScene> component;  // that connects it
  };
  /// None for a scene that was opened in another way.
  static Loaded* Find(engine::Scene scene);
  /// For either connection.
  static void LogConnectionError(const Logger& logger, const ConnectionException& failure);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  engine::Routine LoadScene(EndpointData endpoint, engine::RunningRoutine before);
  engine::Routine UnloadScene(engine::RunningRoutine before);
  void UpdateAttachState();
  void HandleConnected();
  void HandleDisconnected() { Unload(); }
  void HandleConnectionError(const ConnectionException& failure);

  bool attach_ = false;
  bool isOn_ = false;
  engine::Ref<QuellinBridge> bridge_;  // that it follows
  engine::Scene scene_;
  engine::RunningRoutine loading_, unloading_;
};
BOOST_DESCRIBE_STRUCT(QuellinSceneLoader, (),
                      (sceneName, connectionType, localPhysicsMode, onLoaded, onBeforeUnload,
                       Unload))

}  // namespace quellin::bridge
