#include "engine/animation/AnimatorController.h"

#include <algorithm>
#include <stdexcept>

#include "engine/scene/Rights.h"
#include "engine/scene/Types.h"
#include "engine/text/Numbers.h"

namespace engine {

AnimatorCondition::AnimatorCondition(std::string form) : text(std::move(form)) {
  static constexpr std::pair<std::string_view, Test> kSigns[] = {
      {" > ", Test::More}, {" < ", Test::Less}, {" != ", Test::Different}, {" = ", Test::Equal}};
  for (const auto& [sign, kind] : kSigns) {
    const auto at = text.find(sign);
    if (at == std::string::npos) continue;
    const auto number = ParseNumber<double>(std::string_view(text).substr(at + sign.size()));
    if (!number) throw std::invalid_argument('"' + text + "\" compares with no number");
    parameter = text.substr(0, at);
    test = kind;
    value = *number;
    return;
  }
  const bool off = text.starts_with('!');
  parameter = text.substr(off);
  test = off ? Test::Off : Test::On;
  if (!parameter) throw std::invalid_argument("A condition names no parameter");
}

bool AnimatorCondition::Holds(double of) const {
  switch (test) {
    case Test::On:
      return of != 0;
    case Test::Off:
      return of == 0;
    case Test::More:
      return of > value;
    case Test::Less:
      return of < value;
    case Test::Equal:
      return of == value;
    case Test::Different:
      return of != value;
  }
  return false;
}

bool JsonForm<AnimatorCondition>::Read(JsonReader& reader, const Json& json,
                                       AnimatorCondition& condition) {
  try {
    condition = json.Text();
    return true;
  } catch (const std::invalid_argument& error) {
    return reader.Problem(error.what());
  }
}

bool JsonForm<AnimatorLayer>::Read(JsonReader& reader, const Json& json, AnimatorLayer& layer) {
  if (!ReadFields(reader, json, JsonFields(layer))) return false;
  const auto check = [&](const std::vector<AnimatorTransition>& transitions) {
    for (const auto& transition : transitions) {
      const auto found = std::ranges::find(layer.states, transition.to, &AnimatorState::name);
      if (found == layer.states.end()) {
        reader.Problem("a transition leads to \"" + transition.to + "\", which is no state here");
      }
    }
  };
  check(layer.fromAny);
  for (const auto& state : layer.states) check(state.transitions);
  return true;
}

std::unique_ptr<StateBehaviour, Expiring> StateBehaviourMaker::Make() const {
  const Type& type = Types::Get(typeid(*original));
  std::unique_ptr<StateBehaviour, Expiring> made(dynamic_cast<StateBehaviour*>(type.Make()));
  made->writer = original->writer;
  for (const auto& member : type.Members()) {
    if (member.copy) member.copy(*original, *made, Copying());
  }
  return made;
}

bool JsonForm<StateBehaviourMaker>::Read(JsonReader& reader, const Json& json,
                                         StateBehaviourMaker& maker) {
  const std::string name = json["type"].Text();
  const Type* type = Types::Find(name);
  const bool isKnown = type && MayHaveType(*type);
  auto* made = isKnown ? dynamic_cast<StateBehaviour*>(type->Make()) : nullptr;
  if (!made) return reader.Problem("there is no state behaviour \"" + name + '"');
  maker.original = {made, Expiring()};
  if (auto* scene = dynamic_cast<SceneReader*>(&reader)) ReadMembers(*made, json, *scene);
  return true;
}

Json JsonForm<StateBehaviourMaker>::Write(const StateBehaviourMaker& maker) {
  return Json::Object{{"type", maker.original ? Types::Get(typeid(*maker.original)).name : ""}};
}

}  // namespace engine
