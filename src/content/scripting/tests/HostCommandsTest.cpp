/*
 * Plays the host against small scenes: Open builds one from JSON, Say delivers a command to
 * "Host", and the test then looks at the objects, at the notes their events left and at the
 * complaints in the log. Heard() and Complaints() empty what they return, so a check covers what
 * came since the one before. The fireworks take no command and are tested by letting time pass.
 */
#include "content/scripting/ThemeSwitches.h"
#include "content/scripting/ZevSceneAPI.h"
#include "content/scripting/tests/ScriptingTest.h"

namespace zevrin::content::scripting {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using HostCommands = ScriptingTest;

// The object's name and its apiName differ, so a command that works must have used the apiName.
// ZevSceneAPI gets the object through objContainer, WinterThemeAPI through registerSelf.
constexpr char kStage[] = R"({"name": "Stage", "components": [
    {"type": "ZevSceneObject", "apiName": "MainStage", "objTransform": ".", "registerSelf": true}]})";

TEST_F(HostCommands, SwitchAnObjectByItsNameOrSayWhyNot) {
  Open(R"({"type": "ZevSceneAPI", "objContainer": ["Stage"], "isDisableAllOnAwake": true})",
       kStage);
  EXPECT_FALSE(Child("Stage").IsActive());
  // A command, whether the stage is on afterwards, and a part of the expected complaint; an empty
  // one means that nothing may be logged.
  const std::tuple<const char*, bool, const char*> cases[] = {
      {"MAINSTAGE, +1", true, ""},
      {"mainstage,x", false, ""},
      {"mainstage,", false, ""},
      {"mainstage,-1", false, R"(ZevSceneAPI: "-1" variable not supported!)"},
      {"Roof,1", false, "Object with name 'roof' don't exists!"},
      {"mainstage", false, "must be this type"},
      {"mainstage,1,more", true, "must be this type"},
  };
  for (const auto& [command, isOn, complaint] : cases) {
    SCOPED_TRACE(command);
    // Switched off before each case, so an active stage can only come from the command under test.
    Say("SetObject", "mainstage,0");
    Say("SetObject", command);
    EXPECT_EQ(Child("Stage").IsActive(), isOn);
    if (*complaint) {
      EXPECT_THAT(Complaints(), ElementsAre(HasSubstr(complaint)));
    }
    // Complaints() was emptied above if one was expected, so this line catches a message in the
    // cases that should be silent.
    EXPECT_THAT(Complaints(), IsEmpty());
  }
}

TEST_F(HostCommands, SetATimerOnlyFromItsPattern) {
  Open(R"({"type": "ZevSceneAPI", "timerObjContainer": ["."]},
          {"type": "ZevTimerObject", "apiName": "Show", "UTCSet": [{"to": ".", "call": "Note"}],
           "EndDateSet": [{"to": ".", "call": "Note", "with": "end"}]})");
  const auto& timer = *host->Get<ZevTimerObject>();
  Say("SetStartTimer", "show,24/12/23 18:30:00");
  // The default pattern wants day/month/year, so this text fails and the date of the line before
  // must survive it.
  Say("SetStartTimer", "show,2023-12-25");
  EXPECT_EQ(timer.startDate(), DateTime({2023, 12, 24, 18, 30}));
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr(R"(Can't parse "2023-12-25" date!)")));
  EXPECT_FALSE(timer.endDate());

  Say("SetEndTimer", "SHOW,25/12/23 01:00:00");
  Say("SetUTC", "show,1");
  EXPECT_TRUE(timer.IsUTC());
  // EndDateSet passes the fixed text "end", while UTCSet has no "with" and passes its own value.
  // StartDateSet has no listener here and so leaves no note.
  EXPECT_THAT(Heard(), ElementsAre("end", "True"));
}

TEST_F(HostCommands, WaterPointsTakeWhatIsNoNumberForOff) {
  Open(R"({"type": "WaterPointsAPI", "OnForceWaterPoints": [{"to": ".", "call": "Note"}],
           "OnTextChanged": [{"to": ".", "call": "Note"}]})");
  // Three flags but two notes: "1" is on, "yes" is off, and "05" is a number that is neither and
  // ends as a complaint.
  for (const char* flag : {"1", "yes", "05"}) Say("ForceWaterPoints", flag);
  // The comma stays, as SetText doesn't split its text.
  Say("SetText", "Hello, You");
  EXPECT_THAT(Heard(), ElementsAre("True", "False", "Hello, You"));
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr(R"(WaterPointsAPI: "05" variable)")));
}

