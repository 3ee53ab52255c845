#pragma once
#include <algorithm>
#include <vector>

#include "engine/scene/Component.h"

// A system is something that takes its time to get ready and then holds one service, or several.

namespace zevrin::content::services {

class IInitializable {
 public:
  virtual ~IInitializable() = default;
  virtual bool IsInitialized() const = 0;
  virtual engine::Task<> Initialize() = 0;
};

class ISystem : public virtual IInitializable {};

template <class T>
class IMultiSystem : public ISystem {
 public:
  virtual void Register(T service) = 0;
  virtual void Unregister(const T& service) = 0;
};

template <class T>
class ISingleSystem : public ISystem {
 public:
  virtual void RegisterSingle(T service) = 0;
};

/// A component that says at the end of its Initialize() that it is ready.
class BaseInitializableBehaviour : public engine::Component, public virtual IInitializable {
 public:
  bool IsInitialized() const override { return isInitialized_; }

 protected:
  void SetInitialized(bool isInitialized) { isInitialized_ = isInitialized; }

 private:
  bool isInitialized_ = false;
};

/// Holds services and does no more to them. Twice registered is held twice.
template <class T>
class BaseMultiServiceSystemBehaviour : public BaseInitializableBehaviour, public IMultiSystem<T> {
 public:
  void Register(T service) override { allServices.push_back(std::move(service)); }
  void Unregister(const T& service) override {
    const auto found = std::find(allServices.begin(), allServices.end(), service);
    if (found != allServices.end()) allServices.erase(found);
  }

 protected:
  bool isHasAnyService() const { return !allServices.empty(); }
  std::vector<T> allServices;
};

/// Holds the service that was registered last.
template <class T>
class BaseSingleServiceSystemBehaviour : public BaseInitializableBehaviour,
                                         public ISingleSystem<T> {
 public:
  void RegisterSingle(T next) override { service = std::move(next); }

 protected:
  T service{};
};

}  // namespace zevrin::content::services
