/*
 * Registers the player's sync data and builds the input schema from the fields of the shared
 * template, from which tests then copy players.
 */
#pragma once
#include "quellin/bridge/tests/NetworkedWorld.h"
#include "quellin/input/InputTypes.h"
#include "quellin/input/QuellinInput.h"

namespace quellin::input {

/// Gives a world the template of a player, who has an input of each type.
struct Players {
  static constexpr std::uint32_t kInput = 1;

  explicit Players(TestSchema& schema) {
    RegisterInputTypes();
    sync::QuellinSyncBaked::Register({.name = "QuellinSync_player",
                                      .members = {{"place", bindings::Position(), {0, 0}}},
                                      .inputType = kInput});
    // The schema takes over the order of the template's fields, each with its rest value.
    for (const Field& field : Template().Owner().Get<QuellinInput>()->fields) {
      schema.inputs[kInput].fields.push_back({field.Rest()});
    }
  }

  // Changes made through this reference reach players copied later, not those already there.
  static sync::QuellinSync& Template() {
    return *engine::Template("templates/Player")->Get<sync::QuellinSync>();
  }
  static QuellinInput& TemplateInput() { return *Template().Owner().Get<QuellinInput>(); }
  static QuellinInput& AddPlayer() { return *engine::Copy(Template().Owner()).Get<QuellinInput>(); }
};

}  // namespace quellin::input
