#include "app/Presence.h"

#include <algorithm>
#include <utility>

#include "app/PlayerAvatar.h"
#include "app/Services.h"
#include "content/SceneNames.h"
#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "rooms/QuellinLocalPlayer.h"
#include "rooms/QuellinRoomControl.h"
#include "rooms/ZevParticipantsCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "rooms/presentations/PresentationCanvas.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

using engine::Clock;
using session::ZevConfig;

namespace {

// In seconds.
constexpr double kListPatience = 5;
constexpr double kListRenewal = 1.25;  // asked sooner, the cloud repeats its last answer

/// Longer than the transport takes to give up on datagrams, and then on a stream.
double JoinPatience() {
  return 3 * quellin::ConnectionSettings().DisconnectTimeoutMilliseconds() / 1000;
}

/// Another try helps neither an old program nor whom the room's host doesn't want.
std::string ReasonOf(const quellin::ConnectionException& failure) {
  using Reason = quellin::ConnectionCloseReason;
  const auto* denied = dynamic_cast<const quellin::ConnectionDeniedException*>(&failure);
  switch (denied ? denied->CloseReason() : Reason::Unknown) {
    case Reason::VersionIncompatible:
      return "otherVersion";
    case Reason::InvalidChallenge:
    case Reason::ConnectionRejectedByHost:
      return "notAdmitted";
    default:
      return "cutOff";
  }
}

/// Whether the cloud doesn't know what this version replicates. It says so to whoever connects, and
/// then for good, or to whoever logs in.
bool IsProgramUnknownTo(const quellin::cloud::CloudService& cloud,
                        const engine::Task<quellin::cloud::LoginResult>& login) {
  if (!cloud.Auth().GetRequestFactory().CanConnectWebSocket()) return true;
  return login.Status() == engine::TaskStatus::Succeeded &&
         login.Result().loginErrorType == quellin::cloud::LoginErrorType::SchemaNotFound;
}

bool UsesCloud() {
  return Services::IsOn(Service::Rooms) && !Services::IsOn(Service::SmallWorld);
}

}  // namespace

void Presence::WhenCreated() {
  Instance = this;
  launcher_ = Owner().Get<rooms::QuellinRoomLauncher>();
  launcher_->useReplicationServer = Services::IsOn(Service::SmallWorld);
  if (UsesCloud()) {
    launcher_->bridge->playerAccount =
        quellin::bridge::QuellinBridgePlayerAccount::AutoLoginAsGuest;
  }
  isApart_ = Services::IsOn(Service::Rooms);
  lastTogether_ = lastHeard_ = Clock::UnscaledNow();
  lastSpace_ = content::SceneNames::ToComeBackTo(Owner().GetScene().Name());
}

void Presence::WhenStarted() {
  launcher_->onRoomsUpdated.Add(this, &Presence::TakeList);
  launcher_->onError.Add(this, &Presence::Seek);
  launcher_->bridge->onConnectionError.Add(this, &Presence::TellReason);
  launcher_->onConnectedToRoom.Add(this, &Presence::TellVoices);
  rooms::QuellinPawn::OnRemoved.Add(this, &Presence::BeRemoved);
  StartRoutine(StayInRoom());
  StartRoutine(LookForOthers());
}

void Presence::EachFrame() {
  constexpr double kPatience = 10;  // seconds; some of them pass on every way into a room
  const double now = Clock::UnscaledNow();
  // Before a meetup opens there is no room to join.
  if (!isApart_ || !PlayerAvatar::Current || !launcher_->IsEnabled()) lastTogether_ = now;
  const bool isCutOff = now > lastTogether_ + kPatience;
  if (std::exchange(isCutOff_, isCutOff) != isCutOff) OnCutOff.Raise(isCutOff);
  const bool isInRoom = launcher_->isConnectedToRoom();
  const auto* meetup = entry->Meetup();
  if (meetup && lastMeetup_) lastMeetup_->first.EndDate = meetup->EndDate;  // prolonged
  if (!areVoicesAway_ || !isInRoom) lastHeard_ = now;
  if (now > lastHeard_ + kPatience) areVoicesBlocked_ = true;
  const bool isUnheard = areVoicesBlocked_ && isInRoom;
  if (std::exchange(isUnheard_, isUnheard) != isUnheard) OnUnheard.Raise(isUnheard);
}

