/*
 * Gets the message of a stored exception by rethrowing it, the standard way to look inside an
 * exception_ptr.
 */
#include "quellin/foundation/Text.h"

namespace quellin {

std::string FailureText(const std::exception_ptr& failure) {
  // Rethrowing a null pointer is undefined.
  if (!failure) return {};
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    return error.what();
  } catch (...) {
    return "unknown failure";
  }
}

}  // namespace quellin
