#pragma once
#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/core/Guard.h"
#include "quellin/foundation/Text.h"
#include "quellin/foundation/TypeName.h"

namespace quellin {

/// Gives an object back to the pool that it came from.
class GiveBack {
 public:
  class Taker {
   public:
    virtual ~Taker() = default;
    virtual void TakeBack(void* item) noexcept = 0;
  };

  GiveBack() = default;
  GiveBack(std::shared_ptr<Taker> pool, void* item) : pool_(std::move(pool)), item_(item) {}
  void operator()(const volatile void*) const { pool_->TakeBack(item_); }

 private:
  std::shared_ptr<Taker> pool_;
  void* item_ = nullptr;  // as the pool knows it, whatever base class the holder sees
};

/// Holds an object rented from a pool, which gets it back when this lets go of it. That may be long
/// after the owner of the pool has gone.
template <class T>
using Rented = std::unique_ptr<T, GiveBack>;

/// An object is somebody else's, so it must not be touched.
struct PoolMisuse : std::logic_error {
  using logic_error::logic_error;
};

/// Keeps objects for their next use, so that hot paths allocate nothing once warm. The one given
/// back last is rented first; when none is idle, a new one is made. Copies are the same pool.
///
///   const auto packets = Pool<Packet>::Builder([] { return std::make_unique<Packet>(1280); })
///                            .WithReturnAction(&Packet::Clear).Concurrent().Build();
///   Rented<Packet> packet = packets.Rent();
template <class T>
class Pool {
 public:
  static constexpr int DefaultPrefillSize = 32;
  using ObjectGenerator = std::function<std::unique_ptr<T>()>;

  /// What happens to an object when it comes and goes. Parts may be left out.
  struct Module {
    std::function<void(T&)> onRent;
    std::function<void(T&)> onReturn;
    std::function<bool(const T&)> shouldRestore;  // no: it is dropped instead of kept
  };

  class PoolBuilder;
  static PoolBuilder Builder() {
    return Builder([] { return std::make_unique<T>(); });
  }
  static PoolBuilder Builder(ObjectGenerator objectGenerator) {
    return PoolBuilder(std::move(objectGenerator));
  }

  Rented<T> Rent() const {
    auto object = store_->Take();
    auto* item = object.release();
    return Rented<T>(item, GiveBack(store_, item));
  }

  /// It runs after all others. Only while no other thread uses the pool.
  void AddModule(Module module) { store_->AddModule(std::move(module)); }

 private:
  class Store;
  explicit Pool(std::shared_ptr<Store> store) : store_(std::move(store)) {}
  std::shared_ptr<Store> store_;
};

/// The steps may come in any order; each builder builds one pool.
template <class T>
class Pool<T>::PoolBuilder {
 public:
  explicit PoolBuilder(ObjectGenerator objectGenerator) : generator_(std::move(objectGenerator)) {
    if (!generator_) throw std::invalid_argument("objectGenerator");
  }

  /// How many objects are made at once.
  PoolBuilder& Prefill(int size) {
    prefillSize_ = size;
    return *this;
  }
  /// For pools that several threads use at a time. So must then be what is added below.
  PoolBuilder& Concurrent() {
    isConcurrent_ = true;
    return *this;
  }

  PoolBuilder& WithModule(Module module) {
    modules_.push_back(std::move(module));
    return *this;
  }
  /// Objects clear themselves with their ResetState() when they go back.
  PoolBuilder& WithReusables() {
    return WithModule({.onReturn = [](T& object) { object.ResetState(); }});
  }

  // These run after all modules.
  PoolBuilder& WithRentAction(std::function<void(T&)> action) {
    actions_.push_back({.onRent = std::move(action)});
    return *this;
  }
  PoolBuilder& WithReturnAction(std::function<void(T&)> action) {
    actions_.push_back({.onReturn = std::move(action)});
    return *this;
  }
  PoolBuilder& WithShouldRestore(std::function<bool(const T&)> test) {
    actions_.push_back({.shouldRestore = std::move(test)});
    return *this;
  }

  Pool Build() {
    if (std::exchange(isBuilt_, true)) throw std::logic_error("Pool has already been built.");
    std::ranges::move(actions_, std::back_inserter(modules_));
    return Pool(std::make_shared<Store>(std::move(generator_), std::move(modules_), prefillSize_,
                                        isConcurrent_));
  }

