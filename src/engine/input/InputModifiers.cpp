/*
 * Turns the texts of bindings into objects that change values or follow them over time.
 * ReadCalls() cuts a text into names with parameters; ReadProcessors() and ReadInteractions() then
 * pick what to build by name, in the order of the text. Processors are plain functions that
 * remember nothing between values. Interactions remember the press or push they are following, so
 * what Follow() answers depends on the calls before it.
 */
#include "engine/input/InputModifiers.h"

#include <algorithm>
#include <map>
#include <string>

#include "engine/core/Console.h"
#include "engine/input/InputLayout.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

// "Sector(directions=12,sweepBehavior=1)"
struct Call {
  std::string name;
  // Names must match exactly here, also in case; of two with the same name the later one counts.
  std::map<std::string, std::string> parameters;

  // A value that cannot be read as a number counts as if it were missing.
  float Number(const std::string& parameter, float fallback) const {
    const auto found = parameters.find(parameter);
    return found == parameters.end() ? fallback
                                     : ParseNumber<float>(found->second).value_or(fallback);
  }
  bool Flag(const std::string& parameter, bool fallback) const {
    const auto found = parameters.find(parameter);
    return found == parameters.end() ? fallback : ParseFlag(found->second).value_or(fallback);
  }
};

// Each round takes one name, its parentheses if it has any, and one comma, so the text always gets
// shorter. "Sector(directions=12),Tap" gives Sector with one parameter, then Tap with none. Empty
// names, as between two commas, are dropped.
std::vector<Call> ReadCalls(std::string_view text) {
  std::vector<Call> calls;
  while (!text.empty()) {
    const auto end = text.find_first_of(",(");
    Call call{Trim(text.substr(0, end)), {}};
    text.remove_prefix(end == text.npos ? text.size() : end);
    if (text.starts_with('(')) {
      // Without a closing parenthesis the parameters reach to the end of the text; the limits here
      // and below keep the cuts inside it.
      const auto close = std::min(text.find(')'), text.size());
      for (const auto& parameter : Split(text.substr(1, close - 1), ",")) {
        const auto equals = parameter.find('=');
        if (equals == parameter.npos) continue;
        call.parameters[Trim(parameter.substr(0, equals))] = parameter.substr(equals + 1);
      }
      text.remove_prefix(std::min(close + 1, text.size()));
    }
    if (text.starts_with(',')) text.remove_prefix(1);
    if (!call.name.empty()) calls.push_back(std::move(call));
  }
  return calls;
}

// Performs when a press ends again before long.
class Tap : public InputInteraction {
 public:
  explicit Tap(const Call& call) : seconds_(call.Number("duration", 0.2f)) {}

  // With 0.2 seconds, a press at 1.0 is Started; let go at 1.15 it is Done, let go at 1.3 it is
  // Idle. Held too long, it turns Idle before the release, provided that Follow() is also called
  // while the value stays the same.
  InputProgress Follow(const InputValue& value, double now) override {
    const bool isPressed = value.Strength() >= InputValue::kPressed;
    const bool began = isPressed && !wasPressed_;
    const bool ended = !isPressed && wasPressed_;
    wasPressed_ = isPressed;
    // Must come before the time is measured, or a new press would be judged by the start of the
    // last one.
    if (began) since_ = now;
    const bool isInTime = now - since_ <= seconds_;
    if (ended) return isInTime ? InputProgress::Done : InputProgress::Idle;
    return isPressed && isInTime ? InputProgress::Started : InputProgress::Idle;
  }

 private:
  double seconds_, since_ = 0;
  bool wasPressed_ = false;
};

// Performs while a stick is pushed into one of some quarters.
class Sector : public InputInteraction {
 public:
  // The directions are a sum of the bits in QuarterOf(): 12 is east and west. Without any, nothing
  // ever performs. The sweep is the position in the enum below, whose order must therefore stay.
  explicit Sector(const Call& call)
      : quarters_(static_cast<unsigned>(call.Number("directions", 0))),
        sweep_(static_cast<Sweep>(call.Number("sweepBehavior", 0))) {}

