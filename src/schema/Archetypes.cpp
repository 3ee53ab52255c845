/*
 * Numbers the variants of components and finds them again by number. MakeDefinitions gives out ids
 * in the order of kArchetypes and of each component list, and FindVariant counts through the same
 * lists, so an insertion or a change of order shifts the ids after it.
 */
#include "schema/Archetypes.h"

#include <algorithm>
#include <array>

#include "schema/Layout.h"

namespace zevrin::schema {
namespace {

// The variants' ids follow those of the components, in this order.
constexpr std::uint32_t kTrackedAvatar[] = {0, 1, 34, 30, 27, 31, 26, 28, 33, 29, 32};
constexpr std::uint32_t kSittingAvatar[] = {0, 1, 37, 36, 35, 38, 40, 39};

struct Archetype {
  std::string_view name;
  std::span<const std::uint32_t> components;
};
constexpr Archetype kArchetypes[] = {
    {"_69ec499806de4344b87e1238a015aaed", kTrackedAvatar},
    {"_8d455df1f49b7d248ac2bc19dc0ce954", kSittingAvatar},
};

using Definitions = std::array<quellin::EntityArchetype, std::size(kArchetypes)>;

Definitions MakeDefinitions() {
  Definitions definitions;
  auto variant = static_cast<std::uint32_t>(Components().size());
  for (std::size_t i = 0; i < definitions.size(); ++i) {
    auto& everywhere = definitions[i].lods.emplace_back();
    for (const std::uint32_t component : kArchetypes[i].components) {
      everywhere.componentReplacement[component] = variant++;
    }
  }
  return definitions;
}

}  // namespace

std::span<const quellin::EntityArchetype> Archetypes::Definitions() {
  // Never freed, so the spans handed out stay valid while the program shuts down.
  static const auto* definitions = new auto(MakeDefinitions());
  return *definitions;
}

std::optional<int> Archetypes::IndexForName(std::string_view name) {
  const auto* const found = std::ranges::find(kArchetypes, name, &Archetype::name);
  if (found == std::end(kArchetypes)) return {};
  return static_cast<int>(found - kArchetypes);
}

// Walks the lists by their lengths, 11 and 8. With N components, id N + 13 gives place 13; that is
// past the first list and leaves 2, so the answer is component 37 of the second archetype.
std::optional<Archetypes::Variant> Archetypes::FindVariant(std::uint32_t id) {
  if (id < Components().size()) return {};
  std::size_t place = id - Components().size();
  for (const auto& [name, components] : kArchetypes) {
    if (place < components.size()) return Variant{name, components[place]};
    place -= components.size();
  }
  return {};
}

}  // namespace zevrin::schema
