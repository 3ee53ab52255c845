#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "quellin/foundation/EntityArchetype.h"

namespace zevrin::schema {

/// Templates whose objects have levels of detail. To those who see one from afar the server sends
/// components in another form, under an id of its own. Nobody else writes these forms.
struct Archetypes {
  static std::span<const quellin::EntityArchetype> Definitions();
  /// The place of a template's archetype among them: "_69ec499806de4344b87e1238a015aaed".
  static std::optional<int> IndexForName(std::string_view name);

  struct Variant {
    std::string_view archetype;
    std::uint32_t component;  // that it is another form of
  };
  /// None for an id that is no variant's.
  static std::optional<Variant> FindVariant(std::uint32_t id);
};

}  // namespace zevrin::schema
