// Materials: a shader, its values by name, and the state of the device while it draws. Main thread only; none
// of it needs a device before it is drawn.
#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/color.h"
#include "platform/gpu/texture.h"

namespace platform {

class Program;

class Name {  // interned string: compares as a number
 public:
  Name(const char* text) : Name(std::string_view(text)) {}
  Name(const std::string& text) : Name(std::string_view(text)) {}
  Name(std::string_view text);
  const std::string& Text() const;
  friend auto operator<=>(Name, Name) = default;

 private:
  std::uint16_t id_;
};

struct Value : std::variant<float, Vec4, Matrix, Shared<Texture>, std::vector<float>, std::vector<Vec4>> {
  using variant::variant;
  Value(int number) : variant(float(number)) {}
  Value(Color c) : variant(Vec4{c.r, c.g, c.b, c.a}) {}
};

// Shader values by name: of a material, of one draw, or of everything.
class Properties : public SharedObject {
 public:
  void Set(Name name, Value value);
  void SetAll(const Properties& other);  // adds the values of `other`, without its shader's defaults
  void Clear();
  void Assign(const Properties& other);  // replaces all values by those of `other`
  const Value* Find(Name name) const;  // null when unset
  // 0 or null when unset or of another type; a vector's number is its x.
  float Number(Name name) const;
  Vec4 Vector(Name name) const;
  Shared<Texture> Picture(Name name) const;
  bool HasOnly(std::span<const Name> names) const;
  unsigned Version() const { return version_; }  // moves with every change

 protected:
  friend class Program;
  virtual const Value* Fallback(Name) const { return nullptr; }
  void Change() { version_ = ++lastVersion_; }
  std::vector<std::pair<Name, Value>> values_;
  unsigned version_ = 0;  // never the same for two contents

 private:
  static unsigned lastVersion_;
};
extern Properties globals;  // used where neither draw nor material has the value
void SetGlobalKeyword(Name name, bool on);  // as if every material had it

enum class Blend : std::uint8_t { Off, Alpha, Add, Multiply };
enum class Cull : std::uint8_t { Off, Back, Front };
enum class Compare : std::uint8_t { Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };

struct State {
  Blend blend = Blend::Alpha;
  Cull cull = Cull::Off;
  Compare depthTest = Compare::Always;
  bool depthWrite = false;
  std::uint8_t colorMask = 15;
  // Pixels that pass store `stencilValue` under the write mask.
  Compare stencilTest = Compare::Always;
  std::uint8_t stencilValue = 0, stencilRead = 255, stencilWrite = 0;
  int queue = 3000;  // lower ones are drawn first; below 2500 near to far, else far to near
  friend bool operator==(const State&, const State&) = default;
};

// A shader text; the device makes a program of it for each pass and set of keywords that is drawn.
//   shader "Map/Tile" queue=2000 blend=off depth=write cull=back _Color=1,1,1,1
// then GLSL ES 3.00 up to the next such line. Without a part for VERTEX, the common vertex step serves.
// Values that start with "_" are defaults. Each "each=_A,_B" packs up to four numbers, or one vector, into
// the next of the vertex inputs aEach0 to aEach3: draws whose blocks hold nothing but such values are joined.
class Shader : public SharedObject {
 public:
  // Null when unknown. The first call reads the packaged shaders.
  static Shared<Shader> Find(std::string_view name);
  static void AddLibrary(std::string_view text);  // replaces shaders of the same name; throws on a bad line

  std::string name, source;
  int line = 1;  // where it begins in its file
  State state;
  Properties defaults;
  std::vector<Name> each;  // values that every instance has for itself,
  std::vector<std::size_t> eachEnds;  // and where in that list each input ends

  bool HasVertexStep() const { return source.find("VERTEX") != source.npos; }  // of its own
};

class Material : public Properties {
 public:
  explicit Material(Shared<Shader> shader);  // throws for null
  explicit Material(std::string_view shader);
  Shared<Material> Copy() const;

  const Shared<Shader>& GetShader() const { return shader_; }
  void SetShader(Shared<Shader> shader);  // keeps values and keywords, takes the shader's state
  void SetKeyword(Name name, bool on);
  bool HasKeyword(Name name) const;

  std::string name;
  State state;

 private:
  friend class Program;
  Material(const Material& other);
  const Value* Fallback(Name name) const override;
  Shared<Shader> shader_;
  std::vector<Name> keywords_;  // sorted
  struct Joined {  // a program with another shader's fragment step, under those keywords
    int shader;
    std::vector<Name> keywords;
    std::size_t slot;
    Program* program;
  };
  mutable std::vector<Program*> programs_;  // made so far
  mutable std::vector<Joined> joined_;
  mutable unsigned keywordChanges_ = 0;  // of global keywords, when the programs were made
};

}  // namespace platform
