#pragma once
#include <string>

#include "engine/math/Matrix4x4.h"

namespace engine {

/// A pair of shaders. Both begin with the same lines, among them those that choose between ways of
/// drawing ("#define LIT"). Their textures are called texture0, texture1 and so on, their common
/// block of values is Scene.
class Program {
 public:
  Program(const std::string& commonLines, const std::string& vertexShader,
          const std::string& fragmentShader);

  unsigned Id() const { return id_; }
  void Use() const;
  void Set(const char* name, const Matrix4x4& value) const;
  void Set(const char* name, Vector2 value) const;
  void Set(const char* name, const Vector4& value) const;

 private:
  unsigned id_;
};

}  // namespace engine
