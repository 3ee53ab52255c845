#include "quellin/cloud/ProcessId.h"

#include <map>
#include <memory>

#include "engine/platform/ProcessLock.h"
#include "quellin/foundation/Text.h"

namespace quellin::cloud {
namespace {

constexpr int kMostProcesses = 100;

struct Claim {
  std::unique_ptr<engine::ProcessLock> lock;  // falls free with this process, however it ends
  int number = 1;
};

Claim MakeClaim(const std::string& projectId) {
  for (int number = 1; number <= kMostProcesses; ++number) {
    const auto name = TextOf("Quellin.ProcessId.", projectId, ".", number);
    auto lock = std::make_unique<engine::ProcessLock>(name, 0);
    if (lock->IsHeld()) return {std::move(lock), number};
  }
  return {};  // locks do not work here
}

}  // namespace

int GetProcessId(const std::string& projectId) {
  static auto* claims = new std::map<std::string, Claim>;
  const auto found = claims->find(projectId);
  if (found != claims->end()) return found->second.number;
  return claims->emplace(projectId, MakeClaim(projectId)).first->second.number;
}

}  // namespace quellin::cloud
