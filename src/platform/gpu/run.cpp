// Runs command lists on the device.
#include <GLES3/gl3.h>

#include "platform/gpu/driver.h"
#include "platform/gpu/program.h"
#include "platform/gpu/screen.h"

namespace platform {
namespace {

// Sets the device's state for drawing, only when it differs from the last one.
class DeviceState {
 public:
  void Apply(const State& s) {
    // A new device starts with its own settings, so `last_` says nothing about it and everything
    // is sent again. The comparison holds only while these settings are changed nowhere else.
    if (device_ == Driver::device && s == last_) return;
    device_ = Driver::device;
    last_ = s;
    Switch(GL_BLEND, s.blend != Blend::Off);
    // Alpha has its own factors so that coverage adds up in the target: .5 over .5 gives .5 + .5 *
    // .5 = .75. With the color factors it would stay at .5.
    if (s.blend == Blend::Alpha)
      glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    else if (s.blend == Blend::Add)
      glBlendFunc(GL_SRC_ALPHA, GL_ONE);
    else if (s.blend == Blend::Multiply)
      glBlendFunc(GL_DST_COLOR, GL_ZERO);
    Switch(GL_CULL_FACE, s.cull != Cull::Off);
    glCullFace(s.cull == Cull::Front ? GL_FRONT : GL_BACK);
    glFrontFace(GL_CW);
    // GL writes no depth while the depth test is off, so writing needs it on even when each pixel
    // passes. The stencil below follows the same rule.
    Switch(GL_DEPTH_TEST, s.depthTest != Compare::Always || s.depthWrite);
    // GL numbers its comparisons in a row from GL_NEVER to GL_ALWAYS; Compare must keep the same
    // order, here and for the stencil.
    glDepthFunc(GL_NEVER + GLenum(s.depthTest));
    glDepthMask(s.depthWrite);
    glColorMask(s.colorMask & 1, s.colorMask & 2, s.colorMask & 4, s.colorMask & 8);
    Switch(GL_STENCIL_TEST, s.stencilTest != Compare::Always || s.stencilWrite);
    glStencilFunc(GL_NEVER + GLenum(s.stencilTest), s.stencilValue, s.stencilRead);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    glStencilMask(s.stencilWrite);
  }

 private:
  static void Switch(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }
  State last_;
  unsigned device_ = 0;
};

// Buffers for what differs between instances, refilled by every list.
struct Stream {
  unsigned device = 0;
  GLuint instances = 0, own[kInputs - kOwnInputs] = {};

  void Prepare() {
    // Buffer names belong to one device, so a new device needs new ones before anything is bound.
    if (device == Driver::device) return;
    device = Driver::device;
    glGenBuffers(1, &instances);
    glGenBuffers(std::size(own), own);
  }
};

DeviceState state;
Stream stream;

// Reads from the buffer bound to GL_ARRAY_BUFFER at the time of the call, so the caller binds it
// first; `at` is an offset in bytes. Bytes are normalized, so 255 arrives as 1. The divisor 1
// moves on once for each instance, not for each vertex.
void Instanced(GLuint input, GLint width, GLenum type, std::size_t stride, std::size_t at) {
  glEnableVertexAttribArray(input);
  glVertexAttribPointer(input, width, type, type == GL_UNSIGNED_BYTE, GLsizei(stride),
                        reinterpret_cast<void*>(at));
  glVertexAttribDivisor(input, 1);
}

void Same(GLuint input, Vec4 value) {  // for all instances
  glDisableVertexAttribArray(input);
  glVertexAttrib4f(input, value.x, value.y, value.z, value.w);
}

// A number goes into its lane, a vector into all four; an array gives its entry for that instance.
void Pack(const Value* value, std::size_t instance, int lane, Float4& to) {
  // A null `value` gives null from each get_if, so the entry keeps the zeros it was filled with.
  // So do instances beyond the end of an array.
  const Vec4* vector = std::get_if<Vec4>(value);
  if (const auto* number = std::get_if<float>(value)) {
    to[lane] = *number;
  } else if (const auto* numbers = std::get_if<std::vector<float>>(value)) {
    if (instance < numbers->size()) to[lane] = (*numbers)[instance];
  } else if (const auto* vectors = std::get_if<std::vector<Vec4>>(value)) {
    if (instance < vectors->size()) vector = &(*vectors)[instance];
  }
  if (vector) to = Float4{vector->x, vector->y, vector->z, vector->w};
}

}  // namespace

// Runs one list from start to end. The constructor sends all places and looks in one buffer, and
// the commands then refer to them by index. Between draws it remembers the target's size and the
// last program and texture, so that a repeated program is not set again. It holds the list by
// reference, so the list must outlive it.
class Runner {
 public:
  explicit Runner(const CommandList& list) : list_(list), looksAt_(list.places_.size() * sizeof(Place)) {
    stream.Prepare();
    glBindVertexArray(0);
    glBindBuffer(GL_ARRAY_BUFFER, stream.instances);
    const std::size_t looks = list.looks_.size() * sizeof(Look);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(looksAt_ + looks), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(looksAt_), list.places_.data());
    glBufferSubData(GL_ARRAY_BUFFER, GLintptr(looksAt_), GLsizeiptr(looks), list.looks_.data());
  }
  // View leaves the scissor test on, which would limit clearing after the list has ended.
  ~Runner() {
    glDisable(GL_SCISSOR_TEST);
    glBindVertexArray(0);
  }

