#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "quellin/bindings/CommandBinding.h"
#include "quellin/bindings/Descriptor.h"

namespace quellin::sync {

/// What of a template's scripts replicates, and where that stands in the schema. Templates store
/// their bindings with GUIDs; each has its row here. The program registers all tables before the
/// first scene opens.
struct QuellinSyncBaked {
  struct Member {
    std::string_view guid;
    bindings::Descriptor descriptor;
    bindings::SchemaField field;
  };
  struct Command {
    std::string_view guid;
    bindings::CommandDescriptor descriptor;
    std::uint32_t commandType;  // in the schema
  };

  std::string_view name;  // as templates call it
  std::vector<Member> members;
  std::vector<Command> commands;
  std::optional<int> archetype;                 // the schema's levels of detail for it, if any
  bool isGlobal = false;                        // whatever the template's file says
  std::optional<std::uint32_t> inputType = {};  // in the schema, for a template with a QuellinInput

  static void Register(QuellinSyncBaked baked);

  // None when there is no such.
  static const QuellinSyncBaked* Find(std::string_view name);
  const Member* FindMember(std::string_view member) const;
};

}  // namespace quellin::sync
