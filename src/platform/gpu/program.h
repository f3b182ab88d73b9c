// A shader text compiled for one pass and one set of keywords. Inside this folder only.
#pragma once

#include "platform/gpu/commands.h"

namespace platform {

// Where vertex inputs lie: mesh channels first, then what differs between instances.
enum VertexInput : unsigned {
  kPlace = Mesh::kChannels,
  kSpriteFrame = kPlace + 3,
  kTint,
  kOwnInputs,
  kInputs = 16
};

class Program {
 public:
  struct OwnInput {  // an input that is none of the common ones: one value for each instance, or for all
    Name name;
    unsigned place;
  };

  // Null when the shader does not compile, which is logged once.
  static Program* For(const Material& material, int pass, bool clip);
  static void ForgetAll();  // their device ends

  void Use() const;
  // What the draw, its material or everything says. `bound`: the textures still are as it left them.
  void SetValues(const Draw& draw, bool bound);
  const std::vector<OwnInput>& OwnInputs() const { return ownInputs_; }

 private:
  struct Uniform {
    Name name;
    int place;
    unsigned type;
    int unit;  // of a texture
    int size;
  };
  void Compile(const Shader& shader, const std::string& defines);
  void ListInputs();
  static void SetNumbers(const Uniform& uniform, const Value* value);

  unsigned id_ = 0;
  bool broken_ = false;
  int clip_ = -1;
  std::vector<Uniform> uniforms_;
  std::vector<OwnInput> ownInputs_;
  unsigned materialVersion_ = 0, globalsVersion_ = 0;  // what its values were last set from: it keeps them
};

// Of the draw, its material or everything, in this order; null when nobody says.
const Value* FindValue(const Draw& draw, Name name);

}  // namespace platform
