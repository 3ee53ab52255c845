/*
 * Exercises stored preferences and credentials against real files: a second writer, a blocked
 * write, damaged contents and file rights. Every case works in the folder of its TestPlatform, and
 * a KeyFile opened on the same path plays the other process. Reading through Preferences or
 * Credentials shows what the program sees, while a fresh KeyFile or ReadFile shows what has
 * reached the disk. Many checks rest on the gap between the two, so the order of Set, Save and the
 * reads matters.
 */
#include "engine/platform/Preferences.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "engine/core/CaughtLines.h"
#include "engine/loop/Frame.h"
#include "engine/platform/Files.h"
#include "engine/platform/KeyFile.h"
#include "engine/platform/ProcessLock.h"
#include "engine/platform/TestPlatform.h"

using namespace std::string_literals;

namespace engine {
namespace {

using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

struct PreferencesTest : ::testing::Test {
  TestPlatform platform;
  const std::string file = platform.folder + "/data/preferences.json";
  const std::string secrets = platform.folder + "/data/credentials.json";
};

TEST_F(PreferencesTest, KeepEachKindAndGiveTheFallbackForAnother) {
  Preferences::Set("whole", 5);
  Preferences::Set("fraction", 0.5f);
  Preferences::Set("text", "7");
  Preferences::Set("empty", "");
  Preferences::Save();
  EXPECT_EQ(Preferences::Int("whole"), 5);
  // A value of another kind counts as absent: neither is 5 turned into text, nor 0.5 cut to 0, nor
  // "7" parsed as a number below.
  EXPECT_EQ(Preferences::Text("whole", "none"), "none");
  EXPECT_EQ(Preferences::Float("fraction"), 0.5f);
  EXPECT_EQ(Preferences::Int("fraction", 3), 3);
  EXPECT_EQ(Preferences::Text("text"), "7");
  EXPECT_EQ(Preferences::Int("text", 3), 3);
  // An empty text is a value of its own, so the fallback stays unused.
  EXPECT_EQ(Preferences::Text("empty", "fallback"), "");
  Preferences::Delete("text");
  Preferences::Delete("never there");
  EXPECT_FALSE(Preferences::Has("text"));
  EXPECT_TRUE(Preferences::Has("whole"));
}

TEST_F(PreferencesTest, AProcessSeesWhatAnotherSavedAndWritesOnlyItsOwnChanges) {
  KeyFile other(file);
  other.Set("mine", 0);
  other.Set("theirs", 1);
  other.Save();
  // Nothing tells Preferences that the file has changed, so a read has to notice it by itself.
  EXPECT_EQ(Preferences::Int("theirs"), 1);
  Preferences::Set("mine", 2);
  other.Set("theirs", 3);
  other.Set("late", 4);
  other.Save();
  // The pending "mine" must not keep the newer 3 from being seen.
  EXPECT_EQ(Preferences::Int("theirs"), 3);
  Preferences::Save();
  // Had Save() written all it knew, "late" would be lost. The other side reads 2 although it once
  // set 0, since its own value was saved and is no longer pending.
  EXPECT_EQ(other.Get("mine"), Json(2));
  EXPECT_EQ(other.Get("late"), Json(4));
}

TEST_F(PreferencesTest, AreWrittenWithoutAskingSoonAfterAChangeAndHoldUpNoFrame) {
  const CaughtLines lines;
  Preferences::Set("volume", 1);
  Preferences::Set("name", "Ann");
  Preferences::Save();
  // Holding the lock stands for a process that is busy with the file. It lies in an optional so
  // that it can be let go in the middle of the case.
  std::optional<ProcessLock> other(std::in_place, file, 5);
  Preferences::Set("volume", 3);
  Preferences::Set("door", 1);
  Preferences::Delete("name");
  const auto pass = [] {
    // 70 frames of 1/60 s make about 1.17 s of frame time, enough for a save that starts by
    // itself.
    for (int i = 0; i < 70; ++i) Frame::Run(1.0 / 60);
  };
  pass();
  EXPECT_EQ(Preferences::Int("volume"), 3);
  EXPECT_FALSE(Preferences::Has("name"));
  // "volume" and "door" remain; the deletion of "name" counts although it is still unwritten.
  EXPECT_EQ(Preferences::Count(""), 2);
  Preferences::Set("volume", 4);
  pass();
  EXPECT_EQ(Preferences::Int("volume"), 4);
  EXPECT_EQ(KeyFile(file).Get("volume"), Json(1)) << "it waits for the other process";
  // From here the pending save can go through. The loop below has no limit of its own: it ends
  // once the file holds 4.
  other.reset();
  while (KeyFile(file).Get("volume") != Json(4)) pass();
  Preferences::Save();  // waits for the rest
  EXPECT_EQ(KeyFile(file).Get("door"), Json(1));
  EXPECT_EQ(KeyFile(file).Get("name"), Json());
  // Waiting for a lock is no failure, so no line may be logged.
  EXPECT_THAT(lines.Texts(), IsEmpty());
}

TEST_F(PreferencesTest, WhatCouldNotBeWrittenBesideTheFramesIsStillPending) {
  const CaughtLines lines;
  const std::string folder = platform.folder + "/disk";
  // A plain file where the folder should be makes each write below it fail.
  WriteFile(folder, "in the way");
  KeyFile values(folder + "/values.json");
  values.Set("volume", 1);
  values.Set("door", 1);
  EXPECT_TRUE(values.BeginSaving());
  // Changed after the save has begun, so 2 is newer than the batch under way, while "door" is only
  // in that batch.
  values.Set("volume", 2);
  EXPECT_THROW(values.Save(), std::runtime_error);
  // One failure gives exactly one line.
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("values.json can't be written")));
  std::filesystem::remove(folder);
  values.Save();
  // The failed batch goes back to what is pending without covering newer values: "volume" is 2 and
  // not 1, and "door" isn't lost.
  EXPECT_EQ(KeyFile(folder + "/values.json").Get("volume"), Json(2));
  EXPECT_EQ(KeyFile(folder + "/values.json").Get("door"), Json(1));
}

