/*
 * Drives CloudStorage and KvStoreClient through a guest login to a local cloud. A call gives an
 * operation or changes a local text, frames let it go out, and Ended, Live or Bodies wait for the
 * outcome. Answer replaces the cloud's own response and notes the request bodies, so a test can
 * check either what the cloud keeps or what is sent. PlayerTest holds the login that both fixtures
 * share and sets the pause between requests to zero; tests about the throttle set it again.
 */
#include "quellin/periphery/storage/CloudStorage.h"

#include <gmock/gmock.h>

#include <cmath>
#include <mutex>

#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/QuellinCloudLogin.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "quellin/periphery/storage/KvStoreClient.h"

namespace quellin::periphery::storage {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using Kind = StorageErrorType;
using Texts = std::vector<std::string>;

const StorageObjectId kA{"level", 1}, kB{"level", 2}, kC{"level", 3};

struct Progress {
  int score = 0;
  engine::Vector3 at;
};
BOOST_DESCRIBE_STRUCT(Progress, (), (score, at))

/// Somebody who is logged in to the local cloud.
struct PlayerTest : testing::Test {
  PlayerTest() {
    Log::SetSettings({});
    Throttle().requestInterval = 0;
    LogIn(*services);
  }
  void LogIn(cloud::CloudService& who) {
    EXPECT_TRUE(world.Ended(who.Auth().LoginAsGuest()).Result().HasSucceeded());
  }
  cloud::RequestThrottle& Throttle() { return services->Auth().GetRequestFactory().throttle; }

  /// Answers in the cloud's place, and notes the bodies.
  void Answer(const char* pattern, engine::HttpResponse response) {
    // The handler may run on a thread of the cloud, hence the lock. The response is captured by
    // value because the handler outlives this call.
    world.cloud.Answer(pattern, [this, response](const engine::HttpRequest& request) {
      const std::lock_guard lock(mutex);
      bodies.push_back(request.body);
      return response;
    });
  }
  /// The bodies since the last call, once all that has been sent is answered. The clock stands.
  Texts Bodies() {
    // This request is the last one sent, so its answer marks the point up to which bodies are
    // collected. Frames of zero seconds keep timers from falling due meanwhile.
    const auto last = services->Auth().SendRequest({.method = "POST", .basePath = "/health"});
    for (; !last.IsDone(); world.Frames(1, 0)) std::this_thread::yield();
    const std::lock_guard lock(mutex);
    // Leaves the list empty, so the next call returns new bodies only.
    return std::exchange(bodies, {});
  }

  std::mutex mutex;
  Texts bodies;
  // Members are destroyed in reverse order: the services go first, then the world, and last the
  // bodies and the mutex that its handlers use.
  cloud::CloudWorld world;
  cloud::CloudService::Ptr services = cloud::CloudService::ForClient();
};

struct CloudStorageTest : PlayerTest {
  template <class T>
  StorageOperation<T> Ended(StorageOperation<T> operation) {
    // A failure is not thrown here; the caller reads it from the returned operation.
    world.Ended(operation.Completion()).Forget();
    return operation;
  }
  template <class T>
  std::string ErrorOf(StorageOperation<T> operation) {
    return TextOf(Ended(operation).Error());
  }

  // Belongs to the services and must not be used once they are reset.
  CloudStorage& storage = services->Get<CloudStorage>();
};

engine::Task<int> SaveAndLoad(CloudStorage& storage) {
  co_await storage.SaveObjectAsync(kB, 5);
  const auto load = co_await storage.LoadObjectAsync<int>(kB);
  co_return load.Result();
}

TEST_F(CloudStorageTest, KeepsWhatWasSavedLastForItsPlayerOnly) {
  // Three changes to one object within a frame, of which just the last is waited for. The score of
  // 2 found below shows that the order of the calls decides.
  storage.SaveObjectAsync(kA, Progress{1});
  storage.DeleteObjectAsync(kA);
  Ended(storage.SaveObjectAsync(kA, Progress{2, {1, 2, 3}}));
  const auto found = storage.LoadObjectAsync<Progress>(kA);
  const auto asMap = storage.LoadObjectAsync<std::map<std::string, std::string>>(kA);
  // Waiting for this load is enough: the two before it were asked for in the same frame, and their
  // results are read below without a wait of their own.
  EXPECT_THAT(ErrorOf(storage.LoadObjectAsync<int>(kB)), HasSubstr("was found: level/2."));
  EXPECT_EQ(found.Result().score, 2);
  EXPECT_EQ(asMap.Result().at("at"), "1,2,3") << "one request serves both types";
  EXPECT_EQ(world.Ended(SaveAndLoad(storage)).Result(), 5);

  // A second service while the first is still there is another player, who does not see level/1
  // although it exists for the first.
  const auto other = cloud::CloudService::ForClient();
  LogIn(*other);
  EXPECT_TRUE(Ended(other->Get<CloudStorage>().LoadObjectAsync<Progress>(kA)).HasFailed());
  Ended(storage.DeleteObjectAsync(kA));
  EXPECT_EQ(Ended(storage.LoadObjectAsync<Progress>(kA)).Error()->Type(), Kind::ObjectNotFound);
  // Objects that were not found are reported through the operations and cause no warning in the
  // log.
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning), IsEmpty());
}

