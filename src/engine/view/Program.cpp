/*
 * Builds an OpenGL ES 3 program from two shader texts and sets its uniforms. The constructor puts
 * the same version, precisions and common lines before each text, compiles and links them, ties
 * the samplers texture0 to texture3 to units 0 to 3, and ties the block Scene, if the pair has
 * one, to binding point 0. The setters write into whichever program is in use, so Use() has to
 * come before them.
 */
#include "engine/view/Program.h"

#include <GLES3/gl3.h>

#include <stdexcept>
#include <string>

namespace engine {
namespace {

// GLSL wants #version before all else, so the common lines can only follow these.
constexpr char kFirstLines[] = R"(#version 300 es
precision highp float;
precision highp int;
)";

void Compile(unsigned program, GLenum kind, const std::string& commonLines,
             const std::string& text) {
  const unsigned shader = glCreateShader(kind);
  const std::string whole = std::string(kFirstLines) + commonLines + text;
  const char* start = whole.c_str();
  glShaderSource(shader, 1, &start, nullptr);
  glCompileShader(shader);
  int isCompiled = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
  if (!isCompiled) {
    std::string problem(1000, '\0');
    glGetShaderInfoLog(shader, 1000, nullptr, problem.data());
    throw std::runtime_error("A shader can't be compiled: " + std::string(problem.c_str()));
  }
  glAttachShader(program, shader);
  // This only marks the shader: it lives on while it is attached to the program.
  glDeleteShader(shader);
}

}  // namespace

Program::Program(const std::string& commonLines, const std::string& vertexShader,
                 const std::string& fragmentShader)
    : id_(glCreateProgram()) {
  Compile(id_, GL_VERTEX_SHADER, commonLines, vertexShader);
  Compile(id_, GL_FRAGMENT_SHADER, commonLines, fragmentShader);
  glLinkProgram(id_);
  int isLinked = 0;
  glGetProgramiv(id_, GL_LINK_STATUS, &isLinked);
  if (!isLinked) throw std::runtime_error("A pair of shaders doesn't fit together");
  glUseProgram(id_);
  for (int i = 0; i < 4; ++i) {
    // A name that the pair doesn't use gives location -1, which OpenGL ignores.
    glUniform1i(glGetUniformLocation(id_, ("texture" + std::to_string(i)).c_str()), i);
  }
  const unsigned scene = glGetUniformBlockIndex(id_, "Scene");
  if (scene != GL_INVALID_INDEX) glUniformBlockBinding(id_, scene, 0);
}

void Program::Use() const {
  glUseProgram(id_);
}

void Program::Set(const char* name, Vector2 value) const {
  glUniform2f(glGetUniformLocation(id_, name), value.x, value.y);
}

void Program::Set(const char* name, const Vector4& value) const {
  glUniform4f(glGetUniformLocation(id_, name), value.x, value.y, value.z, value.w);
}

void Program::Set(const char* name, const Matrix4x4& value) const {
  glUniformMatrix4fv(glGetUniformLocation(id_, name), 1, false, value.m.data());
}

}  // namespace engine
