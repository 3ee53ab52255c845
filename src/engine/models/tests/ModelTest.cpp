/*
 * Tests how models get from the web or the assets folder into a scene, how they look and move
 * there, what loaders share, and which limits hold for models of others. The ModelTest cases drive
 * a ModelLoader against a FakeWeb and run the world's frames by hand, as a model is not there at
 * once. The ReadGltf cases need neither world nor web: they read a SampleModel in which one piece
 * of text was replaced, and look at the data or the exception. Limits and resolvers of
 * ModelImporter are static, so a test sets them before it loads.
 */
#include "engine/models/ModelData.h"
#include "engine/models/ModelImporter.h"
#include "engine/models/ModelTypes.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/platform/Files.h"
#include "engine/scene/Foreign.h"
#include "engine/text/Encoding.h"
#include "engine/view/BlendShapes.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/tests/ViewTest.h"
#include "engine/web/FakeWeb.h"

namespace engine {
namespace {

// Every link under models.test gets the sample model until a test sets another answer. Any other
// host has none, which the tests use to make a load fail.
struct ModelTest : ViewTest {
  ModelTest() {
    RegisterModelTypes();
    web.Answer("https://models.test/*", SampleModel());
    loader = &world.Add<ModelLoader>();
  }
  // Starts a load and gives it five frames to finish. Tests that look at a load on its way call
  // the loader directly and count the frames themselves.
  void Load(const std::string& link = "https://models.test/a.glb") {
    loader->Load(link);
    world.Frames(5);
  }

