#include "quellin/foundation/QuellinJson.h"

#include <stdexcept>

#include "engine/text/Texts.h"

namespace quellin {

bool QuellinJson::Reader::Matches(std::string_view member, std::string_view field) const {
  return engine::EqualIgnoringCase(member, field);
}

void QuellinJson::Reader::WhenProblem(const std::string& problem) {
  throw std::runtime_error(problem);
}

engine::Json QuellinJson::Parse(std::string_view text) {
  auto json = engine::TakeJson(text);
  if (json.IsNull()) throw std::runtime_error("expected a value, not null");
  return json;
}

}  // namespace quellin
