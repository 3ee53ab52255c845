#include "local/backend/Backend.h"

#include "engine/core/Guard.h"
#include "engine/platform/Files.h"
#include "engine/web/NetworkThread.h"
#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

struct Backend::State {
  std::filesystem::path file;
  BackendData data;

  explicit State(std::filesystem::path path) : file(std::move(path)) {
    if (exists(file))
      data = engine::FromJson<BackendData>(engine::ParseJson(engine::ReadFile(file)));
  }

  void Save() const {
    engine::WriteFile(file, WriteJson(engine::ToJson(data), engine::JsonStyle::Indented));
  }

  HttpResponse Respond(const Path& path, const HttpRequest& request) {
    Json answer;
    int status = 200;
    try {
      answer.Set("data", path(data, request));
    } catch (const Refusal& refusal) {
      answer.Set("message", refusal.what());
      status = refusal.status;
    }
    if (request.method != "GET") Save();
    return {status, WriteJson(answer)};
  }
};

Backend::Backend(std::filesystem::path file, std::uint16_t port)
    : state_(std::make_shared<State>(std::move(file))), server_(port) {
  AddSignInPaths(*this);
  AddProfilePaths(*this);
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
  engine::NetworkThread::Run([&] {
    change(state_->data);
    state_->Save();
  });
}

}  // namespace zevrin::local
