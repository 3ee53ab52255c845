/*
 * Checks that paths given by scenes lead only to their own files or, for reading, to assets, and
 * that others are refused with an exception.
 */
#include "engine/platform/ScenePaths.h"

#include <gmock/gmock.h>

#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/TestPlatform.h"

namespace engine {
namespace {

using namespace std::string_literals;

TEST(ScenePaths, LeadNowhereButToTheFilesOfScenes) {
  const TestPlatform platform;
  Folders::SetAssets(platform.folder + "/assets");
  const std::string own = Folders::Persistent() + "/files";
  // own + "2/a" shares only the beginning of the text with the folder. The s suffix keeps the zero
  // octet, which would otherwise end the literal.
  for (const std::string& path : {"/etc/passwd"s, "../credentials.json"s, "a/../../b"s, own + "2/a",
                                  own + "/../a", "notes.txt\0.png"s}) {
    EXPECT_THROW(PathToRead(path), std::invalid_argument) << path;
    EXPECT_THROW(PathToWrite(path), std::invalid_argument) << path;
  }
  // A ".." that stays inside is resolved, not refused.
  EXPECT_EQ(PathToWrite("a/../b.png"), own + "/b.png");
  EXPECT_EQ(PathToWrite(own + "/b.png"), own + "/b.png");

  const std::string asset = Folders::Assets() + "/track.json";
  WriteFile(asset, "{}");
  EXPECT_EQ(PathToRead("track.json"), asset);
  EXPECT_THROW(PathToWrite(asset), std::invalid_argument);
  // System calls would stop at the zero and reach track.json itself.
  EXPECT_THROW(WriteFile(asset + "\0.png"s, ""), std::runtime_error);
  EXPECT_THROW(ReadFile(asset + "\0.png"s), std::runtime_error);
}

}  // namespace
}  // namespace engine
