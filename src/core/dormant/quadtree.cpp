/*
 * Two quadtrees over a plane. UQuadTree copies a rectangle into each leaf that it overlaps, and a
 * leaf that grows too full hands its entries down to four children. The other tree keeps a point
 * item once, in the doubly linked list of a single node; Insert, Unlink, Link and Merge move items
 * about while Count keeps the totals right up to the root. Those totals let searches skip empty
 * branches and tell Merge when to fold children back. Queries walk down from the root, whereas the
 * search for the nearest neighbour starts at the item's own node and climbs.
 */
#include "core/dormant/quadtree.h"

#include <algorithm>
#include <limits>
#include <typeinfo>

#include "core/log.h"
#include "core/math.h"

namespace TolvekCore {

bool UQuadTree::Rect::Equals(const Rect& other) const {
  return *this == other && xMax == other.xMax && yMax == other.yMax;
}

// The eleventh entry of a leaf below level 7 splits it. From then on the node just passes entries
// on to the children that they overlap.
void UQuadTree::Insert(const Leaf& quad) {
  if (splitStatus) {
    const std::array<int, 4> overlapped = GetIndex(quad.Bounds);
    for (std::size_t i = 0; i < 4; ++i)
      if (overlapped[i] != -1) nodes[i]->Insert(quad);
    return;
  }
  items.push_back(quad);
  if (items.size() <= MAX_COUNT || level >= MAX_LEVEL) return;
  Split();
  // splitStatus is set by now, so Insert sends the entries to the children, which may split in
  // turn. The exchange empties `items` first, so the loop runs over a list of its own.
  for (const Leaf& item : std::exchange(items, {})) Insert(item);
}

// Erases one match at most. Bounds are compared exactly, so `quad` must carry the same numbers as
// the stored entry.
void UQuadTree::Remove(const Leaf& quad) {
  if (const auto found = std::ranges::find(items, quad); found != items.end()) items.erase(found);
}

void UQuadTree::Move(const Leaf& quad) {
  const float x = quad.Bounds.x, y = quad.Bounds.y;
  // A corner exactly on the border counts as outside.
  const bool within =
      x > Bounds.x && y > Bounds.y && x < Bounds.x + Bounds.width && y < Bounds.y + Bounds.height;
  if (!within) Remove(quad);
}

void UQuadTree::Split() {
  if (splitStatus) return;
  const float width = Bounds.width * 0.5f, height = Bounds.height * 0.5f;
  const float x = Bounds.x, y = Bounds.y;
  // For bounds of 0, 0, 100, 100 the children start at (50, 0), (0, 0), (0, 50) and (50, 50).
  // Entries aren't moved here; Insert does that afterwards.
  const Vector2 corners[] = {{x + width, y}, {x, y}, {x, y + height}, {x + width, y + height}};
  for (int i = 0; i < 4; ++i) {
    const Rect part(corners[i].x, corners[i].y, width, height);
    nodes[std::size_t(i)] = std::make_unique<UQuadTree>(level + 1, part, this, i);
  }
  splitStatus = true;
}

std::vector<UQuadTree::Leaf> UQuadTree::Select(const Rect& rect) const {
  if (!splitStatus) return items;
  std::vector<Leaf> found;
  const std::array<int, 4> overlapped = GetIndex(rect);
  for (std::size_t i = 0; i < 4; ++i) {
    if (overlapped[i] == -1) continue;
    const std::vector<Leaf> below = nodes[i]->Select(rect);
    found.insert(found.end(), below.begin(), below.end());
  }
  return found;
}

void UQuadTree::GetAll(std::vector<Leaf>& resultList) const {
  resultList.insert(resultList.end(), items.begin(), items.end());
  for (const auto& node : nodes)
    if (node) node->GetAll(resultList);
}

std::array<int, 4> UQuadTree::GetIndex(const Rect& pRect) const {
  std::array<int, 4> overlapped;
  // A node that hasn't split has null children and so gets -1 four times.
  std::ranges::transform(nodes, overlapped.begin(), [&](const auto& node) {
    return node && GetIntsect(node->Bounds, pRect) != Rect() ? 1 : -1;
  });
  return overlapped;
}

std::array<int, 4> UQuadTree::GetIndex(Vector2 pos) const {
  return GetIndex(Rect(pos.x - 0.05f, pos.y - 0.05f, 0.1f, 0.1f));
}

UQuadTree::Rect UQuadTree::GetIntsect(const Rect& rect1, const Rect& rect2) {
  const float left = std::max(rect1.x, rect2.x), top = std::max(rect1.y, rect2.y);
  const float right = std::min(rect1.xMax, rect2.xMax), bottom = std::min(rect1.yMax, rect2.yMax);
  // Rectangles that merely touch have no common area: 0 to 10 and 10 to 20 give left = right = 10.
  if (!(left < right && top < bottom)) return {};
  Rect common(left, top, right - left, bottom - top);
  common.xMax = right;  // exact: left + width may be rounded
  common.yMax = bottom;
  return common;
}

namespace {

using platform::Any;
using platform::Shared;

constexpr int kMaxItems = 10;  // a node that would hold more splits
constexpr int kSmallest = 256;  // nodes below 1/256 of the root's side don't split

// ItemsCount belongs to this node alone, AllItemsCount to the whole chain of parents, so a change
// to a list must pass through here once.
void Count(QuadTreeNode& node, int change) {
  node.ItemsCount += change;
  for (QuadTreeNode* above = &node; above; above = above->Parent) above->AllItemsCount += change;
}

// Puts the item at the front. Next owns the following item while Prior is a plain pointer, and
// since the head is itself a QuadTreeItem, the first item needs no special case when it is
// unlinked.
void Link(QuadTreeNode& node, Shared<QuadTreeItem> item) {
  item->Owner = &node;
  item->Prior = &node.Items;
  item->Next = std::move(node.Items.Next);
  if (item->Next) item->Next->Prior = item.Get();
  node.Items.Next = std::move(item);
  Count(node, 1);
}

Shared<QuadTreeItem> Unlink(QuadTreeItem& item) {
  Log::Assert(item.Prior, "Object remove error!");
  // Taken before the list lets go: the Next pointer of the item before may be the last owner, and
  // the item would be destroyed while still in use.
  Shared<QuadTreeItem> kept(&item);
  QuadTreeItem* before = std::exchange(item.Prior, nullptr);
  before->Next = std::move(item.Next);
  if (before->Next) before->Next->Prior = before;
  Count(*std::exchange(item.Owner, nullptr), -1);
  return kept;
}

const QnCircle& CircleOf(const Any& query) {
  const auto* circle = query.As<const QnCircle>();
  if (!circle) throw std::bad_cast();
  return *circle;
}

// Bit 0: right of the centre, bit 1: above it. -1 when a coordinate is NaN.
int ChildIndex(const QuadTreeNode& node, QNVector2d point) {
  const QNVector2d centre = node.AABB.Center();
  if (std::isunordered(point.x, centre.x) || std::isunordered(point.y, centre.y)) return -1;
  // A tie goes to the lower half, as in aabb2point. With the centre at (50, 50), the point (60,
  // 50) gives 1 and (60, 51) gives 3.
  return (point.x > centre.x) | (point.y > centre.y) << 1;
}

QuadTreeNode& Child(QuadTreeNode& node, int index) {
  std::unique_ptr<QuadTreeNode>& child = node.Children[std::size_t(index)];
  // Children are made on first need. In a box from 0 to 100 on both sides, index 1 gets x from 50
  // to 100 and y from 0 to 50.
  if (!child) {
    const QNVector2d centre = node.AABB.Center();
    QNAABB2d box = node.AABB;
    (index & 1 ? box.Min.x : box.Max.x) = centre.x;
    (index & 2 ? box.Min.y : box.Max.y) = centre.y;
    child = std::make_unique<QuadTreeNode>(box, &node);
  }
  return *child;
}

// Goes down by comparing with centres only, so a point beyond the root's box is not turned away
// but filed on the side where it lies.
void Insert(const QuadTreeNode& root, QuadTreeNode& node, Shared<QuadTreeItem> item) {
  Log::Assert(!item->Next && !item->Prior && !item->Owner, "Object already inserted!");
  const QNVector2d cell = (root.AABB.Max - root.AABB.Min) / kSmallest, size = node.AABB.Max - node.AABB.Min;
  // Sides that halving doesn't shorten, such as zero, would split for ever.
  const bool divisible = size.x >= cell.x && size.y >= cell.y && size.x / 2 < size.x && size.y / 2 < size.y;
  // Ten items stay together; the next one to arrive splits the node before it is placed itself.
  if (divisible && !node.IsSplitted && node.ItemsCount >= kMaxItems) {
    for (QuadTreeItem *at = node.Items.Next.Get(), *next; at; at = next) {
      // Read before Unlink, which empties at->Next.
      next = at->Next.Get();
      const int child = ChildIndex(node, at->Position);
      if (child >= 0) Insert(root, Child(node, child), Unlink(*at));
    }
    node.IsSplitted = true;
  }
  // An item with a NaN coordinate fits no child and stays in the list of the split node.
  const int child = divisible && node.IsSplitted ? ChildIndex(node, item->Position) : -1;
  if (child >= 0)
    Insert(root, Child(node, child), std::move(item));
  else
    Link(node, std::move(item));
}

// Takes out the items of the children, then its own.
void TakeAll(QuadTreeNode& node, std::vector<Shared<QuadTreeItem>>& items) {
  // The children must be emptied first: each Unlink also lowers the totals above, and only then
  // can the two counts of this node agree.
  for (auto& child : node.Children)
    if (child) TakeAll(*child, items);
  Log::Assert(node.ItemsCount == node.AllItemsCount, "Node destroy error!");
  while (node.Items.Next) items.push_back(Unlink(*node.Items.Next));
}

void Merge(QuadTreeNode& node) {
  // The total includes the node's own items, so a merged node holds ten at most and doesn't exceed
  // what Insert leaves unsplit. Taking out and linking again cancel out in the totals above.
  const bool few = node.AllItemsCount <= kMaxItems;
  for (auto& child : node.Children) {
    if (!child) continue;
    if (few) {
      std::vector<Shared<QuadTreeItem>> items;
      TakeAll(*child, items);
      // Only after TakeAll, since the destructor of a node detaches its remaining items without
      // correcting the counts of its parents.
      child.reset();
      for (auto item = items.rbegin(); item != items.rend(); ++item) Link(node, *item);  // keeps their order
    } else {
      Merge(*child);
    }
  }
  if (few) node.IsSplitted = false;
}

struct Query {
  const QNQuadTree::NodeFilter& node_filter;
  const QNQuadTree::ObjFilter& obj_filter;
  std::uint32_t mask;
  std::vector<Any>& list;
  const Any& query_obj;
  const QNQuadTree::ResultOperation& operation;
  const Any& user_data;

