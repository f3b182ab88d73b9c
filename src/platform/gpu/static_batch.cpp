/*
 * Renderers that share a material, a lightmap and the same showing have their vertices copied into
 * one mesh, in the space of the batch's object. Combine only collects members; Prepare does the
 * merging, and only when a hash of their state differs from the last one. A merged member's batch_
 * points here until OnDisable releases it. Draw submits what the last Prepare left in merged_.
 */
#include "platform/gpu/static_batch.h"

#include <bit>

#include "base/methods.h"

namespace platform {
namespace {

// Adds a value for each vertex of `from`; a default where it lacks the channel.
template <class T, class Change = std::identity>
void Append(Mesh& to, std::size_t first, const Mesh& from, Channel channel, Change change = {}) {
  const std::span<const T> values = from.Get<T>(channel);
  // Grows the channel even where the source has no values, so that one index means the same vertex
  // in all channels. With `first` 4 and a source of 3 vertices it becomes 7 long, and entries 4 to
  // 6 are written.
  const std::span<T> added = to.Resize<T>(channel, first + from.VertexCount()).subspan(first);
  for (std::size_t i = 0; i < added.size(); ++i) added[i] = change(i < values.size() ? values[i] : T{});
}

template <class T>
bool IsPlain(const Mesh& mesh, Channel channel) {
  return !mesh.Has(channel) || !mesh.Get<T>(channel).empty();
}

}  // namespace

void StaticBatch::Combine(SceneObject& root) {
  const Ref<StaticBatch> batch = root.GetOrAdd<StaticBatch>();
  // Must come before the list is replaced: a renderer that has left the subtree would otherwise
  // keep its batch_.
  batch->OnDisable();
  batch->members_ = root.GetInChildren<MeshRenderer>(true);
}

// Transparent meshes must be sorted one by one. Values of one renderer or unusual channels have no place in a
// merged mesh.
bool StaticBatch::CanMerge(const MeshRenderer& renderer) {
  constexpr int kFirstClearQueue = 2500;
  // One empty material slot, or one queue of 2500 or more, keeps the whole renderer out.
  const auto isSolid = [](const Shared<Material>& m) { return m && m->state.queue < kFirstClearQueue; };
  const Shared<Mesh> mesh = renderer.FindMesh();
  return mesh && renderer.IsRunning() && !renderer.block &&
         std::ranges::all_of(renderer.materials, isSolid) && IsPlain<Vec3>(*mesh, Channel::Position) &&
         IsPlain<Vec2>(*mesh, Channel::Uv0) && IsPlain<Vec2>(*mesh, Channel::Uv1) &&
         !mesh->Has(Channel::Uv2) && !mesh->Has(Channel::Uv3);
}

std::size_t StaticBatch::Fingerprint() const {
  std::size_t print = 1;
  // Multiplying before adding makes order count, so two swapped materials change the result.
  const auto add = [&](int value) { print = print * 1099511628211u + unsigned(value); };
  const auto addId = [&](const auto& asset) { add(asset ? asset->Id() : 0); };
  for (const Ref<MeshRenderer> member : members_) {
    add(member && CanMerge(*member));
    if (!member) continue;
    add(member->Shown().order);
    add(member->object->layer);
    add(int(member->casting));
    for (const int bits : std::bit_cast<std::array<int, 4>>(member->lightmapScaleOffset)) add(bits);
    addId(member->FindLightmap());
    addId(member->FindMesh());
    for (const Shared<Material>& material : member->materials) addId(material);
  }
  return print;
}

void StaticBatch::Prepare() {
  const std::size_t now = Fingerprint();
  if (now == fingerprint_) return;
  OnDisable();
  // Stored after OnDisable, which resets it to 0.
  fingerprint_ = now;
  for (const Ref<MeshRenderer> member : members_) {
    // A member that another batch has claimed stays with that one.
    if (!member || member->batch_ || !CanMerge(*member)) continue;
    member->batch_ = this;
    const int parts = std::min(member->FindMesh()->SubmeshCount(), int(member->materials.size()));
    for (int part = 0; part < parts; ++part) Merge(*member, part);
  }
}

// The reference stays valid when merged_ grows, because the entry only holds a handle to its mesh.
Mesh& StaticBatch::MeshFor(const MeshRenderer& renderer, int part) {
  Merged wanted{
      {.material = renderer.materials[std::size_t(part)]}, renderer.Shown(), renderer.FindLightmap()};
  for (const Merged& one : merged_)
    if (one.draw.material == wanted.draw.material && one.lightmap == wanted.lightmap &&
        one.showing == wanted.showing)
      return *one.draw.mesh;
  wanted.draw.mesh = Make<Mesh>();
  if (wanted.lightmap) {
    wanted.draw.block = Make<Properties>();
    wanted.draw.block->Set("_Lightmap", wanted.lightmap);
    // Merge has already applied each renderer's own scale and offset to Uv1; anything but the
    // identity here would apply a second one.
    wanted.draw.block->Set("_Lightmap_ST", Vec4{1, 1, 0, 0});
  }
  return *merged_.emplace_back(std::move(wanted)).draw.mesh;
}

void StaticBatch::Merge(const MeshRenderer& renderer, int part) {
  const Mesh& from = *renderer.FindMesh();
  Mesh& to = MeshFor(renderer, part);
  const std::size_t first = to.VertexCount();
  // From the renderer's space to the batch's. Unrotated and unscaled, with the batch at x = 10 and
  // the renderer at 12, a vertex at 1 is stored as 3, and Draw puts it at 13.
  const Matrix place = Inverse(object->World()) * renderer.object->World();
  const Vec4 light = renderer.lightmapScaleOffset;
  Append<Vec3>(to, first, from, Channel::Position, [&](Vec3 point) { return place * point; });
  Append<Vec3>(to, first, from, Channel::Normal, [&](Vec3 normal) { return place.Direction(normal); });
  Append<Color32>(to, first, from, Channel::Color);
  Append<Vec2>(to, first, from, Channel::Uv0);
  Append<Vec2>(to, first, from, Channel::Uv1,
               [&](Vec2 uv) { return uv * Vec2{light.x, light.y} + Vec2{light.z, light.w}; });
  for (const std::uint32_t index : from.GetTriangles(part))
    to.Triangles().push_back(std::uint32_t(first) + index);
}

void StaticBatch::Draw(DrawList& draws) {
  for (const Merged& one : merged_) draws.Add(one.draw, object->World(), one.showing);
}

void StaticBatch::OnDisable() {  // the members draw themselves again
  // Leaves alone the members that belong to another batch.
  for (const Ref<MeshRenderer> member : members_)
    if (member && member->batch_.Get() == this) member->batch_ = nullptr;
  merged_.clear();
  fingerprint_ = 0;
}

DESCRIBE(StaticBatch, Visible) { METHODS(Combine); }

}  // namespace platform
