// Shader texts compiled for one pass and one set of keywords: one, or the vertex step of one and the fragment
// step of another. Inside this folder only.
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

  // `poses` gives the vertex step, `colors` the fragment step. Null when they do not compile, which is logged
  // once.
  static Program* For(const Material& poses, const Material& colors, int pass, bool clip, bool shaded);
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
  struct Step {
    const Shader& shader;
    std::string defines;
  };
  static Program*& Slot(const Material& poses, const Material& colors, std::size_t slot);
  void Compile(const Step& vertex, const Step& fragment);
  void ListInputs();
  static void SetNumbers(const Uniform& uniform, const Value* value);

  unsigned id_ = 0;
  bool broken_ = false;
  int clip_ = -1;
  std::vector<Uniform> uniforms_;
  std::vector<OwnInput> ownInputs_;
  // What its values were last set from: it keeps them.
  unsigned materialVersion_ = 0, poseVersion_ = 0, globalsVersion_ = 0;
};

// Of the draw, its material, the one that poses it, or everything, in this order; null when nobody says.
const Value* FindValue(const Draw& draw, Name name);

}  // namespace platform
