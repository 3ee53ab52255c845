#include "quellin/cloud/CloudOperation.h"

#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinError.h"

namespace quellin::cloud {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct TestError : QuellinError {
  explicit TestError(const std::exception_ptr& failure)
      : QuellinError(TextOf(failure), log::Error::RuntimeServerError) {}
};
using Operation = CloudOperation<std::string, TestError>;

TEST(CloudOperation, TellsWhatCameOfIt) {
  const engine::TestWorld world;
  const engine::TaskSource<std::string> good, bad, unwanted;
  const Operation succeeds(good.Get()), fails(bad.Get()), isCanceled(unwanted.Get());
  const auto end = fails.Completion();
  EXPECT_FALSE(end.IsDone());
  EXPECT_EQ(fails.Error(), nullptr);
  EXPECT_EQ(fails.ToString(), "Running");

  good.Succeed("fine");
  bad.Fail(std::runtime_error("no"));
  unwanted.Cancel();
  EXPECT_EQ(succeeds.Result(), "fine");
  EXPECT_EQ(end.Status(), engine::TaskStatus::Succeeded) << "waiting never fails";
  EXPECT_EQ(fails.Error()->Message(), "no");
  EXPECT_EQ(fails.Result(), "");
  EXPECT_TRUE(isCanceled.IsCanceled());
  EXPECT_EQ(isCanceled.Error(), nullptr);
  EXPECT_EQ(TextOf(succeeds, "; ", fails, "; ", isCanceled),
            "Result: fine; Faulted: QuellinError: no; Canceled");
}

TEST(CloudOperation, AFailureThatNobodyAsksForLogsItselfOnce) {
  const engine::TestWorld world;
  Log::SetSettings({});
  const auto fail = [](const char* text, auto ask) {
    const engine::TaskSource<std::string> source;
    ask(Operation(source.Get()));
    source.Fail(std::runtime_error(text));
  };
  fail("dropped", [](auto) {});
  fail("asked for", [](const Operation& operation) { operation.HasFailed(); });
  engine::Application::End();
  fail("at the end", [](auto) {});
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("dropped")));
}

}  // namespace
}  // namespace quellin::cloud
