#pragma once
#include "engine/scene/SceneObject.h"
#include "quellin/sync/QuellinBehaviour.h"

namespace quellin::sync {

/// Services of the whole program sit on one object, "quellin". It comes with the first of them,
/// stays when scenes change, and goes with the last.
class QuellinSharedBehaviourBase : public QuellinBehaviour {
 public:
  /// False once the program quits.
  static bool CanBeUsed() { return !applicationIsQuitting_; }

 protected:
  void WhenQuitting() override { applicationIsQuitting_ = true; }

  static engine::SceneObject& SharedSceneObject();
  static void Dispose(QuellinSharedBehaviourBase& instance, bool immediate);

 private:
  static inline bool applicationIsQuitting_ = false;
  static inline engine::Ref<engine::SceneObject> sharedSceneObject_;
  bool isDisposed_ = false;  // and there until the end of the frame
};

/// The base of such a service: class Ticker : public QuellinSharedBehaviour<Ticker>.
template <class T>
class QuellinSharedBehaviour : public QuellinSharedBehaviourBase {
 public:
  /// Made on first use, but not while the program quits.
  static T* SharedInstance() {
    if (!sharedInstance_ && CanBeUsed()) sharedInstance_ = &SharedSceneObject().template Add<T>();
    return sharedInstance_.Get();
  }
  /// Makes none.
  static T* TryGetSharedInstance() { return sharedInstance_.Get(); }

  /// At once, or at the end of the frame.
  static void DisposeSharedInstance(bool immediate) {
    T* const instance = sharedInstance_.Get();
    sharedInstance_ = nullptr;
    if (instance) Dispose(*instance, immediate);
  }

 private:
  static inline engine::Ref<T> sharedInstance_;
};

}  // namespace quellin::sync
