/*
 * Plays the receiving side in channel tests, as listener and as entity registry at once. Updates
 * change the stored entities, and the same store answers whether an entity exists, so what has
 * arrived decides what a channel may deliver next. Each update, command and input also leaves a
 * line of text for tests to compare.
 */
#pragma once
#include <map>
#include <string>
#include <vector>

#include "quellin/core/IInNetworkChannel.h"
#include "quellin/core/MetaExtensions.h"
#include "quellin/core/tests/TestSchema.h"

namespace quellin::core {

/// Somebody who receives, believes all that he is told, and writes it down.
class Journal final : public IInListener, public IEntityRegistry {
 public:
  /// The values of all entities, by component type.
  std::map<Entity, std::map<std::uint32_t, std::string>> entities;
  std::vector<std::string> lines;
  // The answer for all entities and all kinds of authority. Tests switch it to make commands wait.
  bool hasAuthority = true;

  bool EntityExists(const Entity& entity) const override { return entities.contains(entity); }
  bool HasAuthorityOverEntity(const Entity&, AuthorityType) const override { return hasAuthority; }

  // Writes the operation, the entity, the new values and then removed types with a minus, as in
  // "Update 32768 -32".
  void HandleEntityUpdate(const IncomingEntityUpdate& update) override {
    const Entity entity = update.GetEntity();
    std::string line = TextOf(update.meta.operation, " ", entity);
    if (update.IsDestroy()) {
      entities.erase(entity);
    } else {
      // Creates the entry if there is none, so the entity exists from here on even if the update
      // holds no components.
      auto& values = entities[entity];
      for (const auto& change : update.components.Updates().SortedValues()) {
        line += TextOf(" ", values[change.data->GetComponentType()] = change.data->ToString());
      }
      for (const auto type : update.components.Destroys()) {
        line += TextOf(" -", type);
        values.erase(type);
      }
    }
    lines.push_back(line);
  }
  void HandleCommand(const std::shared_ptr<IEntityCommand>& command) override {
    // Null for other commands, of which just the type is written down.
    const auto* const say = dynamic_cast<const Say*>(command.get());
    lines.push_back(say ? say->text : TextOf("command ", command->GetComponentType()));
  }
  void HandleInput(const std::shared_ptr<IEntityInput>& input) override {
    lines.push_back(TextOf("input ", input->frame));
  }
  void HandleServerSimulationFrame(AbsoluteSimulationFrame) override {}
  void HandlePacketReceived(int) override {}
};

inline std::shared_ptr<Say> MakeSay(const Entity& entity, std::string text,
                                    MessageTarget target = MessageTarget::All) {
  auto command = std::make_shared<Say>();
  command->entity = entity;
  command->target = command->routing = target;
  command->text = std::move(text);
  return command;
}

}  // namespace quellin::core