  FakeWeb web;
  Ref<ModelLoader> loader;
};

TEST_F(ModelTest, IsSeenFromItsFrontAsItWasMadeAndMovesWithItsBones) {
  // The camera stands in front and looks back along z, so its right is the world's negative x. The
  // file's corner (2, 1, 0) becomes (-2, 1, 0) here and is seen on the right: 1.4 is inside the
  // triangle, -1.4 outside.
  camera->GetTransform().SetPositionAndRotation({0, 0, 10}, Quaternion::Euler(0, 180, 0));
  Load();
  Look();
  EXPECT_THAT(At(1.4f, 1.2f), IsColor(Color::red));
  EXPECT_THAT(At(-1.4f, 1.2f), IsColor(Color::black));

  Transform* head = loader->GetTransform().Find("Model/Armature/Head");
  // The file says 0.25 for x. Reading mirrors that axis.
  EXPECT_EQ(head->Position(), (Vector3{-0.25f, 1.5f, 0}));
  // The triangle hangs wholly on this bone, so it sinks by 2 as well, and the red once seen at 1.2
  // is found at -0.8.
  head->Move({0, -2, 0});
  Look();
  EXPECT_THAT(At(1.4f, -0.8f), IsColor(Color::red));
}

TEST_F(ModelTest, ItsPicturesLieAsTheyAreStored) {
  const std::string photo = ReadFile(ASSETS "/../tools/fuzz/seeds/picture/upright.jpg");
  // Read alone, the photo is 16 wide; out of a model it must be 32 wide. The same octets thus have
  // to take different ways, and a model's picture may not be turned upright.
  EXPECT_EQ(ReadPicture(photo).width, 16);
  const std::string inModel = R"("uri": "data:image/jpeg;base64,)" + ToBase64(photo) + '"';
  const ModelData model =
      ReadGltf(SampleModel(R"("bufferView": 2, "mimeType": "image/png")", inModel));
  EXPECT_EQ(model.pictures.at(0).width, 32);
}

// The camera is left where it starts, behind the model, so the triangle shows only if its material
// has two sides.
TEST_F(ModelTest, WhatHasTwoSidesIsSeenFromBehindToo) {
  for (const bool hasTwo : {false, true}) {
    const std::string sides = hasTwo ? R"("doubleSided": true, )" : "";
    web.Answer("https://models.test/*",
               SampleModel(R"("materials": [{)", R"("materials": [{)" + sides));
    // Both rounds use the same link, and a model still in use would be shared. It has to go first,
    // so that the new answer is asked for.
    loader->Clear();
    Load();
    Look();
    EXPECT_THAT(At(-1.4f, 1.2f), IsColor(hasTwo ? Color::red : Color::black));
  }
}

TEST_F(ModelTest, OnlyTheLastModelStaysAndNothingOfTheOthers) {
  Load();
  // A Ref doesn't keep its mesh alive but turns false when the mesh is gone. That is how the end
  // of the first model is noticed below.
  const Ref<Mesh> first = loader->Owner().GetDownwards<SkinnedMeshRenderer>()->sharedMesh;
  loader->Load("https://models.test/b.glb");
  world.Frames();
  Load("https://models.test/c.glb");
  // Nothing answers for this host. The failure is told once and leaves one model under the loader.
  Load("https://nowhere.test/d.glb");
  EXPECT_FALSE(first);
  EXPECT_EQ(loader->GetTransform().Children().size(), 1);
  EXPECT_EQ(std::ranges::count_if(Assets::Loaded(),
                                  [](const auto& asset) { return asset && asset->name == "Face"; }),
            1);
  EXPECT_THAT(world.lines.Texts(), testing::Contains(testing::HasSubstr("not be loaded")).Times(1));
}

TEST_F(ModelTest, OneAmongTheAssetsNeedsNoLinkButOthersCantChooseIt) {
  const std::string folder = world.platform.folder + "/assets";
  WriteFile(folder + "/models/Bell.glb", SampleModel());
  Assets::AddFolder(folder);
  const auto comes = [&] { return loader->GetTransform().Find("Model") != nullptr; };
  // The path has no host and leads into the assets folder. With this flag set it must be refused,
  // though the file is there.
  loader->isOthers = true;
  Load("models/Bell.glb");
  EXPECT_FALSE(comes());
  loader->isOthers = false;
  loader->Load("models/Bell.glb");
  EXPECT_TRUE(world.Until(comes, 5));
}

TEST_F(ModelTest, ALinkIsLoadedOnceForAllWhoShowIt) {
  auto& second = world.Add<ModelLoader>();
  auto& gone = world.Add<ModelLoader>();
  for (auto* each : {loader.Get(), &second, &gone}) each->Load("https://models.test/a.glb");
  // One loader gives up before the model has come. That must not stop the load for the two that
  // still wait.
  gone.Clear();
  world.Frames(5);
  // Comes late, when the model is already there, and must get the same mesh without a second
  // request.
  auto& third = world.Add<ModelLoader>();
  third.Load("https://models.test/a.glb");
  const auto mesh = [](const ModelLoader& of) {
    const auto* skin = of.Owner().GetDownwards<SkinnedMeshRenderer>();
    return skin ? skin->sharedMesh : Ref<Mesh>();
  };
  const Ref<Mesh> shared = mesh(second);
  EXPECT_TRUE(shared);
  EXPECT_EQ(mesh(*loader), shared);
  EXPECT_EQ(mesh(third), shared);
  EXPECT_FALSE(mesh(gone));
  EXPECT_EQ(web.Requests().size(), 1u);
  second.Clear();
  loader->Clear();
  // The third loader still shows the mesh. Only when the last one lets go may it be destroyed,
  // even though this test holds a Ref to it.
  EXPECT_TRUE(shared);
  third.Clear();
  EXPECT_FALSE(shared);
}

TEST_F(ModelTest, WhatASpaceLoadsIsItsOwn) {
  Foreign::Mark(loader->Owner());
  // Called by its name, as Types offers it, and not directly. The object made below the marked
  // owner must carry the mark too.
  Types::Call(*loader, "Load", {"https://models.test/a.glb"});
  world.Frames(5);
  EXPECT_TRUE(Foreign::Is(loader->GetTransform().Children().front()->Owner()));
}

TEST_F(ModelTest, OthersGetSmallPicturesAndOnlySoMuchMemory) {
  // At four octets per pixel this is 2048 * 1024 * 4 = 8 MiB, more than the whole limit below. At
  // half the width and height it is 2 MiB, so two take 4 of the 5 MiB and a third would need 6.
  const std::string png = WritePng({2048, 1024, std::vector<Color32>(2048 * 1024)});
  web.Answer("https://models.test/*",
             SampleModel(R"("images": [{"bufferView": 2, "mimeType": "image/png"}])",
                         R"("images": [{"uri": "data:image/png;base64,)" + ToBase64(png) + "\"}]"));
  ModelImporter::mostOthersOctets = 5 << 20;  // two, of 2 MiB each
  std::vector<Ref<ModelLoader>> crowd;
  for (int i = 0; i < 4; ++i) {
    crowd.push_back(&world.Add<ModelLoader>());
    crowd.back()->isOthers = true;
    // Each has a link of its own, or they would share one picture and all fit.
    crowd.back()->Load("https://models.test/" + std::to_string(i));
  }
  world.Frames(12);
  const auto isSeen = [](const auto& each) { return !each->GetTransform().Children().empty(); };
  EXPECT_EQ(std::ranges::count_if(crowd, isSeen), 2);
}

