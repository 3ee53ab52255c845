#include "rooms/Conversation.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <sstream>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "quellin/core/IDelivery.h"
#include "rooms/Chat.h"
#include "rooms/PlainLine.h"
#include "rooms/QuellinPawn.h"
#include "rooms/ZevChatGui.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::rooms {

using engine::Clock;
using quellin::ChannelID, quellin::MessageTarget;

namespace {

constexpr double kMemory = 300;    // seconds; what is older isn't told any more
constexpr double kNews = 10;       // seconds after a question in which answers count
constexpr double kCatchingUp = 2;  // and in which new lines wait for them

Bytes ToBytes(const std::string& text) {
  return {text.begin(), text.end()};
}

/// Lines are numbered by when they were written.
std::int64_t NumberAt(double time) {
  return std::llround(time * 1e6);
}

}  // namespace

// What he writes.

bool Conversation::IsConnected() const {
  const auto* bridge = own_.sync->QuellinBridge();
  return bridge && bridge->IsConnected() && own_.sync->EntityState();
}

Conversation::Line* Conversation::FirstWaiting() {
  const auto first = std::ranges::find(lines_, Stage::Waiting, &Line::stage);
  return first == lines_.end() ? nullptr : &*first;
}

/// What was meant for those who were there is not for strangers.
bool Conversation::IsCompanyHere(const Line& line) const {
  const auto wasThere = [&](double came) { return NumberAt(came) < line.number; };
  const bool hadCompany = std::ranges::any_of(people_, wasThere, &People::value_type::second);
  return std::ranges::any_of(
      Others(), [&](const Chat* other) { return !hadCompany || wasThere(FirstCame(*other)); });
}

void Conversation::Change(Stage from, Stage to) {
  for (Line& line : lines_) {
    if (line.stage == from) line.stage = to;
  }
}

void Conversation::Write(const std::string& line) {
  constexpr std::size_t kMost = 300;
  const Line* first = FirstWaiting();
  const bool mustQueue = first && (Others().empty() || IsCompanyHere(*first));
  const std::int64_t last = lines_.empty() ? 0 : lines_.back().number;
  if (lines_.size() == kMost) lines_.pop_front();
  lines_.push_back({line, std::max(NumberAt(Clock::UnscaledNow()), last + 1)});
  if (!mustQueue && IsConnected()) Send(lines_.back());
  ShowWhatWaits();
}

void Conversation::Send(Line& line) {
  line.time = Clock::UnscaledNow();
  const bool isSent = own_.sync->commands.SendCommand(
      &Chat::SendChatMessage, {MessageTarget::Other, ChannelID::Ordered}, ToBytes(line.text));
  if (isSent) line.stage = Stage::OnItsWay;
}

void Conversation::LoseConnection(bool isCutOff) {
  wasCutOff_ |= isCutOff;
  Change(Stage::OnItsWay, Stage::Waiting);
  ShowWhatWaits();
}

void Conversation::Leave() {
  wasCutOff_ = false;
  came_ = 0;
}

void Conversation::EachFrame() {
  if (!HasAsked(kCatchingUp)) {
    ShowTold();
    shownSince_ = asks_;
  }
  if (!IsConnected()) return;
  const double now = Clock::UnscaledNow();
  if (came_ == 0) came_ = now;
  if (hasToAsk_ && now >= asks_) {
    hasToAsk_ = false;
    own_.Owner().Need<QuellinPawn>().SayThisIsMe();
  }
  if (lines_.empty()) return;
  const auto* delivery =
      dynamic_cast<const quellin::core::IDelivery*>(own_.sync->QuellinBridge()->Client());
  if (!delivery || delivery->HasArrived(ChannelID::Ordered)) Change(Stage::OnItsWay, Stage::There);
  SendWaiting();
}

void Conversation::SendWaiting() {
  constexpr double kPause = 1;  // seconds; of what comes more quickly the others drop some
  Line* first = FirstWaiting();
  const double now = Clock::UnscaledNow();
  if (!first || now < nextWaiting_ || !IsCompanyHere(*first)) return;
  nextWaiting_ = now + kPause;
  Send(*first);
  ShowWhatWaits();
}

void Conversation::ShowWhatWaits() const {
  std::vector<std::string> waiting;
  for (const Line& line : lines_) {
    if (line.stage == Stage::Waiting) waiting.push_back(line.text);
  }
  ZevChatGui::SetUnsent(own_.playerName, waiting);
}

// Who the others are.

/// Several may have one name. Their voices differ, and stay the same when they come back.
Conversation::Identity Conversation::IdentityOf(const Chat& person) {
  const auto* speaker = person.Owner().Get<voice::AgoraSpatialSpeaker>();
  return {person.playerName, speaker ? speaker->UID : 0};
}

/// His own earlier avatar, too, which the server hasn't taken away yet.
bool Conversation::IsOwn(const Chat& person) const {
  return &person == &own_ || IdentityOf(person) == IdentityOf(own_);
}

std::vector<const Chat*> Conversation::Others() const {
  std::vector<const Chat*> others;
  std::ranges::copy_if(Chat::All(), std::back_inserter(others), [&](const Chat* other) {
    return other->sync->QuellinBridge() == own_.sync->QuellinBridge() && !IsOwn(*other);
  });
  return others;
}

