#include "platform/gpu/program.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <map>

#include "base/log.h"
#include "platform/gpu/driver.h"
#include "platform/gpu/screen.h"

namespace platform {
namespace {

// What every shader text can use. The places of the inputs are those of enum VertexInput.
constexpr char kCommon[] = R"(
precision highp float;
precision highp int;
uniform mat4 _ViewProjection;
uniform vec4 _Time, _MainTex_ST, _CameraPosition, _FogColor, _FogRange;
uniform sampler2D _MainTex;
#ifdef VERTEX
#define VARYING out
layout(location=0) in vec3 aPosition;
layout(location=1) in vec3 aNormal;
layout(location=2) in vec4 aColor;
layout(location=3) in vec4 aUv0;
layout(location=4) in vec4 aUv1;
layout(location=5) in vec4 aUv2;
layout(location=6) in vec4 aUv3;
layout(location=7) in vec4 aPlace0;
layout(location=8) in vec4 aPlace1;
layout(location=9) in vec4 aPlace2;
layout(location=10) in vec4 aFrame;
layout(location=11) in vec4 aTint;
#ifdef EACH
layout(location=12) in vec4 aEach0;
layout(location=13) in vec4 aEach1;
layout(location=14) in vec4 aEach2;
layout(location=15) in vec4 aEach3;
#endif
#else
#define VARYING in
out vec4 result;
#endif
VARYING vec4 uv, uv1, color;
VARYING vec3 world, normal;
VARYING vec2 local;
#ifdef VERTEX
vec3 ToWorld(vec4 p) { return vec3(dot(aPlace0, p), dot(aPlace1, p), dot(aPlace2, p)); }
void Standard(vec3 position) {
  local = position.xy;
  world = ToWorld(vec4(position, 1.0));
  normal = ToWorld(vec4(aNormal, 0.0));
  uv = vec4((aUv0.xy * aFrame.xy + aFrame.zw) * _MainTex_ST.xy + _MainTex_ST.zw, aUv0.zw);
  uv1 = aUv1;
  color = aColor * aTint;
  gl_Position = _ViewProjection * vec4(world, 1.0);
}
#else
#ifdef CLIP
uniform vec4 _Clip;
void Clip() { if (any(lessThan(local, _Clip.xy)) || any(greaterThanEqual(local, _Clip.zw))) discard; }
#else
void Clip() {}
#endif
#ifdef SHADOWS
uniform highp sampler2DShadow _ShadowMap;
uniform mat4 _ShadowPlace;
uniform vec4 _ShadowRange;  // how far edges blur; from where on shadows fade, and how much for each unit
float Sunlit() {
  vec3 at = (_ShadowPlace * vec4(world, 1.0)).xyz;
  vec2 d = vec2(1.0, 0.4) * _ShadowRange.x;
  float sun = texture(_ShadowMap, at + vec3(d, 0.0)) + texture(_ShadowMap, at - vec3(d, 0.0)) +
              texture(_ShadowMap, at + vec3(-d.y, d.x, 0.0)) + texture(_ShadowMap, at + vec3(d.y, -d.x, 0.0));
  float faded = (distance(world, _CameraPosition.xyz) - _ShadowRange.y) * _ShadowRange.z;
  return clamp(max(sun * 0.25, faded), 0.0, 1.0);
}
#endif
vec3 Fogged(vec3 c) {
  float away = distance(world, _CameraPosition.xyz);
  float linear = (away - _FogRange.x) * _FogRange.y, thick = away * _FogRange.z;
  float fog = _FogRange.w < 0.5 ? 0.0 : _FogRange.w < 1.5 ? linear : 1.0 - exp(_FogRange.w < 2.5 ? -thick : -thick * thick);
  return mix(c, _FogColor.rgb, clamp(fog, 0.0, 1.0));
}
#endif
)";

// By the ids of the vertex and fragment shaders, and the defines of both.
std::map<std::tuple<int, int, std::string>, Program> programs;
std::vector<Name> globalKeywords;
unsigned keywordChanges = 0;
const Name kShadows = "SHADOWS";

GLuint CompileStep(const Shader& shader, GLenum kind, const std::string& defines) {
  const bool vertex = kind == GL_VERTEX_SHADER;
  std::string text = "#version 300 es\n" + defines + (vertex ? "#define VERTEX\n" : "") + kCommon;
  if (vertex && !shader.HasVertexStep())
    text += "void main() { Standard(aPosition); }\n";
  else
    text += "#line " + std::to_string(shader.line) + "\n" + shader.source;
  const GLuint step = glCreateShader(kind);
  const char* source = text.c_str();
  glShaderSource(step, 1, &source, nullptr);
  glCompileShader(step);
  GLint good = 0;
  glGetShaderiv(step, GL_COMPILE_STATUS, &good);
  if (good) return step;
  char said[1000] = "";
  glGetShaderInfoLog(step, sizeof said, nullptr, said);
  glDeleteShader(step);
  throw std::runtime_error("shader " + shader.name + ": " + said);
}

std::string DefinesFor(const Shader& shader, std::vector<Name> keywords, int pass, bool clip, bool shaded) {
  std::string defines = "#define PASS " + std::to_string(pass) + (clip ? "\n#define CLIP\n" : "\n");
  if (!shader.each.empty()) defines += "#define EACH\n";
  keywords.insert(keywords.end(), globalKeywords.begin(), globalKeywords.end());
  std::ranges::sort(keywords);
  keywords.erase(std::ranges::unique(keywords).begin(), keywords.end());
  if (!shaded) std::erase(keywords, kShadows);
  for (const Name name : keywords)  // those that the text does not know would only multiply programs
    if (shader.source.find(name.Text()) != std::string::npos) defines += "#define " + name.Text() + "\n";
  return defines;
}

bool IsPicture(GLenum type) { return type == GL_SAMPLER_2D || type == GL_SAMPLER_2D_SHADOW; }

}  // namespace