TEST_F(ModelTest, OnlyAFewModelsOfOthersAreOnTheirWayAtATime) {
  web.Answer("https://models.test/*", SampleModel());
  // Requests are counted but not answered, so each load on its way keeps its place.
  web.paused = true;
  std::vector<Ref<ModelLoader>> crowd;
  for (int i = 0; i < 10; ++i) {
    crowd.push_back(&world.Add<ModelLoader>());
    crowd.back()->isOthers = true;
    crowd.back()->Load("https://models.test/" + std::to_string(i));
  }
  world.Frames(3);
  EXPECT_EQ(web.Requests().size(), 4u) << "each may bring 64 MiB";
  // Giving up a load on its way must free its place for one that waits: four requests become five.
  crowd[0]->Clear();
  world.Frames(3);
  EXPECT_EQ(web.Requests().size(), 5u);
  web.paused = false;
  world.Frames(60);
  const auto isSeen = [](const auto& each) { return !each->GetTransform().Children().empty(); };
  // All ten but the one that was cleared.
  EXPECT_EQ(std::ranges::count_if(crowd, isSeen), 9);
}

// A model as plain JSON, with all its nodes at the root of the scene and nothing in them. For 3
// the places are "0,1,2" and the objects "{},{},{}"; for less than 1 there is still one object.
std::string EmptyObjects(int count) {
  std::string places = "0", objects = "{}";
  for (int i = 1; i < count; ++i) {
    places += ',' + std::to_string(i);
    objects += ",{}";
  }
  return R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [)" + places + R"(]}], "nodes": [)" +
         objects + "]}";
}