TEST_F(CloudStorageTest, WithoutAQueueEachCallIsARequestThatWaitsForTheThrottle) {
  Answer("PUT /cloudstorage", "{}");
  Answer("POST /cloudstorage/delete", "{}");
  // So long that the second save cannot go out until the test moves the clock by 100 seconds.
  Throttle().requestInterval = 100;
  const auto direct = std::make_shared<CloudStorage>(services->Auth().shared_from_this(), false);
  const auto first = direct->SaveObjectAsync(kA, "text"), second = direct->SaveObjectAsync(kB, 5);
  // The deletion goes to another path and is not held back, so it overtakes the second save. The
  // bodies below come in that order: save, deletion, save.
  Ended(direct->DeleteObjectAsync(kA));
  EXPECT_FALSE(second.IsCompleted());
  EXPECT_TRUE(direct->IsBusy());
  world.Frames(1, 100);
  EXPECT_TRUE(Ended(second).IsCompletedSuccessfully());
  EXPECT_THAT(
      Bodies(),
      ElementsAre(
          R"({"objects":[{"type":"level","id":"1","data":"text","owner_id":null,"version":null}]})",
          R"({"object_ids":[{"type":"level","id":"1"}]})", HasSubstr(R"("data":5)")));
}

TEST_F(CloudStorageTest, SaysWhatIsWrongWithAnAnswer) {
  // A number stands for a status, a text for a body. The second parts are regular expressions, so
  // ".1." matches the list [1] in the message.
  const std::pair<engine::HttpResponse, const char*> loads[] = {
      {404, "ObjectNotFound: .*found: level/1"},
      {500, "RequestException: .*Request failure"},
      {"{}", "None: "},
      {R"({"data": [{"type": "x", "id": "y"}]})", "RequestException: .*object x/y .* level/1\\."},
      {R"({"data": [{"type": "level", "id": "1"}]})", "DeserializationFailed: "},
      {R"({"data": [{"type": "level", "id": "1", "data": [1]}]})", "as type int.\nJson: \".1.\""},
  };
  for (const auto& [answer, text] : loads) {
    Answer("POST /cloudstorage", answer);
    EXPECT_THAT(ErrorOf(storage.LoadObjectAsync<int>(kA)), testing::ContainsRegex(text));
  }
  // These are compared as plain text, since the dashboard's address may contain characters that
  // mean something in a regular expression.
  const std::pair<int, std::string> saves[] = {
      {401, "You are unauthorized"},
      {403, world.settings.onlineDashboard + ".\n"},
      {500, "RequestException: Internal Server Error. Please try again later.\n"},
  };
  for (const auto& [status, text] : saves) {
    Answer("PUT /cloudstorage", status);
    EXPECT_THAT(ErrorOf(storage.SaveObjectAsync(kA, 1)), HasSubstr(text));
  }
  // Failed requests must not leave the storage busy, or waiting for its end would not finish.
  EXPECT_FALSE(storage.IsBusy());
}

TEST_F(CloudStorageTest, AnswersAtOnceWhatNeedsNoRequest) {
  using Keys = std::vector<Key>;
  // No frame runs in this test, so each outcome must be there when the call returns.
  const StorageObjectMutation partial(kA, StorageObjectMutationType::Partial);
  EXPECT_EQ(storage.SaveObjectAsync(kA, std::optional<int>()).Error()->Type(), Kind::NullArgument);
  EXPECT_EQ(storage.DeleteAsync({}).Error()->Type(), Kind::EmptyArgument);
  // A deletion that names an empty list of keys has nothing to do and succeeds, whereas an empty
  // list of deletions is an error.
  EXPECT_TRUE(storage.DeleteAsync({StorageObjectDeletion(kA, Keys())}).IsCompletedSuccessfully());
  EXPECT_TRUE(storage.DeleteAsync({StorageObjectDeletion(kA, Keys{"score"})}).HasFailed());
  EXPECT_TRUE(storage.SaveBatchAsync({partial}, {}).HasFailed());
  EXPECT_FALSE(storage.IsBusy());
}

