/*
 * Gives content tests a world whose web requests are answered from the test assets, with the space
 * list and the files drawn from the same folder, and a component that records events as text for
 * comparison.
 */
#pragma once
#include "content/ContentTypes.h"
#include "content/GetSpaceAlias.h"
#include "engine/json/JsonForm.h"
#include "engine/platform/Preferences.h"
#include "local/content/ServedSpaces.h"
#include "session/tests/SessionTest.h"

namespace zevrin::content {

constexpr char kSpacesPath[] = "GET /api/v1/virtual-space/space-aliases";
constexpr char kHost[] = "http://content.test";

/// A world with two spaces, "Park" and "Attic", and a network that is a table.
struct ContentTest : session::SessionTest {
  ContentTest() {
    RegisterContentTypes();
    engine::Assets::AddFolder(ASSETS);
    engine::Preferences::Set("AddressablesConfig.BaseURL", kHost);
    ServeAll();
  }

  // Tests call this again to put the good answers back after they have replaced one.
  void ServeAll() {
    engine::Json spaces;
    spaces.Set("data", local::ServedSpaces::List(TEST_ASSETS));
    web.Answer(kSpacesPath, WriteJson(spaces));
    web.Answer(kHost + std::string("/1/**"), local::ServedSpaces(TEST_ASSETS));
  }
};

/// Writes down what it hears.
class Diary : public engine::Component {
 public:
  std::vector<std::string> lines;
  // Hands the lines over and leaves none, so the next expectation sees just what came since.
  std::vector<std::string> Take() { return std::exchange(lines, {}); }
  void Write(std::string line) { lines.push_back(std::move(line)); }
  void WriteDone() { Write("done"); }
};

}  // namespace zevrin::content
