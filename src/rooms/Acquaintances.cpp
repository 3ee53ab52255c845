/*
 * Recognises the people in a room and remembers them over absences and outages. Greet runs for
 * each frame, takes each person through the stages and sends him a card; TakeCard stores theirs by
 * client, and Greet finds them there. LetGo keeps those who leave, so that Since can find an
 * earlier arrival, and LoseConnection turns the stages into the company of the ended connection.
 * People are compared by the key of their card, or else by name and voice.
 */
#include "rooms/Acquaintances.h"

#include <algorithm>
#include <utility>

#include "engine/loop/Clock.h"
#include "engine/platform/Preferences.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "quellin/bridge/QuellinBridge.h"
#include "rooms/Chat.h"
#include "rooms/ChatTimes.h"
#include "rooms/QuellinPawn.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::rooms {

using engine::Clock, engine::Credentials;
using quellin::ClientID;

namespace {

/// It outlasts the program, so that he is known when he starts it anew. Several people can share a
/// computer.
engine::Signer SignerOf(const std::string& name) {
  // The key comes from the stored random text and the name together: the same name gives the same
  // key at each start, another name another key. If the stored text were replaced, nobody would
  // know him by his key.
  constexpr auto kSecret = "ChatSecret";
  if (!Credentials::Has(kSecret)) {
    Credentials::Set(kSecret, engine::ToHex(engine::RandomOctets(32)));
  }
  return engine::Signer(Credentials::Get(kSecret) + name);
}

}  // namespace

bool Acquaintances::IsInRoom() const {
  const auto* bridge = own_.sync->QuellinBridge();
  return bridge && bridge->IsConnected() && own_.sync->EntityState();
}

bool Acquaintances::IsOwn(const Chat& person) const {
  // His earlier avatar is another object, so name and voice are compared as well as the address.
  return &person == &own_ || Describe(person).LooksLike(Describe(own_));
}

std::vector<const Chat*> Acquaintances::Here() const {
  std::vector<const Chat*> others;
  std::ranges::copy_if(Chat::All(), std::back_inserter(others), [&](const Chat* other) {
    return other->sync->QuellinBridge() == own_.sync->QuellinBridge() && other->HasName() &&
           !IsOwn(*other);
  });
  return others;
}

const Chat* Acquaintances::PersonOf(ClientID client) const {
  const auto here = Here();
  // Whoever hasn't told his client yet has none to compare, so he is never found.
  const auto person =
      std::ranges::find_if(here, [=](const Chat* other) { return other->Client() == client; });
  return person == here.end() ? nullptr : *person;
}

Acquaintances::Person Acquaintances::Describe(const Chat& person) const {
  const auto* speaker = person.Owner().Get<voice::AgoraSpatialSpeaker>();
  const Card* card = CardOf(person.Client());
  return {person.playerName, speaker ? speaker->UID : 0, card ? card->key : "", person.Came()};
}

/// Whoever has had no time to show a card, or whose line was away already, goes by his looks until
/// he shows one.
std::string Acquaintances::RememberedAs(const Person& who) {
  // The prefix keeps a newcomer apart from somebody who has long been here without a card. LetGo
  // remembers the first and forgets the second.
  const bool isNew = who.key.empty() && Clock::UnscaledNow() < who.came + ChatTimes::kCard;
  return isNew ? "new " + who.Looks() : who.Identity();
}

std::function<bool(const std::string&)> Acquaintances::IsHe(const Chat& person) const {
  const Person who = Describe(person);
  // The strings are copied, so the function can be used after the person has gone. A card that he
  // shows later doesn't change it.
  return [identity = who.Identity(), looks = who.Looks()](const std::string& other) {
    return other == identity || other == "new " + looks;
  };
}

/// Who is back may stand there a second time.
double Acquaintances::Since(const Chat& person) const {
  const auto isHe = IsHe(person);
  double since = person.Came();
  const auto compare = [&](const Person& other, const std::string& identity) {
    if (isHe(identity)) since = std::min(since, other.came);
  };
  // LetGo has already put the remembered identity into the key. If he left after coming at 10 and
  // came back at 50, the answer is 10.
  for (const Person& other : left_) compare(other, other.key);
  for (const Chat* other : Here()) compare(Describe(*other), RememberedAs(Describe(*other)));
  return since;
}

/// Those whom he hasn't met again yet since the last time still belong to it.
void Acquaintances::LoseConnection() {
  // This must be worked out before joined_ is set to 0, which makes the next Greet begin anew.
  const bool hasMet = Clock::UnscaledNow() > joined_ + ChatTimes::kGreeting;
  joined_ = 0;
  Identities company;
  for (const auto& [person, stage] : stages_) company.insert(RememberedAs(Describe(*person)));
  // Merging takes entries out of the old company, but then the new one isn't empty and replaces
  // it. After a short stay with nobody around, the old one is kept as it was.
  if (!hasMet && company_) company.merge(*company_);
  if (hasMet || !company.empty()) company_ = std::move(company);
}