/// Who is back may stand there a second time.
double Conversation::FirstCame(const Chat& person) const {
  const Identity identity = IdentityOf(person);
  const auto known = people_.find(identity);
  double came = known == people_.end() ? person.Came() : known->second;
  for (const Chat* other : Others()) {
    if (other->Came() < came && IdentityOf(*other) == identity) came = other->Came();
  }
  return came;
}

void Conversation::LetGo(const Chat& person) {
  if (!IsOwn(person)) people_.try_emplace(IdentityOf(person), person.Came());
}

// What was missed.

/// Those who come at the same time are asked at once.
void Conversation::Meet(const Chat& person) {
  constexpr double kPause = 0.3;  // seconds
  if (!wasCutOff_ || hasToAsk_ || !people_.contains(IdentityOf(person))) return;
  hasToAsk_ = true;
  asks_ = Clock::UnscaledNow() + kPause;
}

void Conversation::Tell(const Chat& person) const {
  const double now = Clock::UnscaledNow();
  const double came = FirstCame(person);
  if (came == person.Came()) return;  // a stranger
  const auto isMeant = [from = std::max(came, now - kMemory)](const Line& line) {
    return line.stage != Stage::Waiting && line.time >= from;
  };
  auto lines = lines_ | std::views::filter(isMeant);
  if (!lines.empty()) own_.Owner().Need<QuellinPawn>().SayThisIsMe();
  for (const Line& line : lines) {
    std::ostringstream text;
    text << line.number << ' ' << std::llround((now - line.time) * 1000) << '\n' << line.text;
    person.sync->commands.SendCommand(&Chat::SendChatMessage,
                                      {MessageTarget::StateAuthorityOnly, ChannelID::Ordered},
                                      ToBytes(text.str()));
  }
}

bool Conversation::TakeTold(const std::string& text) {
  constexpr std::size_t kMost = 1000;
  const auto& meta = quellin::sync::CommandsHandler::TryGetCurrentCommandMeta();
  std::istringstream in(text);
  HeardLine told;
  std::int64_t age = 0;  // in milliseconds: clocks differ
  std::string line;
  in >> told.number >> age;
  if (!meta || in.get() != '\n' || !std::getline(in, line)) return false;
  told.text = PlainLine(line, Chat::kLongest);
  told.time = Clock::UnscaledNow() - static_cast<double>(age) / 1000;
  const bool isWanted = HasAsked(kNews) && !told.text.empty() && told_.size() < kMost;
  if (isWanted) told_.push_back({told, meta->sender});
  return true;
}

bool Conversation::HasAsked(double secondsAgo) const {
  return asks_ > 0 && Clock::UnscaledNow() < asks_ + secondsAgo;
}

/// Until what he has missed is shown: lines that come in that very frame were written later.
bool Conversation::IsCatchingUp() const {
  return HasAsked(kCatchingUp) || shownSince_ != asks_;
}

void Conversation::Hear(const std::string& author, const std::string& line) {
  const double now = Clock::UnscaledNow();
  std::erase_if(heard_, [=](const HeardLine& each) { return each.time < now - 2 * kMemory; });
  heard_.push_back({author, line, now});
}

void Conversation::Forget(const std::string& author, const std::string& line) {
  const auto heard = std::ranges::find_if(
      heard_, [&](const HeardLine& each) { return each.author == author && each.text == line; });
  if (heard != heard_.end()) heard_.erase(heard);
}

/// What he read as it was written had no number. It has been told now.
bool Conversation::HasHeard(const HeardLine& told) {
  constexpr double kWay = 8;  // seconds that one may have taken longer; a line can hang for 6
  const auto find = [&](std::int64_t number) {
    return std::ranges::find_if(heard_, [&](const HeardLine& each) {
      return each.number == number && each.author == told.author && each.text == told.text &&
             std::abs(each.time - told.time) < kWay;
    });
  };
  auto same = find(told.number);
  if (same == heard_.end()) same = find(0);
  if (same == heard_.end()) return false;
  same->number = told.number;
  return true;
}

/// Whoever tells something has said which client is his. His avatar may come after that.
const Chat* Conversation::ChatOf(quellin::ClientID client) const {
  const auto others = Others();
  const auto chat = std::ranges::find_if(
      others, [=](const Chat* other) { return other->Client() == client && other->HasName(); });
  return chat == others.end() ? nullptr : *chat;
}

void Conversation::ShowTold() {
  std::ranges::stable_sort(told_, {}, [](const ToldLine& told) { return told.line.time; });
  for (auto& [line, by] : std::exchange(told_, {})) {
    const Chat* author = ChatOf(by);
    if (!author && HasAsked(kNews)) told_.push_back({line, by});
    if (!author || line.time < came_) continue;
    line.author = author->playerName;
    if (HasHeard(line)) continue;
    heard_.push_back(line);
    engine::LogInfo("Told of a chat message: " + line.text);
    own_.ShowOthers(line.author, line.text);
  }
}

}  // namespace zevrin::rooms
