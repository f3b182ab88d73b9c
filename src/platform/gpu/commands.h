// Lists of draws: recorded once, run as often as wanted, and readable as text in tests. Nothing else draws.
#pragma once

#include <functional>
#include <span>
#include <string>

#include "platform/gpu/material.h"
#include "platform/gpu/mesh.h"

namespace platform {

struct Draw {
  Shared<Mesh> mesh = {};
  Shared<Material> material = {};
  int submesh = 0, pass = 0;
  Shared<Texture> texture = {};  // in place of the material's _MainTex
  Area clip = {};  // in the mesh's own x and y; empty for none
  Shared<Properties> block = {};  // values of this draw; arrays give one value to each instance
  // The material whose vertex step places the mesh, so that `material` only colours it. Null, or without a
  // vertex step of its own: `material` does both.
  Shared<Material> pose = {};
  bool shaded = true;  // shadows fall on it, where its shader asks for them

  const Material& Posing() const { return pose ? *pose : *material; }
};

// Where one instance stands: the rows of its matrix.
struct Place {
  Float4 rows[3];
  Place() = default;
  Place(const Matrix& m)
      : rows{{m.x[0], m.y[0], m.z[0], m.origin[0]},
             {m.x[1], m.y[1], m.z[1], m.origin[1]},
             {m.x[2], m.y[2], m.z[2], m.origin[2]}} {}
  Vec3 Origin() const { return {rows[0][3], rows[1][3], rows[2][3]}; }
};

// What else can differ between instances of one draw: its part of the texture, and a colour.
struct Look {
  Vec4 frame{1, 1, 0, 0};  // scale and offset of the texture coordinates
  Color32 tint;
};

class CommandList : public SharedObject {
 public:
  void Target(Shared<Texture> target);  // null: the window
  void Clear(Color color, bool colors = true, bool depth = true);
  // From where the following draws are seen, and the part of the target that they fill.
  void View(const Matrix& viewProjection, Vec3 eye = {}, const Area& part = {0, 0, 1, 1});
  void Set(Name name, Value value);  // in `globals`, when the list runs
  // Materials and textures are read when the list runs. Equal neighbours join into one instanced draw, also
  // when their blocks differ in values that the shader takes for each instance.
  void Add(const Draw& draw, std::span<const Place> places, std::span<const Look> looks = {});
  void Add(const Draw& draw, const Matrix& place = {}) {
    const Place one = place;
    Add(draw, std::span(&one, 1));
  }
  // Runs `record` anew each time the list runs: for what moves.
  void Add(std::function<void(CommandList&)> record);
  void Reset();

  void Run() const;  // needs a Screen
  std::string Text() const;  // a line for each command, for tests

 private:
  friend class Runner;
  enum class Kind : std::uint8_t { Target, Clear, View, Set, Draw, Record };
  static constexpr std::uint32_t kNoBlocks = ~0u;
  struct Command {
    Kind kind;
    bool colors = true, depth = true, hasLooks = false, joinable = false;
    std::uint32_t first = 0, count = 0;  // range of `places_`; for other kinds `first` indexes their list
    std::uint32_t firstLook = 0, firstBlock = kNoBlocks;
    Color color = {};
    Draw draw = {};
  };
  struct Block {  // values for `count` instances in a row
    Shared<Properties> values;
    std::uint32_t count;
  };
  struct Viewpoint {
    Matrix matrix;
    Vec3 eye;
    Area part;
  };
  std::vector<Command> commands_;
  std::vector<Place> places_;
  std::vector<Look> looks_;
  std::vector<Block> blocks_;  // where the shader takes values for each instance
  std::vector<Viewpoint> views_;
  std::vector<std::pair<Name, Value>> values_;
  std::vector<std::function<void(CommandList&)>> records_;
};

// Draws one picture over another, at once: the material may change right after. `to` null: the window.
void Blit(const Shared<Texture>& from, const Shared<Texture>& to, const Shared<Material>& material = {},
          int pass = 0);

struct DeviceCounters {  // since the program started
  long draws = 0, instances = 0, programs = 0, uploads = 0, bytes = 0;
};
extern DeviceCounters deviceCounters;

}  // namespace platform
