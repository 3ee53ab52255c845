/*
 * Checks how short texts are kept between sessions and a handful of helpers for paths, buttons,
 * places and layers. A saver writes to the open preferences or, when marked as a credential, to a
 * store of its own. What it may reach also depends on who is acting: content from a downloaded
 * space gets a small place of its own, apart from the program's entries.
 */
#include <gmock/gmock.h>

#include "engine/physics/Physics.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Foreign.h"
#include "engine/testing/TestWorld.h"
#include "ui/Extensions.h"
#include "ui/PlayerPrefsStringSaver.h"

namespace zevrin::ui {
namespace {

using engine::SceneObject;
using engine::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

// Is a component because events are bound to one; it notes the texts it is given and the clicks.
class Heard : public engine::Component {
 public:
  std::vector<std::string> texts;
  void Hear(std::string text) { texts.push_back(text); }
  void Click() { texts.push_back("clicked"); }
};

TEST(PlayerPrefsStringSaver, KeepsATextUnderItsNameOrItsPath) {
  engine::TestWorld world;
  auto& heard = world.Add<Heard>();
  auto& canvas = SceneObject::Make("Canvas");
  auto& panel = SceneObject::Make("LoginPanel", &canvas.GetTransform());
  auto& saver = SceneObject::Make("Email", &panel.GetTransform()).Add<PlayerPrefsStringSaver>();
  saver.onLoad.Add(&heard, &Heard::Hear);
  // With nothing saved the result is empty and onLoad is not raised, which sets this case apart
  // from a saved empty text.
  EXPECT_EQ(saver.RestoreSavedString(), "");
  EXPECT_THAT(heard.texts, IsEmpty());

  saver.SaveString("abc");
  // No name was set, so the path of the object serves as the key.
  EXPECT_EQ(saver.PrefName(), "Canvas/LoginPanel/Email");
  EXPECT_EQ(engine::Preferences::Text("Canvas/LoginPanel/Email"), "abc");
  saver.LoadString();
  saver.SaveString("");  // is a text as well
  saver.LoadString();
  EXPECT_THAT(heard.texts, ElementsAre("abc", ""));

  saver.ClearPref();
  // Clearing a key that is already gone does no harm.
  saver.ClearPref();
  EXPECT_FALSE(saver.IsKeyExists());
}

TEST(PlayerPrefsStringSaver, KeepsACredentialApartButFindsOneThatLiesInTheOpen) {
  engine::TestWorld world;
  engine::Preferences::Set("Token", "old");
  auto& saver = world.Add<PlayerPrefsStringSaver>();
  saver.isCredential = true;
  saver.SetPrefName("Token");
  // Nothing is in the credential store yet, so the saver falls back to the open entry.
  EXPECT_EQ(saver.RestoreSavedString(), "old");
  // Saving moves the text: it goes to the credential store and the open entry is removed.
  saver.SaveString("new");
  EXPECT_FALSE(engine::Preferences::Has("Token"));
  EXPECT_EQ(saver.RestoreSavedString(), "new");
  saver.ClearPref();
  EXPECT_FALSE(engine::Credentials::Has("Token"));
}

TEST(PlayerPrefsStringSaver, OfADownloadedSpaceKnowsNoCredentials) {
  engine::TestWorld world;
  engine::Preferences::Reserve("Host");
  engine::Credentials::Set("Token", "ours");
  // Holds until the end of the scope, so what follows runs as the stranger. The entries above have
  // to be set before it.
  const engine::Acting theirs(engine::Actor::Stranger);
  auto& saver = world.Add<PlayerPrefsStringSaver>();
  for (const std::string name : {"Token", "Host", "Score"}) {
    for (const bool isCredential : {true, false}) {
      // Of the six combinations one is allowed. A credential is refused whatever its name, and so
      // are the name of a stored credential and a reserved one.
      const bool isAllowed = name == "Score" && !isCredential;
      saver.SetPrefName(name);
      saver.isCredential = isCredential;
      saver.SaveString("theirs");
      EXPECT_EQ(saver.RestoreSavedString(), isAllowed ? "theirs" : "") << name << isCredential;
      // Clearing is tried as well, and must not remove what belongs to the program.
      saver.ClearPref();
    }
  }
  EXPECT_EQ(engine::Credentials::Get("Token"), "ours");
  EXPECT_FALSE(engine::Preferences::Has("Host"));
}

TEST(PlayerPrefsStringSaver, OfADownloadedSpaceKeepsALittleAndNothingOfOthers) {
  engine::TestWorld world;
  engine::Preferences::Set("Speed", "ours");
  const engine::Acting theirs(engine::Actor::Stranger);
  auto& saver = world.Add<PlayerPrefsStringSaver>();
  saver.SetPrefName("Speed");
  saver.SaveString("theirs");
  // Too long to be kept; the refusal leaves the earlier text in place.
  saver.SaveString(std::string(1'000'000, 'a'));
  EXPECT_EQ(saver.RestoreSavedString(), "theirs");
  EXPECT_EQ(engine::Preferences::Text("Speed"), "ours");

  const int before = engine::Preferences::Count("");
  for (int i = 0; i < 300; ++i) {
    saver.SetPrefName(std::to_string(i));
    saver.SaveString("theirs");
  }
  // Counting the difference leaves out what was there before. The bounds ask for some room, but
  // for fewer entries than the 300 attempts.
  const int kept = engine::Preferences::Count("") - before;
  EXPECT_GT(kept, 10);
  EXPECT_LT(kept, 200) << "however often he comes";
}

TEST(ProgramStringSaver, KeepsOnlyUnderTheNameThatItsTemplateGives) {
  engine::TestWorld world;
  engine::Building building;
  auto& saver = world.Add<ProgramStringSaver>();
  saver.preferenceName = "Speed";
  building.Finish();
  saver.SaveString("2");
  EXPECT_EQ(saver.RestoreSavedString(), "2");
  // Once the building is finished, a changed name and the credential mark must not open a way to
  // another key.
  saver.SetPrefName("Password");
  saver.isCredential = true;
  saver.SaveString("theirs");
  EXPECT_FALSE(engine::Credentials::Has("Password"));
}

TEST(Extensions, NamesThePathOfAnObject) {
  engine::TestWorld world;
  auto& avatar = SceneObject::Make("Avatar").GetTransform();
  auto& arm = SceneObject::Make("Arm", &avatar).GetTransform();
  auto& hand = SceneObject::Make("Hand", &arm).GetTransform();
  EXPECT_EQ(GetPath(hand), "Avatar/Arm/Hand");
  EXPECT_EQ(GetPath(avatar), "Avatar");
  EXPECT_EQ(GetPathRelative(hand, "Avatar"), "Arm/Hand");
  // The path starts below the named ancestor; if no ancestor has that name, the whole path is
  // returned.
  EXPECT_EQ(GetPathRelative(hand, "Arm"), "Hand");
  EXPECT_EQ(GetPathRelative(hand, "Leg"), "Avatar/Arm/Hand");
}

TEST(Extensions, GivesAButtonOneListenerOfCode) {
  engine::TestWorld world;
  auto& first = world.Add<Heard>();
  auto& second = world.Add<Heard>();
  engine::Button& button = world.Add<engine::Button>();
  SetSingleListener(button, &first, &Heard::Click);
  // Replaces the first listener instead of joining it, so one click is heard once.
  SetSingleListener(button, &second, &Heard::Click);
  button.OnClick.Raise();
  EXPECT_THAT(first.texts, IsEmpty());
  EXPECT_THAT(second.texts, ElementsAre("clicked"));
}

TEST(Extensions, KnowsAFewSumsAboutPlacesAndLayers) {
  engine::TestWorld world;
  EXPECT_TRUE(Same(RotatePointAroundPivot({1, 0, 0}, {}, {0, 90, 0}), Vector3{0, 0, -1}));
  // The centre is taken in x and y: (0 + 2) / 2 = 1 and (0 + 4) / 2 = 2, while z is 0 whatever the
  // points hold.
  EXPECT_EQ(GetCentralPoint({{0, 0, 5}, {2, 4, 9}}), (Vector3{1, 2, 0}));
  auto& object = SceneObject::Make("Ghost");
  object.layer = 3;
  EXPECT_EQ(GetCollisionMask(object), engine::LayerMask::all);
  engine::Physics::SetLayersCollide(3, 5, false);
  // Layer 3 met all layers before, so ending its contact with 5 clears that one bit.
  EXPECT_EQ(GetCollisionMask(object), ~engine::LayerMask::Of(5));
}

}  // namespace
}  // namespace zevrin::ui