TEST_F(ModelTest, ObjectsWithoutAShapeTakeMemoryAsWell) {
  // So many objects are too much even for the reader, whoever the model belongs to.
  EXPECT_THROW(ReadGltf(EmptyObjects(300'000)), std::runtime_error);
  web.Answer("https://models.test/*", EmptyObjects(400));
  ModelImporter::mostOthersOctets = 1 << 20;
  std::vector<Ref<ModelLoader>> crowd;
  const auto isSeen = [](const auto& each) { return !each->GetTransform().Children().empty(); };
  // The crowd keeps the cleared loaders, so the second round counts eight. Two are seen only if
  // the first four are empty and their memory was given back.
  for (const int seen : {2, 2}) {  // again when the first have gone
    for (const auto& each : crowd) each->Clear();
    for (int i = 0; i < 4; ++i) {
      crowd.push_back(&world.Add<ModelLoader>());
      crowd.back()->isOthers = true;
      // One link for all: what is read may be shared, but each loader makes objects of its own,
      // and these must count.
      crowd.back()->Load("https://models.test/a");
    }
    world.Frames(12);
    EXPECT_EQ(std::ranges::count_if(crowd, isSeen), seen);
  }
}

TEST_F(ModelTest, OneOfOthersWithTooManyPartsIsRefused) {
  std::string surfaces, surface = R"({"attributes": {"POSITION": 0}},)";
  // Each surface ends with a comma, as they are put before the one that the sample has. That makes
  // 201.
  for (int i = 0; i < 200; ++i) surfaces += surface;
  const std::string models[] = {EmptyObjects(1000),
                                SampleModel(R"("primitives": [)", R"("primitives": [)" + surfaces)};
  for (const std::string& model : models) {
    // The same model is good for one's own loader and refused for others, so the limit hangs on
    // the flag alone. Of the four loads two are refused, one for each model.
    for (const bool isOthers : {false, true}) {
      web.Answer("https://models.test/*", model);
      loader->isOthers = isOthers;
      loader->Clear();
      Load();
      EXPECT_EQ(loader->GetTransform().Children().empty(), isOthers);
    }
  }
  EXPECT_THAT(world.lines.Texts(),
              testing::Contains(testing::HasSubstr("too many parts")).Times(2));
}

TEST_F(ModelTest, MaterialsWaitForWhatTheyNeed) {
  const auto material = [&] {
    return loader->Owner().GetDownwards<Renderer>()->sharedMaterials[0];
  };
  TaskSource<bool> ready;
  // Takes `ready` by reference, so the second load waits for the new source that is assigned
  // further down.
  ModelImporter::materialPrerequisiteResolver = [&] { return ready.Get(); };
  ModelImporter::ShaderResolver = [](const std::string& name) { return "@shaders/" + name; };
  Load();
  EXPECT_TRUE(loader->GetTransform().Children().empty());
  // No frame runs between this and the check, so the model must be finished right here.
  ready.Succeed(true);
  EXPECT_EQ(material()->shader, "@shaders/Unlit");

  ready = {};
  // The prerequisite fails before the load begins. The model comes nevertheless, with an empty
  // place for its material and one error in the log.
  ready.Succeed(false);
  Load("https://models.test/b.glb");
  EXPECT_FALSE(material());
  EXPECT_EQ(world.lines.Texts(LogLevel::Error).size(), 1);
}

/// Its blend shape has each corner twice as far away.
std::string Speaking(const std::string& targets = R"({"POSITION": 0})") {
  // A target holds offsets, not places, so naming the positions themselves as offsets doubles
  // them. The positions serve as normals too, only so that there are some.
  return SampleModel(R"("WEIGHTS_0": 1},)",
                     R"("WEIGHTS_0": 1, "NORMAL": 0}, "targets": [)" + targets + "],");
}

TEST_F(ModelTest, ItsMouthMovesButNotOthers) {
  web.Answer("https://models.test/speaking.glb", Speaking());
  const auto skin = [&] { return loader->Owner().GetDownwards<SkinnedMeshRenderer>(); };
  Load("https://models.test/speaking.glb");
  skin()->Owner().Need<BlendShapes>().SetWeight(0, BlendShapes::kFull / 2);
  // This corner rests at (-2, 1, 0) and its target is (-4, 2, 0). Half the weight leads halfway.
  EXPECT_EQ(skin()->sharedMesh->vertices[1], (Vector3{-3, 1.5f, 0}));
  EXPECT_EQ(skin()->sharedMesh->normals.size(), 3u) << "or its skin would show seams";

  loader->isOthers = true;
  Load("https://models.test/speaking.glb");
  EXPECT_FALSE(skin()->Owner().Get<BlendShapes>());
}

TEST(ReadGltf, ABlendShapeMayListOnlyWhatMoves) {
  // Accessor 4 is sparse: it names corner 1 alone, with the offset (2, 1, 0), and the others stay
  // at zero. Mirrored and added, (-2, 1, 0) becomes (-4, 2, 0).
  const ModelData model = ReadGltf(Speaking(R"({"POSITION": 4})"));
  EXPECT_THAT(model.nodes.at(2).shape->targets,
              testing::ElementsAre(
                  testing::ElementsAre(Vector3{1, 1, 0}, Vector3{-4, 2, 0}, Vector3{0, 3, 0})));
}

TEST(ReadGltf, AModelIsAsGoodWithoutBlendShapesThatAreBrokenOrTooMany) {
  // Each round doubles the list, so it ends with 2048 targets. The other two cases name an
  // accessor that isn't there and one with four numbers instead of three.
  std::string many = R"({"POSITION": 0})";
  while (many.size() < 20'000) many += ", " + many;
  for (const auto& targets :
       std::vector<std::string>{R"({"POSITION": 9000})", R"({"POSITION": 1})", many}) {
    const ModelData model = ReadGltf(Speaking(targets));
    EXPECT_EQ(model.nodes.at(2).shape->vertices.size(), 3u);
    EXPECT_TRUE(model.nodes.at(2).shape->targets.empty()) << targets.substr(0, 30);
  }
}

TEST(ReadGltf, EachVertexHangsWholeOnTheBonesThatAreRead) {
  // The first file reads its weights from the middle of the positions; the second has none at all.
  // Either way the four weights of a vertex must add up to 1, or it would be drawn away from its
  // bones.
  const std::pair<const char*, const char*> kFiles[] = {
      {R"("byteOffset": 36)", R"("byteOffset": 8)"},  // weights of 3, 4 and 1 in all
      {R"(, "WEIGHTS_0": 1)", ""}};
  for (const auto& [old, with] : kFiles) {
    const ModelData model = ReadGltf(SampleModel(old, with));
    for (const auto& node : model.nodes) {
      if (!node.shape) continue;
      ASSERT_EQ(node.shape->pulls.size(), 3);
      for (const auto& [bones, weights] : node.shape->pulls) {
        EXPECT_FLOAT_EQ(weights[0] + weights[1] + weights[2] + weights[3], 1) << with;
      }
    }
  }
}

TEST(ReadGltf, SaysWhatItsAuthorMustChange) {
  const std::tuple<const char*, const char*, const char*> kFiles[] = {
      {R"("scenes")", R"("extensionsRequired": ["Packed"], "scenes")", "Packed"},
      {R"({"byteLength": 400})", R"({"byteLength": 400, "uri": "Bell.bin"})", "Bell.bin"},
      {R"("scenes")", R"("extensionsRequired": ["KHR_lights_punctual"], "scenes")", ""}};
  // An empty `told` stands for a file that must be read. Any text contains the empty one, so only
  // the last check tells these cases apart.
  for (const auto& [old, with, told] : kFiles) {
    std::string error;
    try {
      ReadGltf(SampleModel(old, with));
    } catch (const std::exception& refused) {
      error = refused.what();
    }
    EXPECT_THAT(error, testing::HasSubstr(told));
    EXPECT_EQ(error.empty(), std::string_view(told).empty()) << error;
  }
}

TEST(ReadGltf, RefusesBrokenAndHostileFiles) {
  // Among the faults are a node that is its own ancestor, a bone outside the scene and a matrix
  // that ends 4 octets beyond its view. The huge count is 2^62 + 1: times 12 octets it wraps
  // around to 12 in 64 bits and would seem to fit.
  const std::pair<const char*, const char*> kFaults[] = {
      {"[1, 2]", "[1, 0]"},
      {"[1, 2]", "[1, 7]"},
      {"[1, 2]", "[2]"},
      {R"("POSITION": 0)", R"("POSITION": 9000)"},
      {R"("POSITION": 0)", R"("POSITION": 1)"},
      {R"("indices": 3)", R"("indices": 9000)"},
      {R"("material": 0)", R"("material": 1)"},
      {R"({"bufferView": 0, "c)", R"({"bufferView": 9000, "c)"},
      {R"({"bufferView": 0, "c)", R"({"c)"},
      {R"("count": 3)", R"("count": 4611686018427387905)"},
      {R"("byteOffset": 0)", R"("byteOffset": 1)"},  // a corner beyond the vertices
      {R"("byteOffset": 84)", R"("byteOffset": 88)"},
      {R"("byteOffset": 152)", R"("byteOffset": 9000000)"},
      {R"({"byteLength": 400})", R"({"byteLength": 400, "uri": "/dev/zero"})"},
      {R"("scenes")", R"("extensionsRequired": ["Packed"], "scenes")"}};
  for (const auto& [old, with] : kFaults) {
    EXPECT_THROW(ReadGltf(SampleModel(old, with)), std::runtime_error) << with;
  }
  // Lists nested this deep must end in an exception and not use up the stack.
  const std::string deep = std::string(100'000, '[') + std::string(100'000, ']');
  EXPECT_THROW(ReadGltf(SampleModel("{", R"({"extras": )" + deep + ',')), std::runtime_error);
  const std::string whole = SampleModel();
  // Cut off anywhere, from nothing at all up to just before the end, a file must be refused. Steps
  // of 7 also hit places that aren't multiples of four.
  for (std::size_t size = 0; size < whole.size(); size += 7) {
    EXPECT_THROW(ReadGltf(whole.substr(0, size)), std::runtime_error) << size;
  }
}

}  // namespace
}  // namespace engine
