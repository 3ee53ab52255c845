/*
 * Turns the events of a stay into printed lines and adds them up for a closing summary. Listeners
 * added in WhenCreated pass on chat messages, joined spaces, connection errors and changes of
 * company to Say. The totals lie in one record that belongs to the program, so Summary needs no
 * Journal. Whether he is in a room, and who is with him, is kept by the Journal itself.
 */
#include "app/Journal.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <utility>

#include "app/Presence.h"
#include "app/Services.h"
#include "engine/core/Printable.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Device.h"
#include "engine/scene/MainScene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::app {

using engine::Clock, engine::Format;
using rooms::QuellinRoomControl;

namespace {

struct Record {
  // Sets, so a space entered twice, or a person met again under the same name, counts once.
  std::set<std::string> spaces, people;
  int messages = 0;
  double longestFrame = 0;
  std::optional<double> wayIn;  // seconds from the start to the first picture of a space
};
Record& KeptRecord() {
  // Never deleted, so it can still be read while other statics are destroyed at the program's end.
  static auto* record = new Record;
  return *record;
}

std::string Count(std::int64_t count, const char* one, const char* more) {
  return Format("{0} {1}", count, count == 1 ? one : more);
}

}  // namespace

void Journal::Say(std::string line) {
  std::ranges::replace(line, '\n', ' ');
  std::puts(engine::Printable(line).c_str());
  // Otherwise lines could wait in a buffer when the output goes to a pipe or a file.
  std::fflush(stdout);
}

std::string Journal::Summary() {
  const auto& [spaces, people, messages, longestFrame, wayIn] = KeptRecord();
  // Seconds become milliseconds and bytes megabytes: 0.021 gives 21 ms, and 167772160 / 2^20 gives
  // 160 MB.
  std::string summary = Format(
      "{0} entered, {1} met, {2}; {3}, the longest took {4:F0} ms; {5:F0} MB of memory",
      Count(std::ssize(spaces), "space", "spaces"), Count(std::ssize(people), "person", "people"),
      Count(messages, "message", "messages"), Count(Clock::Frame(), "frame", "frames"),
      longestFrame * 1000, static_cast<double>(engine::Device::UsedMemory()) / (1 << 20));
  if (wayIn) summary += Format("; in the world after {0:F1} s", *wayIn);
  return summary;
}

void Journal::WhenCreated() {
  rooms::ZevChatGui::OnMessageReceived.Add(this, &Journal::TellLine);
  Presence::OnJoined.Add(this, &Journal::TellSpace);
  Owner().Need<rooms::QuellinRoomLauncher>().onError.Add(this, &Journal::TellLoss);
  Owner().Need<QuellinRoomControl>().OnRoomClientInfosChanged.Add(this, &Journal::TellPeople);
}

void Journal::WhenStarted() {
  StartRoutine(NoteWayIn());
}

engine::Routine Journal::NoteWayIn() {
  co_await engine::NextFrame();  // now it has been drawn
  if (!Services::IsOn(Service::Rooms)) TellSpace(engine::MainScene().Name());
  // Only the first time in a run is kept; later scenes don't change it.
  if (!KeptRecord().wayIn) KeptRecord().wayIn = engine::Device::SecondsSinceStart();
}

void Journal::EachFrame() {
  double& longest = KeptRecord().longestFrame;
  longest = std::max(longest, Clock::UnscaledDelta());
}

void Journal::TellSpace(const std::string& space) {
  // Lets TellLoss speak again: it tells the first error after this and is silent until the next
  // space.
  isInRoom_ = true;
  KeptRecord().spaces.insert(space);
  Say("You are in " + space);
}

/// Once, however often it takes to come back.
void Journal::TellLoss(const std::string&) {
  if (std::exchange(isInRoom_, false)) Say("The connection is lost. Looking for a way back");
}

// Compares the new list with company_ by pawn, so a changed name isn't taken for somebody new. If
// Ann and Bob were here and the list now has Ann's pawn as Anna, and Cid, it says "Ann is now
// Anna", "Cid is here" and "Bob has left".
void Journal::TellPeople(QuellinRoomControl::Infos people) {
  std::erase_if(people, [](const auto& person) { return !person.pawn; });
  const auto find = [](auto& among, const auto& person) {
    return std::ranges::find(among, person.pawn, &rooms::RoomClientInfo::pawn);
  };
  for (auto& person : people) {
    person.playerName = person.pawn->playerName;
    const auto before = find(company_, person);
    if (before == company_.end()) {
      Say(person.playerName + " is here");
    } else if (before->playerName != person.playerName) {
      Say(before->playerName + " is now " + person.playerName);
    }
    KeptRecord().people.insert(person.playerName);
  }
  for (const auto& person : company_) {
    if (find(people, person) == people.end()) Say(person.playerName + " has left");
  }
  // Last, since both loops compare with the old list.
  company_ = std::move(people);
}

void Journal::TellLine(const std::string& author, const std::string& line) {
  ++KeptRecord().messages;
  Say(author + ": " + line);
}

}  // namespace zevrin::app
