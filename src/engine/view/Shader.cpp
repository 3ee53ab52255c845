/*
 * Compiles the shaders that materials name and feeds them with the materials' values. Of() finds
 * the shader, and Use() turns the keywords that both the material and the text know into #define
 * lines, then picks or compiles the variant for these lines and the painter's fragment shader. A
 * new variant lists its uniforms that begin with an underscore, and Send() fills them at each use
 * from the material, the global vectors or the clock.
 */
#include "engine/view/Shader.h"

#include <GLES3/gl3.h>

#include <set>

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Foreign.h"
#include "engine/view/ForeignShader.h"
#include "engine/view/GpuTextures.h"

namespace engine {
namespace {

constexpr int kFirstFreeUnit = 9;  // for textures: the painters use those before

std::map<std::string, Vector4>& Globals() {
  static auto* globals = new std::map<std::string, Vector4>;
  return *globals;
}

Vector4 VectorOf(const Material& material, const std::string& name) {
  // A colour wins over a vector of the same name, and both over a global one.
  if (const auto found = material.colors.find(name); found != material.colors.end()) {
    const Color& color = found->second;
    return {color.r, color.g, color.b, color.a};
  }
  const auto found = material.vectors.find(name);
  return found == material.vectors.end() ? Shader::GlobalVector(name) : found->second;
}

/// All words that begin with "_".
std::set<std::string, std::less<>> FindKeywords(std::string_view text) {
  constexpr std::string_view kLetters =
      "_0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
  std::set<std::string, std::less<>> keywords;
  for (std::size_t end = 0;;) {
    const std::size_t start = text.find_first_of(kLetters, end);
    if (start == text.npos) return keywords;
    end = std::min(text.find_first_not_of(kLetters, start), text.size());
    // Words are taken whole, so "_FOG" counts, but "my_FOG" doesn't.
    if (text[start] == '_') keywords.emplace(text.substr(start, end - start));
  }
}

}  // namespace

// The words are read from text_, which is declared before keywords_ and so is filled by then.
Shader::Shader(std::string text) : text_(std::move(text)), keywords_(FindKeywords(text_)) {}

// The header only declares ForeignShader, and the unique_ptr needs the full type to delete it.
Shader::~Shader() = default;

const Shader* Shader::Of(const Material& material) {
  if (!material.shader.starts_with('@')) return nullptr;
  static auto* missing = new std::set<std::pair<ObjectId, std::string>>;  // each is said once
  // Asking for empty() first saves building a key, with its copy of the name, while nothing is
  // missing.
  if (!missing->empty() && missing->contains({material.Id(), material.shader})) return nullptr;
  const Shader* shader = Assets::Load<Shader>(std::string_view(material.shader).substr(1));
  if (!shader) missing->emplace(material.Id(), material.shader);
  return shader;
}

Vector4 Shader::GlobalVector(const std::string& name) {
  const auto found = Globals().find(name);
  return found == Globals().end() ? Vector4{} : found->second;
}

void Shader::SetGlobalVector(const std::string& name, const Vector4& value) {
  Globals()[name] = value;
}

const Program* Shader::Use(const Material& material, const std::string& commonLines,
                           const char* vertexShader, const char* fragmentShader) const {
  std::string lines = commonLines;
  // Those that it doesn't ask for change nothing, and each set of them takes its time.
  std::set<std::string_view> keywords;
  for (const std::string& keyword : material.keywords) {
    if (keywords_.contains(keyword)) keywords.insert(keyword);
  }
  // The set is sorted and free of duplicates, so "_B, _A" and "_A, _B, _A" give the same lines and
  // share one variant.
  for (const std::string_view keyword : keywords) {
    lines.append("#define ").append(keyword).append("\n");
  }
  // The key holds the fragment shader's address, not its text, so a painter has to pass the same
  // lasting array each time.
  const auto [entry, isNew] = variants_.try_emplace({fragmentShader, lines});
  auto& variant = entry->second;
  if (isNew) {
    Guarded("The shader " + name, this, [&] {
      variant = std::make_unique<Variant>(lines + "#line 1\n" + TextBehind(lines) + '\n',
                                          vertexShader, fragmentShader);
    });
  }
  if (!variant) return nullptr;
  // Uniforms are set in the program in use, so this has to come before Send().
  variant->program.Use();
  variant->Send(material);
  return &variant->program;
}

const std::string& Shader::TextBehind(const std::string& lines) const {
  if (!Foreign::Is(*this)) return text_;
  if (!checked_) checked_ = std::make_unique<ForeignShader>(text_);
  return checked_->Behind(lines);
}

Shader::Variant::Variant(const std::string& lines, const char* vertexShader,
                         const char* fragmentShader)
    : program(lines, vertexShader, fragmentShader) {
  int count = 0;
  glGetProgramiv(program.Id(), GL_ACTIVE_UNIFORMS, &count);
  for (unsigned i = 0; i < static_cast<unsigned>(count); ++i) {
    char name[256] = "";
    int size;
    GLenum type;
    glGetActiveUniform(program.Id(), i, sizeof name, nullptr, &size, &type, name);
    // The others, such as texture0 or pixel, are left to the painter.
    if (name[0] != '_') continue;
    // An array is known by its first element; materials name each: "_Corners[2]".
    const std::string first = name, array = first.substr(0, first.rfind('['));
    // An array of three is reported once, as "_Corners[0]" with size 3, and becomes three entries,
    // each with a location of its own.
    for (int element = 0; element < size; ++element) {
      const std::string each = element == 0 ? first : array + '[' + std::to_string(element) + ']';
      uniforms.push_back({each, type, glGetUniformLocation(program.Id(), each.c_str())});
    }
  }
}

Shader::Variant::~Variant() {
  // Program doesn't delete its OpenGL object itself.
  glDeleteProgram(program.Id());
}

void Shader::Variant::Send(const Material& material) const {
  int unit = kFirstFreeUnit;
  for (const auto& [name, type, location] : uniforms) {
    // Other types match no branch, so a matrix such as _InverseViewProjection keeps what the
    // painter sets.
    if (type == GL_FLOAT) {
      // A material's own number named "_Time" goes before the clock.
      const auto now = static_cast<float>(Clock::Now());
      glUniform1f(location, material.NumberOr(name, name == "_Time" ? now : 0));
    } else if (type == GL_FLOAT_VEC4) {
      const Vector4 value = VectorOf(material, name);
      glUniform4f(location, value.x, value.y, value.z, value.w);
    } else if (type == GL_SAMPLER_2D) {
      const unsigned texture = GpuTextures::Of(material.FindTexture(name));
      glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
      glBindTexture(GL_TEXTURE_2D, texture);
      // Each sampler takes the next unit, counted afresh at each call, and so the painters' units
      // below stay untouched.
      glUniform1i(location, unit++);
    }
  }
}

}  // namespace engine