void SetGlobalKeyword(Name name, bool on) {
  std::erase(globalKeywords, name);
  if (on) globalKeywords.push_back(name);
  ++keywordChanges;
}

// ---- making ----

Program*& Program::Slot(const Material& poses, const Material& colors, std::size_t slot) {
  if (std::exchange(poses.keywordChanges_, keywordChanges) != keywordChanges) {
    poses.programs_.clear();
    poses.joined_.clear();
  }
  if (&poses == &colors) {
    if (poses.programs_.size() <= slot) poses.programs_.resize(slot + 1);
    return poses.programs_[slot];
  }
  for (Material::Joined& made : poses.joined_)
    if (made.shader == colors.shader_->Id() && made.slot == slot && made.keywords == colors.keywords_)
      return made.program;
  return poses.joined_.emplace_back(colors.shader_->Id(), colors.keywords_, slot, nullptr).program;
}

Program* Program::For(const Material& poses, const Material& colors, int pass, bool clip, bool shaded) {
  Program*& slot = Slot(poses, colors, std::size_t(pass) * 4 + clip * 2 + !shaded);
  if (slot && slot->id_) return slot;

  const Step vertex{*poses.shader_, DefinesFor(*poses.shader_, poses.keywords_, pass, clip, shaded)};
  const Step fragment{*colors.shader_, DefinesFor(*colors.shader_, colors.keywords_, pass, clip, shaded)};
  Program* const program = slot =
      &programs[{vertex.shader.Id(), fragment.shader.Id(), vertex.defines + fragment.defines}];
  if (!program->id_ && !program->broken_)
    program->broken_ = !Guarded([&] { program->Compile(vertex, fragment); });
  return program->broken_ ? nullptr : program;
}

bool IsSupported(const Material& material) {
  return !HasScreen() || Program::For(material, material, 0, false, true);
}

void Program::Compile(const Step& vertex, const Step& fragment) {
  const std::string& name = fragment.shader.name;
  const GLuint id = glCreateProgram();
  for (const GLenum kind : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
    const Step& text = kind == GL_VERTEX_SHADER ? vertex : fragment;
    const GLuint step = CompileStep(text.shader, kind, text.defines);
    glAttachShader(id, step);
    glDeleteShader(step);
  }
  glLinkProgram(id);
  GLint good = 0;
  glGetProgramiv(id, GL_LINK_STATUS, &good);
  if (!good) {
    char said[1000] = "";
    glGetProgramInfoLog(id, sizeof said, nullptr, said);
    glDeleteProgram(id);
    throw std::runtime_error("shader " + name + ": " + said);
  }
  id_ = id;
  ListInputs();
  ++deviceCounters.programs;
}

