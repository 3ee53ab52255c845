#pragma once
#include <functional>

#include "engine/scene/Scene.h"
#include "quellin/sync/IQuellinBridge.h"

namespace quellin::sync {

/// Where components find the bridge of their scene. A scene without one of its own uses the master
/// bridge, if there is any.
class QuellinBridgeStore {
 public:
  /// None when the scene has no bridge. While an entity's object is being made, everybody gets the
  /// bridge that makes it.
  static IQuellinBridge* TryGetBridge(engine::Scene scene);
  /// The first one that the test takes.
  static IQuellinBridge* TryGetBridge(const std::function<bool(IQuellinBridge&)>& test);

  /// Asks these first, each of which may answer none: the component's own resolver, then the
  /// application's.
  template <class Component>
  using Resolver = std::function<IQuellinBridge*(Component&)>;
  template <class Component>
  static IQuellinBridge* TryGetBridge(const Resolver<Component>& resolver, Component& component) {
    if (auto* bridge = resolver ? resolver(component) : nullptr) return bridge;
    if (auto* bridge = Resolve(component)) return bridge;
    return TryGetBridge(component.Owner().GetScene());
  }
  /// Takes no second one. None removes it.
  static void SetBridgeResolve(Resolver<engine::Component> resolver);

  static IQuellinBridge* MasterBridge();

  /// A main bridge becomes the master if there is none yet.
  static void RegisterBridge(IQuellinBridge& bridge, engine::Scene scene, bool isMain);
  static void DeregisterBridge(engine::Scene scene);
  static void DeregisterBridge(const IQuellinBridge& bridge);
  static bool IsEmpty();  // but for the master

  /// Makes one bridge the answer to all while it lives.
  class Instantiating {
   public:
    explicit Instantiating(IQuellinBridge& bridge);
    ~Instantiating();
    Instantiating(const Instantiating&) = delete;
    Instantiating& operator=(const Instantiating&) = delete;

   private:
    engine::Ref<IQuellinBridge> outer_;
  };

 private:
  static IQuellinBridge* Resolve(engine::Component& component);
};

}  // namespace quellin::sync
