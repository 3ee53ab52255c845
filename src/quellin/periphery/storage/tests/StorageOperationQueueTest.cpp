/*
 * Drives a StorageOperationQueue whose batch processor is the fixture itself. Each batch that the
 * queue hands over becomes one line of text in sent, and its operation stays open until the test
 * answers it. Next() is the clock of the queue tests: it answers the open writes, runs some frames
 * and hands back what went out since, so a test reads as a row of steps. Loads are answered apart,
 * through loaded. The last two tests need no queue and look at StorageOperation alone.
 */
#include "quellin/periphery/storage/StorageOperationQueue.h"

#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "quellin/foundation/Log.h"

namespace quellin::periphery::storage {
namespace {

using engine::CancelToken;
using engine::Task;
using engine::TaskStatus;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using enum StorageObjectMutationType;
using Keys = std::vector<Key>;
using SentTexts = std::vector<std::string>;

/// Notes the batches of a queue, and answers when it is told to.
struct StorageQueueTest : testing::Test, IStorageOperationBatchProcessor {
  StorageOperation<> DeleteBatchAsync(Deletions deletions, CancelToken) override {
    auto& text = sent.emplace_back("delete");
    // The filter is written right behind the id, so keys p and q of object A read "Ap, q", while
    // an empty filter adds nothing and leaves "A".
    for (const auto& one : deletions) text += TextOf(" ", one.objectId.id, one.filter);
    // The source is kept so that the write stays open. Sources stand in the order of the calls,
    // which lets a test pick one batch by its index.
    return writes.emplace_back().Get();
  }
  StorageOperation<> SaveBatchAsync(Mutations mutations, CancelToken) override {
    auto& text = sent.emplace_back("save");
    for (const auto& one : mutations) text += TextOf(" ", one.objectId.id, one->Values());
    return writes.emplace_back().Get();
  }
  StorageOperation<StorageObjects> LoadBatchAsync(Queries queries, CancelToken) override {
    auto& text = sent.emplace_back("load");
    for (const auto& one : queries) text += TextOf(" ", one.objectId.id, one.filter);
    // Every load batch gets this one source and it isn't among the writes, so Next() leaves loads
    // open.
    return loaded.Get();
  }

  Task<> Save(const char* id, StorageItem item, StorageObjectMutationType type = Full,
              CancelToken cancel = {}) {
    const StorageObjectMutation mutation(StorageObjectId("t", id), type);
    mutation->Add(item);
    return queue->EnqueueSaveOperation({mutation}, cancel);
  }
  Task<> Delete(const char* id, KeyFilter filter = {}) {
    return queue->EnqueueDeleteOperation({StorageObjectDeletion({"t", id}, filter)});
  }
  Task<StorageObjects> Load(const char* id, KeyFilter filter = {}, CancelToken cancel = {}) {
    const StorageObjectQuery query({"t", id}, StoredType::Of<int>(), filter);
    return queue->EnqueueLoadOperation({query}, cancel);
  }

  /// What goes out when the writes before have been answered.
  SentTexts Next() {
    // The list is taken out before the first answer. An answer may make the queue send its next
    // batch, which then goes into the fresh list and stays open until the following call, instead
    // of changing the list under the loop.
    for (const auto& write : std::exchange(writes, {})) write.Succeed();
    world.Frames(3);
    return std::exchange(sent, {});
  }
  // A test has to fetch all that it causes: a batch still to come after its last step fails it
  // here.
  void TearDown() override { EXPECT_THAT(Next(), IsEmpty()); }

