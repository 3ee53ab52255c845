/*
 * Checks the program's files against the code that reads them. The tests on ProgramTest start the
 * program and open what lies in the assets folder: templates, texts, the example in the docs, and
 * the spaces with their places to arrive at. The tests on Types compare the registered classes
 * with two lists kept beside the tests, and search assets and sources for whatever makes each
 * class available. Whoever registers a class may therefore have to change a list.
 */
#include <filesystem>
#include <set>

#include "app/tests/ProgramTest.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Files.h"
#include "engine/platform/Locales.h"
#include "engine/ui/StringTable.h"

namespace zevrin::app {
namespace {

namespace fs = std::filesystem;

// Also those that are seldom opened. A new class can take the short name of an older one, too.
TEST_F(ProgramTest, EveryTemplateReadsWithoutAMistake) {
  Start();
  int count = 0;
  for (const auto& file : fs::recursive_directory_iterator(ASSETS)) {
    // The key is the path below the assets folder without its ending, so "templates/Bell.json"
    // becomes "templates/Bell".
    const std::string key = fs::relative(file, ASSETS).replace_extension();
    if (file.is_directory() || key.find("templates/") == std::string::npos) continue;
    EXPECT_TRUE(engine::Template(key)) << key;
    ++count;
  }
  // Without this, a folder that has moved would let the test pass with nothing read.
  EXPECT_GT(count, 0);
  // A template can load although a part of it was misread, so the log is searched for remarks on a
  // file as well.
  EXPECT_THAT(world.lines.Texts(), testing::Each(testing::Not(testing::HasSubstr(".json: "))));
}

TEST_F(ProgramTest, EachTextIsThereInAllLanguages) {
  Start();
  for (const auto& file : fs::directory_iterator(ASSETS "/texts")) {
    const auto* table =
        engine::Assets::Load<engine::StringTable>("texts/" + file.path().stem().string());
    // The loop below needs the table, so a missing one ends the test here; a text that lacks a
    // language only fails and lets the others be reported.
    ASSERT_TRUE(table) << file;
    for (const auto& [key, texts] : table->texts) {
      EXPECT_EQ(texts.size(), engine::Locales::All().size()) << file.path().stem() << ", " << key;
    }
  }
}

TEST_F(ProgramTest, ThePageOnScenesBeginsWithOneThatOpens) {
  Start();
  const std::string page = engine::ReadFile(ASSETS "/../docs/scenes.md");
  // Seven is the length of the fence with its "json"; the example runs from there to the next
  // fence.
  const auto begin = page.find("```json") + 7;
  const auto scene = engine::ParseJson(page.substr(begin, page.find("```", begin) - begin));
  EXPECT_EQ(engine::BuildObjects(scene, "Example.json").size(), 2u);
  EXPECT_THAT(world.lines.Texts(), testing::Not(testing::Contains(testing::HasSubstr("Example"))));
}

TEST_F(ProgramTest, WhoeverArrivesInASpaceHasRoom) {
  using engine::Physics, engine::Vector3;
  Start();
  for (const auto& folder : fs::directory_iterator(ASSETS "/spaces")) {
    const std::string space = folder.path().filename();
    SCOPED_TRACE(space);
    engine::OpenScene("spaces/" + space + "/scenes/" + space);
    world.Frames(3);
    std::vector<Vector3> places;
    for (const auto* root : engine::Scenes::Active().Roots()) {
      if (root->tag == "SpawnPoint") places.push_back(root->GetTransform().Position());
    }
    EXPECT_GE(places.size(), 5);
    for (const Vector3& place : places) {
      SCOPED_TRACE(engine::ToText(place));
      // The ray starts 1 above the place and is 1.1 long, so it finds ground down to 0.1 below it.
      // Triggers are left out, as they carry nobody.
      EXPECT_TRUE(Physics::Raycast(place + Vector3::up, -Vector3::up, 1.1f,
                                   {engine::LayerMask::all, engine::Triggers::Ignored}));
      // With 0.4 as its lower end and a radius of 0.3, the capsule stays at least 0.1 above the
      // place, so level ground doesn't count as an obstacle.
      for (const auto* thing :
           Physics::OverlapCapsule(place + Vector3::up * 0.4f, place + Vector3::up * 1.5f, 0.3f)) {
        // The player may be standing at one of the places already.
        EXPECT_EQ(thing->Owner().tag, "Player") << thing->Owner().name;
      }
      for (const Vector3& other : places) {
        // Each place also meets itself in this loop, which the first half lets pass.
        EXPECT_TRUE(place == other || engine::Distance(place, other) > 1);
      }
    }
  }
}

/// The classes that the program's own files name.
void Note(const engine::Json& json, std::set<const engine::Type*>& named) {
  for (const auto& [name, value] : json.Members()) {
    const auto* text = name == "type" ? value.As<std::string>() : nullptr;
    // A name that isn't registered may add a null, which does no harm: the set is only asked about
    // registered types.
    if (text) named.insert(engine::Types::Find(*text));
    Note(value, named);
  }
  for (const auto& item : json.Items()) Note(item, named);
}

std::set<const engine::Type*> NamedInAssets() {
  std::set<const engine::Type*> named;
  for (const auto& file : fs::recursive_directory_iterator(ASSETS)) {
    if (file.path().extension() == ".json") {
      Note(engine::ParseJson(engine::ReadFile(file)), named);
    }
  }
  return named;
}

/// Those that a source makes, as in "Add<Bell>()". Tests don't count, Types::Add<Bell>() only tells
/// of it, and what Bell::Create() makes is there for nobody unless another source calls that.
std::set<std::string> MadeByCode() {
  std::map<fs::path, std::string> sources;
  for (const auto& file : fs::recursive_directory_iterator(ASSETS "/../src")) {
    const std::string path = file.path();
    if (file.is_directory() || path.find("/tests/") != path.npos) continue;
    sources[file] = engine::ReadFile(file);
  }
  // Header and source of a class share a stem, so neither of them counts as another caller.
  const auto isCalled = [&](const std::string& factory, const std::string& by) {
    return std::ranges::any_of(sources, [&](const auto& source) {
      return source.first.stem() != by && source.second.find(factory) != std::string::npos;
    });
  };
  std::set<std::string> made;
  for (const auto& [file, source] : sources) {
    for (const std::string word : {"Add<", "Make<", "Load<"}) {
      for (auto at = source.find(word); at != source.npos; at = source.find(word, at + 1)) {
        // "Add<Bell>(" gives "Bell". A name that is followed by "<" or "(" before any ">" is
        // passed over.
        const auto begin = at + word.size(), end = source.find_first_of("<>(", begin);
        // "Types::" has seven characters; the first test keeps the subtraction from wrapping
        // around near the start of a file.
        const bool isRegistered = at >= 7 && source.compare(at - 7, 7, "Types::") == 0;
        if (end == source.npos || source[end] != '>' || isRegistered) continue;
        const std::string name = engine::Split(source.substr(begin, end - begin), "::").back();
        // In Bell.cpp, the search runs back from "Add<Bell>" to the nearest "Bell::", say that of
        // "Bell::Create() {". The text up to the bracket, "Bell::Create", must then turn up in a
        // file with another stem. In other files, or with no "Bell::" before it, the class counts
        // as made at once.
        const auto factory = file.stem() == name ? source.rfind(name + "::", at) : source.npos;
        const auto behind = source.find_first_of("(;{ ", factory);
        if (factory == source.npos || isCalled(source.substr(factory, behind - factory), name)) {
          made.insert(name);
        }
      }
    }
  }
  return made;
}

/// What is registered but can't be had would be there for nobody.
TEST(Types, EachCanBeHadOrItIsSaidWhyNot) {
  RegisterAllTypes();
  constexpr char kList[] = TEST_ASSETS "/for-nobody.txt";
  std::map<std::string, std::string> reasons;
  for (const auto& line : engine::Split(engine::ReadFile(kList), "\n")) {
    const auto colon = line.find(": ");
    // Lines without a colon and a space, such as empty ones, are skipped.
    if (colon != line.npos) reasons[line.substr(0, colon)] = line.substr(colon);
  }
  const auto named = NamedInAssets();
  const auto made = MadeByCode();
  std::set<const engine::Type*> required;
  // A class that another one requires counts as one that can be had.
  for (const auto* type : engine::Types::All()) {
    for (const auto& other : type->Required()) required.insert(&engine::Types::Get(other));
  }
  for (const auto* type : engine::Types::All()) {
    const bool canBeHad = type->isForSpaces || type->isOnlyLent || named.contains(type) ||
                          required.contains(type) || made.contains(type->name);
    // Taking the entry out leaves only names that match no registered type, which the last check
    // reports.
    const auto reason = reasons.extract(type->fullName);
    // Exactly one of the two must hold: a class that can be had must not be listed, and one that
    // can't must be.
    EXPECT_TRUE(canBeHad != !reason.empty())
        << type->fullName << (canBeHad ? " can be had; take it out of " : " needs a reason in ")
        << kList;
  }
  EXPECT_THAT(reasons, testing::IsEmpty()) << "no such type";
}

/// One that stands behind a ForSpaces by accident would be open to strangers.
TEST(Types, EachSaysForWhomItIs) {
  RegisterAllTypes();
  constexpr char kList[] = TEST_ASSETS "/for-spaces.txt";
  const auto lines = engine::Split(engine::ReadFile(kList), "\n");
  std::set<std::string> listed(lines.begin(), lines.end());
  for (const auto* type : engine::Types::All()) {
    // The mark belongs to the line. If a listed class becomes a lent one, its old line no longer
    // matches: the check fails here, and the line is left over at the end.
    const std::string line = type->fullName + (type->isOnlyLent ? " (lent)" : "");
    const bool isListed = listed.erase(line) > 0;
    EXPECT_EQ(type->isForSpaces, isListed)
        << line << (isListed ? " was for spaces: " : " is for the program unless it is listed: ")
        << kList;
    for (const auto& required : type->Required()) {
      // A class for spaces must not bring along one that isn't for them.
      EXPECT_TRUE(!type->isForSpaces || engine::Types::Get(required).isForSpaces) << line;
    }
  }
  // A line break at the end of the list can leave an empty entry.
  listed.erase("");
  EXPECT_THAT(listed, testing::IsEmpty()) << "no such type";
}

}  // namespace
}  // namespace zevrin::app
