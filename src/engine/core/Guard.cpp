/*
 * Turns a caught exception into one error line: what failed, the object if given, then the reason.
 */
#include "engine/core/Guard.h"

#include <string>

#include "engine/core/MissingReferences.h"
#include "engine/core/Ref.h"

namespace engine {

void ReportFailure(std::string_view what, std::exception_ptr failure, const Object* context) {
  std::string text(what);
  if (context) text += " of " + context->Describe();
  try {
    // Thrown again so that the handlers can sort it by type; failure must not be null.
    std::rethrow_exception(failure);
  } catch (const MissingObject& error) {
    text += ": " + std::string(error.what());
    if (context && missingReferencesOf) text += missingReferencesOf(*context);
  } catch (const std::exception& error) {
    text += ": " + std::string(error.what());
  } catch (...) {
    text += ": unknown failure";
  }
  LogError(text, context);
}

}  // namespace engine
