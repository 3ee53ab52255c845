#include "quellin/foundation/RequestIdSource.h"

#include "engine/text/Hash.h"

namespace quellin {

RequestIdSource::RequestIdSource() : idBase_(engine::NewGuidDigits().substr(0, 8)) {}

std::int32_t RequestIdSource::GetNextRequestCounter() {
  std::uint32_t next;
  do next = ++requestCounter_;
  while (next == 0);
  return static_cast<std::int32_t>(next);
}

}  // namespace quellin
