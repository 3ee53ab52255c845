#include "rooms/Missed.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "rooms/Chat.h"
#include "rooms/ChatTimes.h"
#include "rooms/PlainLine.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::rooms {

using engine::Clock, engine::Preferences;

static double UtcSeconds() {
  return std::chrono::duration<double>(Clock::Utc().time_since_epoch()).count();
}

void Missed::EachFrame() {
  constexpr double kPause = 10;  // seconds
  if (came_ == 0 && others_.IsInRoom() && own_.HasName()) Come();
  if (came_ != 0 && Clock::UnscaledNow() > noted_ + kPause) NoteDoors();
  Show();
}

/// He may be in other spaces meanwhile, or in a meetup in this one, or start the program anew.
void Missed::Come() {
  came_ = Clock::UnscaledNow();
  const std::string& meetup = ZevPrivateMeetupConfig::Wanted();
  const std::string place = meetup.empty() ? own_.Owner().GetScene().Name() : meetup;
  key_ = "LeftChat " + own_.playerName + '/' + place;
  doors_.clear();
  for (const auto& time : engine::Split(Preferences::Text(key_), " ")) {
    if (const auto seconds = engine::ParseNumber<double>(time)) doors_.push_back(*seconds);
  }
  if (doors_.empty()) doors_.push_back(0);        // he has never been here
  if (doors_.size() % 2 == 0) doors_.pop_back();  // an earlier program's that has crashed
  const double appeared = UtcSeconds() - (came_ - own_.Came());
  doors_.push_back(appeared > doors_.back() ? appeared : UtcSeconds());
  // If the computer's clock was set back, nobody can tell any more what was said before he came.
  if (!std::ranges::is_sorted(doors_)) doors_ = {0, doors_.back()};
  // Of many, the two oldest absences become one.
  constexpr std::size_t kMost = 50;
  if (doors_.size() > kMost) doors_.erase(doors_.begin() + 1, doors_.begin() + 3);
  NoteDoors();
}

/// As if he left now: the program may crash.
void Missed::NoteDoors() {
  noted_ = Clock::UnscaledNow();
  std::string times;
  for (const double time : doors_) times += engine::ToText(time) + ' ';
  Preferences::Set(key_, times + engine::ToText(UtcSeconds()));
}

/// The computer's clock may have been set since he came.
bool Missed::WasHere(double time) const {
  if (time >= came_) return true;
  const double utc = UtcSeconds() - (Clock::UnscaledNow() - time);
  return (std::ranges::upper_bound(doors_, utc) - doors_.begin()) % 2 == 0;
}

void Missed::LoseConnection(bool isCutOff) {
  counts_.clear();
  if (!isCutOff) return Leave();
  wasCutOff_ = true;
}

void Missed::Leave() {
  if (came_ != 0) NoteDoors();
  wasCutOff_ = false;
  came_ = 0;
}

double Missed::MissedFor() const {
  return wasCutOff_ ? Clock::UnscaledNow() - came_ : 0;
}

/// Whoever has a card tells what there is when he comes, and then that it was all.
bool Missed::ExpectsMoreFrom(const Chat& person) const {
  const bool isFriend = others_.KnowsName(person.playerName);
  const double patience = isFriend ? ChatTimes::kFriendsPast : ChatTimes::kStrangersPast;
  const auto isHis = [&](const ToldLine& told) { return told.by == person.Client(); };
  if (std::ranges::any_of(told_, isHis)) return true;
  const auto count = person.Client() ? counts_.find(*person.Client()) : counts_.end();
  const bool hasToldAll = count != counts_.end() && count->second == kMostOfEach;
  return !hasToldAll && Clock::UnscaledNow() < person.Came() + patience;
}

bool Missed::IsNew(const Line& line) {
  constexpr std::size_t kMost = 2000;
  auto& read = read_[own_.playerName];
  const auto same = std::ranges::find_if(read, [&](const Line& each) {
    const bool isNear = std::abs(each.time - line.time) < ChatTimes::kLongestWay;
    const bool isIt = each.number == 0 ? line.number > 0 && isNear : each.number == line.number;
    return isIt && each.author == line.author && each.text == line.text;
  });
  if (same != read.end()) {
    same->number = line.number;
    return false;
  }
  if (read.size() == kMost) read.pop_front();
  read.push_back(line);
  return true;
}

/// What one client tells arrives in order, if not at once. An earlier program has no card, and
/// tells all that was written, also before the player came.
void Missed::Take(const Aside& told, quellin::ClientID by) {
  int& count = counts_[by];
  if (told.IsEnding()) count = kMostOfEach;
  const std::string text = PlainLine(told.text, Chat::kLongest);
  const Chat* author = others_.PersonOf(by);
  if (text.empty() || !author || count == kMostOfEach) return;
  ++count;
  const double now = Clock::UnscaledNow();
  double time = now - static_cast<double>(told.age) / 1000;
  if (!told_.empty() && told_.back().by == by) time = std::max(time, told_.back().time);
  if (!others_.HasCard(*author) && (!wasCutOff_ || time < came_)) return;
  if (!WasHere(time)) return;
  if (told_.empty()) showsAt_ = wasCutOff_ ? now + ChatTimes::kGathering : now;
  told_.push_back({{author->playerName, text, told.number, time}, by});
}

void Missed::Show() {
  if (told_.empty() || Clock::UnscaledNow() < showsAt_) return;
  std::ranges::stable_sort(told_, {}, &Line::time);
  for (const ToldLine& told : std::exchange(told_, {})) {
    if (!IsNew(told)) continue;
    engine::LogInfo("Told of a chat message: " + told.text);
    own_.ShowOthers(told.author, told.text, told.by);
  }
}

}  // namespace zevrin::rooms
