/*
 * Keeps scene objects in a tree of regions, each with a doubly linked list of its own entries.
 * AddNode climbs to a region that contains the entry, Insert descends from there, and AddItem
 * links it and may split the region. Update moves entries whose objects have left their region,
 * and RefreshNode folds thinly filled quarters back into their parent. List changes must go
 * through AddItem and RemoveItem, which keep the counts right up to the root.
 */
#include "battle/dormant/quad_tree.h"

#include <bit>

namespace BattleSystem {
namespace {

QNRect Overlap(QNRect a, QNRect b) {
  const double left = std::max(a.x, b.x), down = std::max(a.y, b.y);
  const double right = std::min(a.xMax, b.xMax), up = std::min(a.yMax, b.yMax);
  // Strict comparisons, so rectangles that merely touch don't overlap: spans 0 to 5 and 5 to 9
  // give left 5 and right 5, hence Zero.
  return left < right && down < up ? QNRect(left, down, right - left, up - down) : QNRect::Zero;
}

// The visit may move the entry elsewhere.
template <class Visit>
void ForEach(const NodeData& head, Visit visit) {
  // Steps on before the visit, because relinking the entry overwrites its next.
  for (NodeData* node = head.next; node;) visit(*std::exchange(node, node->next));
}

}  // namespace

bool QuadTree::IsContain(QNRect rect) const {
  return bounds.x <= rect.x && bounds.y <= rect.y && rect.xMax <= bounds.xMax && rect.yMax <= bounds.yMax;
}

QNRect QuadTree::GetIntsect(QNRect rect) const { return Overlap(bounds, rect); }

bool QuadTree::CheckIntsect(QNRect rect1, QNRect rect2) { return Overlap(rect1, rect2) != QNRect::Zero; }

std::int32_t QuadTree::GetIndex(QNRect rect) const {
  std::int32_t bits = 0;
  for (const auto& quarter : nodes) {
    if (!quarter) continue;
    // A containing quarter settles it. Otherwise the overlaps add up: quarters 0 and 1 give 1 | 2
    // = 3, and two bits mean that the entry stays in this region.
    if (quarter->IsContain(rect)) return 1 << quarter->index;
    if (CheckIntsect(quarter->bounds, rect)) bits |= 1 << quarter->index;
  }
  return bits;
}

void QuadTree::Count(std::int32_t change) {
  nodeNum += change;
  for (QuadTree* tree = this; tree; tree = tree->parent) tree->allNodeNum += change;
}

void QuadTree::AddItem(NodeData& node) {
  node.Owner = this;
  node.prior = &root;
  node.next = std::exchange(root.next, &node);
  if (node.next) node.next->prior = &node;
  Count(1);
  // The 11th entry triggers the split. Entries that straddle quarters stay here, so a split region
  // can still hold more than 10.
  if (nodeNum > MAX_COUNT && !isSplit && level < MAX_LEVEL) Split();
}

void QuadTree::RemoveItem(NodeData& node) {
  // The list head is a NodeData too, so even the first entry has a prior. A null Owner then marks
  // the entry as outside the tree.
  node.prior->next = node.next;
  if (node.next) node.next->prior = node.prior;
  std::exchange(node.Owner, nullptr)->Count(-1);
}

void QuadTree::Split() {
  if (std::exchange(isSplit, true)) return;
  const double x = bounds.x, y = bounds.y, w = bounds.width / 2, h = bounds.height / 2;
  // Bounds of 100 by 100 at 0,0 give quarters of 50 by 50 at 50,50, then 0,50, then 0,0, then
  // 50,0. The position here is the quarter's index and its bit in GetIndex.
  const QNRect quarters[] = {{x + w, y + h, w, h}, {x, y + h, w, h}, {x, y, w, h}, {x + w, y, w, h}};
  for (int i = 0; i < 4; ++i) nodes[i] = std::make_unique<QuadTree>(level + 1, quarters[i], this, i);
  ForEach(root, [this](NodeData& node) {
    const auto bits = unsigned(GetIndex(node.Bounds));
    if (!std::has_single_bit(bits)) return;
    RemoveItem(node);
    nodes[std::countr_zero(bits)]->AddItem(node);
  });
}

void QuadTree::Insert(NodeData& node) {
  if (!isSplit) return AddItem(node);
  const auto bits = unsigned(GetIndex(node.Bounds));
  if (std::has_single_bit(bits)) return nodes[std::countr_zero(bits)]->Insert(node);
  if (bits != 0) AddItem(node);
}

void QuadTree::AddNode(NodeData& node) {
  if (IsContain(node.Bounds)) return Insert(node);
  if (parent) parent->AddNode(node);
}

void QuadTree::Remove(NodeData& node) {
  if (node.Owner) RemoveItem(node);
}

void QuadTree::Update() {
  for (const auto& quarter : nodes)
    if (quarter) quarter->Update();
  ForEach(root, [this](NodeData& node) {
    if (!node.Obj || !node.Obj->Enable()) return;
    const QNRect now = node.Obj->OnRefreshBounds();
    if (now == node.Bounds) return;
    node.Bounds = now;
    // An entry still inside stays in this region's list, even if one of the quarters would now
    // contain it.
    if (IsContain(now)) return;
    RemoveItem(node);
    // An object that has left the root's bounds too ends up without an Owner, and Update no longer
    // follows it until it is added again.
    AddNode(node);
  });
}

void QuadTree::Query(QNRect rect, std::vector<SceneObject*>& result, const Filter& filter) const {
  if (parent && !IsContain(rect)) return parent->Query(rect, result, filter);
  std::vector queue{this};
  // Goes by index because the queue grows during the loop, which would invalidate iterators.
  for (std::size_t i = 0; i < queue.size(); ++i) {
    const QuadTree& tree = *queue[i];
    ForEach(tree.root, [&](const NodeData& node) {
      if (node.Obj && (!filter || filter(*node.Obj))) result.push_back(node.Obj);
    });
    for (const auto& quarter : tree.nodes)
      if (quarter) queue.push_back(quarter.get());
  }
}

void QuadTree::RefreshNode() {
  if (!isSplit) return;
  // Children merge first. If this region has at most 10 entries in total, so has each quarter, and
  // its own list then holds all of them.
  for (const auto& quarter : nodes) quarter->RefreshNode();
  if (allNodeNum > MAX_COUNT) return;
  for (auto& quarter : nodes) {
    ForEach(quarter->root, [this](NodeData& node) {
      RemoveItem(node);
      AddItem(node);
    });
    quarter.reset();
  }
  isSplit = false;
}

}  // namespace BattleSystem
