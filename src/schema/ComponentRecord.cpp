/*
 * Holds the fields of a component as variants and lets a Layout say how they are named and coded.
 * fieldsMask tells which fields the record carries: Read and MergeWith add to it, and Write and
 * InWords skip what isn't in it. stoppedMask marks, by the same places, the fields whose value has
 * come to rest. Interpolated fields also have a simulation frame, sent as a distance from a
 * reference frame that both ends must share.
 */
#include "schema/ComponentRecord.h"

#include <algorithm>
#include <bitset>

#include "quellin/foundation/Bounds.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/RentShared.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"

namespace zevrin::schema {

using quellin::BuiltIn, quellin::Entity, quellin::IEntityMapper, quellin::TextOf;
using quellin::bindings::ComponentField;

std::shared_ptr<ComponentRecord> ComponentRecord::New(std::uint32_t component) {
  const Layout& layout = ComponentLayout(component);
  auto record = quellin::RentShared<ComponentRecord>();
  record->component_ = component;
  record->layout_ = &layout;
  std::ranges::transform(layout.Fields(), record->fields_.begin(), [](const Field& field) {
    return ComponentField{field.coding.Initial(), {}};
  });
  return record;
}

// The values lose their kinds here, as the whole array goes back to default variants, while
// component and layout stay. New has to put in the initial values before the record can be
// written.
void ComponentRecord::ResetState() {
  fieldsMask = stoppedMask = 0;
  fields_ = {};
}

// The packet starts with a bit telling whether a stopped mask follows. Then comes a bit per field,
// and after each set one the frame distance, if the field is interpolated, and the value. Read
// must follow this order bit for bit.
void ComponentRecord::Write(std::optional<Frame> referenceFrame,
                            quellin::wire::OutProtocolBitStream& out,
                            const quellin::Logger& logger) const {
  if (out.WriteMask(stoppedMask != 0)) out.WriteMaskBits(stoppedMask, GetFieldCount());
  const auto layout = layout_->Fields();
  for (std::size_t i = 0; i < layout.size(); ++i) {
    if (!out.WriteMask(Carries(i))) continue;
    if (layout[i].isInterpolated) {
      // The distance has to fit a byte. From reference 1000, frame 1007 goes out as 7, 990 as 0
      // and 1300 as 255, so the last two arrive as 1000 and 1255.
      const std::int64_t delta = referenceFrame ? fields_[i].frame - *referenceFrame : 0;
      out.WriteFieldSimFrameDelta(
          static_cast<std::uint8_t>(std::clamp<std::int64_t>(delta, 0, 255)));
    }
    if (IsWorldPositionComponent()) {
      auto position = std::get<engine::Vector3>(fields_[i].value);
      quellin::bounds::CheckPositionForNanAndInfinity(position, logger);
      layout[i].coding.Write(position, out);
    } else {
      layout[i].coding.Write(fields_[i].value, out);
    }
  }
}

// The coding comes from the caller's layout, but the width of the stopped mask from the record's
// own field count. Fields whose bit is unset keep what they held.
void ComponentRecord::Read(const Layout& layout, Frame referenceFrame,
                           quellin::wire::InProtocolBitStream& in) {
  if (in.ReadMask()) stoppedMask = in.ReadMaskBits(GetFieldCount());
  const auto fields = layout.Fields();
  for (std::size_t i = 0; i < fields.size(); ++i) {
    if (!in.ReadMask()) continue;
    if (fields[i].isInterpolated) {
      // What is as old as can just be told has a delta, too, but nothing to count it from.
      const Frame counted = referenceFrame + in.ReadFieldSimFrameDelta();
      // The distance has been read even if the reference is invalid, since the value begins behind
      // it.
      fields_[i].frame = referenceFrame == Frame::Invalid ? referenceFrame : counted;
    }
    fields_[i].value = fields[i].coding.Read(in);
    fieldsMask |= 1u << i;
  }
}

std::span<ComponentField> ComponentRecord::Fields() {
  return std::span(fields_).first(GetFieldCount());
}

int ComponentRecord::PriorityLevel() const {
  const bool isPlace =
      component_ == BuiltIn::WorldPosition || component_ == BuiltIn::WorldOrientation;
  return isPlace ? 1000 : 100;
}
bool ComponentRecord::IsSendOrdered() const {
  return component_ == BuiltIn::ConnectedEntity;
}
bool ComponentRecord::IsWorldPositionComponent() const {
  return component_ == BuiltIn::WorldPosition;
}

void ComponentRecord::MergeWith(const IQuellinComponentData& newer) {
  const auto& other = dynamic_cast<const ComponentRecord&>(newer);
  if (other.component_ != component_) throw std::bad_cast();
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    if (other.Carries(i)) fields_[i] = other.fields_[i];
  }
  fieldsMask |= other.fieldsMask;
  // Fields in the newer record take over its stopped state, the others keep theirs. Stopped 011,
  // merged with a newer record that carries 001 and stops nothing, gives 010.
  stoppedMask = (stoppedMask & ~other.fieldsMask) | other.stoppedMask;
}

