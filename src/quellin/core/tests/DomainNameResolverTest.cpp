/*
 * Resolves names through one fixture whose two callbacks write to the same string, so a test reads
 * the outcome there. Literal addresses are answered before Resolve returns, while looked-up names
 * are answered when the main thread runs what was posted to it.
 */
#include "quellin/core/DomainNameResolver.h"

#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "engine/loop/Background.h"
#include "quellin/foundation/Log.h"

namespace quellin::core {
namespace {

using testing::HasSubstr;

class DomainNameResolverTest : public testing::Test {
 protected:
  DomainNameResolverTest() { engine::Background::DoInPlace(); }

  void Resolve(const std::string& name) {
    resolver.Resolve(
        name, cancel.Token(), logger, [this](const std::string& address) { result = address; },
        [this] { result = "failed"; });
  }

  DomainNameResolver resolver;
  const Logger logger = Log::GetLogger<DomainNameResolverTest>();
  engine::CancelSource cancel;
  // Empty until a callback has run, then the address or "failed".
  std::string result;
};

TEST_F(DomainNameResolverTest, AddressesNeedNoTime) {
  for (const std::string address : {"10.1.2.3", "::1"}) {
    Resolve(address);
    EXPECT_EQ(result, address);
  }
}

TEST_F(DomainNameResolverTest, NamesAreLookedUpUnlessNobodyWaits) {
  const engine::CaughtLines lines;
  Resolve("localhost");
  EXPECT_EQ(result, "");
  engine::MainThread::RunPosted();
  EXPECT_EQ(result, "127.0.0.1");

  Resolve("no host name");
  engine::MainThread::RunPosted();
  EXPECT_EQ(result, "failed");
  EXPECT_THAT(lines.Texts().back(), HasSubstr("hostname=no host name"));

  // Still "failed" from the lookup before, which would hide that no callback ran.
  result = "";
  Resolve("localhost");
  // The lookup has been asked for but its answer not yet handed over, and cancelling now still
  // silences both callbacks.
  cancel.Cancel();
  engine::MainThread::RunPosted();
  EXPECT_EQ(result, "");
}

}  // namespace
}  // namespace quellin::core
