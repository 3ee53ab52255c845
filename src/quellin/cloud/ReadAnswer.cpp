#include "quellin/cloud/ReadAnswer.h"

#include "quellin/foundation/Log.h"

namespace quellin::cloud {

void RefuseAnswer(std::string_view request, const std::exception& problem) {
  Log::GetLogger<ResponseDeserializationException>().Error(
      log::Error::RuntimeCloudDeserializationException,
      {{"Request", request}, {"exception", problem}});
  throw ResponseDeserializationException(problem.what());
}

}  // namespace quellin::cloud
