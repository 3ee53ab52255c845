/*
 * Drives the three parts of the local player's conversation in step, and sorts asides into cards
 * for others and told lines for missed.
 */
#include "rooms/Conversation.h"

#include "quellin/sync/CommandsHandler.h"

namespace zevrin::rooms {

Conversation::Conversation(const Chat& own)
    : others(own), outbox(own, others), missed(own, others) {}

void Conversation::EachFrame() {
  // Goes first because it may set the place that the outbox is given next.
  missed.EachFrame();
  outbox.ComeTo(missed.Place());
  if (others.IsInRoom()) {
    for (const auto& asker : others.Greet(missed.MissedFor())) outbox.Tell(asker);
  }
  outbox.EachFrame();
}

void Conversation::LoseConnection(bool isCutOff) {
  if (others.Joined() == 0) return;  // it has been noted
  missed.LoseConnection(isCutOff);
  others.LoseConnection();
  outbox.LoseConnection();
}

void Conversation::End() {
  LoseConnection(false);
  // LoseConnection does nothing after an earlier cut-off, so the leaving is noted here in any
  // case.
  missed.Leave();
  outbox.Leave();
}

bool Conversation::TakeAside(const std::string& text) {
  const auto& meta = quellin::sync::CommandsHandler::TryGetCurrentCommandMeta();
  const auto aside = Aside::Read(text);
  if (!meta || !aside) return false;
  Card::IsCard(*aside) ? others.TakeCard(*aside, meta->sender) : missed.Take(*aside, meta->sender);
  return true;
}

}  // namespace zevrin::rooms
