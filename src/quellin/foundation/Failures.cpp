/*
 * Steps from a failure to its cause, which is how TryExtract() walks a chain until null ends it.
 * ConnectionException is asked first, then standard nesting.
 */
#include "quellin/foundation/Failures.h"

#include "quellin/foundation/ConnectionException.h"

namespace quellin {

std::exception_ptr InnerException(const std::exception_ptr& failure) {
  if (!failure) return {};
  try {
    std::rethrow_exception(failure);
  } catch (const ConnectionException& error) {
    return error.InnerException();
  } catch (const std::nested_exception& error) {
    return error.nested_ptr();
  } catch (...) {
    return {};
  }
}

}  // namespace quellin
