#pragma once
#include <chrono>
#include <thread>

#include "engine/testing/TestWorld.h"
#include "local/cloud/Cloud.h"
#include "quellin/foundation/Prefs.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {

/// A world with a cloud on this machine, and the settings of a client for it.
struct CloudWorld : engine::TestWorld {
  CloudWorld() {
    settings.schemaID = "5c4e3a7b";
    settings.runtimeKey = "key";
    settings.projectID = "project";
    settings.playApiEndpoint = cloud.ApiEndpoint();
    RuntimeSettings::SetInstance(settings);
  }

  /// Lives until the condition holds. Answers come over a real network, so this takes real time.
  template <class Condition>
  bool Live(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      Frames(1, 0.001);
    }
    return true;
  }
  template <class T>
  engine::Task<T> Ended(engine::Task<T> task) {
    EXPECT_TRUE(Live([&] { return task.IsDone(); }));
    return task;
  }

  zevrin::local::Cloud cloud;
  RuntimeSettings settings;
};

}  // namespace quellin::cloud
