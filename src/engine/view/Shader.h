#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/media/Material.h"
#include "engine/view/Program.h"

namespace engine {

class ForeignShader;

/// A scene's own way of drawing: a ".glsl" file, which a material names in its `shader`, as in
/// "@shaders/Fog". Uniforms whose names begin with "_" get the material's values of these names,
/// else the global ones; `_Time` is the clock's seconds. The material's keywords are defined if the
/// text has them.
class Shader : public Asset {
 public:
  explicit Shader(std::string text);
  ~Shader() override;

  /// The engine's own ways of drawing, and the colours and textures that those know.
  static constexpr const char* kOwn[] = {"Lit", "Unlit", "Unlit/WaveformVisualizer"};
  static constexpr const char* kOwnColors[] = {"_Color", "_BaseColor", "_EmissionColor"};
  static constexpr const char* kOwnTextures[] = {"_MainTex", "_BaseMap", "_EmissionMap",
                                                 "_WaveformTex", "_Tex"};

  /// None for the engine's own ways of drawing, and where the file is missing.
  static const Shader* Of(const Material& material);

  /// Vectors that count for all materials. Zero until they are set.
  static Vector4 GlobalVector(const std::string& name);
  static void SetGlobalVector(const std::string& name, const Vector4& value);

  /// Puts its text behind the common lines of a painter's pair of shaders, and draws with these and
  /// the material's values from now on. None if that can't be compiled; one error line says why.
  const Program* Use(const Material& material, const std::string& commonLines,
                     const char* vertexShader, const char* fragmentShader) const;

 private:
  struct Uniform {
    std::string name;
    unsigned type;
    int location;
  };
  /// Compiled for one painter and one set of keywords.
  struct Variant {
    Variant(const std::string& lines, const char* vertexShader, const char* fragmentShader);
    ~Variant();
    void Send(const Material& material) const;

    Program program;
    std::vector<Uniform> uniforms;
  };

  const std::string& TextBehind(const std::string& lines) const;

  std::string text_;
  std::set<std::string, std::less<>> keywords_;     // that it may ask for
  mutable std::unique_ptr<ForeignShader> checked_;  // if it is a stranger's
  mutable std::map<std::pair<const char*, std::string>, std::unique_ptr<Variant>> variants_;
};

}  // namespace engine
