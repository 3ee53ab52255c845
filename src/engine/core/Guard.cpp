#include "engine/core/Guard.h"

#include <string>

namespace engine {

void ReportFailure(std::string_view what, std::exception_ptr failure, const Object* context) {
  std::string text(what);
  if (context) text += " of " + context->Describe();
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    text += ": " + std::string(error.what());
  } catch (...) {
    text += ": unknown failure";
  }
  LogError(text, context);
}

}  // namespace engine
