/*
 * Fills, sends and prints a command by following its Layout, so commands need no classes of their
 * own. Arguments go out in the order of the layout's fields, without a count or names, and Read
 * takes them in that order, so both sides need the same layout. New must come first, since it sets
 * the layout that Write, Read and InWords follow.
 */
#include "schema/CommandRecord.h"

#include <algorithm>

#include "quellin/foundation/RentShared.h"

namespace zevrin::schema {

using quellin::IEntityMapper, quellin::TextOf;

std::shared_ptr<CommandRecord> CommandRecord::New(std::uint32_t command) {
  const Layout& layout = CommandLayout(command);
  auto record = quellin::RentShared<CommandRecord>();
  record->command_ = command;
  record->layout_ = &layout;
  std::ranges::transform(layout.Fields(), record->arguments_.begin(),
                         [](const Field& field) { return field.coding.Initial(); });
  return record;
}

// Clears the layout too, unlike ComponentRecord's, so a record that was reset can't be written or
// read until New has set it up again.
void CommandRecord::ResetState() {
  *this = {};
}

void CommandRecord::Write(quellin::wire::OutProtocolBitStream& out) const {
  auto argument = arguments_.begin();
  for (const Field& field : layout_->Fields()) field.coding.Write(*argument++, out);
}

void CommandRecord::Read(quellin::wire::InProtocolBitStream& in) {
  auto argument = arguments_.begin();
  for (const Field& field : layout_->Fields()) *argument++ = field.coding.Read(in);
}

std::span<Value> CommandRecord::Arguments() {
  return std::span(arguments_).first(layout_->Fields().size());
}

std::shared_ptr<quellin::IEntityCommand> CommandRecord::Clone() const {
  auto clone = quellin::RentShared<CommandRecord>();
  *clone = *this;
  return clone;
}

IEntityMapper::Error CommandRecord::MapToAbsolute(IEntityMapper& mapper, const quellin::Logger&) {
  // The same member is passed as input and as result, so the entity is mapped in place.
  return mapper.MapToAbsoluteEntity(entity, false, entity);
}
IEntityMapper::Error CommandRecord::MapToRelative(IEntityMapper& mapper, const quellin::Logger&) {
  return mapper.MapToRelativeEntity(entity, false, entity);
}

std::string CommandRecord::InWords() const {
  std::vector<std::string> words;
  auto argument = arguments_.begin();
  for (const Field& field : layout_->Fields()) {
    words.push_back(TextOf(field.name, ": ", TextOfValue(*argument++)));
  }
  return TextOf(layout_->plainName, "(", quellin::JoinText(words, ", "), ")");
}

}  // namespace zevrin::schema
