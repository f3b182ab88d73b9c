#include "worldmap/arms_drill_find_way.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "base/methods.h"

using namespace platform;

// Compares strings and plain values by content, objects by identity.
static bool AreSame(const Any& a, const Any& b) {
  if (const Object* object = a.As<Object>()) return object == b.As<Object>();
  if (!a || a.GetType() != b.GetType()) return !a && !b;
  if (const auto* text = a.As<const std::string>()) return *text == *b.As<const std::string>();
  return std::memcmp(a.Address(), b.Address(), a.GetType()->size) == 0;
}

void ArmsDrillFindWay::Reset(int vCount) {
  const auto count = std::size_t(InRange(vCount, {0, 1024}, "vCount"));
  currentIndex = 0;
  vertexCount = vCount;
  vertexArr.assign(count, nullptr);
  minDistanceArr.assign(count, {});
  matrix.assign(count * count, Infinity);
}

Shared<ArmsDrillFindWay::Vertex> ArmsDrillFindWay::AddVertex(Any data) {
  if (currentIndex >= vertexCount) throw std::runtime_error("添加顶点失败,顶点数量超过上限");
  if (vertexArr.empty()) throw NullReference("null reference: the graph needs a Reset");
  const Shared<Vertex>& vertex = vertexArr[std::size_t(currentIndex++)] = Make<Vertex>();
  vertex->Data = std::move(data);
  return vertex;
}

std::size_t ArmsDrillFindWay::IndexOf(const Node& node) const {
  if (node && node.GetType()->IsNumber())
    return std::size_t(
        InRange(node.Get<std::int64_t>(), {0, double(vertexArr.size()) - 1}, "a vertex's index"));
  const Vertex* wanted = node.As<Vertex>();
  const auto found = std::ranges::find_if(vertexArr, [&](const Shared<Vertex>& vertex) {
    return vertex && (wanted ? vertex.Get() == wanted : AreSame(vertex->Data, node));
  });
  if (found == vertexArr.end()) throw NullReference("null reference: no such vertex in the graph");
  return std::size_t(found - vertexArr.begin());
}

void ArmsDrillFindWay::AddEdge(const Node& start, const Node& end, int weight) {
  const std::size_t a = IndexOf(start), b = IndexOf(end);
  Weight(a, b) = Weight(b, a) = InRange(weight, {0, std::numeric_limits<int>::max()}, "weight");
}

Any ArmsDrillFindWay::Item(int idx) const {
  if (idx < 0) throw std::out_of_range("a vertex's index is negative");
  return idx < currentIndex ? vertexArr[std::size_t(idx)]->Data : Any();
}

void ArmsDrillFindWay::Search(std::size_t start) {
  const std::size_t count = vertexArr.size();
  vertexArr[start]->IsVisited = true;
  for (std::size_t i = 0; i < count; ++i)
    minDistanceArr[i] = {int(start), vertexArr[i] ? std::min(Weight(start, i), Infinity) : Infinity};
  for (;;) {
    std::size_t nearest = count;
    int least = Infinity;
    for (std::size_t i = 0; i < count; ++i)
      if (IsOpen(i) && minDistanceArr[i].Distance < least) least = minDistanceArr[nearest = i].Distance;
    if (nearest == count) return;
    vertexArr[nearest]->IsVisited = true;
    for (std::size_t i = 0; i < count; ++i) {
      const int through = least + std::min(Weight(nearest, i), Infinity);
      if (IsOpen(i) && through < minDistanceArr[i].Distance) minDistanceArr[i] = {int(nearest), through};
    }
  }
}

std::vector<int> ArmsDrillFindWay::GetShortestPath(const Node& start, const Node& end,
                                                   const std::vector<Node>& visitedVertex) {
  const std::size_t from = IndexOf(start), to = IndexOf(end);
  if (from == to || !vertexArr[from]) return {int(from)};
  for (const Shared<Vertex>& vertex : vertexArr)
    if (vertex) vertex->IsVisited = false;
  for (const Node& closed : visitedVertex)
    if (const Shared<Vertex>& vertex = vertexArr[IndexOf(closed)]) vertex->IsVisited = true;
  Search(from);

  std::vector<int> path;
  if (minDistanceArr[to].Distance < Infinity)
    for (auto at = to; at != from; at = std::size_t(minDistanceArr[at].ParentIndex)) path.push_back(int(at));
  path.push_back(int(from));
  std::ranges::reverse(path);
  return path;
}

DESCRIBE(ArmsDrillFindWay::Vertex, SharedObject) { LOCALS(Data, IsVisited); }
DESCRIBE(ArmsDrillFindWay, SharedObject) {
  HIDDEN(currentIndex, vertexCount, vertexArr, minDistanceArr, matrix);
  CONSTRUCTORS((), (int));
  METHODS(Reset, AddVertex, AddEdge, GetShortestPath, Item);
}
