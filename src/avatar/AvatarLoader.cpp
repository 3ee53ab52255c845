#include "avatar/AvatarLoader.h"

#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/scene/SceneObject.h"
#include "engine/web/WebRequest.h"
#include "session/BaseZevResponse.h"
#include "session/Environment.h"

namespace zevrin::avatar {

using namespace engine;

namespace {

constexpr std::size_t kLongestLink = 2000;
constexpr std::uint64_t kMostOctets = 4096;  // of a look
constexpr double kPatience = 10;             // seconds

bool IsWebAddress(const std::string& url) {
  return url.size() <= kLongestLink && (url.starts_with("http://") || url.starts_with("https://"));
}

/// A link without a machine leads to the backend.
std::string AddressOf(const std::string& link) {
  return link.starts_with('/') ? session::ApiUrl(link) : link;
}

Look LookIn(const WebRequest& answer) {
  if (answer.Result() != WebResult::Success) throw std::runtime_error(answer.Error());
  return FromJson<session::ZevResponse<Look>>(ParseJson(answer.Body())).data;
}

}  // namespace

void AvatarLoader::Load() {
  loading_.Stop();
  const std::string address = AddressOf(avatarUrl);
  if (!IsWebAddress(address)) return Show({});
  loading_ = StartRoutine(Fetch(address));
}

Routine AvatarLoader::Fetch(std::string url) {
  WebRequest request("GET", url);
  request.SetTimeout(kPatience);
  request.SetMaximumSize(kMostOctets);
  request.Send();
  co_await request.Completion();
  Look look;
  try {
    look = LookIn(request);
  } catch (const std::exception& failure) {
    LogWarning("There is no look behind " + url + ": " + failure.what(), this);
  }
  Show(look);
}

void AvatarLoader::Show(const Look& look) {
  for (const auto& part : parts) {
    const auto chosen = look.find(part.name);
    part.selector->SelectVariant(chosen == look.end() ? 0 : chosen->second);
  }
}

}  // namespace zevrin::avatar