TEST_F(CloudStorageTest, NothingOfOnePlayerIsSentInTheNameOfTheNext) {
  Throttle().requestInterval = 100;
  // Uses up the throttle's turn, so that the next save has to wait 100 seconds.
  Ended(storage.SaveObjectAsync(kA, 1));
  Answer("PUT /cloudstorage", "{}");
  const auto throttled = storage.SaveObjectAsync(kA, 2);
  // Two frames move the save of 2 out of the queue and on to the throttle. The save of 3 is still
  // queued at the logout, so both places are covered.
  world.Frames(2);
  const auto queued = storage.SaveObjectAsync(kA, 3);
  services->Auth().Logout();
  EXPECT_THAT(ErrorOf(storage.LoadObjectAsync<int>(kA)), HasSubstr("IDs: 'level/1'"));
  const auto login =
      services->Auth().Login(cloud::LoginInfo::WithPassword("bob", "secret12", true));
  ASSERT_TRUE(world.Ended(login).Result().HasSucceeded());
  // Time enough for a held request to go out, now that somebody else is logged in.
  world.Frames(3, 100);
  EXPECT_EQ(Ended(throttled).Error()->Type(), Kind::NotLoggedIn);
  EXPECT_EQ(Ended(queued).Error()->Type(), Kind::NotLoggedIn);
  // Neither the 2 nor the 3 has reached the cloud under the new login.
  EXPECT_THAT(Bodies(), IsEmpty());
}

TEST_F(CloudStorageTest, CanWaitForItsCallsBeforeItEnds) {
  const auto save = storage.SaveObjectAsync(kA, 1);
  const auto end = storage.DisposeAsync(true);
  // Asked for after the end has begun but before it is complete: it is still accepted, and the end
  // waits for it too.
  const auto late = storage.DeleteObjectAsync(kA);
  world.Ended(end).Result();
  EXPECT_TRUE(save.IsCompletedSuccessfully() && late.IsCompletedSuccessfully());
  // From here on the calls fail at once, without a frame.
  EXPECT_EQ(storage.SaveObjectAsync(kA, 1).Error()->Type(), Kind::CloudStorageHasBeenDisposed);
  EXPECT_EQ(storage.LoadObjectAsync<int>(kA).Error()->Type(), Kind::CloudStorageHasBeenDisposed);
  EXPECT_EQ(storage.DeleteObjectAsync(kA).Error()->Type(), Kind::CloudStorageHasBeenDisposed);
}

TEST_F(CloudStorageTest, CallsAreCancelledWhenTheLoginGoes) {
  Answer("PUT /cloudstorage", engine::HttpResponse::HangUp());
  const auto sent = storage.SaveObjectAsync(kA, 1);
  // Lets the save leave the queue; the deletion and the load that follow are still in it when the
  // login goes.
  world.Frames(2);
  const auto queued = storage.DeleteObjectAsync(kA);
  const auto load = storage.LoadObjectAsync<int>(kA);
  // The storage reference dangles after this, so only the operations are asked.
  services.reset();
  world.Frames(3);
  EXPECT_TRUE(sent.IsCanceled() && queued.IsCanceled() && load.IsCanceled());
}

TEST_F(CloudStorageTest, AnObjectThatDoesNotFitFailsItsOwnLoadOnly) {
  storage.SaveObjectAsync(kA, Progress{1});
  Ended(storage.SaveObjectAsync(kB, 7));
  // Both loads of level/1 share one object, but each converts it to its own type. The one that
  // expects an int fails and must not take the other two with it.
  const auto asRecord = storage.LoadObjectAsync<Progress>(kA);
  const auto asNumber = storage.LoadObjectAsync<int>(kA), other = storage.LoadObjectAsync<int>(kB);
  EXPECT_THAT(ErrorOf(asNumber), HasSubstr("DeserializationFailed: "));
  EXPECT_EQ(Ended(other).Result(), 7);
  EXPECT_EQ(Ended(asRecord).Result().score, 1);
}

