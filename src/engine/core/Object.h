#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>

#include "engine/core/Acting.h"

namespace engine {

/// Who an object is. Stays valid as an identity, also as a key, after the object has gone.
struct ObjectId {
  std::uint32_t slot = 0;
  std::uint32_t generation = 0;

  explicit operator bool() const { return slot != 0; }
  friend bool operator==(const ObjectId&, const ObjectId&) = default;
  friend auto operator<=>(const ObjectId&, const ObjectId&) = default;
};

/// Everything that a Ref can refer to and that can listen to an event: scene objects, components,
/// assets. Lives on the main thread. Its owner ends it with Expire(): from then on every Ref to it
/// reads as none, while its memory stays for as long as a Hold keeps it.
class Object {
 public:
  Object();
  Object(const Object&) : Object() {}
  Object& operator=(const Object&) { return *this; }

  ObjectId Id() const { return id_; }
  bool IsAlive() const { return !expired_; }

  /// For whom it acts, and whose it is: see Foreign.
  Actor ActsFor() const { return actsFor_; }

  /// What a log line calls this object.
  virtual std::string Describe() const;

 protected:
  virtual ~Object();

 private:
  friend class Hold;
  friend class HoldAll;
  friend class Foreign;
  friend void Expire(Object* object);

  void Release();

  ObjectId id_;
  std::uint32_t holds_ = 1;  // the owner's
  bool expired_ = false;
  Actor actsFor_ = Actor::Program;
};

/// Ends an object that was made with `new`. Its memory goes with the last Hold.
void Expire(Object* object);

/// For std::unique_ptr: owns an object and ends it.
struct Expiring {
  void operator()(Object* object) const { Expire(object); }
};

/// Keeps the memory of an object while something still runs in it, so that it can ask IsAlive().
class Hold {
 public:
  Hold() = default;
  explicit Hold(Object* object);
  Hold(const Hold& other) : Hold(other.object_) {}
  Hold(Hold&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  Hold& operator=(Hold other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~Hold();

 private:
  Object* object_ = nullptr;
};

/// Keeps the memory of all objects that end while it lives. Cheaper than a Hold for each where many
/// are called one after the other.
class HoldAll {
 public:
  HoldAll();
  ~HoldAll();
  HoldAll(const HoldAll&) = delete;
  HoldAll& operator=(const HoldAll&) = delete;
};

namespace detail {
// The generation that is alive in each slot. Untouched pages cost no memory; but at the end of each
// test all of them are searched for leaks.
#ifdef __SANITIZE_ADDRESS__
inline constexpr std::uint32_t kSlots = 1u << 18;
#else
inline constexpr std::uint32_t kSlots = 1u << 22;
#endif
extern std::array<std::uint32_t, kSlots> liveGenerations;
}  // namespace detail

}  // namespace engine

template <>
struct std::hash<engine::ObjectId> {
  std::size_t operator()(const engine::ObjectId& id) const noexcept {
    return std::hash<std::uint64_t>()(std::uint64_t{id.generation} << 32 | id.slot);
  }
};