quellin::ComponentData ComponentRecord::Clone() const {
  auto clone = quellin::RentShared<ComponentRecord>();
  *clone = *this;
  return clone;
}

// Empty if no interpolated field is carried. Used as the reference for Write, the result keeps the
// distances from falling below 0.
std::optional<ComponentRecord::Frame> ComponentRecord::GetMinSimulationFrame() const {
  std::optional<Frame> earliest;
  const auto layout = layout_->Fields();
  for (std::size_t i = 0; i < layout.size(); ++i) {
    if (!layout[i].isInterpolated || !Carries(i)) continue;
    if (!earliest || fields_[i].frame < *earliest) earliest = fields_[i].frame;
  }
  return earliest;
}

// Packs the frames of interpolated fields, carried or not, into a buffer of the record. The next
// call overwrites what an earlier span shows, and in spite of the const two threads can't call
// this at once.
std::span<const std::int64_t> ComponentRecord::GetSimulationFrames() const {
  std::size_t count = 0;
  const auto layout = layout_->Fields();
  for (std::size_t i = 0; i < layout.size(); ++i) {
    if (layout[i].isInterpolated) frames_[count++] = fields_[i].frame;
  }
  return {frames_.data(), count};
}

void ComponentRecord::ResetFrame(Frame frame) {
  for (ComponentField& field : Fields()) field.frame = frame;
  fieldsMask |= InitialFieldsMask();
}

// Stops at the first field with an entity, and GetEntityRefs and both mappings work on that one
// alone. The pointer leads into the record, so the mappings change the field in place.
const Entity* ComponentRecord::Reference() const {
  for (const ComponentField& field : fields_) {
    if (const auto* const entity = std::get_if<Entity>(&field.value)) return entity;
  }
  return nullptr;
}
Entity* ComponentRecord::Reference() {
  return const_cast<Entity*>(std::as_const(*this).Reference());
}

void ComponentRecord::GetEntityRefs(std::vector<Entity>& refs) const {
  if (const Entity* const entity = Reference()) refs.push_back(*entity);
}

// Changes the first field that holds fromEntity, marks it as carried so that Write includes it,
// and returns its bit: 4 for field 2, or 0 if none matched.
std::uint32_t ComponentRecord::ReplaceReferences(Entity fromEntity, Entity toEntity) {
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    auto* const entity = std::get_if<Entity>(&fields_[i].value);
    if (!entity || *entity != fromEntity) continue;
    *entity = toEntity;
    fieldsMask |= 1u << i;
    return 1u << i;
  }
  return 0;
}

IEntityMapper::Error ComponentRecord::MapToAbsolute(IEntityMapper& mapper) {
  Entity* const entity = Reference();
  return entity ? mapper.MapToAbsoluteEntity(*entity, false, *entity) : IEntityMapper::Error::None;
}
IEntityMapper::Error ComponentRecord::MapToRelative(IEntityMapper& mapper) {
  Entity* const entity = Reference();
  return entity ? mapper.MapToRelativeEntity(*entity, true, *entity) : IEntityMapper::Error::None;
}

std::string ComponentRecord::ToString() const {
  // Cuts the 32 digits down to one per field, highest field first: with three fields, mask 5 gives
  // 101.
  const auto bits = [width = std::max(GetFieldCount(), 1)](std::uint32_t mask) {
    return std::bitset<32>(mask).to_string().substr(32 - width);
  };
  std::string text = TextOf(layout_->schemaName, "(");
  const auto layout = layout_->Fields();
  for (std::size_t i = 0; i < layout.size(); ++i) {
    const auto& [name, coding, isInterpolated] = layout[i];
    text += TextOf(" ", name, ": ", TextOfValue(fields_[i].value));
    if (isInterpolated) text += TextOf(", ", name, "SimFrame: ", fields_[i].frame);
  }
  return TextOf(text, " Mask: ", bits(fieldsMask), ", Stopped: ", bits(stoppedMask), ")");
}

std::string ComponentRecord::InWords() const {
  std::vector<std::string> words;
  const auto layout = layout_->Fields();
  for (std::size_t i = 0; i < layout.size(); ++i) {
    if (!Carries(i)) continue;
    const bool rests = stoppedMask >> i & 1;
    words.push_back(
        TextOf(layout[i].name, ": ", TextOfValue(fields_[i].value), rests ? " at rest" : ""));
  }
  return TextOf(layout_->plainName, "(", quellin::JoinText(words, ", "), ")");
}

}  // namespace zevrin::schema
