#include "rooms/Missed.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "rooms/Chat.h"
#include "rooms/PlainLine.h"

namespace zevrin::rooms {

using engine::Clock;

void Missed::EachFrame() {
  if (came_ == 0 && others_.IsInRoom()) came_ = Clock::UnscaledNow();
  Show();
}

void Missed::LoseConnection(bool isCutOff) {
  wasCutOff_ |= isCutOff;
  haveTold_.clear();
}

void Missed::Leave() {
  wasCutOff_ = false;
  came_ = 0;
}

double Missed::MissedFor() const {
  return wasCutOff_ ? Clock::UnscaledNow() - came_ : 0;
}

bool Missed::ExpectsMoreFrom(const Chat& person) const {
  const auto isHis = [&](const ToldLine& told) { return told.by == person.Client(); };
  if (std::ranges::any_of(told_, isHis)) return true;
  const bool hasTold = person.Client() && haveTold_.contains(*person.Client());
  return wasCutOff_ && !hasTold && others_.IsReunion(person);
}

void Missed::Remember(const Line& line) {
  constexpr std::size_t kMost = 2000;
  if (heard_.size() == kMost) heard_.pop_front();
  heard_.push_back(line);
}

void Missed::Hear(const std::string& author, const std::string& line) {
  Remember({author, line, Clock::UnscaledNow()});
}

void Missed::Forget(const std::string& author, const std::string& line) {
  const auto heard = std::ranges::find_if(
      heard_, [&](const Line& each) { return each.author == author && each.text == line; });
  if (heard != heard_.end()) heard_.erase(heard);
}

/// Only those who have just met again have something to tell. He may have started his program anew:
/// then he knows nobody yet.
bool Missed::IsBack(const Chat& author) const {
  constexpr double kNews = 10;  // seconds
  const double now = Clock::UnscaledNow();
  const bool isFriend = others_.Since(author) < author.Came();
  return now < others_.Joined() + kNews || (isFriend && now < author.Came() + kNews);
}

/// What one client tells arrives in order, if not at once. An earlier program has no card, and
/// tells all that was written, also before the player came.
void Missed::Take(const Aside& told, quellin::ClientID by) {
  constexpr std::size_t kMost = 1000;
  constexpr double kGathering = 1;  // seconds: several tell him, and he reads it in order
  if (told.IsEnding()) haveTold_.insert(by);
  const std::string text = PlainLine(told.text, Chat::kLongest);
  const Chat* author = others_.PersonOf(by);
  if (text.empty() || told_.size() == kMost || !author || !IsBack(*author)) return;
  const double now = Clock::UnscaledNow();
  double time = now - static_cast<double>(told.age) / 1000;
  if (!told_.empty() && told_.back().by == by) time = std::max(time, told_.back().line.time);
  if (!others_.HasCard(*author) && (!wasCutOff_ || time < came_)) return;
  const Line line{author->playerName, text, time, told.number};
  if (HasHeard(line)) return;
  Remember(line);
  if (told_.empty()) showsAt_ = wasCutOff_ ? now + kGathering : now;
  told_.push_back({line, by});
}

/// What he read as it was written had no number. It has been told now.
bool Missed::HasHeard(const Line& told) {
  const auto find = [&](std::int64_t number) {
    return std::ranges::find_if(heard_, [&](const Line& each) {
      return each.number == number && each.author == told.author && each.text == told.text &&
             std::abs(each.time - told.time) < Aside::kLongestWay;
    });
  };
  auto same = find(told.number);
  if (same == heard_.end() && told.number > 0) same = find(0);
  if (same == heard_.end()) return false;
  same->number = told.number;
  return true;
}

void Missed::Show() {
  const double now = Clock::UnscaledNow();
  if (told_.empty() || now < showsAt_) return;
  std::ranges::stable_sort(told_, {}, [](const ToldLine& told) { return told.line.time; });
  for (ToldLine& told : std::exchange(told_, {})) {
    if (!pace_.HasRoom(now)) {
      told_.push_back(std::move(told));
      continue;
    }
    pace_.Take(now);
    engine::LogInfo("Told of a chat message: " + told.line.text);
    own_.ShowOthers(told.line.author, told.line.text);
  }
}

}  // namespace zevrin::rooms
