/*
 * Picks what the screens of a place show from answers of the backend. GetVideoUrl requests an
 * address, gives it to the player and, when the film reaches its loop point, asks for the next of
 * three keys. GetLang asks once at the start and switches on the screen for the answered language,
 * while CompareLang chooses among objects by name without any request.
 */
#include "world/media/ConfiguredScreens.h"

#include "engine/media/VideoPlayer.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/Environment.h"
#include "session/ReadAnswer.h"

namespace zevrin::world::media {

using namespace engine;
using session::AbstractZevAPIRequest;

namespace {

constexpr std::string_view kRule = "-------------------------------";

// Only prepares the request with its bearer; it isn't sent here.
WebRequest AskBackend(const std::string& path) {
  WebRequest request("GET", session::ApiUrl(path));
  session::AddBearer(request);
  return request;
}

}  // namespace

void GetVideoUrl::WhenEnabled() {
  key = _firstKey;
  SendRequest();
}

void GetVideoUrl::WhenStarted() {
  // Ends a request that enabling may have begun, so that two don't run side by side.
  StopRoutines();
  WhenEnabled();
}

// Takes the path by value, because a coroutine can go on after the caller's string is gone.
Routine GetVideoUrl::Update_Routine(std::string additionalPath) {
  const WebRequest request = AskBackend(additionalPath + key);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != WebResult::Success) co_return LogInfo(request.Error());

  LogInfo(request.Body());
  const auto answer = session::ReadAnswer<UrlResponse>(request);
  if (!answer) co_return;
  LogInfo(answer->data.url);
  video->SetActive(true);
  const Ref player = video->Get<VideoPlayer>();
  player->SetUrl(answer->data.url);
  // Removing first keeps a single subscription when a request is repeated. With two, one ending
  // would count as two steps.
  player->OnLoopPoint.Remove(this, &GetVideoUrl::OnVideoEnded);
  player->OnLoopPoint.Add(this, &GetVideoUrl::OnVideoEnded);
}

void GetVideoUrl::OnVideoEnded() {
  StopRoutines();
  // Runs 0, 1, 2, 0, so the third film is followed by the first. The count is 1 after the first
  // film in each round, and the event comes then.
  countSteps_ = (countSteps_ + 1) % 3;
  if (countSteps_ == 1 && IsOnce) firstVideoEnded.Raise();
  key = std::array{_firstKey, _secondKey, _thirdKey}[countSteps_];
  SendRequest();
  LogInfo("Video ended");
  // The film may loop again while the next address is on its way, and that must not count as
  // another ending.
  Ref(video->Get<VideoPlayer>())->OnLoopPoint.Remove(this, &GetVideoUrl::OnVideoEnded);
}

Routine GetLang::Update_Routine(std::string additionalPath) {
  const WebRequest request = AskBackend(additionalPath);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  const auto answer = session::ReadAnswer<LangResponseItem>(request);
  if (!answer) LogInfo("lang no answer");
  LogInfo(kRule);
  LogInfo(ToText(request.Result()));
  LogInfo(request.Body());
  if (answer) LogInfo(answer->data);
  LogInfo(kRule);
  // Also runs after a failure, with English. Only switches on, so the other screens have to be off
  // beforehand.
  ScreenFor(answer ? answer->data : "en").SetActive(true);
}

SceneObject& GetLang::ScreenFor(const std::string& code) const {
  if (code == "de") return *videoDe;
  if (code == "es") return *videoEs;
  if (code == "ru") return *videoRu;
  if (code == "tr") return *videoTr;
  if (code == "bg") return *videoBg;
  return *videoEn;
}

void CompareLang::Compare(Ref<SceneObject> object) {
  const std::string name = object->name;
  LogInfo("Compare " + name);
  for (const auto& video : Videos) {
    // Goes by name alone: all namesakes are switched on, and without a match every video ends up
    // off.
    video->SetActive(video->name == name);
    if (video->name == name) LogInfo("Compare success: " + name);
  }
}

}  // namespace zevrin::world::media
