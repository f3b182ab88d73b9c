// Triangles with up to seven channels of values for each vertex. Sent to the device when drawn after a
// change.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/color.h"
#include "base/object.h"
#include "platform/gpu/shapes.h"

namespace platform {

enum class Channel : std::uint8_t { Position, Normal, Color, Uv0, Uv1, Uv2, Uv3 };

struct BoneWeight {
  int bone[4] = {};
  float weight[4] = {};
};

class Mesh : public SharedObject {
 public:
  static constexpr int kChannels = 7;
  ~Mesh() override;

  // T is Vec2, Vec3 or Vec4; Color32 for colours. All channels in use need one value for each vertex.
  template <class T>
  void Set(Channel channel, std::span<const T> values) {
    std::ranges::copy(values, Resize<T>(channel, values.size()).begin());
  }
  // To write in place; valid until the next call. What is there already stays.
  template <class T>
  std::span<T> Resize(Channel channel, std::size_t count) {
    return {static_cast<T*>(Resize(channel, count, sizeof(T))), count};
  }
  template <class T>
  std::span<const T> Get(Channel channel) const {  // empty when it holds another type
    const Stream& stream = streams_[int(channel)];
    if (stream.size != sizeof(T)) return {};
    return {reinterpret_cast<const T*>(stream.bytes.data()), stream.bytes.size() / sizeof(T)};
  }
  bool Has(Channel channel) const;
  std::size_t VertexCount() const;

  // Instead of channels: whole vertices in one piece, which is quicker to fill. T lists where its parts lie
  // in T::kParts; the memory is valid until the next call.
  struct Part {
    Channel channel;
    std::uint8_t offset, floats;  // 0 floats: a Color32
  };
  template <class T>
  T* AddVertices(std::size_t count) {
    return static_cast<T*>(AddVertices(count, sizeof(T), T::kParts));
  }
  void DropVertices(std::size_t count) { used_ -= count * vertexSize_; }  // the last ones

  std::vector<std::uint32_t>& Triangles(int submesh = 0);  // three vertices each; may be changed
  std::span<const std::uint32_t> GetTriangles(int submesh = 0) const;
  int SubmeshCount() const { return submeshes_; }
  void Clear();  // keeps its memory

  const Box& Bounds() const;  // of the positions

  std::string name;
  std::vector<BoneWeight> weights;  // of each vertex, for skinned and baked meshes

 private:
  friend struct Driver;
  struct Stream {
    std::vector<std::uint8_t> bytes;
    std::uint8_t size = 0;  // bytes of one value
  };
  void* Resize(Channel channel, std::size_t count, std::size_t size);
  void* AddVertices(std::size_t count, std::size_t size, std::span<const Part> parts);
  void OnRelease() override;
  void Change() { sent_ = measured_ = false; }

  Stream streams_[kChannels];
  std::vector<std::uint8_t> vertices_;  // whole vertices; never shrinks, as growing would clear it in vain
  std::size_t used_ = 0, vertexSize_ = 1;  // bytes in use, and of one vertex
  std::span<const Part> parts_;
  std::vector<std::vector<std::uint32_t>> triangles_;
  int submeshes_ = 0;
  mutable Box bounds_;
  mutable bool measured_ = false, sent_ = false;
  mutable struct {  // on the device
    unsigned device = 0, array = 0, buffers[2] = {};
    bool whole = false;  // every triangle has its vertices
  } storage_;
};

Shared<Mesh> UnitQuad();  // one unit wide and high round the origin, texture coordinates 0 to 1

}  // namespace platform
