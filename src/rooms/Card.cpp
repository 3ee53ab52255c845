/*
 * Packs a card into an aside and checks it on arrival. The text is Base64 of the 32 octets of the
 * public key and a signature over room, sender and receiver.
 */
#include "rooms/Card.h"

#include <cmath>

#include "engine/text/Encoding.h"

namespace zevrin::rooms {
namespace {

constexpr std::int64_t kAge = 1'000'000'000'000;  // lines are younger

std::string Subject(const Card::Way& way) {
  return "card " + std::to_string(way.room) + ' ' + way.from.ToString() + ' ' + way.to.ToString();
}

}  // namespace

Aside Card::Write(const engine::Signer& signer, const Way& way, double missedFor) {
  const std::string octets = signer.PublicKey() + signer.Sign(Subject(way));
  // Seconds travel as whole milliseconds: 1.5 becomes 1500, and Read divides again.
  return {std::llround(missedFor * 1000), kAge, engine::ToBase64(octets)};
}

bool Card::IsCard(const Aside& aside) {
  return aside.age == kAge;
}

std::optional<Card> Card::Read(const Aside& aside, const Way& way) {
  constexpr std::size_t kKeySize = 32;
  const std::string octets = engine::FromBase64(aside.text).value_or("");
  const std::string key = octets.substr(0, kKeySize);
  // Bad Base64 has become empty and ends here; substr below would throw on less than a key.
  if (octets.size() < kKeySize) return {};
  if (!engine::IsSigned(Subject(way), octets.substr(kKeySize), key)) return {};
  return Card{key, static_cast<double>(aside.number) / 1000};
}

}  // namespace zevrin::rooms