  InputProgress Follow(const InputValue& value, double) override {
    const auto stick = value.As<Vector2>();
    if (Length(stick) < InputValue::kPressed) {
      isPushed_ = false;
      return InputProgress::Idle;
    }
    const bool isInside = quarters_ & QuarterOf(stick);
    // Only the first value after rest decides whether the push began in a right quarter; rest is
    // anything shorter than kPressed.
    if (!std::exchange(isPushed_, true)) mayPerform_ = isInside;
    if (sweep_ == Sweep::DisallowReentry && !isInside) mayPerform_ = false;
    // Take directions 12 and a stick pushed east, swept north, then west. Locked performs
    // throughout; AllowReentry pauses in the north; DisallowReentry stops there until the stick
    // has been at rest; HistoryIndependent looks only at where the stick is now.
    const bool performs = sweep_ == Sweep::Locked               ? mayPerform_
                          : sweep_ == Sweep::HistoryIndependent ? isInside
                                                                : mayPerform_ && isInside;
    return performs ? InputProgress::Performed : InputProgress::Idle;
  }

 private:
  // What sweeping the stick from one quarter to another does. All but the last want the push to
  // begin in the right quarter.
  enum class Sweep { Locked, AllowReentry, DisallowReentry, HistoryIndependent };

  static unsigned QuarterOf(Vector2 stick) {
    enum : unsigned { kNorth = 1, kSouth = 2, kEast = 4, kWest = 8 };
    // On an exact diagonal north or south wins: (0.6, 0.6) is north, while (-0.7, 0.2) is west.
    if (std::abs(stick.y) >= std::abs(stick.x)) return stick.y > 0 ? kNorth : kSouth;
    return stick.x > 0 ? kEast : kWest;
  }

  unsigned quarters_;
  Sweep sweep_;
  bool isPushed_ = false;
  bool mayPerform_ = false;
};

}  // namespace

// Keeps the direction and stretches the length: with the defaults, 0.525 becomes (0.525 - 0.125) /
// 0.8 = 0.5, and from 0.925 on it is 1. `to` must be greater than `from`. The early return also
// keeps a stick at zero from being divided by its length.
Vector2 WithoutDeadZone(Vector2 stick, float from, float to) {
  const float length = Length(stick);
  if (length <= from) return {};
  return stick * (Clamp01((length - from) / (to - from)) / length);
}

std::vector<InputProcessor> ReadProcessors(std::string_view text) {
  std::vector<InputProcessor> processors;
  // The factors are captured by value because the processor outlives this call. The result is a
  // Vector2, so further parts of the value are lost.
  const auto addScale = [&processors](float x, float y) {
    processors.push_back([x, y](const InputValue& value) {
      const auto v = value.As<Vector2>();
      return Vector2{v.x * x, v.y * y};
    });
  };
  for (const auto& call : ReadCalls(text)) {
    if (SameName(call.name, "ScaleVector2")) {
      addScale(call.Number("x", 1), call.Number("y", 1));
    } else if (SameName(call.name, "InvertVector2")) {
      addScale(call.Flag("invertX", true) ? -1 : 1, call.Flag("invertY", true) ? -1 : 1);
    } else if (SameName(call.name, "StickDeadzone")) {
      const float from = call.Number("min", 0.125f), to = call.Number("max", 0.925f);
      processors.push_back([from, to](const InputValue& value) {
        return WithoutDeadZone(value.As<Vector2>(), from, to);
      });
    } else {
      LogWarning("There is no input processor " + call.name);
    }
  }
  return processors;
}

// Every reading makes new objects, so two bindings with the same text do not share a press.
std::vector<std::unique_ptr<InputInteraction>> ReadInteractions(std::string_view text) {
  std::vector<std::unique_ptr<InputInteraction>> interactions;
  for (const auto& call : ReadCalls(text)) {
    if (SameName(call.name, "Tap")) {
      interactions.push_back(std::make_unique<Tap>(call));
    } else if (SameName(call.name, "Sector")) {
      interactions.push_back(std::make_unique<Sector>(call));
    } else {
      LogWarning("There is no input interaction " + call.name);
    }
  }
  return interactions;
}

}  // namespace engine
