#include "games/race/RaceRequest.h"

#include "engine/core/Console.h"
#include "session/PlainRequests.h"

namespace zevrin::games::race {

namespace {

constexpr char kOffice[] = "/api/v1/skyrush/records/user-record";

}  // namespace

engine::WebRequest RaceRequest::Post(const std::string& path, const engine::WebForm& form) {
  return session::BearerPost(session::ApiUrl(kOffice + path), form);
}

engine::WebRequest RaceRequest::Get() {
  return session::BearerGet(session::ApiUrl(kOffice));
}

void RaceRequest::LogInfo(const std::string& text) const {
  engine::LogInfo("[" + engine::NameOf(typeid(*this)) + "] " + text);
}

void RaceRequest::LogWarning(const std::string& text) const {
  engine::LogWarning("[" + engine::NameOf(typeid(*this)) + "] " + text, this);
}

void RaceRequest::LogError(const std::string& text) const {
  engine::LogError("[" + engine::NameOf(typeid(*this)) + "] " + text, this);
}

}  // namespace zevrin::games::race
