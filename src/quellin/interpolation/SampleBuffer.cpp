/*
 * Keeps the warning of an empty buffer out of the template, with one logger for all value kinds.
 */
#include "quellin/interpolation/SampleBuffer.h"

#include "quellin/foundation/Log.h"

namespace quellin::interpolation::detail {

void WarnOfEmptyBuffer() {
  static const Logger logger = Log::GetLogger("SampleBuffer");
  logger.Warning(log::Warning::InterpolationSampleBufferJitter);
}

}  // namespace quellin::interpolation::detail
