/*
 * Walks a JSON value depth first and throws at the first number that is NaN or infinite, however
 * deep it lies; what is not a number passes.
 */
#include "quellin/periphery/storage/StoredForm.h"

#include <cmath>

#include "quellin/foundation/Text.h"

namespace quellin::periphery::storage {

void ExpectFiniteNumbers(const engine::Json& json) {
  const auto* number = json.As<double>();
  if (number && !std::isfinite(*number)) {
    throw std::runtime_error(TextOf("JSON has no form for the number ", *number, "."));
  }
  for (const auto& item : json.Items()) ExpectFiniteNumbers(item);
  for (const auto& member : json.Members()) ExpectFiniteNumbers(member.value);
}

}  // namespace quellin::periphery::storage