  void Run() {
    for (const Command& command : list_.commands_) {
      switch (command.kind) {
        case Kind::Target:
          Target(command.draw.texture.Get());
          break;
        case Kind::Clear:
          Clear(command);
          break;
        case Kind::View:
          View(list_.views_[command.first]);
          break;
        case Kind::Set:
          // Global values stay set after the list has ended; later lists see them too.
          globals.Set(list_.values_[command.first].first, list_.values_[command.first].second);
          break;
        case Kind::Draw:
          Draw(command);
          break;
        case Kind::Record:
          break;  // already recorded
      }
    }
  }

  // A copy of the list, with what its records add now in place of them.
  static Shared<CommandList> Recorded(const CommandList& list) {
    // The arrays are copied whole before the records run, because commands refer to them by index:
    // while records only append, the old indices stay right. Each record is called at its turn
    // among the commands, so its draws land between its neighbors.
    auto now = Make<CommandList>();
    now->places_ = list.places_;
    now->looks_ = list.looks_;
    now->blocks_ = list.blocks_;
    now->views_ = list.views_;
    now->values_ = list.values_;
    for (const Command& command : list.commands_)
      if (command.kind == Kind::Record)
        list.records_[command.first](*now);
      else
        now->commands_.push_back(command);
    return now;
  }

 private:
  using Command = CommandList::Command;
  using Kind = CommandList::Kind;

  void Target(Texture* texture) {
    Driver::Target(texture);
    program_ = nullptr;  // making a target may have unbound one of the program's textures
    size_ = texture ? texture->Size() : ScreenSize();
    glViewport(0, 0, GLsizei(size_.x), GLsizei(size_.y));
    // Until the next View a clear reaches the whole target.
    glDisable(GL_SCISSOR_TEST);
  }

  void View(const CommandList::Viewpoint& view) {
    static const Name kViewProjection = "_ViewProjection", kEye = "_CameraPosition";
    globals.Set(kViewProjection, view.matrix);
    globals.Set(kEye, Vec4{view.eye.x, view.eye.y, view.eye.z, 1});
    // Cuts the part to the target: on a width of 800, a part from .5 with width 1 becomes .5 wide,
    // so `x` and `width` are both 400.
    const Area part = Overlap({0, 0, 1, 1}, view.part);
    const GLint x = GLint(part.x * size_.x), y = GLint(part.y * size_.y);
    const GLint width = GLint(part.width * size_.x), height = GLint(part.height * size_.y);
    glViewport(x, y, width, height);
    glScissor(x, y, width, height);  // limits clearing
    glEnable(GL_SCISSOR_TEST);
  }

  static void Clear(const Command& command) {
    // glClear obeys the write masks. After a draw that does not write depth, the depth would
    // otherwise keep its old contents.
    state.Apply({.depthTest = Compare::LessEqual, .depthWrite = true, .stencilWrite = 255});
    glClearColor(command.color.r, command.color.g, command.color.b, command.color.a);
    glClear((command.colors ? GL_COLOR_BUFFER_BIT : 0u) |
            (command.depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0u));
  }

