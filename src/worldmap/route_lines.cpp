#include "worldmap/route_lines.h"

#include <algorithm>
#include <cmath>

#include "base/methods.h"
#include "platform/scene/time.h"

using namespace platform;

// For BrokenStraightLine and BrokenStraightLineAlpha.
static constexpr float kBrokenHalfWidth = .06f, kBrokenScale = 4;

void RouteStrip::Stretch(Vec2 start, Vec2 end, float halfWidth, float scale) {
  const Vec2 across{start.y - end.y, end.x - start.x};
  const float length = std::sqrt(across.x * across.x + across.y * across.y);
  const Vec2 side = length > 1e-5f ? across * (halfWidth / length) : Vec2{};
  quad = {start - side, start + side, end + side, end - side};
  dis = length * scale;
}

// ---- all kinds ----

const Shared<UIVertexObject>& RouteGraphic::UIVertexUtils() {
  static const Shared<UIVertexObject> buffer = Make<UIVertexObject>();
  return buffer;
}

Shared<Texture> RouteGraphic::MainTexture() const {
  const Shared<Texture> own = material ? material->Picture("_MainTex") : nullptr;
  return own ? own : Graphic::MainTexture();
}

void RouteGraphic::SwapTexture(const Shared<Texture>& texture) {
  if (!texture) return;
  if (!material) material = DefaultMaterial()->Copy();  // all other graphics share the default one
  material->Set("_MainTex", texture);
  SetAllDirty();
  object->SetActive(true);
}

void RouteGraphic::Populate(UiMesh& mesh) {
  UIVertexObject& buffer = *UIVertexUtils();
  UiVertex* corners = buffer.GetBuffer(int(strips_.size())).data();
  for (const RouteStrip& strip : strips_) {
    for (std::size_t k = 0; k < 4; ++k) corners[k].position = {strip.quad[k].x, strip.quad[k].y, 0};
    corners[2].uv.x = corners[3].uv.x = strip.dis;
    corners += 4;
  }
  buffer.AddUIVertexStream(mesh);
}

bool FollowingRouteGraphic::IsRefreshDue() {
  if (!(refreshRate > 0)) return true;
  cacheRefreshRate += Time::Delta();
  if (cacheRefreshRate <= refreshRate) return false;
  cacheRefreshRate = 0;
  return true;
}

DESCRIBE(RouteGraphic, Graphic) {
  PROPERTY(UIVertexUtils, UIVertexUtils);
  PROPERTY(mainTexture, MainTexture);
}
DESCRIBE(FollowingRouteGraphic, RouteGraphic) { FIELDS(refreshRate); }

// ---- many lines ----

int MultiStraightLine::Add(LineData line) {
  line.id = ++idCache;
  linesMap.push_back(std::move(line));
  strips_.emplace_back();
  immediateRefresh = true;
  return idCache;
}

int MultiStraightLine::AddLine(Vec2 from, Vec2 to) { return Add({.startPoint = from, .endPoint = to}); }
int MultiStraightLine::AddLine(std::int64_t toArmy, Vec2 from) {
  return Add({.endMachArmy = MachArmyManager::GetMachArmyObject(toArmy), .startPoint = from});
}
int MultiStraightLine::AddLine(Vec2 to, std::int64_t fromArmy) {
  return Add({.startMachArmy = MachArmyManager::GetMachArmyObject(fromArmy), .endPoint = to});
}
int MultiStraightLine::AddLine(std::int64_t toArmy, float fromX, float fromY) {
  return AddLine(toArmy, Vec2{fromX, fromY});
}

void MultiStraightLine::RemoveLine(int id) {
  const auto line = std::ranges::lower_bound(linesMap, id, {}, &LineData::id);
  if (line == linesMap.end() || line->id != id) return;
  strips_.erase(strips_.begin() + (line - linesMap.begin()));
  linesMap.erase(line);
  immediateRefresh = true;
}

void MultiStraightLine::Clear() {
  linesMap.clear();
  strips_.clear();
  SetVerticesDirty();
}

