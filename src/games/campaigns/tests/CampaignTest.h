#pragma once
#include "engine/animation/AnimationTypes.h"
#include "engine/ui/Label.h"
#include "games/campaigns/CampaignsTypes.h"
#include "session/ZevConfig.h"
#include "world/media/tests/MediaTest.h"

namespace zevrin::games::campaigns {

/// Scenes as text, for somebody who is signed in.
struct CampaignTest : world::media::MediaTest {
  CampaignTest() {
    engine::RegisterAnimationTypes();
    RegisterCampaignsTypes();
    session::UserProfile ada;
    ada.user_id = 4;
    ada.email = "a+b@home.test";
    session::ZevConfig::SetProfile(ada);
    session::ZevConfig::ZevAuthorizationToken = "token";
  }

  /// An object with a label for each name, to stand before others.
  static std::string Labels(std::initializer_list<std::string> names) {
    std::string objects;
    for (const auto& name : names) {
      objects += R"({"name": ")" + name + R"(", "components": [{"type": "Label", "text": "?"}]},)";
    }
    return objects;
  }
  static const std::string& Text(const std::string& name) { return Find<engine::Label>(name).text; }
  bool WasLogged(std::string_view part) const {
    return std::ranges::any_of(world.lines.Texts(), [&](const std::string& line) {
      return line.find(part) != std::string::npos;
    });
  }
};

}  // namespace zevrin::games::campaigns