  void Draw(const Command& command) {
    const platform::Draw& draw = command.draw;
    if (!draw.mesh || !draw.material) return;  // gone since the list was recorded
    const Mesh& mesh = *draw.mesh;
    const std::span<const std::uint32_t> triangles = mesh.GetTriangles(draw.submesh);
    if (triangles.empty() || !Driver::Bind(mesh)) return;
    Program* program =
        Program::For(draw.Posing(), *draw.material, draw.pass, !draw.clip.IsEmpty(), draw.shaded);
    if (!program) return;

    if (program != program_) program->Use();
    // `program_` and `texture_` must still describe the previous draw here; they are updated only
    // afterwards. Both have to match for the textures to count as bound.
    program->SetValues(draw, program == program_ && draw.texture.Get() == texture_);
    program_ = program;
    texture_ = draw.texture.Get();
    state.Apply(draw.material->state);
    SetInstances(command);
    if (command.firstBlock == CommandList::kNoBlocks)
      SetOwnInputs(*program, draw, command.count);
    else
      SetEachInputs(command);
    if (!mesh.Has(Channel::Normal)) Same(GLuint(Channel::Normal), {0, 0, -1, 0});  // as flat pictures face
    // White leaves the other colors unchanged when multiplied.
    if (!mesh.Has(Channel::Color)) Same(GLuint(Channel::Color), {1, 1, 1, 1});
    // The submeshes' indices lie one after another: after submeshes of 300 and 60 indices, the
    // third starts at index 360, byte 1440.
    std::size_t before = 0;
    for (int i = 0; i < draw.submesh; ++i) before += mesh.GetTriangles(i).size();
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(triangles.size()), GL_UNSIGNED_INT,
                            reinterpret_cast<void*>(before * sizeof(std::uint32_t)), GLsizei(command.count));
    // Enabled inputs stay with the bound vertex array. Left on, they would make a later draw that
    // does not set them read buffers filled for another count. The common inputs need no such
    // step, as SetInstances sets them for each draw.
    if (command.firstBlock != CommandList::kNoBlocks || !program->OwnInputs().empty())
      for (GLuint input = kOwnInputs; input < kInputs; ++input) glDisableVertexAttribArray(input);
    ++deviceCounters.draws;
    deviceCounters.instances += command.count;
  }

  void SetInstances(const Command& command) const {
    glBindBuffer(GL_ARRAY_BUFFER, stream.instances);
    // The draw call takes no first instance, so the command's start goes into the offsets.
    for (unsigned row = 0; row < 3; ++row) {
      Instanced(kPlace + row, 4, GL_FLOAT, sizeof(Place),
                command.first * sizeof(Place) + row * sizeof(Float4));
    }
    if (!command.hasLooks) {
      Same(kSpriteFrame, {1, 1, 0, 0});
      Same(kTint, {1, 1, 1, 1});
      return;
    }
    const std::size_t at = looksAt_ + command.firstLook * sizeof(Look);
    Instanced(kSpriteFrame, 4, GL_FLOAT, sizeof(Look), at + offsetof(Look, frame));
    Instanced(kTint, 4, GL_UNSIGNED_BYTE, sizeof(Look), at + offsetof(Look, tint));
  }

  // The values of joined draws, packed as their shader says.
  void SetEachInputs(const Command& command) const {
    const Material& material = command.draw.Posing();
    const Shader& shader = *material.GetShader();
    const std::size_t inputs = shader.eachEnds.size();
    static std::vector<Float4> packed;
    packed.assign(command.count * inputs, Float4{});
    // `eachEnds` holds where each input's names end, and `name` runs on across inputs: with ends 2
    // and 3, names 0 and 1 fill lanes 0 and 1 of the first input, and name 2 fills lane 0 of the
    // second.
    for (std::size_t input = 0, name = 0; input < inputs; ++input) {
      for (int lane = 0; name < shader.eachEnds[input]; ++name, ++lane) {
        const Value* common = material.Find(shader.each[name]);
        if (!common) common = globals.Find(shader.each[name]);
        const CommandList::Block* block = &list_.blocks_[command.firstBlock];
        // Walks the blocks until all instances are filled, so their counts must add up to
        // `command.count`. `i` starts at 0 in each block: with counts 3 and 2, instance 3 reads
        // entry 0 of an array.
        for (std::size_t instance = 0; instance < command.count; ++block) {
          const Value* own = block->values ? block->values->Find(shader.each[name]) : nullptr;
          for (std::size_t i = 0; i < block->count; ++i)
            Pack(own ? own : common, i, lane, packed[instance++ * inputs + input]);
        }
      }
    }
    // One buffer is enough, as the inputs are interleaved: with two inputs, instance 3 has entries
    // 6 and 7.
    glBindBuffer(GL_ARRAY_BUFFER, stream.own[0]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(packed.size() * sizeof(Float4)), packed.data(), GL_STREAM_DRAW);
    for (GLuint input = 0; input < inputs; ++input)
      Instanced(kOwnInputs + input, 4, GL_FLOAT, inputs * sizeof(Float4), input * sizeof(Float4));
  }

  static void SetOwnInputs(const Program& program, const platform::Draw& draw, std::size_t count) {
    for (const Program::OwnInput& input : program.OwnInputs()) {
      const Value* value = FindValue(draw, input.name);
      if (const auto* numbers = value ? std::get_if<std::vector<float>>(value) : nullptr) {
        SendOwnInput(input, numbers->data(), numbers->size(), count);
      } else if (const auto* vectors = value ? std::get_if<std::vector<Vec4>>(value) : nullptr) {
        SendOwnInput(input, vectors->data(), vectors->size(), count);
      } else {
        const auto* number = value ? std::get_if<float>(value) : nullptr;
        const auto* vector = value ? std::get_if<Vec4>(value) : nullptr;
        // A single value holds for all instances, a number in x; a missing one gives zeros.
        Same(input.place, number ? Vec4{*number, 0, 0, 0} : vector ? *vector : Vec4{});
      }
    }
  }

  template <class T>
  static void SendOwnInput(const Program::OwnInput& input, const T* values, std::size_t size,
                           std::size_t count) {
    // The buffer is sized by the instances, not by the values: with 8 values for 5 instances only
    // the first 5 are sent.
    glBindBuffer(GL_ARRAY_BUFFER, stream.own[input.place - kOwnInputs]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(count * sizeof(T)), nullptr, GL_STREAM_DRAW);  // room for all
    glBufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(std::min(size, count) * sizeof(T)), values);
    Instanced(input.place, sizeof(T) / sizeof(float), GL_FLOAT, 0, 0);
  }

  const CommandList& list_;
  const std::size_t looksAt_;
  Vec2 size_ = ScreenSize();
  const Program* program_ = nullptr;
  const Texture* texture_ = nullptr;
};

