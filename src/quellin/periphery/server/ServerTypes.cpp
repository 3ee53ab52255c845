/*
 * Registers the limiter as a component type and hooks its Init() to the stage before the first
 * scene, so this must run before that stage.
 */
#include "quellin/periphery/server/ServerTypes.h"

#include "engine/platform/Application.h"
#include "engine/scene/Types.h"
#include "quellin/periphery/server/SimulatorFramerateLimiter.h"

namespace quellin::periphery::server {

void RegisterServerTypes() {
  engine::Types::Add<SimulatorFramerateLimiter>();
  engine::Application::AtStart(engine::StartStage::BeforeFirstScene, "SimulatorFramerate",
                               SimulatorFramerateLimiter::Init);
}

}  // namespace quellin::periphery::server
