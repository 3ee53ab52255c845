#pragma once
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"
#include "session/SessionTypes.h"
#include "session/ZevLoginNotify.h"

namespace zevrin::session {

/// Writes down what events say.
class Heard : public engine::Component {
 public:
  std::vector<std::string> lines;
  void Hear(std::string line) { lines.push_back(std::move(line)); }
  void HearFlag(bool flag) { Hear(engine::ToText(flag)); }
  void HearToast(ui::Notification toast) { Hear("toast " + toast.KeyId); }
};

/// A world without a network, whose backend is a table: web.Answer("GET /api/v1/profile", "{...}").
struct SessionTest : testing::Test {
  SessionTest() { RegisterSessionTypes(); }

  /// How often something was asked for whose address ends so.
  int Asked(const std::string& ending) const {
    return static_cast<int>(std::ranges::count_if(
        web.Requests(), [&](const auto& request) { return request.address.ends_with(ending); }));
  }

  /// Has him hear all that the person is told in passing.
  void TellToasts(Heard& heard) {
    auto& notify = world.Add<ZevLoginNotify>("Notifier");
    notify.notifications = &notify.Owner().Add<ui::MapNotifications>();
    notify.notifications->OnNewNotification.Add(&heard, &Heard::HearToast);
  }

  engine::TestWorld world;
  engine::FakeWeb web;
};

}  // namespace zevrin::session
