/*
 * Hooks the bridges into the engine's frame. The first AddBridge inserts the steps, and each of
 * these goes through Step, which calls one method on every running bridge in turn. Bridges that
 * come or go wait in two lists of the shared state until the next step begins.
 */
#include "quellin/bridge/QuellinLoop.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/loop/Frame.h"
#include "engine/scene/SceneObject.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/core/SerializerException.h"
#include "quellin/foundation/Updater.h"

namespace quellin::bridge {
namespace {

using engine::Frame;

struct Bridges {
  std::vector<engine::Ref<QuellinBridge>> running, toAdd, toRemove;

  // Called before a step loops over running, never during it, so a bridge may add or remove others
  // from within its own step without upsetting the loop.
  void Resolve() {
    for (const auto& bridge : toRemove) std::erase(running, bridge);
    std::ranges::copy(toAdd, std::back_inserter(running));
    toAdd.clear();
    toRemove.clear();
  }
};

Bridges& Shared() {
  // Never deleted, so bridges that are destroyed while the process exits still find it.
  static auto* bridges = new Bridges;
  return *bridges;
}

/// A bridge that fails ends the step for those behind it.
template <class Call>
void Step(log::Error error, Call call) {
  const engine::HoldAll memory;
  Shared().Resolve();
  // Remembers whose turn it is, for the handlers below. It is set before anything is called on a
  // bridge.
  const QuellinBridge* running = nullptr;
  try {
    for (const auto& bridge : Shared().running) {
      if (!bridge) continue;
      running = bridge.Get();
      std::invoke(call, *bridge);
    }
  } catch (const core::SerializerException& failure) {
    // This exception carries an entity, which the failing bridge can turn into the name of an
    // object. If it knows none, the name stays empty.
    const auto* object = running->EntityIdToSceneObject(failure.EntityId());
    running->logger().Error(log::Error::ToolkitPlayerLoopSendSerializerException,
                            failure.ToStringEx(object ? object->name : ""));
  } catch (...) {
    running->logger().Error(error, FailureText(std::current_exception()));
  }
}

void Receive() {
  Step(log::Error::ToolkitPlayerLoopReceiveException, &QuellinBridge::ReceiveFromNetwork);
}

auto Interpolate(InterpolationLoop loop) {
  // The loop is captured by value, since the step runs in later frames, long after Inject has
  // returned.
  return [loop] {
    Step(log::Error::ToolKitPlayerLoopInterpolationException,
         [loop](QuellinBridge& bridge) { bridge.Interpolate(loop); });
  };
}

auto Sample(InterpolationLoop loop) {
  return [loop] {
    Step(log::Error::ToolkitPlayerLoopSamplerException,
         [loop](QuellinBridge& bridge) { bridge.Sample(loop); });
  };
}

void SyncAndSend() {
  Step(log::Error::ToolkitPlayerLoopSendException, &QuellinBridge::SyncAndSend);
}

void Inject() {
  struct Loop {
    const char* phase;
    const char* lastStep;  // of the components and what belongs to them
    InterpolationLoop loop;
  };
  for (const auto& [phase, lastStep, loop] :
       {Loop{"FixedUpdate", "DelayedWork", InterpolationLoop::FixedUpdate},
        Loop{"Update", "DelayedWork", InterpolationLoop::Update},
        Loop{"PreLateUpdate", "ComponentSteps", InterpolationLoop::LateUpdate}}) {
    // The late loop reads nothing from the network, it only shows and samples. Receiving thus
    // happens in two of the three phases.
    if (loop != InterpolationLoop::LateUpdate) {
      Frame::InsertBefore(phase, "ComponentSteps", {"QuellinReceiver", Receive});
    }
    Frame::InsertBefore(phase, "ComponentSteps", {"QuellinInterpolation", Interpolate(loop)});
    Frame::InsertAfter(phase, lastStep, {"QuellinSampler", Sample(loop)});
  }
  // Has to follow the loop above, whose last round puts the QuellinSampler it refers to into this
  // phase. Sending after that sampler includes what the late loop has changed.
  Frame::InsertAfter("PreLateUpdate", "QuellinSampler", {"QuellinSender", SyncAndSend});
  Frame::InsertBefore("PreLateUpdate", "ComponentSteps", {"Updater", Updater::LateUpdateAll});
}

}  // namespace

void QuellinLoop::AddBridge(QuellinBridge& bridge) {
  // The static runs Inject once, with the first bridge; later calls only queue.
  static const bool isInFrame = (Inject(), true);
  (void)isInFrame;
  Shared().toAdd.push_back(&bridge);
  std::erase(Shared().toRemove, &bridge);
}

void QuellinLoop::RemoveBridge(QuellinBridge& bridge) {
  Shared().toRemove.push_back(&bridge);
  // A bridge that is added and removed between two steps is thus never stepped.
  std::erase(Shared().toAdd, &bridge);
}

}  // namespace quellin::bridge
