#pragma once
#include <cstddef>
#include <memory>
#include <mutex>
#include <vector>

namespace quellin {

namespace detail {

/// Objects that wait for their next use, each with room for what std::shared_ptr keeps beside it.
template <class T>
class SharedStore {
 public:
  static std::shared_ptr<T> Rent() {
    Place* place = Take();
    return {&place->object, [](T* object) { object->ResetState(); }, Memory<T>{place}};
  }

 private:
  struct Place {
    T object;
    alignas(std::max_align_t) std::byte counts[64];
  };

  /// The allocator of the counts. They go last, after the last weak pointer: then the place is
  /// free.
  template <class U>
  struct Memory {
    using value_type = U;
    Place* place;

    explicit Memory(Place* place) : place(place) {}
    template <class V>
    Memory(const Memory<V>& other) : place(other.place) {}
    U* allocate(std::size_t) {
      static_assert(sizeof(U) <= sizeof place->counts);
      return reinterpret_cast<U*>(place->counts);
    }
    void deallocate(U*, std::size_t) {
      const std::lock_guard lock(Idle().mutex);
      Idle().places.push_back(place);
    }
    friend bool operator==(const Memory& a, const Memory& b) { return a.place == b.place; }
  };

  struct Places {
    std::mutex mutex;
    std::vector<Place*> places;
  };
  static Places& Idle() {
    static auto* idle = new Places;  // outlives every holder
    return *idle;
  }

  static Place* Take() {
    const std::lock_guard lock(Idle().mutex);
    auto& places = Idle().places;
    if (places.empty()) return new Place;
    Place* place = places.back();
    places.pop_back();
    return place;
  }
};

}  // namespace detail

/// A T that several holders may share. When the last one lets go, it clears itself with
/// ResetState() and is kept, with the memory that it holds, for the next call. From every thread.
template <class T>
std::shared_ptr<T> RentShared() {
  return detail::SharedStore<T>::Rent();
}

}  // namespace quellin