void Presence::Return() {
  PlayerAvatar::ComeBack();
  rooms::ZevPrivateMeetupConfig::TurnBack();
  if (lastSpace_.empty()) return ZevConfig::Instance->LoadDefaultScene();
  ZevConfig::Instance->LoadSceneRequest(lastSpace_);
}

void Presence::ComeBack() {
  OnRemoved.Raise(false);
  Seek();
}

void Presence::SetUnheard(bool isUnheard) {
  areVoicesAway_ = isUnheard && Services::IsOn(Service::Voice);
  if (!isUnheard) areVoicesBlocked_ = false;
}

/// A private meetup stays among its people.
void Presence::TellVoices() {
  if (!entry->Meetup()) OnVoices.Raise(voices);
}

void Presence::TellReason(engine::Ref<quellin::bridge::QuellinBridge>,
                          const quellin::ConnectionException& failure) {
  OnReason.Raise(ReasonOf(failure));
}

void Presence::BeRemoved() {
  isSeeking_ = isApart_ = false;
  const auto& screen = rooms::presentations::PresentationCanvas::Instance;
  if (screen && screen->IsRendering) screen->StopPresentation();  // it would go on once he is back
  OnRemoved.Raise(true);
}

engine::Routine Presence::StayInRoom() {
  std::uint64_t last = 0;  // the room that he was in
  for (;; co_await engine::NextFrame()) {
    if (launcher_->isConnectedToRoom()) {
      isSeeking_ = isApart_ = false;  // only another was refused
      last = launcher_->currentRoomData().uniqueId;
    }
    if (!isSeeking_ || !PlayerAvatar::Current || !launcher_->IsEnabled() ||
        !(launcher_->IsReplicationServerOnline() || UsesCloud())) {
      continue;
    }
    isSeeking_ = false;
    rooms::QuellinLocalPlayer::PlayerName = ZevConfig::userProfile()->name;
    co_await FetchRooms();
    if (isSeeking_) continue;
    if (hasList_) {
      JoinRoom(last);
      co_await WaitUntil([this] { return launcher_->isConnectedToRoom(); }, JoinPatience());
    }
    if (!launcher_->isConnectedToRoom()) {
      if (hasList_) last = 0;  // it may be listed, but be gone
      co_await Recover();
      continue;
    }
    isApart_ = false;
    failures_ = 0;
    OnReason.Raise("cutOff");  // unless another is told, when he is cut off next
    const auto room = launcher_->currentRoomData().uniqueId;
    if (std::exchange(last, room) != room) {
      room_ = room;
      joined_ = Clock::UnscaledNow();
    }
    engine::Guarded("OnJoined", this, [this] { OnJoined.Raise(Owner().GetScene().Name()); });
    const auto* meetup = entry->Meetup();
    NoteMeetup(meetup);
    entry->Owner().Need<rooms::ZevParticipantsCheck>().CheckMeetup(
        meetup ? meetup->FullName() : Owner().GetScene().Name());
    LookForPlace();
    co_await engine::Delay(kListRenewal);  // others may just be making a room, too
    co_await JoinOthers();
  }
}

/// A door leads out of a meetup and back to where it takes place, but there among the others: he
/// could take them for his friends.
void Presence::NoteMeetup(const rooms::PrivateMeetupData* meetup) {
  constexpr float kToRead = 8;  // seconds
  const auto last = std::exchange(lastMeetup_, std::nullopt);
  if (meetup) {
    lastMeetup_.emplace(*meetup, session::Asker());
  } else if (last && !last->first.IsEnded() && !last->second.HasLeft()) {
    session::ShowToast(ui::NotificationType::Failed, "meetupleft", kToRead);
  }
}

/// After an outage he comes back to those whom he was with, also if he has chosen their room.
void Presence::JoinRoom(std::uint64_t last) {
  const auto rooms = launcher_->allRooms();
  const auto room = std::ranges::find_if(
      rooms, [&](const auto& each) { return each.uniqueId == last && !each.IsFull(); });
  room == rooms.end() ? entry->JoinRoom() : launcher_->JoinRoom(*room);
}

