#include <filesystem>

#include "app/tests/ProgramTest.h"

namespace zevrin::app {
namespace {

namespace fs = std::filesystem;

// Also those that are seldom opened. A new class can take the short name of an older one, too.
TEST_F(ProgramTest, EveryTemplateReadsWithoutAMistake) {
  Start();
  int count = 0;
  for (const auto& file : fs::recursive_directory_iterator(ASSETS)) {
    const std::string key = fs::relative(file, ASSETS).replace_extension();
    if (file.is_directory() || key.find("templates/") == std::string::npos) continue;
    EXPECT_TRUE(engine::Template(key)) << key;
    ++count;
  }
  EXPECT_GT(count, 0);
  EXPECT_THAT(world.lines.Texts(), testing::Each(testing::Not(testing::HasSubstr(".json"))));
}

}  // namespace
}  // namespace zevrin::app
