/*
 * Keeps the backend's description in step with the client: it gathers the paths that the sources
 * ask for and looks each of them up in the page.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <set>

#include "engine/platform/Files.h"
#include "engine/text/Pattern.h"
#include "engine/text/Texts.h"

namespace zevrin::session {
namespace {

namespace fs = std::filesystem;

/// Of the backend, as the client's sources write them, up to what is put in at run time.
std::set<std::string> AskedPaths() {
  // Skips lines that are comments and captures what follows the version, up to the first character
  // that can't be in a path. A literal that ends in "/user/" gives "/user/", which the page may
  // name as "/user/{id}".
  const engine::Pattern path(R"(^(?!\s*//).*"/api/v1(/[\w/-]+))");
  std::set<std::string> paths;
  for (const auto& entry : fs::recursive_directory_iterator(ASSETS "/../src")) {
    const std::string file = entry.path();
    const bool isClients = file.find("/tests/") == file.npos && file.find("/local/") == file.npos;
    if (!isClients || !entry.is_regular_file()) continue;
    for (const auto& line : engine::Split(engine::ReadFile(file), "\n")) {
      if (const auto found = path.First(line)) paths.insert(found->at(1));
    }
  }
  return paths;
}

TEST(BackendPage, WhoeverWritesABackendReadsAllThatItIsAskedFor) {
  const std::string page = engine::ReadFile(ASSETS "/../docs/backend.md");
  const auto paths = AskedPaths();
  // An empty set would pass the loop below without checking anything.
  EXPECT_GT(paths.size(), 90u);
  for (const auto& path : paths) {
    const auto isNamed = [&](char next) { return page.find('`' + path + next) != page.npos; };
    EXPECT_TRUE(isNamed('`') || isNamed('{') || isNamed('/')) << path;
  }
}

}  // namespace
}  // namespace zevrin::session