 private:
  ObjectGenerator generator_;
  std::vector<Module> modules_, actions_;
  int prefillSize_ = DefaultPrefillSize;
  bool isConcurrent_ = false;
  bool isBuilt_ = false;
};

template <class T>
class Pool<T>::Store : public GiveBack::Taker {
 public:
  Store(ObjectGenerator generator, std::vector<Module> modules, int prefillSize, bool isConcurrent)
      : generator_(std::move(generator)),
        modules_(std::move(modules)),
        isConcurrent_(isConcurrent) {
    for (int i = 0; i < prefillSize; ++i) idle_.push_back(generator_());
  }

  void AddModule(Module module) { modules_.push_back(std::move(module)); }

  std::unique_ptr<T> Take() {
    auto object = TakeIdle();
    if (!object) object = generator_();
    Try(object, [&] {
      for (const auto& module : modules_) {
        if (module.onRent) module.onRent(*object);
      }
    });
    return object;
  }

  void TakeBack(void* item) noexcept override {
    std::unique_ptr<T> object(static_cast<T*>(item));
    engine::Guarded("Returning an object to its pool failed", nullptr, [&] {
      Try(object, [&] {
        const auto wants = [&](const Module& module) {
          return !module.shouldRestore || module.shouldRestore(*object);
        };
        if (!std::ranges::all_of(modules_, wants)) return;
        for (const auto& module : modules_) {
          if (module.onReturn) module.onReturn(*object);
        }
        const auto lock = Lock();
        idle_.push_back(std::move(object));
      });
    });
  }

 private:
  template <class Call>
  static void Try(std::unique_ptr<T>& object, Call&& call) {
    try {
      call();
    } catch (const PoolMisuse&) {
      object.release();
      throw;
    }
  }

  std::unique_ptr<T> TakeIdle() {
    const auto lock = Lock();
    if (idle_.empty()) return nullptr;
    auto object = std::move(idle_.back());
    idle_.pop_back();
    return object;
  }

  std::unique_lock<std::mutex> Lock() {
    return isConcurrent_ ? std::unique_lock(mutex_) : std::unique_lock<std::mutex>();
  }

  const ObjectGenerator generator_;
  std::vector<Module> modules_;
  const bool isConcurrent_;
  std::mutex mutex_;
  std::vector<std::unique_ptr<T>> idle_;
};

/// Refuses an object that is given back twice, or rented while somebody has it:
/// `Pool<Packet>::Builder().WithModule(GuardModule<Packet>(false))`. Comes before whatever may drop
/// objects, and knows what was rented since it is there.
template <class T>
class GuardModule : public Pool<T>::Module {
 public:
  /// `threadSafe` is for concurrent pools.
  explicit GuardModule(bool threadSafe, bool enabled = true) {
    if (!enabled) return;
    struct Objects : std::unordered_set<const T*> {
      std::mutex mutex;
    };
    const auto rented = std::make_shared<Objects>();
    const auto lock = [=] {
      return threadSafe ? std::unique_lock(rented->mutex) : std::unique_lock<std::mutex>();
    };
    this->onRent = [=](T& object) {
      const auto locked = lock();
      if (!rented->insert(&object).second) Refuse(object, "rented twice");
    };
    this->shouldRestore = [=](const T& object) {  // asked also of what is dropped then
      const auto locked = lock();
      if (!rented->erase(&object)) Refuse(object, "returned without being rented");
      return true;
    };
  }

 private:
  [[noreturn]] static void Refuse(const T& object, std::string_view what) {
    std::string text = TypeName<T>();
    if constexpr (requires { object.ToString(); }) text = object.ToString();
    throw PoolMisuse(TextOf("Pooled object of type ", TypeName<T>(), " was ", what, ": ", text));
  }
};

/// Lists that come empty and keep their capacity.
template <class T>
using PooledList = Rented<std::vector<T>>;

template <class T>
class ListPool {
 public:
  ListPool(int initialListCapacity, int poolPrefillSize)
      : pool_(Pool<std::vector<T>>::Builder([initialListCapacity] {
                auto list = std::make_unique<std::vector<T>>();
                list->reserve(initialListCapacity);
                return list;
              })
                  .Prefill(poolPrefillSize)
                  .WithReturnAction(&std::vector<T>::clear)
                  .Build()) {}

  PooledList<T> Rent() const { return pool_.Rent(); }

 private:
  Pool<std::vector<T>> pool_;
};

}  // namespace quellin
