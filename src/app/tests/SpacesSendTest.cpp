/*
 * Calls the operations of the types a space may use, the way a space would during a person's
 * click, and checks that the changing requests this causes are named in docs/spaces.md. FakeWeb
 * records what was sent, Changes() reduces it to paths, and the test looks these up in the page.
 * Assets, types and a signed-in person have to be set up before the first call.
 */
#include <set>

#include "app/AllTypes.h"
#include "engine/core/Guard.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Pages.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/text/Pattern.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::app {
namespace {

using engine::Value;

struct SpacesSendTest : testing::Test {
  static Value ArgumentFor(const engine::Operation& operation, std::size_t i) {
    // The first of number, text and null that fits is taken; if none does, the operation gets an
    // empty Value.
    for (const Value& value : {Value(1), Value(std::string("1")), Value(nullptr)}) {
      if (operation.fits(i, value) > 0) return value;
    }
    return {};
  }

  /// One stands in a space, he clicks on it, and it does all that it can.
  void Use(const engine::Type& type) {
    const engine::Ref object = [] {
      const engine::Acting space(engine::Actor::Stranger);
      return &engine::SceneObject::Make("Trial");
    }();
    engine::Guarded("Using", nullptr, [&] { CallAll(type, object->Add(type.fullName)); });
    world.Frames(2);
    engine::DestroyNow(object.Get());
  }
  static void CallAll(const engine::Type& type, engine::Component& component) {
    const engine::Hold memory(&component);
    const engine::Acting space(engine::Actor::Stranger);
    const engine::PersonsAct click(engine::PersonsAct::Kind::Click);
    // Text members get "1" before the calls, so that no operation runs with its texts still empty.
    for (const auto& member : type.Members()) {
      if (member.CanBeSet() && member.type == typeid(std::string)) {
        engine::Types::Set(component, member, Value(std::string("1")));
      }
    }
    for (const auto& operation : type.Operations()) {
      std::vector<Value> arguments;
      for (std::size_t i = 0; i < operation.parameters.size(); ++i) {
        arguments.push_back(ArgumentFor(operation, i));
      }
      engine::Guarded(operation.name, nullptr,
                      [&] { engine::Types::Call(component, operation.name, arguments); });
    }
  }

  /// Where what isn't just a question has gone out in his name, "/nft/inventory".
  std::set<std::string> Changes() const {
    // The group takes only parts that begin with a letter, so ids drop out:
    // "/api/v1/nft/inventory/12" gives "/nft/inventory". A path that doesn't match goes in whole.
    const engine::Pattern path(R"(^(?:/api/v1)?((?:/[a-zA-Z][\w-]*)+))");
    std::set<std::string> changes;
    for (const auto& request : web.Requests()) {
      if (request.method == "GET" || request.headers.Get("Authorization").empty()) continue;
      const std::string sent(request.Path());
      const auto found = path.First(sent);
      changes.insert(found ? found->at(1) : sent);
    }
    return changes;
  }

  engine::TestWorld world;
  engine::FakeWeb web;
  engine::CaughtPages pages;
};

TEST_F(SpacesSendTest, ChangesOnlyWhatTheirPageTells) {
  engine::Folders::SetAssets(ASSETS);
  RegisterAllTypes();
  engine::Console::ShowFrom(static_cast<engine::LogLevel>(3));
  session::ZevConfig::ZevAuthorizationToken = "token";
  session::ZevConfig::SetProfile({.user_id = 1, .email = "ada@home.test"});
  for (const auto* type : engine::Types::All()) {
    if (type->isForSpaces && type->FindMember("enabled")) Use(*type);
  }
  const std::string page = engine::ReadFile(ASSETS "/../docs/spaces.md");
  const auto changes = Changes();
  // Without this, a run that sent nothing would pass, as the loop below would have nothing to
  // check.
  EXPECT_GT(changes.size(), 15u);
  for (const auto& path : changes) {
    // The character after the path has to end it: "/nft" is named by "`/nft`" or "`/nft/list`",
    // but not by "`/nfts`".
    const auto isNamed = [&](char next) { return page.find('`' + path + next) != page.npos; };
    EXPECT_TRUE(isNamed('`') || isNamed('/')) << "a space can send " << path << ": is that meant?";
  }
}

}  // namespace
}  // namespace zevrin::app
