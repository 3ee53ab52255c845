#pragma once
#include <optional>

#include "engine/json/JsonReader.h"

namespace engine {

class Json;
class Object;

/// Reads JSON outside scene files that holds references in a form of its own.
class ReferenceReader : public JsonReader {
 public:
  /// Empty, with a problem, when nothing fits: then the field stays as it is.
  virtual std::optional<Object*> Refer(const Json& json, bool (*fits)(const Object&)) = 0;
};

}  // namespace engine
