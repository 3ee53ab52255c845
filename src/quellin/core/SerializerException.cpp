/*
 * Wraps the exception being handled together with the section, entity and component being written,
 * and joins all of it into one text for the log.
 */
#include "quellin/core/SerializerException.h"

namespace quellin::core {

SerializerException::SerializerException(const wire::SerializerContext& ctx)
    : std::runtime_error("Writing a packet failed"),
      section_(ctx.section),
      entityId_(ctx.entityId),
      componentId_(ctx.componentId) {}

std::string SerializerException::ToStringEx(std::string_view entityName) const {
  std::string text = TextOf(what(), " [PacketSection=", section_);
  if (entityId_.IsValid()) {
    text += TextOf(", Entity=(", entityId_, ", '", entityName.empty() ? "?" : entityName, "')");
  }
  if (componentId_ != wire::SerializerContext::NoComponent) {
    text += TextOf(", Component=", componentId_);
  }
  return text + TextOf("]: ", nested_ptr());
}

void RethrowWithContext(const wire::SerializerContext& ctx) {
  // Without a section there is no place to tell of, so the exception goes on as it is.
  if (ctx.section.empty()) throw;
  throw SerializerException(ctx);
}

}  // namespace quellin::core
