#pragma once
#include <boost/describe/class.hpp>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/SceneReader.h"
#include "engine/scene/Types.h"

namespace zevrin::assistant {

/// A method of something in the scene, as scene files choose it: {"to": "Guide", "call": "Wave"}.
struct EngineMember {
  engine::Ref<engine::Object> target;
  std::string method;

  /// What is known of the method; none when it's missing. Of several with that name, the first.
  const engine::Operation* Resolve() const;

  /// Calls it with arguments by name, made into what it takes. Those that are missing or null are
  /// its defaults, or zero. Throws std::invalid_argument when one doesn't fit.
  engine::Value Call(const std::map<std::string, engine::Json>& arguments) const;
};
BOOST_DESCRIBE_STRUCT(EngineMember, (), (target, method))

/// Something that the assistant may do. It calls the tool by the method's name and decides by the
/// description when to. Parameters that are registered without names are "arg0", "arg1" and so on.
struct EngineToolInfo {
  EngineMember engineMember;
  std::string toolDescription;
};
BOOST_DESCRIBE_STRUCT(EngineToolInfo, (), (engineMember, toolDescription))

/// A number in a text of the assistant's: with a point, as it is told them, or else as the device
/// writes numbers.
std::optional<double> ParseAssistantNumber(std::string_view text);

/// What JSON schemas call a parameter's type: "integer", "number", "boolean" or "string".
std::string MapTypeToJsonSchemaType(std::type_index type);

/// The schema of a method's arguments; an empty one for none.
engine::Json BuildJsonSchemaForParameters(const engine::Operation* method);

}  // namespace zevrin::assistant

namespace engine {

template <>
struct JsonForm<zevrin::assistant::EngineMember> {
  static bool Read(JsonReader& reader, const Json& json, zevrin::assistant::EngineMember& member);
  static Json Write(const zevrin::assistant::EngineMember& member);
};

}  // namespace engine
