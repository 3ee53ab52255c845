#pragma once
#include <exception>
#include <stdexcept>
#include <string>
#include <string_view>

#include "quellin/wire/SerializerContext.h"

namespace quellin::core {

/// Something could not be written into a packet. Says what it was; the reason is nested in it.
class SerializerException : public std::runtime_error, public std::nested_exception {
 public:
  /// To be made while the reason is being handled.
  explicit SerializerException(const wire::SerializerContext& ctx);

  const Entity& EntityId() const { return entityId_; }  // may be invalid

  /// The whole text for the log. Who logs it may know what the entity is called.
  std::string ToStringEx(std::string_view entityName = {}) const;

 private:
  const std::string section_;
  const Entity entityId_;
  const std::uint32_t componentId_;
};

/// Throws the exception that is being handled again, with where in the packet it happened.
[[noreturn]] void RethrowWithContext(const wire::SerializerContext& ctx);

}  // namespace quellin::core
