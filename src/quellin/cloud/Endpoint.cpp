/*
 * Fills in the settings' keys and a simulator's token, if there is one, then validates the result.
 */
#include "quellin/cloud/Endpoint.h"

#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::cloud {

Endpoint CompleteEndpoint(EndpointData data, bool isLocal, int localPort) {
  const auto& settings = RuntimeSettings::Instance();
  data.runtimeKey = settings.runtimeKey;
  data.schemaId = settings.schemaID;
  const auto simulatorToken = SimulatorUtility::AuthToken().value_or("");
  if (!simulatorToken.empty()) data.authToken = simulatorToken;
  const auto [isValid, problem] = data.Validate(true);
  if (!isValid) return {data, problem};
  // Comes after the validation, which therefore judges the port that the data came with; an
  // invalid endpoint keeps that port.
  if (isLocal) data.port = localPort;
  return {data, ""};
}

}  // namespace quellin::cloud
