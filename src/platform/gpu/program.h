// Shaders compiled for one pass and one set of keywords. The vertex and the fragment step may come from two
// shaders. Used in this folder only.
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
  static void ForgetAll();  // when their device ends

  void Use() const;
  // Sends the values of the draw, its material and `globals`. `bound`: its textures are still bound.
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
  // Versions of the values last sent: equal ones are not sent again.
  unsigned materialVersion_ = 0, poseVersion_ = 0, globalsVersion_ = 0;
};

// From the draw's block, its material, its `pose` or `globals`, in this order; null when none has it.
const Value* FindValue(const Draw& draw, Name name);

}  // namespace platform
