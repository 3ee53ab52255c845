#include "engine/scene/Event.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Filling.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Rights.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

// Wires come with downloaded scenes. A ring of them must not use up the stack, nor forty events
// that raise the next one twice each the rest of the day.
constexpr int kDeepestWiring = 64;
constexpr int kMostCallsInFrame = 100'000;
constexpr std::size_t kLongestText = 1'000'000;

class WiringDepth {
 public:
  explicit WiringDepth(const std::string& call) {
    if (isRing_ || depth_ == kDeepestWiring) {
      isRing_ = true;
      throw std::runtime_error("The wiring leads back to itself at " + call);
    }
    ++depth_;
  }
  ~WiringDepth() {
    if (--depth_ == 0) isRing_ = false;
  }

 private:
  static inline int depth_ = 0;
  // Guards along the ring catch the failure; those below them must not go round again.
  static inline bool isRing_ = false;
};

void CountForeignCall(const std::string& call) {
  static std::int64_t frame = 0;
  static int calls = 0;
  if (std::exchange(frame, Clock::Frame()) != Clock::Frame()) calls = 0;
  if (++calls > kMostCallsInFrame) {
    throw std::runtime_error("The wiring has no end in this frame at " + call);
  }
}

const Object* ThingIn(const Value& argument) {
  const auto* reference = argument.Exactly<Ref<Object>>();
  return reference ? reference->Get() : nullptr;
}

/// What a space is handed of an event's arguments: things of the program only where the operation
/// doesn't take them anyway.
std::vector<Value> Handed(const Object& object, const std::string& call,
                          std::vector<Value> arguments) {
  const auto kept = std::ranges::find_if(arguments, [](const Value& argument) {
    const Object* thing = ThingIn(argument);
    return thing && !MayBeHanded(*thing);
  });
  if (kept != arguments.end()) {
    const auto count = static_cast<std::size_t>(kept - arguments.begin());
    const Type* type = Types::Of(object);
    const bool takesLess = type && std::ranges::any_of(type->Operations(), [&](const auto& each) {
                             return each.name == call && each.parameters.size() <= count;
                           });
    if (!takesLess) {
      throw std::invalid_argument("a space can't be handed " + ThingIn(*kept)->Describe());
    }
    arguments.erase(kept, arguments.end());
  }
  for (const Value& argument : arguments) {
    const auto* text = argument.Exactly<std::string>();
    if (text && text->size() > kLongestText) throw std::invalid_argument("the text is too long");
  }
  return arguments;
}

/// Not of a member: that may be a position within something.
bool WantsPosition(const Object& listener, const std::string& call) {
  const auto& operations = Types::Get(typeid(listener)).Operations();
  return std::ranges::find(operations, call, &Operation::name) != operations.end() &&
         Types::Takes(listener, call, Vector3());
}

/// Whoever wants a place gets that of the object that the event tells of. Nothing is to be done
/// where it tells such a one of nobody.
std::optional<std::vector<Value>> WithPlace(const Object& listener, const std::string& call,
                                            std::vector<Value> arguments) {
  const auto* told = arguments.size() == 1 ? arguments.front().Exactly<Ref<Object>>() : nullptr;
  if (!told || Types::Takes(listener, call, arguments.front())) return arguments;
  if (!*told) return WantsPosition(listener, call) ? std::nullopt : std::optional(arguments);
  const auto* thing = dynamic_cast<const SceneObject*>(told->Get());
  if (!thing) return arguments;
  const Transform& place = thing->GetTransform();
  if (Types::Takes(listener, call, &place)) return std::vector<Value>{&place};
  return WantsPosition(listener, call) ? std::vector<Value>{place.Position()} : arguments;
}

/// A helper of some component is nobody by itself: it goes on for whoever has raised the event.
Actor ActorOf(const Object& listener) {
  const bool isSomebody = Foreign::Is(listener) || dynamic_cast<const Component*>(&listener) ||
                          dynamic_cast<const Asset*>(&listener);
  return isSomebody ? listener.ActsFor() : Acting::Now();
}

}  // namespace

void WiredListener::Run(const std::vector<Value>& arguments) const {
  Object* object = target.Get();
  if (!object) return;
  const Actor actor = std::max(writer, object->ActsFor());
  if (actor != Actor::Program) CountForeignCall(call);
  const bool isWatched = actor == Actor::Stranger && constant.IsNone();
  const auto handed =
      constant.IsNone()
          ? WithPlace(*object, call, isWatched ? Handed(*object, call, arguments) : arguments)
          : std::vector{constant};
  if (!handed) return;
  const WiringDepth deeper(call);
  const Hold hold(object);
  const Acting as(writer);
  Types::Call(*object, call, *handed);
}

AnyEvent::AnyEvent() = default;
AnyEvent::AnyEvent(const AnyEvent& other) : wired_(other.wired_) {}
AnyEvent::~AnyEvent() = default;

AnyEvent& AnyEvent::operator=(const AnyEvent& other) {
  wired_ = other.wired_;
  return *this;
}

void AnyEvent::AddEntry(const Entry& entry) {
  Edit().push_back(entry);
}

void AnyEvent::RemoveEntry(ObjectId listener, Method method) {
  auto& entries = Edit();
  const auto found = std::ranges::find_if(entries, [&](const Entry& entry) {
    return entry.listener.Id() == listener && entry.method == method;
  });
  if (found != entries.end()) entries.erase(found);
}

void AnyEvent::RemoveAll() {
  added_.reset();
}

std::size_t AnyEvent::Count() const {
  const auto isThere = [](const Entry& entry) { return static_cast<bool>(entry.listener); };
  return wired_.size() + (added_ ? std::ranges::count_if(*added_, isThere) : 0);
}

void AnyEvent::RaiseWired(std::initializer_list<Value> arguments) const {
  if (Filling::IsUnderWay()) return;
  const auto wired = wired_;
  const std::vector<Value> values(arguments);
  for (const auto& listener : wired) {
    try {
      listener.Run(values);
    } catch (const std::invalid_argument& error) {  // a mistake in the scene, which ends no other
      LogError(listener.call + ": " + error.what(), listener.target.Get());
    }
  }
}

void AnyEvent::RaiseAdded(void* const* arguments) {
  if (!added_) return;
  const auto entries = added_;
  bool anyGone = false;
  for (const auto& entry : *entries) {
    if (Object* object = entry.listener.Get()) {
      const Hold hold(object);
      const Acting as(Foreign::Acts() ? ActorOf(*object) : object->ActsFor());
      entry.call(entry, arguments);
    } else {
      anyGone = true;
    }
  }
  if (anyGone && added_) std::erase_if(Edit(), [](const Entry& entry) { return !entry.listener; });
}

// A raise under way keeps the list as it was; a change then makes a new one.
std::vector<AnyEvent::Entry>& AnyEvent::Edit() {
  if (!added_) {
    added_ = std::make_shared<std::vector<Entry>>();
  } else if (added_.use_count() > 1) {
    added_ = std::make_shared<std::vector<Entry>>(*added_);
  }
  return *added_;
}

}  // namespace engine
