/*
 * Plays a list of films one after the other in a room and lets visitors collect coins there. A
 * loader fetches the list and hands it to the film controller, which doesn't start playing because
 * of that: StartFirstVideo() does. The end of a clip moves `index` on, and a routine puts up the
 * next screen a little later. A coin grows, is collected once, reports the controller's `index`,
 * and has its manager put out the next one.
 */
#include "games/campaigns/BrinelRoom.h"

#include "engine/animation/Tween.h"
#include "engine/math/Random.h"
#include "session/ReadAnswer.h"
#include "world/media/Screens.h"
#include "world/venues/Movers.h"

namespace zevrin::games::campaigns {

using namespace engine;

namespace {

constexpr double kGrowingSeconds = 60;
constexpr double kShrinkingSeconds = 1.2;

struct VideoList {
  std::optional<std::vector<std::string>> stringArray;
};
BOOST_DESCRIBE_STRUCT(VideoList, (), (stringArray))

/// Its thickness stays.
void Resize(Transform& coin, float size, double seconds, std::function<void()> whenDone = {}) {
  Tween::LocalScale(coin, {size, size, coin.LocalScale().z}, seconds,
                    {.whenDone = std::move(whenDone)});
}

void FadeBackAndForth(Label& label, float to) {
  // Starts from the present alpha. A label at 1 that fades to 0 stays at 1 for 4 seconds, is at 0
  // after 14 and at 1 again after 24.
  Tween::Value<float>(label, label.color.a, to, 10,
                      [&label](float alpha) { label.color.a = alpha; },
                      {.delay = 4, .rounds = 0, .backAndForth = true});
}

}  // namespace

void VideoStreamControllerBrinel::WhenStarted() {
  if (IsStartOnStart) SpawnPresent();
}

void VideoStreamControllerBrinel::SetURLs(const std::vector<std::string>& list) {
  urls = list;
  LogInfo("[Brinel] Set video URLs array: " + ToText(urls.size()));
}

void VideoStreamControllerBrinel::StartFirstVideo() {
  // Ends a PlayNext() that is still waiting, which would otherwise replace the first film's screen
  // soon after.
  StopRoutines();
  index = 0;
  SpawnPresent();
}

void VideoStreamControllerBrinel::SpawnPresent() {
  if (index >= 0 && index < std::ssize(urls)) SpawnScreen(urls[index]);
}

void VideoStreamControllerBrinel::SpawnScreen(const std::string& url) {
  DestroyVideoPlayer();
  videoPlayer =
      &world::media::PlayOnNewScreen(*screenTemplate, GetTransform(), url, streamVolume->Get());
  videoPlayer->OnLoopPoint.Add(this, &VideoStreamControllerBrinel::EndClip);
}

void VideoStreamControllerBrinel::DestroyVideoPlayer() {
  if (videoPlayer) Destroy(&videoPlayer->Owner());
}

// The old screen goes after 1 second and the next comes after 1.1, so they don't overlap.
void VideoStreamControllerBrinel::EndClip() {
  ++index;
  videoPlayer->SetUrl("");
  Destroy(&videoPlayer->Owner(), 1);
  StartRoutine(PlayNext());
}

Routine VideoStreamControllerBrinel::PlayNext() {
  co_await Delay(1.1);
  // With two films, the end of the second makes `index` 2. Looping sets it back to 0; otherwise it
  // stays 2, and SpawnPresent() does nothing.
  if (index == std::ssize(urls)) {
    if (IsLoop) {
      index = 0;
    } else if (triggerSwitch) {
      triggerSwitch->SetActive(true);
    }
  }
  SpawnPresent();
}

void BrinelConfigLoader::WhenStarted() {
  if (!brinelConfigJsonUrl.empty()) SendRequest(brinelConfigJsonUrl);
}

// Takes a copy of the address, because the routine still needs it after the wait.
Routine BrinelConfigLoader::Load(std::string url) {
  const WebRequest request = world::media::Fetch(url);
  const auto end = request.Completion();
  co_await end;
  const auto list = session::ReadAnswer<VideoList>(request);
  // An answer without the array leaves the controller's list as it was, while an empty array
  // replaces it.
  if (list && list->stringArray) {
    controller->SetURLs(*list->stringArray);
  } else {
    LogError("[BrinelConfigLoader] Error getting request from " + url, this);
  }
}

void BrinelConfigLoader::DumpCurrentArrayAsJson() {
  LogInfo(WriteJson(ToJson(VideoList{controller->urls})));
}

int BrinelCoinsManager::AnotherPoint() const {
  const int usable = static_cast<int>(points.size()) - 1;
  // Three points leave 0 and 1 to draw from. With only 0 left, the loop below would never end
  // after a coin at 0.
  if (usable < 2) return 0;
  int point = prevPoint;
  while (point == prevPoint) point = Random::Range(0, usable);
  return point;
}

void BrinelCoinsManager::CreateCoin() {
  // After a call both are equal, so the next one draws. A `randPoint` set to something else
  // beforehand is used as it is.
  if (randPoint == prevPoint) randPoint = AnotherPoint();
  prevPoint = randPoint;
  coin =
      &Copy(*coinTemplate, points.at(randPoint)->Position(), Quaternion::identity, &GetTransform());
  const Ref made = coin->Get<BrinelCoin>();
  made->coinsManager = this;
  made->videoStreamController = videoStreamController;
  made->brinelPost = brinelPost;
}

void BrinelCoinsManager::DestroyCoin() {
  if (coin) Destroy(coin.Get());
}

void BrinelCoin::WhenStarted() {
  Resize(GetTransform(), 1, kGrowingSeconds, [self = Ref(this)] {
    if (self) self->Ripen();
  });
}

void BrinelCoin::Ripen() {
  if (auto* mover = Owner().Get<world::venues::MoverUpDownRotate>()) mover->SetEnabled(true);
  Triger->SetActive(true);
}

void BrinelCoin::GetCoin() {
  // The coin stays for 1.2 seconds while it shrinks, and a second touch in that time must not
  // count.
  if (std::exchange(isCollected_, true)) return;
  brinelPost->GetCoinPost(videoStreamController->index);
  if (audioSource && audioClip) audioSource->PlayOneShot(audioClip);
  if (videoStreamController->IsActiveAndEnabled()) coinsManager->CreateCoin();
  Resize(GetTransform(), 0.5f, kShrinkingSeconds);
  Destroy(&Owner(), kShrinkingSeconds);
}

void BrinelTextChanging::WhenStarted() {
  FadeBackAndForth(*Text_1, 0);
  FadeBackAndForth(*Text_2, 1);
}

}  // namespace zevrin::games::campaigns
