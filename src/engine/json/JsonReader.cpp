/*
 * Builds the place of a problem by walking the open steps from the innermost outwards.
 */
#include "engine/json/JsonReader.h"

namespace engine {

bool JsonReader::Problem(std::string_view text) {
  const std::string path = Path();
  WhenProblem(path.empty() ? std::string(text) : path + ": " + std::string(text));
  return false;
}

std::string JsonReader::Path() const {
  std::string path;
  for (const Step* step = last_; step; step = step->outer_) {
    const bool isItem = step->name_.empty();
    const std::string part =
        isItem ? "[" + std::to_string(step->index_) + "]" : std::string(step->name_);
    // In "objects[3].speed" the item puts a point before "speed", but "objects" puts none before
    // the bracket.
    const bool pointed = !path.empty() && path[0] != '[';
    path = part + (pointed ? "." : "") + path;
  }
  return path;
}

}  // namespace engine