void Program::ListInputs() {
  char name[200];
  GLint count = 0, size = 0, unit = 0;
  GLenum type = 0;
  glUseProgram(id_);
  clip_ = glGetUniformLocation(id_, "_Clip");
  uniforms_.clear();
  glGetProgramiv(id_, GL_ACTIVE_UNIFORMS, &count);
  for (GLuint i = 0; i < GLuint(count); ++i) {
    glGetActiveUniform(id_, i, sizeof name, nullptr, &size, &type, name);
    const GLint place = glGetUniformLocation(id_, name);
    if (place == clip_) continue;
    const std::string_view plain = std::string_view(name).substr(0, std::string_view(name).find('['));
    const bool picture = IsPicture(type);
    if (picture) glUniform1i(place, unit);
    uniforms_.push_back({plain, place, type, picture ? unit++ : 0, size});
  }
  ownInputs_.clear();
  glGetProgramiv(id_, GL_ACTIVE_ATTRIBUTES, &count);
  for (GLuint i = 0; i < GLuint(count); ++i) {
    glGetActiveAttrib(id_, i, sizeof name, nullptr, &size, &type, name);
    const GLint place = glGetAttribLocation(id_, name);
    if (place >= GLint(kOwnInputs)) ownInputs_.push_back({name, unsigned(place)});
  }
}

void Program::ForgetAll() {
  for (auto& [key, program] : programs) {
    glDeleteProgram(program.id_);
    program.id_ = program.materialVersion_ = program.poseVersion_ = program.globalsVersion_ = 0;
  }
}

// ---- values ----

const Value* FindValue(const Draw& draw, Name name) {
  const Value* value = draw.block ? draw.block->Find(name) : nullptr;
  if (!value) value = draw.material->Find(name);
  if (!value && draw.pose) value = draw.pose->Find(name);
  return value ? value : globals.Find(name);
}

void Program::Use() const { glUseProgram(id_); }

void Program::SetValues(const Draw& draw, bool bound) {
  static const Name kMainTexture = "_MainTex";
  if (clip_ >= 0) glUniform4f(clip_, draw.clip.x, draw.clip.y, draw.clip.MaxX(), draw.clip.MaxY());
  const unsigned poseVersion = draw.Posing().version_;
  const bool same = !draw.block && materialVersion_ == draw.material->version_ &&
                    poseVersion_ == poseVersion && globalsVersion_ == globals.version_;
  if (same && bound) return;
  for (const Uniform& uniform : uniforms_) {
    if (!IsPicture(uniform.type)) {
      if (!same) SetNumbers(uniform, FindValue(draw, uniform.name));
      continue;
    }
    const Value* value = FindValue(draw, uniform.name);
    const auto* held = value ? std::get_if<Shared<Texture>>(value) : nullptr;
    Texture* texture = held ? held->Get() : nullptr;
    if (draw.texture && uniform.name == kMainTexture) texture = draw.texture.Get();
    Driver::Bind(texture ? *texture : *WhiteTexture(), uniform.unit);
  }
  materialVersion_ = draw.block ? 0 : draw.material->version_;
  poseVersion_ = poseVersion;
  globalsVersion_ = globals.version_;
}

namespace {

std::span<const float> NumbersOf(const Value* value) {
  if (!value) return {};
  return std::visit(
      [](const auto& v) -> std::span<const float> {
        using T = std::remove_cvref_t<decltype(v)>;
        if constexpr (std::is_same_v<T, Shared<Texture>>)
          return {};
        else if constexpr (requires { v.size(); })
          return {reinterpret_cast<const float*>(v.data()), v.size() * sizeof(v[0]) / sizeof(float)};
        else
          return {reinterpret_cast<const float*>(&v), sizeof v / sizeof(float)};
      },
      static_cast<const Value::variant&>(*value));
}

}  // namespace

void Program::SetNumbers(const Uniform& uniform, const Value* value) {
  std::span<const float> numbers = NumbersOf(value);
  float padded[16] = {};  // unset values are zero
  if (numbers.size() < std::size(padded)) {
    std::ranges::copy(numbers, padded);
    numbers = padded;
  }
  const auto count = [&](GLsizei width) { return std::min(GLsizei(numbers.size()) / width, uniform.size); };
  switch (uniform.type) {
    case GL_FLOAT:
      return glUniform1fv(uniform.place, count(1), numbers.data());
    case GL_FLOAT_VEC2:
      return glUniform2fv(uniform.place, 1, numbers.data());
    case GL_FLOAT_VEC3:
      return glUniform3fv(uniform.place, 1, numbers.data());
    case GL_FLOAT_VEC4:
      return glUniform4fv(uniform.place, count(4), numbers.data());
    case GL_FLOAT_MAT4:
      return glUniformMatrix4fv(uniform.place, count(16), false, numbers.data());
    default:
      return glUniform1i(uniform.place, GLint(numbers[0]));
  }
}

}  // namespace platform
