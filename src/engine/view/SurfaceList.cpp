/*
 * Gathers what one camera is to draw in one picture. Begin comes first, as distances are measured
 * from the eye it stores; Add then sorts each surface either into solid_, grouped by Kind, or into
 * clear_, which Clear puts in order. What a material says is kept in looks_ until the next Begin,
 * so a change to it in between isn't noticed.
 */
#include "engine/view/SurfaceList.h"

#include <algorithm>

#include "engine/view/Shader.h"
#include "engine/view/ViewSettings.h"

namespace engine {
namespace {

bool Mirrors(const Matrix4x4& m) {
  const auto column = [&m](int i) { return Vector3{m(0, i), m(1, i), m(2, i)}; };
  // The sign of the determinant. A scale of (-1, 1, 1) gives -1 and is mirrored; flipping two axes
  // gives 1 and is not.
  return Dot(Cross(column(0), column(1)), column(2)) < 0;
}

bool IsOn(const Material& material, std::string_view keyword) {
  return material.Has(keyword) || ViewSettings::HasKeyword(keyword);
}

}  // namespace

std::size_t SurfaceList::HashOfKind::operator()(const Kind& kind) const {
  // The flags and the shader's material are left to the comparison: kinds that differ only there
  // share a hash but still get separate entries.
  std::size_t hash = kind.part;
  for (const void* pointer :
       {static_cast<const void*>(kind.mesh), static_cast<const void*>(kind.texture),
        static_cast<const void*>(kind.glow)}) {
    hash = hash * 0x9E3779B97F4A7C15 ^ std::hash<const void*>()(pointer) >> 4;
  }
  return hash;
}

void SurfaceList::Begin(const Transform& camera, std::int64_t picture) {
  picture_ = picture;
  eye_ = camera.Position();
  facing_ = camera.Rotation();
  // The room is kept for those kinds that come again.
  std::erase_if(solid_, [](const auto& entry) { return entry.second.empty(); });
  // Only after the erasing above, or every kind would look unused and lose its room.
  for (auto& [kind, surfaces] : solid_) surfaces.clear();
  clear_.clear();
  looks_.clear();
}

SurfaceList::Look SurfaceList::Read(const Material& material) {
  Look look;
  Kind& kind = look.kind;
  kind.isLit = !material.shader.starts_with("Unlit");
  kind.texture = material.FindTexture("_MainTex");
  if (!kind.texture) kind.texture = material.FindTexture("_BaseMap");
  kind.isLinear = IsOn(material, "_LINEAR");
  kind.hasTwoSides = IsOn(material, "_TWO_SIDED");
  kind.isWaveform = material.shader == "Unlit/WaveformVisualizer";
  if (kind.isWaveform) kind.texture = material.FindTexture("_WaveformTex");
  // Holding the material itself keeps surfaces of different materials apart once they have shaders
  // of their own.
  if (Shader::Of(material)) kind.withShader = &material;
  look.color = material.ColorOr("_Color", material.ColorOr("_BaseColor", Color::white));
  if (IsOn(material, "_EMISSION")) {
    kind.glow = material.FindTexture("_EmissionMap");
    // A glow texture without a colour shows unchanged, through white; with neither there is no
    // glow.
    look.glow = material.ColorOr("_EmissionColor", kind.glow ? Color::white : Color::clear);
  }
  look.textureOffset = material.textureOffset;
  look.isClear = IsOn(material, "_TRANSPARENT");
  return look;
}

const SurfaceList::Look& SurfaceList::LookOf(const Material* material) {
  const auto [entry, isNew] = looks_.try_emplace(material);
  // A null material keeps the defaults: lit, white and without a texture.
  if (isNew && material) entry->second = Read(*material);
  return entry->second;
}

void SurfaceList::Add(const Mesh& mesh, std::size_t part, const Material* material,
                      const Matrix4x4& place, int firstBone, const Color& tint) {
  const Look& look = LookOf(material);
  Kind kind = look.kind;
  kind.mesh = &mesh;
  kind.part = part;
  kind.isMirrored = Mirrors(place);
  kind.hasBones = firstBone != kNoBones;
  Surface surface{RowsOf(place), tint * look.color, look.glow, look.textureOffset};
  // Overwrites the glow's alpha, which is why that can't carry anything else; -1 stands for no
  // bones.
  surface.glow.a = static_cast<float>(firstBone);
  // A colour with alpha below 1 is enough, even if the material isn't marked as transparent.
  if (look.isClear || surface.color.a < 1) {
    const float distance = Distance(eye_, PositionOf(place));
    clear_.push_back({kind, distance, surface});
  } else {
    solid_[kind].push_back(surface);
  }
}

const std::vector<SurfaceList::ClearSurface>& SurfaceList::Clear() {
  // Stable, so that parts of one mesh, which share a place and thus a distance, stay in the order
  // they were added.
  std::ranges::stable_sort(clear_, std::ranges::greater(), &ClearSurface::distance);
  return clear_;
}

}  // namespace engine
