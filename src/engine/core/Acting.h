#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>

namespace engine {

/// A downloaded space, as the program knows it: what its files call themselves may be another's.
/// Each visit has one, which stays for the run: what was begun there may end after it.
struct Space {
  std::string folder;   // where its files are among the assets, "spaces/Rooftop"
  std::string address;  // of its catalog, which tells spaces apart; none if it wasn't fetched
  std::string place;    // of that, see ContentCatalog; what is kept for the space goes by this
  std::size_t components = 0;  // that it has now
  bool isLeft = false;         // nobody is there any more
};

/// For whom something is done: the program, what the program has lent to a space, or a space, which
/// is a stranger's. The later ones may do less. Whoever keeps one for later keeps which space it
/// is.
class Actor {
 public:
  enum Kind : std::uint8_t { Program, Lent, Stranger };

  constexpr Actor() = default;
  Actor(Kind kind);  // for the space that acts, or else the open one
  Actor(Kind kind, Space& space) : kind_(kind), space_(&space) {}

  operator Kind() const { return kind_; }
  /// None for the program.
  Space* WhichSpace() const { return space_; }

 private:
  Kind kind_ = Program;
  Space* space_ = nullptr;
};

/// While one lives, that is who acts. The engine sets it around each callback, routine, delayed
/// call, task and wire, so whoever makes, keeps or changes something can ask. Main thread only.
class Acting {
 public:
  explicit Acting(Actor actor) : before_(std::exchange(now_, actor)) {}
  ~Acting() { now_ = before_; }
  Acting(const Acting&) = delete;
  Acting& operator=(const Acting&) = delete;

  static Actor Now() { return now_; }
  /// Hands on to the next of many, within the life of one that puts things back.
  static void Next(Actor actor) { now_ = actor; }

  /// The space that acts; the open one if the program does.
  static Space& ForSpace() { return now_.WhichSpace() ? *now_.WhichSpace() : *open_; }
  static Space& OpenSpace() { return *open_; }
  static void Enter(Space& space) { open_ = &space; }

 private:
  static inline constinit Space first_;  // before any was opened
  static inline constinit Space* open_ = &first_;
  static inline constinit Actor now_;
  Actor before_;
};

inline Actor::Actor(Kind kind)
    : kind_(kind), space_(kind == Program ? nullptr : &Acting::ForSpace()) {}

}  // namespace engine
