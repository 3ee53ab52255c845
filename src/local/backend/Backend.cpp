#include "local/backend/Backend.h"

#include "engine/platform/Files.h"
#include "engine/platform/ProcessLock.h"
#include "engine/web/NetworkThread.h"
#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

struct Backend::State {
  std::filesystem::path file;

  /// Works on what the file holds now: the user may have started the program more than once, and
  /// each of them has a backend.
  void Use(const std::function<void(BackendData&)>& call, bool isKept) const {
    const engine::ProcessLock lock(file.string(), 5);
    if (!lock.IsHeld()) throw std::runtime_error(file.string() + " is in use");
    BackendData data;
    if (exists(file)) engine::FromJson(engine::ParseJson(engine::ReadFile(file)), data);
    call(data);
    if (isKept)
      engine::WriteFile(file, WriteJson(engine::ToJson(data), engine::JsonStyle::Indented));
  }

  HttpResponse Respond(const Path& path, const HttpRequest& request) const {
    Json answer;
    int status = 200;
    const auto ask = [&](BackendData& data) {
      try {
        answer.Set("data", path(data, request));
      } catch (const Refusal& refusal) {
        answer.Set("message", refusal.what());
        status = refusal.status;
      }
    };
    Use(ask, request.method != "GET");
    return {status, WriteJson(answer)};
  }
};

Backend::Backend(std::filesystem::path file, std::uint16_t port, const std::string& host)
    : state_(std::make_shared<State>(State{std::move(file)})), server_(port, host) {
  AddSignInPaths(*this);
  AddProfilePaths(*this);
  AddAvatarPaths(*this);
  AddMapPaths(*this);
  AddMeetupPaths(*this);
}

Backend::~Backend() = default;

void Backend::Answer(std::string_view pattern, Path path) {
  server_.Answer(pattern, [state = state_, path = std::move(path)](const HttpRequest& request) {
    return state->Respond(path, request);
  });
}

void Backend::AnswerMembers(std::string_view pattern, MemberPath path) {
  Answer(pattern, [path = std::move(path)](BackendData& data, const HttpRequest& request) {
    return path(data, Member(data, request), request);
  });
}

void Backend::Change(const std::function<void(BackendData&)>& change) {
  engine::NetworkThread::Run([&] { state_->Use(change, true); });
}

}  // namespace zevrin::local
