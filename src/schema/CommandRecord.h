/*
 * Holds the arguments of one command as variants in a fixed array, in the order of its layout's
 * fields. New makes the record, and the arguments are then set through Arguments or Read.
 */
#pragma once
#include <array>

#include "quellin/bindings/ISchema.h"
#include "schema/Layout.h"

namespace zevrin::schema {

/// A command with its arguments, whichever it is.
class CommandRecord final : public quellin::bindings::ICommandArguments {
 public:
  /// For nobody yet, and with empty arguments.
  static std::shared_ptr<CommandRecord> New(std::uint32_t command);
  void ResetState();

  void Write(quellin::wire::OutProtocolBitStream& out) const;
  void Read(quellin::wire::InProtocolBitStream& in);

  std::span<Value> Arguments() override;
  template <class T>
  const T& Argument(int index) const {
    // T must be exactly the type that the field's kind stands for, or std::bad_variant_access is
    // thrown. The caller keeps the index below the layout's field count.
    return std::get<T>(arguments_[index]);
  }

  std::uint32_t GetComponentType() const override { return command_; }
  std::shared_ptr<IEntityCommand> Clone() const override;
  quellin::IEntityMapper::Error MapToAbsolute(quellin::IEntityMapper& mapper,
                                              const quellin::Logger& logger) override;
  quellin::IEntityMapper::Error MapToRelative(quellin::IEntityMapper& mapper,
                                              const quellin::Logger& logger) override;
  std::string InWords() const override;

 private:
  std::uint32_t command_ = 0;
  const Layout* layout_ = nullptr;
  // Has room for the largest layout. Only the first places, as many as the layout has fields, are
  // in use.
  std::array<Value, Layout::kMostFields> arguments_;
};

}  // namespace zevrin::schema
