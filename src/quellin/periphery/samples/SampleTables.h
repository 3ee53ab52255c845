#pragma once
#include <cstdint>
#include <vector>

#include "quellin/sync/QuellinSyncBaked.h"

namespace quellin::periphery::samples {

/// Where a schema has what the samples replicate. The application's has none of it.
struct SampleRows {
  // Components.
  std::uint32_t counter;    // an int
  std::uint32_t flower;     // an unsigned int
  std::uint32_t crate;      // a flag
  std::uint32_t cosmetics;  // five ints
  std::uint32_t node;       // a text and an int: where a crate hangs
  // Commands.
  std::uint32_t addOne, resetToZero;
  std::uint32_t setTrigger;  // a text
};

/// The tables "SampleCounter", "SampleFlower", "SampleCrate", "SampleCharacter" and
/// "SampleRobotArm". Templates name a row by its member or method, in place of a GUID.
std::vector<sync::QuellinSyncBaked> SampleTables(const SampleRows& rows);

}  // namespace quellin::periphery::samples
