#pragma once
#include <atomic>
#include <cstdint>
#include <string>
#include <utility>

#include "quellin/foundation/LogArg.h"

namespace quellin {

/// Numbers the requests of one cloud client. From every thread.
class RequestIdSource {
 public:
  RequestIdSource();

  std::string Next() { return TextOf(idBase_, ":", GetNextRequestCounter()); }
  std::int32_t GetNextRequestCounter();  // never 0, also after it has run over
  const std::string& IdBase() const { return idBase_; }
  LogArg IdBaseLogParam() const { return {"connId", idBase_}; }

 private:
  const std::string idBase_;  // another one for each source
  std::atomic<std::uint32_t> requestCounter_ = 0;
};

}  // namespace quellin