void CommandList::Run() const {
  if (!Driver::device) throw std::logic_error("there is no device to draw with: open a Screen first");
  // Records run anew at each call, into a temporary copy that lives until Run returns; this list
  // stays as it was.
  if (records_.empty())
    Runner(*this).Run();
  else
    Runner(*Runner::Recorded(*this)).Run();
}

void Blit(const Shared<Texture>& from, const Shared<Texture>& to, const Shared<Material>& material,
          int pass) {
  if (from == to) throw std::logic_error("Blit: source and target are the same texture");
  static const Name kViewProjection = "_ViewProjection";
  static const auto copy = Make<Material>("Hidden/Copy");
  const Value* view = globals.Find(kViewProjection);
  // A copy, since View overwrites the value that `view` points to. If none was set, the identity
  // is put back.
  const Value before = view ? *view : Value(Matrix());
  static CommandList list;  // keeps its memory
  list.Reset();
  list.Target(to);
  // The quad reaches from -.5 to .5, and doubled it spans clip space from -1 to 1.
  list.View({{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}});  // the unit quad fills the target
  list.Add({.mesh = UnitQuad(), .material = material ? material : copy, .pass = pass, .texture = from});
  list.Run();
  list.Reset();  // lets the pictures go
  globals.Set(kViewProjection, before);
}

}  // namespace platform