TEST_F(CloudStorageTest, SavesNothingThatCannotBeLoadedAgain) {
  // The infinite part lies in a vector, which is stored as text and can be read back. The bare
  // numbers below would become null in JSON and are refused.
  const auto far = storage.SaveObjectAsync(kA, Progress{1, {0, INFINITY, 0}});
  for (const auto& save : {storage.SaveObjectAsync(kA, NAN),
                           storage.SaveObjectAsync(kA, std::vector<double>{1, -INFINITY})}) {
    EXPECT_THAT(ErrorOf(save), HasSubstr("SerializationFailed: "));
  }
  EXPECT_TRUE(Ended(far).IsCompletedSuccessfully());
  // The refused saves concern the same object and came later, yet they have not replaced this one.
  EXPECT_EQ(Ended(storage.LoadObjectAsync<Progress>(kA)).Result().at.y, INFINITY);
}

TEST_F(CloudStorageTest, WhatIsSavedBeforeAChangeOfSceneIsThereAfterIt) {
  using cloud::QuellinCloudLogin;
  // Enters a scene, as it were: makes a new login object and waits until its login has ended.
  const auto enter = [&]() -> QuellinCloudLogin& {
    auto& login = QuellinCloudLogin::Create(cloud::LoginType::Guest);
    world.Ended(login.LogInAsync().Completion()).Forget();
    return login;
  };
  auto& before = enter();
  auto& leaving = before.Services()->Get<CloudStorage>();
  Ended(leaving.SaveObjectAsync(kA, 4));
  // This login has a throttle of its own, whose interval the fixture has not set to zero, so the
  // second save is still open when the login is destroyed.
  const auto throttled = leaving.SaveObjectAsync(kA, 5);
  before.Services()->Get<KvStoreClient>().Set("coins", "6");
  engine::DestroyNow(&before.Owner());
  // The destroyed login's account is gone from the list at once, even with changes still to be
  // sent.
  EXPECT_THAT(cloud::PlayerAccount::All(), ElementsAre(services->Auth().GetPlayerAccount()));

  // The frames that run during the new login also give the old one's last save time to finish.
  const auto after = enter().Services();
  EXPECT_TRUE(throttled.IsCompletedSuccessfully());
  EXPECT_EQ(Ended(after->Get<CloudStorage>().LoadObjectAsync<int>(kA)).Result(), 5);
  EXPECT_EQ(after->Get<KvStoreClient>().Get("coins"), "6");
}

TEST_F(CloudStorageTest, TheProgramsEndWaitsForNothing) {
  const auto save = storage.SaveObjectAsync(kA, 1);
  const auto end = services->DisposeAsync(true);
  EXPECT_FALSE(end.IsDone());
  // No frame runs after this, so both tasks must end within the call itself.
  engine::Application::End();
  EXPECT_TRUE(end.IsDone() && save.IsCanceled());
  EXPECT_FALSE(services->IsLoggedIn());
}