void MultiStraightLine::Repaint(bool fullRepaint) {
  SetVerticesDirty();
  ++selfFrame;
  for (std::size_t i = 0; i < linesMap.size(); ++i) {
    LineData& line = linesMap[i];
    if (!fullRepaint && (selfFrame + std::uint32_t(line.id)) % 2) continue;
    if (line.startMachArmy) line.startPoint = line.startMachArmy->Position;
    if (line.endMachArmy) line.endPoint = line.endMachArmy->Position;
    strips_[i].Stretch(line.startPoint, line.endPoint, LineData::lineWidth * .5f, LineData::scale);
  }
}

void MultiStraightLine::OnLateFrame() {
  if (std::exchange(immediateRefresh, false)) return Repaint(true);
  if (IsRefreshDue()) Repaint(false);
}

DESCRIBE(MultiStraightLine, FollowingRouteGraphic) {
  using Self = MultiStraightLine;
  METHOD("AddLine", [](Self& self, Vec2 start, Vec2 end) { return self.AddLine(start, end); });
  METHOD("AddLine", [](Self& self, std::int64_t army, Vec2 point) { return self.AddLine(army, point); });
  METHOD("AddLine", [](Self& self, Vec2 point, std::int64_t army) { return self.AddLine(point, army); });
  METHOD("AddLine", [](Self& self, std::int64_t army, float x, float y) { return self.AddLine(army, x, y); });
  METHODS(RemoveLine, Clear, Repaint);
}

// ---- a route that shrinks ----

void BrokenStraightLine::AddLines(const Shared<Texture>& sp, const std::vector<Vec2>& points,
                                  std::int64_t machArmyUId, int lineIndex) {
  SwapTexture(sp);
  ClearAllLine();
  for (auto number = std::size_t(std::max(lineIndex, 1)); number <= points.size() / 2; ++number)
    solidlinesDic.push_back({int(number), points[2 * number - 1], points[2 * number - 2]});
  curIndex = lineIndex;
  Repaint();
  SetFollow(machArmyUId);
}

void BrokenStraightLine::SetFollow(std::int64_t machArmyUId) {
  followTarget = machArmyUId ? MachArmyManager::GetMachArmyObject(machArmyUId) : nullptr;
}

void BrokenStraightLine::ClearAllLine() {
  solidlinesDic.clear();
  followTarget = nullptr;
  Repaint();
}

void BrokenStraightLine::Repaint() {
  SetVerticesDirty();
  strips_.clear();
  for (const LineData& line : solidlinesDic)
    strips_.emplace_back().Stretch(line.startPoint, line.currentPoint, kBrokenHalfWidth, kBrokenScale);
}

void BrokenStraightLine::OnLateFrame() {
  if (!IsRefreshDue() || !followTarget) return;
  if (solidlinesDic.empty() || solidlinesDic.front().number != curIndex) return;
  solidlinesDic.front().currentPoint = followTarget->Position;
  Repaint();
}

DESCRIBE(BrokenStraightLine, FollowingRouteGraphic) {
  METHODS(AddLines, SetFollow, ClearAllLine, Repaint);
  METHOD("AddLines", [](BrokenStraightLine& self, const Shared<Texture>& sp,
                        const std::vector<Vec2>& points) { self.AddLines(sp, points); });
}

// ---- a line through points ----

void BrokenStraightLineAlpha::AddLines(const Shared<Texture>& sp, const std::vector<Vec2>& points) {
  SwapTexture(sp);
  ClearAllLine();
  for (std::size_t i = 1; i < points.size(); ++i)
    strips_.emplace_back().Stretch(points[i], points[i - 1], kBrokenHalfWidth, kBrokenScale);
}

void BrokenStraightLineAlpha::ClearAllLine() {
  strips_.clear();
  Repaint();
}

DESCRIBE(BrokenStraightLineAlpha, RouteGraphic) { METHODS(AddLines, ClearAllLine, Repaint); }
