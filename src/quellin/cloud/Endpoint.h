#pragma once
#include <string>

#include "quellin/foundation/EndpointData.h"

namespace quellin::cloud {

/// Where and how to connect to a room or a world, if that is known.
struct Endpoint {
  EndpointData data;
  std::string problem;  // empty if there is none
};

/// Completes an endpoint with what the program's settings and its command line say. One on this
/// machine is reached at a port that the settings name.
Endpoint CompleteEndpoint(EndpointData data, bool isLocal, int localPort);

}  // namespace quellin::cloud