TEST_F(PreferencesTest, ABrokenFileIsPutAsideAndAFailedSaveIsTold) {
  const CaughtLines lines;
  WriteFile(file, "{\"volume\": ");
  EXPECT_EQ(Preferences::Int("volume", 2), 2);
  WriteFile(file, "another");
  EXPECT_EQ(Preferences::Int("volume", 2), 2);
  // The first broken text is kept; the second one, "another", must not replace it.
  EXPECT_EQ(ReadFile(file + ".broken"), "{\"volume\": ");
  EXPECT_THAT(lines.Texts(), Each(HasSubstr("preferences.json can't be understood")));

  // The path leads through a plain file, so no folder can be made there and the save has to fail.
  KeyFile nowhere(platform.folder + "/data/preferences.json.broken/file");
  nowhere.Set("volume", 1);
  EXPECT_THROW(nowhere.Save(), std::runtime_error);
  // A failed save leaves the value readable in memory.
  EXPECT_EQ(nowhere.Get("volume"), Json(1));
}

TEST_F(PreferencesTest, WhatWasSavedLastOutlastsWhateverDamagesTheFile) {
  const CaughtLines lines;
  Credentials::Set("Token", "secret");
  // Among these are a text cut off in the middle, valid JSON that is no object, and a run of zero
  // octets.
  for (const std::string& damaged : {""s, R"({"Token": "sec)"s, "[]"s, std::string(40, '\0')}) {
    WriteFile(secrets, damaged);
    EXPECT_EQ(KeyFile(secrets).Get("Token"), Json("secret")) << damaged;
  }
  EXPECT_THAT(lines.Texts(), Each(HasSubstr("what was last saved counts")));
  // The file is still damaged here. Writing one key has to start from the recovered values, or
  // "Token" would vanish.
  Credentials::Set("Another", "secret");
  EXPECT_EQ(Credentials::Get("Token"), "secret");

  for (const auto* key : {"Token", "Another"}) Credentials::Delete(key);
  // Looks through the whole folder, since copies and files put aside could still hold a deleted
  // secret.
  for (const auto& each : std::filesystem::directory_iterator(platform.folder + "/data")) {
    if (!each.is_regular_file()) continue;
    EXPECT_THAT(ReadFile(each), Not(HasSubstr("secret"))) << each;
  }
  Credentials::Set("Token", "secret");
  // A missing file differs from a damaged one: here the copy must not bring the token back.
  std::filesystem::remove(secrets);
  EXPECT_FALSE(Credentials::Has("Token")) << "whoever deletes it wants to be forgotten";
}

TEST_F(PreferencesTest, CredentialsAreForTheirOwnerAloneAndGoWithThePreferenceOfTheirName) {
  Preferences::Set("Token", "old and open");
  Preferences::Save();
  // Without a credential of that name, the preference is given instead.
  EXPECT_EQ(Credentials::Get("Token"), "old and open");
  Credentials::Set("Token", "secret");
  EXPECT_EQ(KeyFile(secrets).Get("Token"), Json("secret")) << "he may be cut off the next moment";
  Preferences::Save();
  EXPECT_EQ(Credentials::Get("Token"), "secret");
  // Setting the credential also drops the preference, and the Save() above takes its text off the
  // disk.
  EXPECT_THAT(ReadFile(file), Not(HasSubstr("old and open")));
  for (const std::string& each : {secrets, secrets + ".copy"}) {
    struct stat facts;
    ASSERT_EQ(stat(each.c_str(), &facts), 0);
    // The mask leaves the permission bits: 0600 lets the owner read and write and gives nothing to
    // group and others.
    EXPECT_EQ(facts.st_mode & 0777, 0600u);
  }

  Credentials::Delete("Token");
  // This also shows that the old preference doesn't come back once the credential is gone.
  EXPECT_EQ(Credentials::Get("Token"), "");
  EXPECT_THAT(ReadFile(secrets), Not(HasSubstr("secret")));
}

}  // namespace
}  // namespace engine
