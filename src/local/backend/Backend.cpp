/*
 * Answers HTTP requests from data that lives in a file and not in memory. AnswerMembers wraps a
 * path for Answer, which wraps it for AnswerRaw, which hands it to the server. When a request
 * comes, State checks its fields, locks and reads the file, runs the path on that copy and, unless
 * the method is GET, writes the copy back. Change takes the same way without a request.
 */
#include "local/backend/Backend.h"

#include "engine/core/Console.h"
#include "engine/platform/ProcessLock.h"
#include "engine/platform/RecordFile.h"
#include "engine/text/Texts.h"
#include "engine/web/NetworkThread.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

namespace {

constexpr std::size_t kLongestBody = 64 << 10, kLongestField = 8 << 10;
constexpr std::size_t kLongestPicture = 8 << 20;

void CheckText(const std::string& text) {
  // Counts bytes, not characters: 8192 of them pass, and a letter beyond ASCII takes two or more.
  if (text.size() > kLongestField) throw Refusal(422, "A field is too long");
  if (engine::ToValidUtf8(text) != text) throw Refusal(422, "A field is no text");
}

/// Whatever a request says may come to stand in the file.
void CheckFields(const HttpRequest& request) {
  const bool hasPicture = request.Path() == kPicturePath;
  if (request.body.size() > (hasPicture ? kLongestPicture : kLongestBody)) {
    throw Refusal(422, "The request is too long");
  }
  for (const auto& form : {request.Query(), request.Form()}) {
    for (const auto& field : form.Fields()) {
      // An uploaded picture is bytes, so neither the length of a field nor UTF-8 applies to it. On
      // other paths a file's content is checked like any text.
      if (!hasPicture || field.fileName.empty()) CheckText(field.value);
    }
  }
  std::ranges::for_each(request.wildcards, CheckText);
}

HttpResponse AnswerOf(const Refusal& refusal, const HttpRequest& request) {
  Json reason;
  reason.Set("message", Say(request, refusal.what()));
  return {refusal.status, WriteJson(reason)};
}

}  // namespace

struct Backend::State {
  engine::RecordFile file;

  /// Works on what the file holds now: the user may have started the program more than once, and
  /// each of them has a backend.
  void Use(const std::function<void(BackendData&)>& call, bool isKept) const {
    const std::string name = file.Path().string();
    // The lock is named after the file, so backends that share the file wait for one another. It
    // has to span reading and writing, or one of them would overwrite what another has just saved.
    const engine::ProcessLock lock(name, 5);
    if (!lock.IsHeld()) throw std::runtime_error(name + " is in use");
    auto data = engine::FromJson<BackendData>(file.Read());
    call(data);
    // If the call throws, this is not reached and its changes vanish with the copy.
    if (isKept) Write(data);
  }

  void Write(const BackendData& data) const {
    const std::string text = WriteJson(engine::ToJson(data), engine::JsonStyle::Indented);
    try {
      // Parsed back before it reaches the file, since the next request has to read it from there.
      engine::ParseJson(text);
    } catch (const engine::JsonError&) {
      throw Refusal(422, "That can't be kept");
    }
    try {
      // Whatever goes wrong here ends in the same status; the cause goes to the log and not to the
      // client.
      file.Write(text);
    } catch (const std::exception& failure) {
      constexpr int kFullDisk = 507;
      engine::LogError(failure.what());
      throw Refusal(kFullDisk, "Nothing can be saved");
    }
  }

  // A refusal by the path is caught inside the call, so Use still writes the data. Those of
  // CheckFields and Write are caught outside: a failed write thus replaces the answer that the
  // path had already made.
  HttpResponse Respond(const RawPath& path, const HttpRequest& request) const {
    HttpResponse answer;
    const auto ask = [&](BackendData& data) {
      try {
        answer = path(data, request);
      } catch (const Refusal& refusal) {
        answer = AnswerOf(refusal, request);  // what it has changed, such as a wrong try, is kept
      }
    };
    try {
      CheckFields(request);
      // What a path changes during a GET is dropped, so a path that has to change data needs
      // another method.
      Use(ask, request.method != "GET");
    } catch (const Refusal& refusal) {
      return AnswerOf(refusal, request);
    }
    return answer;
  }
};

Backend::Backend(std::filesystem::path file, std::uint16_t port, const std::string& host)
    : state_(std::make_shared<State>(State{engine::RecordFile(std::move(file))})),
      server_(port, host) {
  AddSignInPaths(*this);
  // The pictures lie beside the data file. Its path comes from the state, because the parameter
  // has been moved from.
  AddProfilePaths(*this, state_->file.Path().parent_path() / "pictures");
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
  AddQuestPaths(*this);
  AddPartnerPaths(*this);
  AddDocumentPaths(*this);
}

void Backend::OfferSpaces(Spaces spaces) {
  AddBookingPaths(*this, spaces);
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
  // The handler holds a share of the state, not a pointer to this Backend.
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