  void Search(const QuadTreeNode& node) const {
    // A split node can still hold items of its own, so its list is searched too. The mask is
    // tested first, which spares calls of `obj_filter`.
    for (QuadTreeItem* item = node.Items.Next.Get(); item; item = item->Next.Get())
      if (item->Mask & mask && obj_filter(*item, query_obj, user_data)) Add(*item);
    if (!node.IsSplitted) return;
    // Children that are only cut wait here until all four are judged, so items of children wholly
    // inside come first in the list. They are then taken from the last to the first.
    std::array<const QuadTreeNode*, 4> open;
    std::size_t count = 0;
    for (const auto& child : node.Children) {
      if (!child || child->AllItemsCount == 0) continue;
      const EIntersectState state = node_filter(child->AABB, query_obj, user_data);
      if (state == EIntersectState::Inside) AddAll(*child);
      if (state == EIntersectState::Intersect) open[count++] = child.get();
    }
    while (count > 0) Search(*open[--count]);
  }
  // Neither filter is asked below a node that lies inside, but the mask still applies.
  void AddAll(const QuadTreeNode& node) const {
    for (QuadTreeItem* item = node.Items.Next.Get(); item; item = item->Next.Get())
      if (item->Mask & mask) Add(*item);
    for (const auto& child : node.Children)
      if (child && child->AllItemsCount > 0) AddAll(*child);
  }
  void Add(QuadTreeItem& item) const { list.push_back(operation ? operation(item, user_data) : Any(&item)); }
};

struct Nearest {
  const QuadTreeItem& item;
  std::uint32_t mask;
  const QNQuadTree::ObjNNSFilter& obj_filter;
  QuadTreeItem* best = nullptr;
  double distanceSquared = std::numeric_limits<double>::max();

