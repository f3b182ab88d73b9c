#include "platform/gpu/shadows.h"

#include <cmath>
#include <numbers>

#include "base/rotation.h"
#include "base/type.h"
#include "platform/gpu/ball.h"
#include "platform/gpu/quality.h"
#include "platform/gpu/renderer.h"
#include "platform/scene/layers.h"

namespace platform {
namespace {

// The matrix into the light's view, where z is the way the light goes. Turned as the camera is, so that
// little of the map lies beside what is seen; but not for small turns, as edges would crawl.
Matrix ToLight(const Camera& view) {
  constexpr float kCircle = 2 * std::numbers::pi_v<float>, kSmall = kCircle / 24;
  static float turn = 0;
  const Vec3 ahead = view.object->Rotation() * Vec3{0, 1, 1};  // along the ground, also when it looks down
  const float now = std::atan2(ahead.x, ahead.z);
  if (std::abs(std::remainder(now - turn, kCircle)) > kSmall) turn = now;
  const Quat light = LookRotation(environment.sunlight, {std::sin(turn), 0, std::cos(turn)});
  return Placed({}, {}, Inverse(light), {1, 1, 1});
}

struct Heights {
  float bottom = INFINITY, top = -INFINITY;
  void Add(const Heights& other) {
    bottom = std::min(bottom, other.bottom);
    top = std::max(top, other.top);
  }
};

// The heights between which an instance stands, unless bones move it.
Heights HeightsOf(const Box& bounds, const Place& place) {
  const Vec3 middle = bounds.Center(), half = bounds.Size() * .5f;
  const Float4 up = place.rows[1];
  const float at = up[0] * middle.x + up[1] * middle.y + up[2] * middle.z + up[3];
  const float reach = std::abs(up[0]) * half.x + std::abs(up[1]) * half.y + std::abs(up[2]) * half.z;
  return {at - reach, at + reach};
}

// One draw that casts, with the box that it needs in the light's view.
struct Caster {
  int material, mesh, submesh;  // ids by which draws that can be joined are sorted together
  std::uint32_t item;
  Box box;
  Heights heights;
};

void Add(Box& box, const Ball& ball) {
  const Vec3 reach{ball.radius, ball.radius, ball.radius};
  box.Add(ball.center - reach);
  box.Add(ball.center + reach);
}

// Cameras below the view's object show the same scene; others show another one, or the UI.
int SeenLayers(const Camera& view) {
  int layers = view.cullingMask;
  for (const Ref<Camera> camera : view.object->GetInChildren<Camera>()) layers |= camera->cullingMask;
  return layers;
}

std::span<Caster> FindCasters(const DrawList& draws, const Camera& view, const Matrix& toLight) {
  static std::vector<Caster> casters;
  casters.clear();
  const int layers = SeenLayers(view);
  for (std::uint32_t i = 0; i < draws.Items().size(); ++i) {
    const DrawList::Item& item = draws.Items()[i];
    const Showing& showing = item.showing;
    if (showing.casting == ShadowCasting::Off || !item.draw.material->state.depthWrite) continue;
    if (!HasLayer(layers, showing.layer) || (showing.only && showing.only->target != view.target)) continue;
    const Box& bounds = item.draw.mesh->Bounds();
    if (bounds.IsEmpty()) continue;
    Caster caster{item.draw.material->Id(), item.draw.mesh->Id(), item.draw.submesh, i};
    for (const Place& place : draws.Places(item)) {
      const Ball ball = BallRound(*item.draw.mesh, place);
      if (!(ball.radius > 0)) continue;  // scaled to nothing, to hide it
      Add(caster.box, {toLight * ball.center, ball.radius});
      caster.heights.Add(HeightsOf(bounds, place));
    }
    if (!caster.box.IsEmpty()) casters.push_back(caster);
  }
  return casters;
}

// What the camera sees up to `reach`, between `heights`, as a box in the light's view. Shadows fall on what
// casts them and on the ground just below.
Box SeenPart(const Camera& camera, float reach, const Matrix& toLight, const Heights& heights) {
  const float far = std::min(camera.farClipPlane, reach), near = std::min(camera.nearClipPlane, far);
  const float top = heights.top, bottom = heights.bottom - (top - heights.bottom) * .25f;
  Vec3 corners[8];
  for (int i = 0; i < 8; ++i)
    corners[i] = camera.ViewportToWorld({float(i & 1), float(i >> 1 & 1), i & 4 ? far : near});
  Box seen;
  for (int from = 0; from < 8; ++from) {
    for (const int axis : {1, 2, 4}) {  // each edge once, cut off above and below
      if (from & axis) continue;
      const Vec3 a = corners[from], b = corners[from | axis];
      const float fall = b.y - a.y;
      if (fall == 0 && (a.y < bottom || a.y > top)) continue;
      const float first = fall == 0 ? 0 : (bottom - a.y) / fall, second = fall == 0 ? 1 : (top - a.y) / fall;
      const float begin = std::max(0.f, std::min(first, second)),
                  end = std::min(1.f, std::max(first, second));
      if (!(begin <= end)) continue;
      seen.Add(toLight * (a + (b - a) * begin));
      seen.Add(toLight * (a + (b - a) * end));
    }
  }
  return seen;
}

bool Overlap(const Box& a, const Box& b) {  // as the light sees them, at any depth
  return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}

// Counts only casters in view: others may have been put far away to hide them.
Heights HeightsWithin(const Box& seen, std::span<const Caster> casters) {
  Heights heights;
  for (const Caster& caster : casters)
    if (Overlap(caster.box, seen)) heights.Add(caster.heights);
  return heights;
}

// The part of the light's view that the map shows: no more than what is seen and what casts on it.
Box FitMap(std::span<Caster> casters, const Box& seen, int inner) {
  Box casting;
  for (const Caster& caster : casters) {
    if (!Overlap(caster.box, seen)) continue;
    casting.Add(caster.box.min);
    casting.Add(caster.box.max);
  }
  if (casting.IsEmpty()) return casting;
  const auto fit = [&](float Vec3::* axis) {  // edges would crawl if texels moved or grew a little each frame
    const float min = std::max(seen.min.*axis, casting.min.*axis),
                max = std::min(seen.max.*axis, casting.max.*axis);
    const float steps = std::ceil(std::log2((max - min) * float(inner) / float(inner - 1)) * 4);
    const float size = std::exp2(steps / 4), texel = size / float(inner);
    casting.min.*axis = std::floor(min / texel) * texel;
    casting.max.*axis = casting.min.*axis + size;
  };
  fit(&Vec3::x);
  fit(&Vec3::y);
  return casting;
}

// Moves and stretches the box to the given middle and size.
Matrix Fitted(const Box& box, Vec3 middle, Vec3 size) {
  const Vec3 whole = box.Size(), center = box.Center();
  const Vec3 scale{size.x / whole.x, size.y / whole.y, size.z / whole.z};
  return {{scale.x, 0, 0, 0},
          {0, scale.y, 0, 0},
          {0, 0, scale.z, 0},
          {middle.x - center.x * scale.x, middle.y - center.y * scale.y, middle.z - center.z * scale.z, 1}};
}

// A material that draws only depths, with the item's own culling; without any for TwoSided.
const Shared<Material>& LookOf(const DrawList::Item& item) {
  static const auto make = [](Cull cull) {
    auto look = Make<Material>("Hidden/Depth");
    look->state.cull = cull;
    return look;
  };
  static const Shared<Material> looks[] = {make(Cull::Off), make(Cull::Back), make(Cull::Front)};
  const bool both = item.showing.casting == ShadowCasting::TwoSided;
  return looks[both ? 0 : int(item.draw.material->state.cull)];
}

void DrawMap(const Shared<Texture>& map, const DrawList& draws, std::span<Caster> casters, const Box& part,
             const Matrix& toLight) {
  static CommandList list;  // keeps its memory
  list.Reset();
  list.Target(map);
  list.Clear({}, false);
  if (!part.IsEmpty()) {
    const float border = 1 / map->Size().x;  // stays empty: beyond it all is lit
    list.View(Fitted(part, {}, {2, 2, 2}) * toLight, {}, {border, border, 1 - 2 * border, 1 - 2 * border});
    std::ranges::sort(casters, {},
                      [](const Caster& c) { return std::tuple(c.material, c.mesh, c.submesh, c.item); });
    for (const Caster& caster : casters) {
      if (!Overlap(caster.box, part)) continue;
      const DrawList::Item& item = draws.Items()[caster.item];
      Draw draw = item.draw;
      draw.pose = std::exchange(draw.material, LookOf(item));
      list.Add(draw, draws.Places(item), draws.Looks(item));
    }
  }
  list.Run();
  list.Reset();  // lets go of what it drew
}

// Takes a point from the light's view into the shadow map, a little nearer to the sun than it is: else sheets
// without thickness would shade themselves.
Matrix PlaceInMap(const Box& part, float size) {
  if (part.IsEmpty()) return {{}, {}, {}, {}};
  constexpr float kTexelsNearer = 2;
  const float inner = 1 - 2 / size, texel = std::max(part.Size().x, part.Size().y) / size;
  Matrix place = Fitted(part, {.5f, .5f, .5f}, {inner, inner, 1});
  place.origin[2] -= kTexelsNearer * texel / part.Size().z;
  return place;
}

int SizeOfMap(const Shadows& shadows) {
  const int most = CurrentQuality().shadowSize;
  return shadows.resolution > 0 ? std::clamp(shadows.resolution, std::min(64, most), most) : most;
}

}  // namespace

void ShadowCaster::Cast(ShadowCasting casting) {
  for (const Ref<Renderer> renderer : object->GetInChildren<Renderer>(true)) renderer->casting = casting;
}

void CastShadows(const DrawList& draws) {
  static const Name kShadows = "SHADOWS", kMap = "_ShadowMap", kPlace = "_ShadowPlace",
                    kRange = "_ShadowRange";
  static Shared<Texture> map;
  const Shadows& shadows = environment.shadows;
  const Ref<Camera> view = shadows.view ? shadows.view : Camera::Main();
  const bool wanted = shadows.type != ShadowType::None && environment.sunlight != Vec3{} && view;
  const int size = wanted ? SizeOfMap(shadows) : 0;
  const Matrix toLight = size ? ToLight(*view) : Matrix();
  const std::span<Caster> casters = size ? FindCasters(draws, *view, toLight) : std::span<Caster>();
  const bool on = !casters.empty();
  if (on != bool(map)) SetGlobalKeyword(kShadows, on);
  if (!on) {
    if (std::exchange(map, nullptr)) globals.Set(kMap, map);
    return;
  }
  if (!map || map->Width() != size) {
    map = Make<Texture>(size, size, Format::Depth);
    map->name = "shadows";
  }

  constexpr float kFurthest = 1e6f;
  const float reach = std::min(std::max(0.f, shadows.reach), kFurthest);  // NaN becomes 0
  const Heights heights = HeightsWithin(SeenPart(*view, reach, toLight, {-INFINITY, INFINITY}), casters);
  const Box part = FitMap(casters, SeenPart(*view, reach, toLight, heights), size - 2);
  DrawMap(map, draws, casters, part, toLight);

  globals.Set(kMap, map);
  globals.Set(kPlace, PlaceInMap(part, float(size)) * toLight);
  constexpr float kHard = .5f, kSoft = 1.5f, kFade = .1f;  // texels, and the share of the reach that fades
  const float blur = (shadows.type == ShadowType::FuzzyProjection ? kSoft : kHard) / float(size);
  const float fade = std::max(reach * kFade, 1e-5f);
  globals.Set(kRange, Vec4{blur, reach - fade, 1 / fade, 0});
}

DESCRIBE_ENUM(ShadowType, None, FuzzyProjection, ModelProjection, ShadowMap)
DESCRIBE_ENUM(ShadowCasting, Off, On, TwoSided, ShadowsOnly)
DESCRIBE(ShadowManager, Component) { FIELDS(viewCamera, ZClipFar); }
DESCRIBE(ShadowCaster, Component) {}

}  // namespace platform
