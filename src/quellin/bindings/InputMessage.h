#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "quellin/foundation/EntityMessages.h"
#include "quellin/interpolation/ValueKinds.h"

namespace quellin::bindings {

/// What a player does in one frame, as networked objects give it to the schema and expect it back.
/// Its values name no entities.
class InputMessage final : public IEntityInput {
 public:
  std::uint32_t type = 0;                           // in the schema
  std::vector<interpolation::UntypedValue> values;  // in the order of the object's input fields

  void ResetState() { values.clear(); }

  std::uint32_t GetComponentType() const override { return type; }
  std::shared_ptr<IEntityInput> Clone() const override {
    return std::make_shared<InputMessage>(*this);
  }
  IEntityMapper::Error MapToAbsolute(IEntityMapper& mapper, const Logger&) override {
    return mapper.MapToAbsoluteEntity(entity, false, entity);
  }
  IEntityMapper::Error MapToRelative(IEntityMapper& mapper, const Logger&) override {
    return mapper.MapToRelativeEntity(entity, false, entity);
  }
};

}  // namespace quellin::bindings
