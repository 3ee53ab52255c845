#pragma once
#include <array>

#include "quellin/bindings/SchemaField.h"
#include "quellin/foundation/Logger.h"
#include "schema/Layout.h"

namespace zevrin::schema {

/// The values of a component, whichever it is.
class ComponentRecord final : public quellin::bindings::IComponentFields {
 public:
  using Frame = quellin::AbsoluteSimulationFrame;

  /// Without values, and with empty masks.
  static std::shared_ptr<ComponentRecord> New(std::uint32_t component);
  void ResetState();

  /// Writes the fields that it carries. Without a reference frame they are taken for as old as
  /// their entity.
  void Write(std::optional<Frame> referenceFrame, quellin::wire::OutProtocolBitStream& out,
             const quellin::Logger& logger) const;
  /// Reads them as they stand in another layout of the same component.
  void Read(const Layout& layout, Frame referenceFrame, quellin::wire::InProtocolBitStream& in);

  std::span<quellin::bindings::ComponentField> Fields() override;

  std::uint32_t GetComponentType() const override { return component_; }
  int PriorityLevel() const override;
  int GetComponentOrder() const override { return IsSendOrdered() ? -1 : 0; }
  bool IsSendOrdered() const override;
  bool IsWorldPositionComponent() const override;
  std::uint32_t InitialFieldsMask() const override { return (1u << GetFieldCount()) - 1; }
  int GetFieldCount() const override { return static_cast<int>(layout_->Fields().size()); }
  bool HasRefFields() const override { return Reference() != nullptr; }

  /// Throws std::bad_cast for a record of another component.
  void MergeWith(const IQuellinComponentData& newer) override;
  quellin::ComponentData Clone() const override;

  std::optional<Frame> GetMinSimulationFrame() const override;
  std::span<const std::int64_t> GetSimulationFrames() const override;
  void ResetFrame(Frame frame) override;

  void GetEntityRefs(std::vector<quellin::Entity>& refs) const override;
  std::uint32_t ReplaceReferences(quellin::Entity fromEntity, quellin::Entity toEntity) override;
  quellin::IEntityMapper::Error MapToAbsolute(quellin::IEntityMapper& mapper) override;
  quellin::IEntityMapper::Error MapToRelative(quellin::IEntityMapper& mapper) override;

  std::string ToString() const override;
  std::string InWords() const override;

 private:
  bool Carries(std::size_t field) const { return fieldsMask >> field & 1; }
  /// The field that holds an entity; no component has more than one.
  const quellin::Entity* Reference() const;
  quellin::Entity* Reference();

  std::uint32_t component_ = 0;
  const Layout* layout_ = nullptr;
  std::array<quellin::bindings::ComponentField, Layout::kMostFields> fields_;
  mutable std::array<std::int64_t, Layout::kMostFields> frames_;
};

}  // namespace zevrin::schema