TEST_F(HostCommands, TheThemeReachesEverySwitchThatIsLeft) {
  Open(R"({"type": "GameObjectThemeSwitch", "registerSelf": true},
          {"type": "ObjectsGroupThemeSwitch", "registerSelf": true, "goSwitchers": ["Tree"],
           "materialSwitchers": ["Roof"]},
          {"type": "WinterThemeAPI", "winterThemeObjsHolder": "Snow"})",
       R"({"name": "Snow", "active": false}, {"name": "Green"}, {"name": "White"},
          {"name": "Tree", "components": [
            {"type": "GameObjectThemeSwitch", "baseObject": "Green", "themeObject": "White"}]},
          {"name": "Roof", "components": [
            {"type": "MeshRenderer", "sharedMaterials": [null, null]},
            {"type": "MaterialThemeSwitch", "isByIndex": true, "index": 1}]})");
  const Ref<Material> ice = &Assets::Make<Material>("Ice");
  Child("Roof").Get<MaterialThemeSwitch>()->themeMaterial = ice;
  // This switch is destroyed after it has registered; the theme has to pass over it without a
  // complaint.
  DestroyNow(host->Get<GameObjectThemeSwitch>());

  // "off" is neither key, so the theme stays as "1" left it.
  for (const char* text : {"1", "off"}) Say("SetTheme", text);
  EXPECT_TRUE(WinterThemeAPI::isThemeEnabled);
  EXPECT_TRUE(Child("Snow").IsActive() && Child("White").IsActive());
  EXPECT_FALSE(Child("Green").IsActive());
  // Of the two materials just the one at index 1 is exchanged.
  EXPECT_THAT(Child("Roof").Get<Renderer>()->sharedMaterials, ElementsAre(nullptr, ice));
  EXPECT_THAT(Complaints(), IsEmpty());

  // With two materials the last index is 1. The complaint about 2 must not keep the other objects
  // from switching back.
  Child("Roof").Get<MaterialThemeSwitch>()->index = 2;
  Say("SetTheme", "0");
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr("has no material 2")));
  EXPECT_TRUE(Child("Green").IsActive());
  EXPECT_FALSE(Child("Snow").IsActive());
}

TEST_F(HostCommands, AnElementOfTheThemeTakesExactlyANameAndAValue) {
  Open(R"({"type": "WinterThemeAPI"})", kStage);
  // Stricter than SetObject: three parts are refused altogether, so the stage stays on despite the
  // 0. The name is looked up even if the value is no use, hence the complaint about "roof,x".
  for (const char* text : {"mainstage,0,0", "roof,x", "mainstage,x"}) Say("EnableElement", text);
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr("must be this type"), HasSubstr("'roof'")));
  EXPECT_TRUE(Child("Stage").IsActive());

  const Ref second = &world.Add<WinterThemeAPI>();
  world.Frames();
  EXPECT_FALSE(second);
  // The first WinterThemeAPI must still be the one in charge, with its names intact.
  Say("EnableElement", "MainStage,0");
  EXPECT_FALSE(Child("Stage").IsActive());
}

TEST_F(HostCommands, FireworksStartAnewUntilTheyAreSwitchedOff) {
  Open(R"({"type": "ParticleSystem"},
          {"type": "WinterFireworksBehaviour", "particles": ["."], "delayRange": [2, 5]})");
  auto& effect = *host->Get<ParticleSystem>();
  // Stopped by hand, so a later start is the behaviour's doing.
  effect.Stop();
  world.Seconds(1.9);
  EXPECT_FALSE(effect.IsPlaying());
  // 1.9 and 3.2 seconds make 5.1, just past the longest delay of 5.
  EXPECT_TRUE(world.Until([&] { return effect.IsPlaying(); }, 3.2));

  host->Get<WinterFireworksBehaviour>()->SetEnabled(false);
  effect.Stop();
  // Longer than the longest delay, so a start that was still pending would show.
  world.Seconds(6);
  EXPECT_FALSE(effect.IsPlaying());
}

}  // namespace
}  // namespace zevrin::content::scripting