  void Search(const QuadTreeNode& node, const QuadTreeNode* searched) {
    for (QuadTreeItem* other = node.Items.Next.Get(); other; other = other->Next.Get()) {
      // `obj_filter` runs before the mask test, so it also sees items that the mask then rejects.
      if (other == &item || !obj_filter(*other) || !(other->Mask & mask)) continue;
      const double distance = item.Position.DistanceSquared(other->Position);
      // Of equally near items the first one found stays. A NaN distance is rejected as well.
      if (!(distance < distanceSquared)) continue;
      distanceSquared = distance;
      best = other;
    }
    for (const auto& child : node.Children) {
      if (!child || child.get() == searched || child->AllItemsCount == 0) continue;
      // Skips a box that the circle through the best item so far doesn't reach. That circle
      // shrinks with each better item, so later children are skipped more often.
      if (best && !QNQuadTree::Circle2AABB_Squr(child->AABB, item.Position, distanceSquared)) continue;
      Search(*child, nullptr);
    }
  }
};

}  // namespace

// Items may outlive the tree when others share them. Clearing the links marks them as being in no
// tree, so they can be inserted again. Unhooking them one by one also keeps a long list from being
// destroyed recursively.
QuadTreeNode::~QuadTreeNode() {
  while (const Shared<QuadTreeItem> item = std::move(Items.Next)) {
    Items.Next = std::move(item->Next);
    item->Owner = nullptr;
    item->Prior = nullptr;
  }
}

QNQuadTree::QNQuadTree(float min_x, float min_y, float max_x, float max_y)
    : Root({{min_x, min_y}, {max_x, max_y}}, nullptr) {}

// Mask stays 0, which matches no search; the caller has to set it before the item can be found.
Shared<QuadTreeItem> QNQuadTree::ot_obj_create(Any user_data, double x, double y) {
  Shared<QuadTreeItem> item = platform::Make<QuadTreeItem>();
  item->UserData = std::move(user_data);
  item->Position = {x, y};
  return item;
}

void QNQuadTree::ot_obj_insert(QNQuadTree& ot, const Shared<QuadTreeItem>& item) {
  Insert(ot.Root, ot.Root, item);
}

// Does nothing for an item in no tree. The tree's share in the item ends here, so the item may be
// destroyed; emptied nodes remain until ot_update.
void QNQuadTree::ot_obj_remove(QuadTreeItem& item) {
  if (item.Owner) Unlink(item);
}

void QNQuadTree::ot_obj_update(QNQuadTree& ot, QuadTreeItem& item, double x, double y) {
  // Set first, because both the box test and Insert read it. While the point stays in its owner's
  // box, nothing is relinked.
  item.Position = {x, y};
  if (item.Owner && !aabb2point(item.Position, item.Owner->AABB)) Insert(ot.Root, ot.Root, Unlink(item));
}

void QNQuadTree::ot_update(QNQuadTree& ot) { Merge(ot.Root); }

int QNQuadTree::ot_query(QNQuadTree& ot, const NodeFilter& node_filter, const ObjFilter& obj_filter,
                         std::uint32_t mask, std::vector<Any>& list, const Any& query_obj,
                         const ResultOperation& operation, const Any& user_data) {
  Query{node_filter, obj_filter, mask, list, query_obj, operation, user_data}.Search(ot.Root);
  // Earlier entries of `list` count too: 3 before and 2 found return 5.
  return int(list.size());
}

QuadTreeItem* QNQuadTree::ot_obj_query_nearest_neighbor(const QuadTreeItem& item, std::uint32_t mask,
                                                        const ObjNNSFilter& obj_filter) {
  const QuadTreeNode* node = item.Owner;
  Log::Assert(node, "Invalid quadTree item.");
  Nearest nearest{item, mask, obj_filter};
  nearest.Search(*node, nullptr);
  // Climbs until the circle fits in the node, as nothing outside can then be nearer. With a best
  // distance of 3 in a box from 0 to 10, an item at 5 may stop but one at 8 must go on. With
  // nothing found the distance is still huge, so the climb reaches the root.
  while (node->Parent && !CircleSqur2AABB_CheckInside(item.Position, nearest.distanceSquared, node->AABB)) {
    nearest.Search(*node->Parent, node);
    node = node->Parent;
  }
  return nearest.best;
}

EIntersectState QNQuadTree::CircleNodeFilter(const QNAABB2d& aabb, const Any& query_obj, const Any&) {
  return Circle2AABB_i(aabb, CircleOf(query_obj));
}

bool QNQuadTree::CircleObjFilter(QuadTreeItem& item, const Any& query_obj, const Any&) {
  return Circle2Point(item.Position, CircleOf(query_obj));
}

bool QNQuadTree::Circle2Point(QNVector2d point, const QnCircle& circle) {
  // A point exactly on the circle is outside: radius 5 and an offset of (3, 4) compare 25 with 25.
  return point.DistanceSquared(circle.Pos) < circle.Radius * circle.Radius;
}

bool QNQuadTree::Circle2AABB(const QNAABB2d& aabb, const QnCircle& circle) {
  return Circle2AABB_Squr(aabb, circle.Pos, circle.Radius * circle.Radius);
}

// Clamping gives the point of the box nearest to the centre. For a box from 0 to 10 and a centre
// at (13, 5) that is (10, 5), so a squared radius of 9 just touches, which counts.
bool QNQuadTree::Circle2AABB_Squr(const QNAABB2d& aabb, QNVector2d circlePos, double circleRadiusSqur) {
  const QNVector2d nearest{QNMath::Clamp(circlePos.x, aabb.Min.x, aabb.Max.x),
                           QNMath::Clamp(circlePos.y, aabb.Min.y, aabb.Max.y)};
  return nearest.DistanceSquared(circlePos) <= circleRadiusSqur;
}

EIntersectState QNQuadTree::Circle2AABB_i(const QNAABB2d& aabb, const QnCircle& circle) {
  if (!Circle2AABB(aabb, circle)) return EIntersectState::Outside;
  const QNVector2d centre = aabb.Center();
  const QNVector2d farthest{circle.Pos.x <= centre.x ? aabb.Max.x : aabb.Min.x,
                            circle.Pos.y <= centre.y ? aabb.Max.y : aabb.Min.y};
  // If the farthest corner is in the circle, so is the whole box. For a box from 0 to 10 and a
  // centre at (4, 4), the corner (10, 10) has a squared distance of 72: radius 9 is Inside, radius
  // 8 Intersect.
  return Circle2Point(farthest, circle) ? EIntersectState::Inside : EIntersectState::Intersect;
}

bool QNQuadTree::CircleSqur2AABB_CheckInside(QNVector2d pos, double disSqr, const QNAABB2d& aabb) {
  // A side exactly at the distance isn't reached; an item there could only be equally near, not
  // nearer.
  const auto reaches = [disSqr](double at, double side) { return (side - at) * (side - at) < disSqr; };
  return aabb2point(pos, aabb) && !reaches(pos.x, aabb.Min.x) && !reaches(pos.x, aabb.Max.x) &&
         !reaches(pos.y, aabb.Min.y) && !reaches(pos.y, aabb.Max.y);
}

// `target` is the outer box. Lower sides may coincide but upper ones may not, so a box is not
// inside itself.
bool QNQuadTree::CheckAABBInside(const QNAABB2d& target, const QNAABB2d& src) {
  return target.Min.x <= src.Min.x && target.Min.y <= src.Min.y && target.Max.x > src.Max.x &&
         target.Max.y > src.Max.y;
}

// Neighbouring boxes share a side, and a point on it belongs to the lower one, which agrees with
// ChildIndex. NaN is in no box.
bool QNQuadTree::aabb2point(QNVector2d point, const QNAABB2d& aabb) {
  return aabb.Min.x < point.x && point.x <= aabb.Max.x && aabb.Min.y < point.y && point.y <= aabb.Max.y;
}

double QNQuadTree::_DistanceSquared(double px1, double py1, double px2, double py2) {
  return QNVector2d(px1, py1).DistanceSquared({px2, py2});
}

DESCRIBE(QnCircle) { FIELDS(Pos, Radius); }

}  // namespace TolvekCore
