/*
 * Tests how a character is loaded from a service and how its mouth moves. The loader runs against
 * a fake web that answers by address, and is judged by its children, the requests made and the
 * log. The lip sync is judged by the weight of a blend shape while a clip plays and after it.
 */
#include <gmock/gmock.h>

#include "assistant/world/LipSync.h"
#include "assistant/world/NPCAssistantLoader.h"
#include "engine/media/MediaTypes.h"
#include "engine/models/ModelImporter.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/testing/TestWorld.h"
#include "engine/view/BlendShapes.h"
#include "engine/web/FakeWeb.h"

namespace zevrin::assistant::world {
namespace {

using engine::SceneObject;
using testing::Each, testing::ElementsAre, testing::HasSubstr, testing::Not;

TEST(NPCAssistantLoader, ShowsTheCharacterLastAskedForIfItIsComplete) {
  engine::TestWorld world;
  engine::Types::Add<engine::ModelLoader>();
  engine::FakeWeb web;
  // The model address repeats the id that was asked for, so the requests show whose model was
  // loaded.
  web.Answer("https://npc.test/api/*", [](const engine::HttpRequest& request) {
    return R"({"assistantID": "7", "apiKey": "s3cret", "modelUrl": "https://looks.test/)" +
           request.wildcards[0] + "\"}";
  });
  // An answer without any fields passes the request but stops at the first check in Spawn, the one
  // for the model address.
  web.Answer("https://npc.test/api/bare", "{}");
  web.Answer("https://npc.test/api/lost", 404);
  web.Answer("https://looks.test/first", engine::SampleModel());
  auto& loader = world.Add<NPCAssistantLoader>();
  loader.serviceUrl = "https://npc.test";
  loader.npcTemplate = &world.Add<engine::ModelLoader>("Character").Owner();
  loader.npcID = "first";
  world.Frames(5);
  ASSERT_TRUE(loader.loadedNPC());
  const auto isShown = [&] { return loader.Owner().GetDownwards<engine::SkinnedMeshRenderer>(); };
  EXPECT_TRUE(world.Until(isShown, 1000));

  // Three calls without a frame between them: the second gives up the first, and the empty id
  // changes nothing. One child must remain, with the model of "a/b", whose slash has to survive
  // its way through the service's address.
  loader.LoadNPC("second");
  loader.LoadNPC("a/b");
  loader.LoadNPC("");
  world.Frames(5);
  EXPECT_EQ(loader.GetTransform().Children().size(), 1u);
  EXPECT_EQ(web.Requests().back().address, "https://looks.test/a/b");

  for (const char* id : {"bare", "lost"}) {
    // The character present before goes even though no new one can come, so the loader ends
    // without children.
    loader.LoadNPC(id);
    world.Frames(5);
    EXPECT_TRUE(loader.GetTransform().Children().empty());
  }
  // Exactly one error for each failed load: the checks in Spawn stop at the first field that is
  // missing.
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              ElementsAre("Model URL is empty", HasSubstr("/api/lost error: HTTP/1.1 404")));
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("s3cret"))));
}

TEST(LipSync, MovesTheLastActiveMeshWithShapesWhileTheVoiceSounds) {
  engine::TestWorld world;
  engine::RegisterMediaTypes();
  auto& character = SceneObject::Make("Character").GetTransform();
  const auto part = [&](const char* name, int shapes) -> engine::BlendShapes& {
    auto& object = SceneObject::Make(name, &character);
    auto& mesh = engine::Assets::Make<engine::Mesh>(name);
    object.Add<engine::SkinnedMeshRenderer>().sharedMesh = &mesh;
    auto& blend = object.Add<engine::BlendShapes>();
    blend.shapes.resize(shapes, &mesh);
    return blend;
  };
  // Head is the one to move: Body comes before it, Hat has no shapes and Mask is inactive.
  part("Body", 1);
  const auto& head = part("Head", 1);
  part("Hat", 0);
  part("Mask", 1).Owner().SetActive(false);
  auto& mouth = SceneObject::Make("Mouth", &character);
  auto& voice = mouth.Add<engine::AudioSource>();
  mouth.Add<LipSync>();
  mouth.Add<LipSyncMeshFinder>();

  // At half a second the clip still sounds and the shape is full; a second later it is over, and
  // the weight must have returned to zero.
  voice.PlayOneShot(&engine::AudioClip::Make("Ah", {std::vector<float>(48000, 0.5f)}));
  world.Seconds(0.5);
  EXPECT_EQ(head.Weight(0), engine::BlendShapes::kFull);
  world.Seconds(1);
  EXPECT_EQ(head.Weight(0), 0);
}

}  // namespace
}  // namespace zevrin::assistant::world
