#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "quellin/bindings/SchemaField.h"
#include "quellin/foundation/IDefinition.h"

namespace quellin::bindings {

/// A command whose arguments can be reached, in the order of the method's parameters.
class ICommandArguments : public IEntityCommand {
 public:
  virtual std::span<interpolation::UntypedValue> Arguments() = 0;
};

/// The application's schema as networked objects need it: beside its coding, new records and
/// commands by their numbers. Unknown numbers throw std::out_of_range.
class ISchema : public IDefinition {
 public:
  /// The one of this program, set before the first scene opens. Without one nothing replicates.
  static const ISchema* Instance() { return instance_; }
  static void SetInstance(const ISchema* schema) { instance_ = schema; }

  /// Without values, and with empty masks.
  virtual std::shared_ptr<IComponentFields> NewComponent(std::uint32_t componentType) const = 0;
  virtual std::shared_ptr<ICommandArguments> NewCommand(std::uint32_t commandType) const = 0;
  virtual std::string_view ComponentNameForTypeId(std::uint32_t componentType) const = 0;

 private:
  static inline const ISchema* instance_ = nullptr;
};

}  // namespace quellin::bindings
