/*
 * Lets an input's envelope be cloned and mapped together with the input inside it; each method
 * needs that input to be set.
 */
#include "quellin/foundation/EntityMessages.h"

namespace quellin {

std::shared_ptr<IEntityInput> InputData::Clone() const {
  // Copying the envelope copies just the shared pointer, so the inner input is cloned too.
  // Otherwise mapping the clone would also change the original's input.
  auto clone = std::make_shared<InputData>(*this);
  clone->input = input->Clone();
  return clone;
}

IEntityMapper::Error InputData::MapToAbsolute(IEntityMapper& mapper, const Logger& logger) {
  // The envelope's entity goes first, and an error there leaves the inner input untouched.
  const auto error = mapper.MapToAbsoluteEntity(entity, false, entity);
  return error == IEntityMapper::Error::None ? input->MapToAbsolute(mapper, logger) : error;
}

IEntityMapper::Error InputData::MapToRelative(IEntityMapper& mapper, const Logger& logger) {
  const auto error = mapper.MapToRelativeEntity(entity, false, entity);
  return error == IEntityMapper::Error::None ? input->MapToRelative(mapper, logger) : error;
}

}  // namespace quellin