void Presence::LookForPlace() {
  steppingAside_.Stop();
  steppingAside_ = StartRoutine(StepAside());
}

/// Who arrives doesn't know yet who stands there already. Of two who arrive together each sees the
/// other in his place: so each waits for a time of his own, and looks again.
engine::Routine Presence::StepAside() {
  constexpr int kLooks = 5;
  for (int look = 0; look < kLooks; ++look) {
    co_await engine::Delay(engine::Random::Range(0.5f, 1.5f));
    std::vector<engine::Vector3> people;
    for (const auto& person : Owner().Need<rooms::QuellinRoomControl>().RoomClientInfos()) {
      if (person.pawn) people.push_back(person.pawn->GetTransform().Position());
    }
    if (PlayerAvatar::Current) PlayerAvatar::Current->StepAsideFor(people);
  }
}

bool Presence::IsAlone() const {
  return Owner().Need<rooms::QuellinRoomControl>().RoomClientInfos().empty();
}

/// Nobody is taken away from the others. But of several who have come at once, some may have met
/// in another room than the rest.
bool Presence::MayMove() const {
  constexpr double kSettling = 15;  // seconds
  return !isSeeking_ && launcher_->isConnectedToRoom() &&
         launcher_->currentRoomData().uniqueId == room_ &&
         (IsAlone() || Clock::UnscaledNow() < joined_ + kSettling);
}

engine::Routine Presence::LookForOthers() {
  for (;;) {
    // Not all at once, or two would change places for ever.
    co_await engine::Delay(engine::Random::Range(8.0f, 12.0f));
    co_await JoinOthers();
  }
}

engine::Routine Presence::JoinOthers() {
  if (MayMove()) co_await FetchRooms();
  if (!MayMove()) co_return OnCrowded.Raise(false);
  if (!hasList_) co_return;
  OnCrowded.Raise(IsAlone() && entry->IsAnotherRoomFull());
  entry->JoinEarlierRoom();
  const auto before = std::exchange(room_, launcher_->currentRoomData().uniqueId);
  if (room_ == before) co_return;
  co_await WaitUntil([this] { return launcher_->isConnectedToRoom(); }, JoinPatience());
  launcher_->isConnectedToRoom() ? LookForPlace() : Seek();
}

engine::Routine Presence::FetchRooms() {
  const auto isNearby = [this] { return launcher_->IsReplicationServerOnline(); };
  const auto canAsk = [=, this] { return isNearby() || launcher_->HasCloudRoomsService(); };
  hasList_ = false;
  co_await WaitUntil(canAsk, kListPatience);
  if (!canAsk()) co_return;
  hasList_ = false;
  isNearby() ? launcher_->RefreshRoomsLocal() : launcher_->RefreshRoomsCloud();
  co_await WaitUntil([this] { return hasList_; }, kListPatience);
}

/// Before the next attempt. A cloud that lists nothing may have forgotten him, or never heard of
/// him; the launcher asks for its regions when it is switched on.
engine::Routine Presence::Recover() {
  constexpr double kLongest = 20;  // seconds; many may be waiting for the same server
  co_await engine::Delay(std::min(kListRenewal * (1 << std::min(failures_++, 5)), kLongest));
  Seek();
  if (!UsesCloud() || hasList_) co_return;
  const auto cloud = launcher_->bridge->CloudService();
  cloud->Auth().Logout();
  const auto login = cloud->Auth().LoginAsGuest();
  while (!login.IsDone()) co_await engine::NextFrame();  // however it ends
  if (IsProgramUnknownTo(*cloud, login)) OnReason.Raise("otherVersion");
  if (!launcher_->IsEnabled()) co_return;
  launcher_->SetEnabled(false);
  launcher_->SetEnabled(true);
}

/// Gives up in the end, and when a room has to be sought anew.
engine::Routine Presence::WaitUntil(std::function<bool()> condition, double patience) {
  const double end = Clock::UnscaledNow() + patience;
  while (!condition() && !isSeeking_ && Clock::UnscaledNow() < end) co_await engine::NextFrame();
}

}  // namespace zevrin::app