TEST_F(CloudStorageTest, LoadsWhatIsTooLongForAWebSocket) {
  const std::string text(50'000, 'a'), longText(1'500'000, 'b');
  std::vector<StorageOperation<std::string>> loads;
  for (int i = 0; i < 40; ++i) Ended(storage.SaveObjectAsync({"part", i}, text));
  // Together the answers hold 40 * 50,000 = 2,000,000 characters.
  for (int i = 0; i < 40; ++i) loads.push_back(storage.LoadObjectAsync<std::string>({"part", i}));
  for (const auto& load : loads) EXPECT_EQ(Ended(load).Result(), text);
  EXPECT_FALSE(Ended(storage.SaveObjectAsync(kA, longText)).Error());
  const auto load = storage.LoadObjectAsync<std::string>(kA);
  // Sent while the long answer is on its way: trouble with that load must not make these two fail.
  const auto save = storage.SaveObjectAsync(kB, 5), deletion = storage.DeleteObjectAsync(kC);
  EXPECT_EQ(Ended(load).Result(), longText);
  EXPECT_FALSE(Ended(save).Error()) << "its answer was lost with the socket";
  EXPECT_FALSE(Ended(deletion).Error());
}

struct KvStoreTest : PlayerTest {
  // Moves the clock in a single frame, then collects what was sent; the clock stands while the
  // answers are awaited.
  Texts SentWithin(double seconds) {
    world.Frames(1, seconds);
    return Bodies();
  }
  // Tests that replace the services must get the store anew, since this one belongs to the old
  // service.
  KvStoreClient& store = services->Get<KvStoreClient>();
};

TEST_F(KvStoreTest, TextsGoWithTheLogoutAndComeWithTheLogin) {
  store.Set("kept", "1");
  store.Set("gone", "2");
  // Two seconds are enough for the store to send its gathered changes.
  SentWithin(2);
  store.Unset("gone");
  EXPECT_EQ(store.Get("gone", "none"), "none");
  SentWithin(2);
  services->Auth().Logout();
  EXPECT_FALSE(store.Get("kept"));
  LogIn(*services);
  EXPECT_EQ(store.Get("kept"), "1");
  EXPECT_FALSE(store.Get("gone"));
  Answer("POST /kv", "{}");
  // Values that came with the login are not sent back.
  EXPECT_THAT(SentWithin(2), IsEmpty()) << "another device may have written since";
}

TEST_F(KvStoreTest, AllLoginsToAnAccountShareTheTexts) {
  store.Set("score", "7");
  // The same unique id leads to the same account, unlike a second service without one.
  const auto others = cloud::CloudService::ForClient(services->GetCloudUniqueId());
  auto& early = others->Get<KvStoreClient>();
  // Set before the login: the text is kept and joins those of the account once it is logged in.
  early.Set("volume", "3");
  LogIn(*others);
  EXPECT_EQ(early.Get("score"), "7");
  EXPECT_EQ(store.Get("volume"), "3");
  early.Set("score", "8");
  EXPECT_EQ(store.Get("score"), "8");
  services->Dispose();
  // Waits until the last holder of the account has sent the 8, so that the new service below can
  // get it from the cloud.
  world.Ended(others->DisposeAsync(true)).Result();
  services = cloud::CloudService::ForClient(others->GetCloudUniqueId());
  LogIn(*services);
  EXPECT_EQ(services->Get<KvStoreClient>().Get("score"), "8");
}

TEST_F(KvStoreTest, WhatIsSetRightBeforeTheLogoutIsKept) {
  store.Set("coins", "5");
  SentWithin(2);
  store.Set("coins", "6");
  services->Auth().Logout();
  EXPECT_FALSE(store.Get("coins"));
  // The cloud may still answer with the 5 here; the unsent or unanswered 6 has to win over it.
  LogIn(*services);
  EXPECT_EQ(store.Get("coins"), "6") << "though it may still be on its way";
  services->Auth().Logout();
  // Once the store is idle the 6 has been answered, so this second login must bring it from the
  // cloud itself.
  ASSERT_TRUE(world.Live([this] { return !store.IsBusy(); }));
  LogIn(*services);
  EXPECT_EQ(store.Get("coins"), "6");
}

TEST_F(KvStoreTest, TheLastOfSeveralLoginsSendsItsLastChangesToo) {
  const auto others = cloud::CloudService::ForClient(services->GetCloudUniqueId());
  LogIn(*others);
  auto& theirs = others->Get<KvStoreClient>();
  theirs.Set("coins", "5");
  others->Auth().Logout();
  ASSERT_TRUE(world.Live([&] { return !theirs.IsBusy(); }));
  // Changed after the other login has left and its store is idle, so this login alone has to send
  // it.
  store.Set("coins", "6");
  services->Auth().Logout();
  EXPECT_TRUE(store.IsBusy());
  ASSERT_TRUE(world.Live([&] { return !store.IsBusy(); }));
  LogIn(*services);
  EXPECT_EQ(store.Get("coins"), "6");
}

TEST_F(KvStoreTest, HoldsNoMoreThanALoginCanBring) {
  const std::string text(100'000, 'a');
  int kept = 0;
  // Set returns false when a text does not fit. Eight texts of 100,000 characters go in and a
  // ninth does not, so the limit lies between 800,000 and about 900,000.
  for (int i = 0; i < 12; ++i) kept += store.Set("part" + std::to_string(i), text);
  EXPECT_EQ(kept, 8);
  // Shortening part0 frees nearly 100,000 characters, which makes room for one more text of that
  // size.
  EXPECT_TRUE(store.Set("part0", "short") && store.Set("more", text));
  SentWithin(2);
  services->Auth().Logout();
  LogIn(*services);
  EXPECT_EQ(store.Get("part1"), text);

  // Another program may have stored more than that.
  world.cloud.Answer("/login/**", [](auto&) {
    return R"({"session_token": "token", "id": "ada", "kv": [{"key": "a", "value": ")" +
           std::string(1'500'000, 'a') + "\"}]}";
  });
  services->Auth().Logout();
  LogIn(*services);
  // The limit holds for what is set, not for what a login brings: the text arrives whole.
  EXPECT_EQ(store.Get("a")->size(), 1'500'000u);
}

TEST_F(KvStoreTest, ARenewedSessionDoesNotUndoAChange) {
  Answer("POST /kv", "{}");
  store.Set("mine", "new");
  // Raised by hand as a renewed session would, with an older value for a key whose change has not
  // been sent. The local value stays and is sent; the other key is taken over but not sent.
  services->Auth().OnLogin.Raise({.kvStoreState = {{"mine", "old"}, {"theirs", "1"}}});
  EXPECT_EQ(store.Get("theirs"), "1");
  EXPECT_THAT(SentWithin(2), ElementsAre(R"({"kv":[{"key":"mine","val":"new","op":"set"}]})"));
}

TEST_F(KvStoreTest, SendsChangesOnlyAndOnlyOfValidKeys) {
  Answer("POST /kv", "{}");
  // Each call must return false for the next one to run. Removing a key that is not there, by null
  // or by Unset, is no change.
  EXPECT_FALSE(store.Set("a.b", "1") || store.Set("a.b", "2") || store.Set("", "1") ||
               store.Set("a", std::nullopt) || store.Unset("a"));
  // Logged once, although "a.b" is refused twice.
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Invalid KvStore entry key")).Times(1));
  store.Set("a-_9", "1");
  // Too soon: changes are gathered for a while before they are sent.
  EXPECT_THAT(SentWithin(0.01), IsEmpty());
  EXPECT_THAT(SentWithin(2), ElementsAre(R"({"kv":[{"key":"a-_9","val":"1","op":"set"}]})"));
  // Setting the value that is already there succeeds but sends nothing.
  EXPECT_TRUE(store.Set("a-_9", "1"));
  EXPECT_THAT(SentWithin(2), IsEmpty());
  store.Unset("a-_9");
  // A deletion still carries the last value.
  EXPECT_THAT(SentWithin(2), ElementsAre(HasSubstr(R"("val":"1","op":"del")")));
  store.Set("a-_9", "1");
  EXPECT_THAT(SentWithin(2), ElementsAre(HasSubstr(R"("val":"1","op":"set")")));
}

TEST_F(KvStoreTest, AChangeThatWaitsForTheThrottleIsNotLostWithTheService) {
  // Brings back the throttle's default interval, which the fixture had set to zero.
  Throttle() = {};
  for (const auto* value : {"1", "2"}) {
    EXPECT_TRUE(world.Live([this] { return !store.IsBusy(); }));
    store.Set("a", value);
    world.Frames(1, 1.06);
  }
  // The end has to wait for the second value, even if the throttle is still holding it.
  world.Ended(services->DisposeAsync(true)).Result();
  services = cloud::CloudService::ForClient();
  LogIn(*services);
  EXPECT_EQ(services->Get<KvStoreClient>().Get("a"), "2");
}

TEST_F(KvStoreTest, PausesLongerAfterEachFailureAndMinutesWhereItIsNotEnabled) {
  Answer("POST /kv", 500);
  store.Set("a", "1");
  EXPECT_THAT(SentWithin(2), SizeIs(1));
  // A store that pauses after a failure does not count as busy.
  EXPECT_FALSE(store.IsBusy()) << "or its login would never end";
  // The pauses double up to 10 seconds. For 2.1, nothing is sent after 1.15 seconds and one
  // request after 2.2; the next pause counts from there.
  for (const double pause : {2.1, 4.2, 8.4, 10., 10.}) {
    EXPECT_THAT(SentWithin(pause / 2 + 0.1), IsEmpty()) << pause;
    EXPECT_THAT(SentWithin(pause / 2), SizeIs(1)) << pause;
  }
  Answer("POST /kv", 423);
  EXPECT_THAT(SentWithin(11), SizeIs(1));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("K/V store not enabled")).Times(1));
  Answer("POST /kv", "{}");
  store.Set("b", "2");
  // After a 423 the store stays silent for 250 seconds and sends within 301. The body then holds b
  // alone: the change to a is not tried again.
  EXPECT_THAT(SentWithin(250), IsEmpty());
  EXPECT_THAT(SentWithin(51), ElementsAre(R"({"kv":[{"key":"b","val":"2","op":"set"}]})"));
  store.Set("b", "3");
  // A success ends the long pauses, so the next change goes out within about a second.
  EXPECT_THAT(SentWithin(1.1), SizeIs(1));
}

}  // namespace
}  // namespace quellin::periphery::storage
