#include "quellin/cloud/ReadAnswer.h"

#include "quellin/foundation/Log.h"

namespace quellin::cloud {

void RefuseAnswer(std::string_view request, const std::exception& problem) {
  Log::GetLogger<ResponseDeserializationException>().Error(
      log::Error::RuntimeCloudDeserializationException,
      {{"Request", request}, {"exception", problem}});
  throw ResponseDeserializationException(problem.what());
}

bool IsNothing(std::string_view answer) {
  try {
    return answer.empty() || engine::TakeJson(answer).IsNull();
  } catch (const engine::JsonError&) {
    return false;
  }
}

}  // namespace quellin::cloud
