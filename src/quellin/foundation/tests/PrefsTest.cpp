#include "quellin/foundation/Prefs.h"

#include <gmock/gmock.h>

#include <fstream>

#include "engine/platform/Files.h"
#include "engine/platform/TestPlatform.h"

namespace quellin {
namespace {

namespace fs = std::filesystem;

struct PrefsTest : testing::Test {
  const engine::TestPlatform platform;
  const fs::path folder = fs::path(platform.folder) / "prefs";
  const fs::path file = folder / "prefs.bin";
};

TEST_F(PrefsTest, AKeyHoldsOneValueOfOneKind) {
  FilePrefs prefs(file);
  prefs.SetInt("a", 5);
  EXPECT_EQ(prefs.GetFloat("a", 2.5f), 2.5f);
  EXPECT_EQ(prefs.GetString("a"), "");
  EXPECT_TRUE(prefs.HasKey("a"));
  prefs.SetString("a", "text");
  EXPECT_EQ(prefs.GetInt("a", 7), 7);
  prefs.SetBool("a", true);
  EXPECT_EQ(prefs.GetInt("a"), 1);
  EXPECT_TRUE(prefs.GetBool("a", false));
  EXPECT_TRUE(prefs.GetBool("missing", true));
}

TEST_F(PrefsTest, LastAndCanBeReadByTheirOwnerOnly) {
  {
    FilePrefs prefs(file);
    prefs.SetString("token", "secret ü");
    prefs.SetFloat("volume", 0.1f);
    prefs.SetInt("count", -5);
    prefs.Save();
    prefs.SetInt("count", 6);
    prefs.Save();
    prefs.SetInt("count", 7);  // never saved
  }
  const FilePrefs prefs(file);
  EXPECT_EQ(prefs.GetString("token"), "secret ü");
  EXPECT_EQ(prefs.GetFloat("volume"), 0.1f);
  EXPECT_EQ(prefs.GetInt("count"), 6);
  EXPECT_EQ(FilePrefs(file.string() + ".bak").GetInt("count"), -5);

  for (const auto& entry : fs::directory_iterator(folder)) {
    EXPECT_EQ(entry.status().permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_THAT(engine::ReadFile(entry.path()), testing::Not(testing::HasSubstr("secret")));
  }
}

TEST_F(PrefsTest, SeveralProcessesKeepTheirOwnChanges) {
  FilePrefs first(file);
  first.SetString("first", "a");
  first.SetInt("old", 1);
  first.Save();
  FilePrefs second(file);
  second.SetString("second", "b");
  second.DeleteKey("old");
  second.Save();
  first.SetString("first", "c");
  first.Save();
  const FilePrefs prefs(file);
  EXPECT_EQ(prefs.GetString("first") + prefs.GetString("second"), "cb");
  EXPECT_FALSE(prefs.HasKey("old"));
}

TEST_F(PrefsTest, AnEmptyStoreLeavesNoFile) {
  FilePrefs prefs(file);
  prefs.Save();
  prefs.SetInt("a", 1);
  prefs.Save();
  prefs.DeleteKey("a");
  prefs.DeleteKey("missing");
  prefs.Save();
  EXPECT_FALSE(fs::exists(file));
}

TEST_F(PrefsTest, UnreadableContentCountsAsNone) {
  engine::WriteFile(file, "no such thing");
  EXPECT_FALSE(FilePrefs(file).HasKey("no"));
}

TEST_F(PrefsTest, WhatWasReadOutlivesAFileThatIsDamagedMeanwhile) {
  FilePrefs prefs(file);
  prefs.SetInt("a", 1);
  prefs.Save();
  prefs.SetInt("b", 2);
  prefs.Save();
  engine::WriteFile(file, "no such thing");
  prefs.SetInt("c", 3);
  prefs.Save();
  const FilePrefs later(file), before(file.string() + ".bak");
  EXPECT_EQ(later.GetInt("a") + later.GetInt("b") + later.GetInt("c"), 6);
  EXPECT_EQ(before.GetInt("a"), 1) << "no copy is made of the damage";
}

TEST_F(PrefsTest, SaysWhenSavingFails) {
  FilePrefs prefs(file);
  prefs.SetInt("a", 1);
  fs::create_directories(file / "in the way");
  EXPECT_THAT([&] { prefs.Save(); },
              testing::ThrowsMessage<std::runtime_error>(testing::StartsWith(
                  "Failed to save prefs. Current file size: 0 bytes, stream size: ")));
}

TEST(DummyPrefs, KeepNothing) {
  SetPrefs(std::make_unique<DummyPrefs>());
  Prefs().SetBool("flag", false);
  EXPECT_FALSE(Prefs().HasKey("flag"));
  EXPECT_TRUE(Prefs().GetBool("flag", true));
}

}  // namespace
}  // namespace quellin
