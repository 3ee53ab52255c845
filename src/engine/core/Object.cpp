/*
 * Gives each object a slot and a generation in one table, so that a Ref finds out with one
 * comparison whether its object is still there. Expire() moves the generation on and gives up the
 * owner's hold; the last hold to go deletes the object, or queues it while a HoldAll lives.
 * Nothing here locks, so it all belongs to one thread.
 */
#include "engine/core/Object.h"

#include <stdexcept>
#include <vector>

namespace engine {

constinit std::array<std::uint32_t, detail::kSlots> detail::liveGenerations{};

namespace {

std::vector<std::uint32_t>& FreeSlots() {
  static auto* slots = new std::vector<std::uint32_t>;  // outlives every object
  return *slots;
}

std::uint32_t TakeSlot() {
  // Slot 0 is never handed out: it means "no object" in an ObjectId.
  static std::uint32_t next = 1;
  auto& free = FreeSlots();
  if (!free.empty()) {
    const auto slot = free.back();
    free.pop_back();
    return slot;
  }
  if (next == detail::kSlots) throw std::length_error("Too many objects");
  return next++;
}

int holdingAll = 0;

// Objects that nobody needs any more, but for a HoldAll.
std::vector<Object*>& Unneeded() {
  static auto* objects = new std::vector<Object*>;
  return *objects;
}

}  // namespace

Object::Object() : id_{TakeSlot(), 0} {
  // Raised at birth and again at the end: the first object in a slot gets 1, its end makes that 2,
  // the next object gets 3. An old Ref with 1 never matches the newcomer.
  id_.generation = ++detail::liveGenerations[id_.slot];
}

Object::~Object() {
  // Also reached without Expire(): an object on the stack, or a constructor that threw.
  if (detail::liveGenerations[id_.slot] == id_.generation) ++detail::liveGenerations[id_.slot];
  FreeSlots().push_back(id_.slot);
}

std::string Object::Describe() const {
  return "Object";
}

void Object::Release() {
  if (--holds_ != 0) return;
  if (holdingAll) {
    Unneeded().push_back(this);
  } else {
    delete this;
  }
}

HoldAll::HoldAll() {
  ++holdingAll;
}

HoldAll::~HoldAll() {
  if (--holdingAll != 0) return;
  // Taken out first, so that a destructor that uses a HoldAll itself fills a new list and not the
  // one being walked.
  for (Object* object : std::exchange(Unneeded(), {})) {
    if (object->holds_ == 0) delete object;
  }
}

void Expire(Object* object) {
  if (!object || object->expired_) return;
  // Marked before Release(), which may run the destructor: a second Expire() from there returns at
  // once.
  object->expired_ = true;
  ++detail::liveGenerations[object->id_.slot];
  object->Release();
}

Hold::Hold(Object* object) : object_(object) {
  if (object_) ++object_->holds_;
}

Hold::~Hold() {
  if (object_) object_->Release();
}

}  // namespace engine
