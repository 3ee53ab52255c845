#include "quellin/cloud/GuestCredentials.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/platform/TestPlatform.h"
#include "quellin/cloud/CloudUniqueIdPool.h"
#include "quellin/cloud/ProcessId.h"
#include "quellin/foundation/Prefs.h"
#include "quellin/foundation/Text.h"

namespace quellin::cloud {
namespace {

using testing::MatchesRegex;

/// Another process of the same user, which plays as a guest until it is told to end.
class Player {
 public:
  Player() {
    int heard[2], told[2];
    if (pipe(heard) != 0 || pipe(told) != 0) throw std::runtime_error("no pipe");
    process_ = fork();
    if (process_ == 0) {
      const auto id = GuestCredentials("project", {"unique"}).GetOrCreate().text;
      const auto text = TextOf(GetProcessId("project"), " ", id, "\n");
      char end;
      close(told[1]);
      _exit(write(heard[1], text.data(), text.size()) < 0 || read(told[0], &end, 1) < 0);
    }
    close(heard[1]);
    close(told[0]);
    end_ = told[1];
    for (char letter; read(heard[0], &letter, 1) == 1 && letter != '\n';) says += letter;
    close(heard[0]);
  }
  ~Player() {
    close(end_);
    waitpid(process_, nullptr, 0);
  }

  std::string says;  // its number and its guest id

 private:
  pid_t process_;
  int end_;
};

TEST(GuestCredentials, TwoProcessesSideBySideKeepTwoGuestsOverARestart) {
  const engine::TestPlatform platform;
  std::string first, second;
  {
    const Player a, b;
    first = a.says;
    second = b.says;
    EXPECT_THAT(first, MatchesRegex("1 [0-9a-f]{32}"));
    EXPECT_THAT(second, MatchesRegex("2 [0-9a-f]{32}"));
    EXPECT_NE(first.substr(2), second.substr(2));
  }
  const Player a, b;
  EXPECT_EQ(a.says, first);
  EXPECT_EQ(b.says, second);
}

TEST(GuestCredentials, AGuestOfAnOlderVersionKeepsHisIdentity) {
  const engine::TestPlatform platform;
  Prefs().SetString("Quellin.Projproject.Idunique.AuthUserName", "twenty letters long!");
  const GuestCredentials credentials("project", {"unique"});
  EXPECT_FALSE(credentials.GetLegacy().Exists()) << "a name alone is not enough";
  Prefs().SetString("Quellin.Projproject.Idunique.AuthGuestPassword", "short");
  EXPECT_EQ(credentials.GetOrCreate(), GuestId{"twenty letters lshort"});
  credentials.ClearLegacy();
  EXPECT_FALSE(credentials.GetLegacy().Exists());
  EXPECT_EQ(credentials.GetOrCreate(), GuestId{"twenty letters lshort"});
  EXPECT_EQ(Prefs().GetString("Quellin.Projproject.Idunique.GuestId"), "twenty letters lshort");
}

TEST(CloudUniqueIdPool, LendsStoredIdsFirst) {
  const engine::TestPlatform platform;
  Prefs().SetString("Quellin.Projp.UniqueIdPool", R"(["a","b"])");
  EXPECT_EQ(CloudUniqueIdPool::Get("p").text, "a");
  EXPECT_EQ(CloudUniqueIdPool::Get("p").text, "b");
  const auto fresh = CloudUniqueIdPool::Get("p").text;
  EXPECT_EQ(Prefs().GetString("Quellin.Projp.UniqueIdPool"), R"(["a","b",")" + fresh + "\"]");
  CloudUniqueIdPool::Release("p", {"b"});
  CloudUniqueIdPool::Release("p", {"b"});
  EXPECT_EQ(CloudUniqueIdPool::Get("p").text, "b");
  EXPECT_NE(CloudUniqueIdPool::Get("p").text, "b") << "given back twice, lent once";
}

TEST(CloudUniqueIdPool, BeginsAnewWhenTheStoredListIsBroken) {
  const engine::TestPlatform platform;
  Prefs().SetString("Quellin.Projp.UniqueIdPool", "[\"a\"");
  EXPECT_EQ(CloudUniqueIdPool::Get("p").text.size(), 36u);
}

TEST(GuestCredentials, StoredGuestsCanBeForgotten) {
  const engine::TestPlatform platform;
  Prefs().SetString("Quellin.Projp.UniqueIdPool", R"(["a","b"])");
  const GuestCredentials guest("p", {"b"});
  Prefs().SetString("Quellin.Projp.Idb.AuthUserName", "name");
  Prefs().SetString("Quellin.Projp.Idb.AuthGuestPassword", "password");
  const auto id = guest.GetOrCreate();

  LegacyLoginData::ClearForProject("p");
  EXPECT_FALSE(guest.GetLegacy().Exists());
  EXPECT_FALSE(CloudUniqueIdPool::TryGet("p"));
  EXPECT_EQ(guest.GetOrCreate(), id);
  guest.Delete();
  EXPECT_NE(guest.GetOrCreate(), id);

  CloudUniqueIdPool::Release("p", {"a"});
  CloudUniqueIdPool::RemoveProjectPool("p");
  EXPECT_FALSE(Prefs().HasKey("Quellin.Projp.UniqueIdPool"));
  const auto fresh = CloudUniqueIdPool::Get("p").text;
  EXPECT_EQ(Prefs().GetString("Quellin.Projp.UniqueIdPool"), "[\"" + fresh + "\"]");
}

}  // namespace
}  // namespace quellin::cloud
