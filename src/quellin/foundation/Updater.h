#pragma once

namespace quellin {

/// An object that wants to be stepped each frame without being a component.
class IUpdatable {
 public:
  virtual void Update() = 0;

 protected:
  ~IUpdatable() = default;
};

/// The same for a step after all components had theirs.
class ILateUpdatable {
 public:
  virtual void LateUpdate() = 0;

 protected:
  ~ILateUpdatable() = default;
};

/// Steps plain objects once a frame: the last registered first, one registered twice twice. A step
/// may register and deregister whom it likes; new ones have their first step in the next frame.
/// Scene objects that are gone drop out by themselves, all others deregister before they go. Main
/// thread only.
class Updater {
 public:
  static void RegisterForUpdate(IUpdatable* item);
  static void DeregisterForUpdate(IUpdatable* item);
  static void RegisterForLateUpdate(ILateUpdatable* item);
  static void DeregisterForLateUpdate(ILateUpdatable* item);

  /// What the frame calls. Each step runs under a guard.
  static void UpdateAll();
  static void LateUpdateAll();
};

}  // namespace quellin
