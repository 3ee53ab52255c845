#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "schema/Coding.h"

namespace zevrin::schema {

struct Field {
  std::string_view name;
  Coding coding;
  bool isInterpolated = false;  // then packets tell the frame that the value is of
};

/// What a component consists of, or a command. Its id is its place in its table. Others decode
/// these bits: a row that has been in use never changes.
struct Layout {
  static constexpr int kMostFields = 4;

  std::string_view plainName;  // of the script with these members, or of the method that is called
  Field fields[kMostFields] = {};
  std::string_view schemaName = plainName;

  constexpr std::span<const Field> Fields() const {
    std::size_t count = 0;
    while (count < kMostFields && !fields[count].name.empty()) ++count;
    return {fields, count};
  }
};

std::span<const Layout> Components();
std::span<const Layout> Commands();

/// Throw std::out_of_range when there is no such.
const Layout& ComponentLayout(std::uint32_t component);
const Layout& CommandLayout(std::uint32_t command);

}  // namespace zevrin::schema
