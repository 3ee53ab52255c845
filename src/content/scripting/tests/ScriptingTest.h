/*
 * Gives the scripting tests a world, a scene made from text and a way to speak to it. A test calls
 * Open first, as host is empty until then; Say sends commands to that object, and its Notes
 * component collects what events report.
 */
#pragma once
#include <gmock/gmock.h>

#include "content/scripting/ScriptingTypes.h"
#include "engine/media/MediaTypes.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "engine/view/ViewTypes.h"

namespace zevrin::content::scripting {

/// Writes down what events say.
class Notes : public engine::Component {
 public:
  std::vector<std::string> lines;
  void Note(std::string line) { lines.push_back(std::move(line)); }
};
// Lets a scene's "call": "Note" find the method by its name.
BOOST_DESCRIBE_STRUCT(Notes, (), (Note))

/// A scene from a text, whose first object is "Host".
struct ScriptingTest : testing::Test {
  // Types have to be known before a scene can name them.
  ScriptingTest() {
    engine::RegisterSceneTypes();
    engine::RegisterMediaTypes();
    engine::RegisterViewTypes();
    RegisterScriptingTypes();
    engine::Types::Add<Notes>();
  }

  // The components follow Notes and a comma, so at least one is needed; the children may be left
  // out.
  void Open(const std::string& components, const std::string& children = "") {
    const auto scene = R"({"objects": [{"name": "Host", "components": [{"type": "Notes"},)" +
                       components + R"(], "children": [)" + children + "]}]}";
    engine::Building building;
    host = engine::BuildObjects(engine::ParseJson(scene), "Test").front();
    building.Finish();
    world.Frames();
  }
  /// As a host does.
  void Say(std::string operation, std::string text = "") {
    engine::Scenes::Deliver({"Host", std::move(operation), std::move(text)});
  }
  // The path must exist, as the result of Find is followed unchecked.
  engine::SceneObject& Child(std::string_view path) {
    return host->GetTransform().Find(path)->Owner();
  }
  std::vector<std::string> Heard() { return std::exchange(host->Get<Notes>()->lines, {}); }
  /// The warnings and errors since the last call.
  std::vector<std::string> Complaints() {
    const auto all = world.lines.Texts(engine::LogLevel::Warning);
    // Remembers how many lines were there: after two old complaints and one new, it returns the
    // third.
    return {all.begin() + std::exchange(complaints, all.size()), all.end()};
  }

  // Declared before host, so it is destroyed after it.
  engine::TestWorld world;
  engine::Ref<engine::SceneObject> host;
  std::size_t complaints = 0;
};

}  // namespace zevrin::content::scripting