Acquaintances::Identities Acquaintances::WithoutCard() const {
  Identities people;
  for (const Chat* person : Here()) {
    if (!HasCard(*person)) people.insert(Describe(*person).Identity());
  }
  return people;
}

std::vector<Acquaintances::Asker> Acquaintances::Greet(double missedFor) {
  const double now = Clock::UnscaledNow();
  // The old value is 0 only in the first frame in a room. The stages are cleared here and not when
  // the connection ends, because LoseConnection still reads them.
  if (std::exchange(joined_, joined_ == 0 ? now : joined_) == 0) {
    stages_.clear();
    cards_.clear();  // clients have other numbers in another room
  }
  std::vector<Asker> askers;
  // The signer is made from the name and then kept, so no card may go out before there is one.
  if (!own_.HasName()) return askers;
  for (const Chat* person : Here()) {
    // Whoever isn't in the map yet is entered as New, the first value. The steps below follow each
    // other without else, so one frame can take him through several.
    Stage& stage = stages_[person];
    if (stage == Stage::New) {
      // The first newcomer sets the time, and others who come before it don't put it off: one
      // introduction serves them all.
      if (introduction_ == 0) introduction_ = now + ChatTimes::kIntroduction;
      stage = Stage::Met;
    }
    if (stage == Stage::Met && person->Client()) {
      ShowCard(*person, missedFor);
      stage = Stage::Greeted;
    }
    // His card may have come long before, but it counts only after he has been shown the player's
    // own. Known is the last stage, so he is answered once.
    const Card* card = CardOf(person->Client());
    if (stage == Stage::Greeted && card) {
      askers.push_back({person, card->missedFor});
      names_.insert(person->playerName);
      stage = Stage::Known;
    }
  }
  if (introduction_ != 0 && now >= introduction_) {
    introduction_ = 0;
    own_.Owner().Need<QuellinPawn>().SayThisIsMe();
  }
  return askers;
}

void Acquaintances::LetGo(const Chat& person) {
  constexpr std::size_t kMost = 1000;
  // LoseConnection follows the pointers in this map, so a person must be taken out before his Chat
  // goes.
  stages_.erase(&person);
  Person who = Describe(person);
  who.key = RememberedAs(who);
  const bool hasNoCard = who.key == who.Looks();
  const auto isSame = [&](const Person& other) {
    return other.key == who.key && other.LooksLike(who);
  };
  // If he is in the list already, the older entry stays, since it has the earlier arrival that
  // Since looks for.
  if (hasNoCard || IsOwn(person) || std::ranges::any_of(left_, isSame)) return;
  if (left_.size() == kMost) left_.pop_front();
  left_.push_back(who);
}

// Cards.

bool Acquaintances::HasCard(const Chat& person) const {
  return CardOf(person.Client()) != nullptr;
}

bool Acquaintances::IsOwnWindow(std::optional<ClientID> client) const {
  const Card* card = CardOf(client);
  // Before the first card is shown there is no signer, and the answer is no. Another window with
  // the same secret and name has the same key.
  return card && signer_ && card->key == signer_->PublicKey();
}

const Card* Acquaintances::CardOf(std::optional<ClientID> client) const {
  const auto card = client ? cards_.find(*client) : cards_.end();
  // A card that failed its check is stored as an empty value, and looks the same to callers as
  // none.
  return card == cards_.end() || !card->second ? nullptr : &*card->second;
}

Card::Way Acquaintances::WayBetween(ClientID from, ClientID to) const {
  // Both sides must build the same way, the sender first, or the signature won't fit. It needs a
  // bridge, which isn't checked here.
  return {own_.sync->QuellinBridge()->Client()->LastEndpointData().uniqueRoomId, from, to};
}

void Acquaintances::ShowCard(const Chat& person, double missedFor) {
  if (!signer_) signer_ = SignerOf(own_.playerName);
  const auto way = WayBetween(own_.sync->QuellinBridge()->ClientID(), *person.Client());
  Card::Write(*signer_, way, missedFor).SendTo(person);
}

/// Of each client the first one counts, also if it is false: looking at them takes time.
void Acquaintances::TakeCard(const Aside& card, ClientID sender) {
  const auto way = WayBetween(sender, own_.sync->QuellinBridge()->ClientID());
  // emplace alone would check the signature before finding the place taken.
  if (!cards_.contains(sender)) cards_.emplace(sender, Card::Read(card, way));
}

}  // namespace zevrin::rooms