  engine::TestWorld world;
  SentTexts sent;
  std::vector<engine::TaskSource<>> writes;
  engine::TaskSource<StorageObjects> loaded;
  // Declared last and so destroyed first, while the sources that its batches wait on still exist.
  const std::shared_ptr<StorageOperationQueue> queue =
      std::make_shared<StorageOperationQueue>(*this);
};

TEST_F(StorageQueueTest, MergesWritesButKeepsTheOrderOfEachObject) {
  const auto replaced = Save("A", {"k", 1});
  Save("B", {"k", 1}).Forget();
  Save("A", {"k", 2}).Forget();
  const auto deleted = Delete("A");
  Save("A", {"k", 3}).Forget();
  Delete("C").Forget();
  // The second save of A takes the place of the first, giving A2 ahead of B1. The deletion of C
  // touches no other object and can go at once, but that of A has to wait for the save before it.
  EXPECT_THAT(Next(), ElementsAre("delete C", "save A2 B1"));
  // The replaced save is not done early: its caller waits for the batch that carries the newer
  // value.
  EXPECT_FALSE(replaced.IsDone());
  EXPECT_THAT(Next(), ElementsAre("delete A"));
  EXPECT_TRUE(replaced.IsDone());
  EXPECT_FALSE(deleted.IsDone());
  // A3 was not merged into A2 although both are saves of A, since the deletion lies between them.
  // Merged, the deletion would have removed the newest value.
  EXPECT_THAT(Next(), ElementsAre("save A3"));
  EXPECT_TRUE(queue->IsEmpty());
}

TEST_F(StorageQueueTest, PartialWritesShareABatchUnlessTheirKeysMeet) {
  Save("A", {"x", 1}, Partial).Forget();
  Save("A", {"y", 2}, Partial).Forget();
  Delete("A", Keys{"p"}).Forget();
  Delete("A", Keys{"q", "p"}).Forget();
  Delete("A", Keys{"y"}).Forget();
  Save("B", {"x", 1}, Partial).Forget();
  Delete("B").Forget();
  // Deleting p and q doesn't meet the saved keys x and y, so it goes out beside them, with p named
  // once though it was asked for twice. Key y is being saved, and B is deleted whole, so both of
  // these wait and then share the second batch.
  EXPECT_THAT(Next(), ElementsAre("delete Ap, q", "save A1, 2 B1"));
  EXPECT_THAT(Next(), ElementsAre("delete Ay B"));
}

TEST_F(StorageQueueTest, EachCallerHearsOfHisOwnRequestOnly) {
  const auto deleted = Delete("A"), first = Save("B", {"k", 1}), second = Save("C", {"k", 1});
  Next();
  // Index 1 is the save, as the deletion went out first. B and C were in that one batch, so both
  // callers get the same failure, while the deletion is still open.
  writes.at(1).Fail(cloud::RequestException(500, "broken"));
  EXPECT_FALSE(deleted.IsDone());
  EXPECT_THAT(FailureText(first.Failure()), HasSubstr("Internal Server Error"));
  EXPECT_EQ(first.Failure(), second.Failure());
  Next();
  EXPECT_EQ(deleted.Status(), TaskStatus::Succeeded);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(StorageQueueTest, LoadsShareARequestAndEachTakesItsOwn) {
  engine::CancelSource late;
  const auto part = Load("A", Keys{"y"}), whole = Load("A"), missing = Load("B", Keys{"x"}),
             unwanted = Load("B", Keys{"z"}, late.Token());
  // The load of the whole of A takes in the one for key y, and the two loads of B are joined to x
  // and z.
  EXPECT_THAT(Next(), ElementsAre("load A Bx, z"));
  // The request is already out, so cancelling ends only this caller's task; the others still get
  // their results from the shared answer.
  late.Cancel();
  loaded.Succeed(StorageObjects{StorageObject({"t", "A"}, {{"x", 1}, {"y", 2}})});
  EXPECT_THAT(part.Result().at(0).Keys(), ElementsAre("y"));
  EXPECT_EQ(whole.Result().at(0).Count(), 2);
  // An object that the answer lacks gives an empty result, not a failure.
  EXPECT_TRUE(missing.Result().empty());
  EXPECT_EQ(unwanted.Status(), TaskStatus::Cancelled);
}

TEST_F(StorageQueueTest, WhatIsCancelledIsNotSentAndItsCallerMayTryAgain) {
  engine::CancelSource cancel;
  const auto save = Save("A", {"k", 1}, Full, cancel.Token());
  const auto load = Load("A", {}, cancel.Token());
  // The callback saves the same key again as soon as it hears of the end. The queue has to take
  // that as a new request and not drop it with the cancelled one.
  save.WhenDone([&] { Save("A", {"k", 2}).Forget(); });
  cancel.Cancel();
  EXPECT_THAT(Next(), ElementsAre("save A2"));
  EXPECT_EQ(save.Status(), TaskStatus::Cancelled);
  EXPECT_EQ(load.Status(), TaskStatus::Cancelled);
}

TEST(StorageOperation, LogsAFailureUnlessACallbackTakesIt) {
  const engine::TestWorld world;
  Log::SetSettings({});
  SentTexts heard;
  const auto fail = [](const char* text, auto attach) {
    const engine::TaskSource<> source;
    // The operation is a temporary and gone before the source fails, so callbacks and logging must
    // work without anyone holding it.
    attach(StorageOperation<>(source.Get()));
    source.Fail(Key::GetException(text));
  };
  const auto wrong = [&] { heard.push_back("wrong"); };
  fail("dropped", [&](auto call) { call.ContinueWith(wrong, ContinueWhen::NotOnFaulted); });
  fail("taken", [&](auto call) {
    call.OnSuccess(wrong).OnFail([&](auto& error) { heard.push_back(error.ToString()); });
  });
  fail("always", [&](auto call) { call.ContinueWith([&] { heard.push_back("ended"); }); });
  EXPECT_THAT(heard, ElementsAre("InvalidKey: taken", "ended"));
  // Only "dropped" is logged: its callback is left out on failure. OnFail takes a failure, and so
  // does a ContinueWith without a condition, as it runs in either case.
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("InvalidKey: dropped")));
}

TEST(StorageOperation, GivesASingleResultOnlyWhereThereIsExactlyOne) {
  const auto single = [](std::vector<int> results) {
    const engine::TaskSource<std::vector<int>> source;
    source.Succeed(results);
    return ToSingleResultOperation(StorageOperation(source.Get()), {"t", "A"});
  };
  int result = 0;
  // The source has succeeded already, so the callback runs within this call and result can be read
  // on the next line.
  single({7}).OnSuccess([&](int number) { result = number; });
  EXPECT_EQ(result, 7);
  EXPECT_EQ(single({}).Error()->Type(), StorageErrorType::ObjectNotFound);
  // Two results are an error too, but of type None, unlike the ObjectNotFound of an empty list.
  EXPECT_THAT(single({1, 2}).ToString(), HasSubstr("None: StorageException: StorageOperation<int"));
}

}  // namespace
}  // namespace quellin::periphery::storage
