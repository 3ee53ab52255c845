/*
 * Changes what an avatar wears in three ways: by giving its skin another mesh, by hanging a copied
 * costume below it, and by exchanging one material. A costume comes with a skeleton of its own, so
 * the selectors have to find the matching bones of the avatar by their path below the root. The
 * tests compare bones by identity, since equal names alone wouldn't show that the mesh moves with
 * the avatar.
 */
#include "avatar/MaterialVariantSelector.h"
#include "avatar/SkinnedMeshPrefabVariantSelector.h"
#include "avatar/SkinnedMeshVariantSelector.h"
#include "avatar/tests/FigureTest.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewTypes.h"

namespace zevrin::avatar {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct SkinTest : FigureTest {
  SkinTest() {
    RegisterViewTypes();
    figure->SetActive(true);
    hips = &Bone("Hips");
    skin = &model->Add<SkinnedMeshRenderer>();
    skin->rootBone = hips;
  }

  Transform& Bone(const char* name) const { return *animator->Bone(name); }

  /// A skin on other bones: hips, a head with a feather, and a tail.
  SkinnedMeshRenderer& Costume() {
    // The copy has the same bone names and paths as the avatar but is a separate skeleton, so a
    // bone that was not exchanged shows up in the comparison.
    auto& other = Copy(hips->Owner());
    other.GetTransform().SetParent(nullptr);
    auto& head = *other.GetTransform().Find("Spine/Head");
    auto& feather = SceneObject::Make("Feather", &head).GetTransform();
    feather.SetLocalPosition({0, 0.2f, 0});
    auto& tail = SceneObject::Make("Tail", &other.GetTransform()).GetTransform();
    auto& costume = world.Add<SkinnedMeshRenderer>("Costume");
    costume.GetTransform().SetPosition({0, 0.1f, 0});
    costume.sharedMesh = &Assets::Make<Mesh>("Bird");
    costume.rootBone = &other.GetTransform();
    // The order matters, as the mesh refers to bones by index. The empty last place checks that a
    // gap stays where it is.
    costume.bones = {&other.GetTransform(), &head, &feather, &tail, nullptr};
    return costume;
  }

  Ref<Transform> hips;
  Ref<SkinnedMeshRenderer> skin;
};

TEST_F(SkinTest, HangsAMeshOnTheAvatarsOwnBones) {
  // Away from the origin, a new bone placed by world position instead of relative to its parent
  // would be noticed.
  figure->GetTransform().SetPosition({10, 0, 5});
  auto& selector = model->Add<SkinnedMeshVariantSelector>();
  selector.renderer = skin;
  selector.interchangeableRenderers = {&Costume()};
  selector.SelectFirst();
  EXPECT_EQ(skin->sharedMesh->name, "Bird");
  const Transform* feather = Bone("Head").Find("Feather");
  ASSERT_TRUE(feather);
  // Hips and head are matched, and the feather is made anew below the avatar's head. The tail
  // hangs directly from the root and gets no bone, so its place stays null like the fifth.
  EXPECT_THAT(skin->bones, ElementsAre(hips, &Bone("Head"), feather, nullptr, nullptr));
  EXPECT_THAT(feather->Position(), IsNear(Bone("Head").Position() + Vector3{0, 0.2f, 0}, 0.01f));
  const auto lines = world.lines.Texts();
  EXPECT_THAT(lines, Contains("created new bone Spine/Head/Feather"));
  EXPECT_THAT(lines, Contains(HasSubstr("not found Hips"))) << "the tail";
  EXPECT_THAT(lines, Contains(HasSubstr("targetSkin.bones[4]==null")));

  selector.SelectFirst();
  EXPECT_EQ(skin->bones[2], feather) << "known by now";
  skin->rootBone = nullptr;
  selector.interchangeableRenderers = {&Costume()};
  // With its mesh removed, this costume would leave the skin without one if it were applied, so a
  // mesh that is still there proves that nothing was changed.
  selector.interchangeableRenderers[0]->sharedMesh = nullptr;
  selector.SelectFirst();
  EXPECT_TRUE(skin->sharedMesh) << "without a root it stays as it was";
}

TEST_F(SkinTest, PutsClothesOn) {
  figure->GetTransform().SetPosition({10, 0, 5});
  auto& diary = world.Add<Diary>();
  auto& selector =
      SceneObject::Make("Clothes", &model->GetTransform()).Add<SkinnedMeshPrefabVariantSelector>();
  selector.rootBone = hips;
  selector.prefabsList = {&Costume(), nullptr};
  selector.onVariantApplied.Wired().push_back({&diary, "Write"});
  // A reference to the live list, so it shows later changes without being fetched again.
  const auto& worn = selector.GetTransform().Children();
  for (int i = 0; i < 2; ++i) {
    selector.SelectVariant(0);
    // The copy from the former round needs a frame to go. Without it two could be counted.
    world.Frames();
    ASSERT_EQ(worn.size(), 1u);
  }
  EXPECT_EQ(worn[0]->Owner().Get<SkinnedMeshRenderer>()->bones[0], hips);
  EXPECT_THAT(worn[0]->Position(),
              IsNear(model->GetTransform().Position() + Vector3::up * 0.1f, 0.01f));
  selector.SelectVariant(1);
  // Write receives the number of the variant as text. The empty place 1 applies nothing and so
  // reports nothing.
  EXPECT_THAT(diary.Take(), ElementsAre("0", "0"));

  // With a skin to swap, the mesh goes there and the worn copy is removed instead of replaced.
  selector.swappableSkin = skin;
  selector.SelectVariant(0);
  world.Frames();
  EXPECT_TRUE(worn.empty());
  EXPECT_EQ(skin->sharedMesh->name, "Bird");
}

TEST_F(SkinTest, ChangesOneMaterial) {
  auto& object = SceneObject::Make("Shoes");
  object.SetActive(false);
  auto& shoes = object.Add<MeshRenderer>();
  const Ref<Material> red = &Assets::Make<Material>("Red"), blue = &Assets::Make<Material>("Blue");
  shoes.sharedMaterials = {nullptr, nullptr};
  auto& selector = object.Add<MaterialVariantSelector>();
  selector.materialIndex = 1;
  selector.interchangeableMaterials = {red, blue};
  object.SetActive(true);
  EXPECT_THAT(shoes.sharedMaterials, ElementsAre(nullptr, red)) << "as soon as it is there";
  selector.SelectNext();
  EXPECT_THAT(shoes.sharedMaterials, ElementsAre(nullptr, blue));

  // Variant 1 is still selected but the list now ends at 0, so a line is written and blue stays.
  selector.interchangeableMaterials = {red};
  selector.ApplySelectedVariant();
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre("1 is greater than count of variants for Shoes: (1) "));
  // The renderer has two places, so index 7 fits none and the list stays as it was.
  selector.materialIndex = 7;
  selector.SelectVariant(0);
  EXPECT_THAT(shoes.sharedMaterials, ElementsAre(nullptr, blue));
}

}  // namespace
}  // namespace zevrin::avatar
