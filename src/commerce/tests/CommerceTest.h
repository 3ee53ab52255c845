/*
 * Sets the ground for the commerce tests: registered scene types, a notifier, a signed-in person
 * and a backend with a balance. Tests build their scenes from JSON with Build, reach components by
 * object name with Find and read what events and toasts said with Take. Types have to be
 * registered before the first Build, because scene text refers to them by name.
 */
#pragma once
#include "commerce/CommerceTypes.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/UiTypes.h"
#include "map/MapTypes.h"
#include "session/ZevConfig.h"
#include "session/ZevLoginNotify.h"
#include "session/tests/SessionTest.h"
#include "ui/UiTypes.h"

namespace zevrin::commerce {

/// Writes down what events and toasts say.
class Heard : public engine::Component {
 public:
  // One list for all Heard components, so lines from different objects stand in the order they
  // were said.
  inline static std::vector<std::string> lines;
  void Hear(const std::string& line) { lines.push_back(line); }
  void HearToast(const ui::Notification& toast) { Hear("toast " + toast.KeyId); }
};
// Lists the methods for Boost.Describe. Scene text binds events to them by these names.
BOOST_DESCRIBE_STRUCT(Heard, (), (Hear, HearToast))

/// Somebody who has signed in, beside a backend that is a table.
struct CommerceTest : session::SessionTest {
  CommerceTest() {
    engine::RegisterUiTypes();
    ui::RegisterUiTypes();
    map::RegisterMapTypes();
    RegisterCommerceTypes();
    engine::Types::Add<Heard>();
    // Toasts come into the list through this notifier, each as the word toast and its key.
    Build(R"({"objects": [{"name": "Notifier", "components": [
      {"type": "Heard"},
      {"type": "MapNotifications", "OnNewNotification": [{"to": ".", "call": "HearToast"}]},
      {"type": "ZevLoginNotify", "notifications": "."}]}]})");
    SignIn();
    web.Answer("/api/v1/user/balance", R"({"data": {"balance": {"balance": "5000"}}})");
  }

  static void SignIn() {
    session::ZevConfig::ZevAuthorizationToken = "token-of-ada";
    session::ZevConfig::SetProfile({.user_id = 42, .name = "Ada", .email = "ada@home.test"});
  }
  static void SignOut() {
    session::ZevConfig::ZevAuthorizationToken.clear();
    // An empty profile replaces the old one, so the number and name go along with the token.
    session::ZevConfig::SetProfile({});
  }

  static void Build(const std::string& scene) {
    // Has to be alive while the objects are built, and Finish closes the building once they are
    // all there.
    engine::Building building;
    engine::BuildObjects(engine::ParseJson(scene), "test");
    building.Finish();
  }
  template <class T>
  static T& Find(const std::string& object) {
    // The object must exist, be switched on and carry a T, as neither pointer is checked.
    return *engine::Scenes::FindObject(object)->Get<T>();
  }

  /// What was heard since the last time.
  static std::vector<std::string> Take() { return std::exchange(Heard::lines, {}); }
};

}  // namespace zevrin::commerce
