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

  HttpResponse Respond(const RawPath& path, const HttpRequest& request) const {
    HttpResponse answer;
    const auto ask = [&](BackendData& data) {
      try {
        answer = path(data, request);
      } catch (const Refusal& refusal) {
        Json reason;
        reason.Set("message", refusal.what());
        answer = {refusal.status, WriteJson(reason)};
      }
    };
    Use(ask, request.method != "GET");
    return answer;
  }
};

Backend::Backend(std::filesystem::path file, std::uint16_t port, const std::string& host)
    : state_(std::make_shared<State>(State{std::move(file)})), server_(port, host) {
  AddSignInPaths(*this);
  AddProfilePaths(*this);
  AddAvatarPaths(*this);
  AddMapPaths(*this);
  AddMarketPaths(*this);
  AddHousePaths(*this);
  AddMeetupPaths(*this);
  AddShopPaths(*this);
  AddWalletPaths(*this);
  AddEarningPaths(*this);
  AddRacePaths(*this);
  AddBoosterPaths(*this);
  AddBookingPaths(*this);
}

Backend::~Backend() = default;

void Backend::Answer(std::string_view pattern, Path path) {
  AnswerRaw(pattern, [path = std::move(path)](BackendData& data, const HttpRequest& request) {
    Json answer;
    answer.Set("data", path(data, request));
    return HttpResponse(WriteJson(answer));
  });
}

void Backend::AnswerRaw(std::string_view pattern, RawPath path) {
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
