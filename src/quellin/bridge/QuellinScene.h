#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/scene/Event.h"
#include "engine/scene/SceneObject.h"
#include "quellin/core/IClient.h"
#include "quellin/sync/QuellinBehaviour.h"

namespace quellin::bridge {

class QuellinBridge;

/// Connects the bridge of a scene that a QuellinSceneLoader has opened, and does so again when the
/// connection is lost. When that fails, the scene goes. In other scenes it does nothing.
class QuellinScene : public sync::QuellinBehaviour {
 public:
  bool connect = true;
  float reconnectDelay = 3;  // seconds of real time before each further attempt
  int maxRetries = 2;        // one at least
  std::vector<engine::Ref<engine::SceneObject>> deactivateOnLoad;
  engine::Event<> onLoaded;

  /// The scene's own; none if it has none.
  QuellinBridge* Bridge() const;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenStarted() override;
  void WhenDisabled() override;

 private:
  engine::Routine Connect(int failures);
  bool IsIdle() const;
  void TryConnect();
  void HandleDisconnected(ConnectionCloseReason reason);
  void HandleConnectionError(const ConnectionException& failure);
  void UnloadScene();

  engine::RunningRoutine connecting_;
};
BOOST_DESCRIBE_STRUCT(QuellinScene, (),
                      (connect, reconnectDelay, maxRetries, deactivateOnLoad, onLoaded))

}  // namespace quellin::bridge
