/*
 * Checks two quadtrees. QNQuadTree holds points with masks and owners, and its queries are
 * compared with a plain search over all items through many random moves and removals. UQuadTree
 * holds rectangles and stores one in each quarter it overlaps, so its results can repeat. Both
 * split at the eleventh item; the point tree merges again only in ot_update.
 */
#include "core/dormant/quadtree.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/random.h"

namespace TolvekCore {
namespace {

using Tree = QNQuadTree;
using Item = platform::Shared<QuadTreeItem>;

// The fixed seed repeats the same run each time, and an item's UserData is its index in items.
struct Points {
  Tree tree{0, 0, 256, 256};
  std::vector<Item> items;
  QNRandom random{5};

  Item Add(double x, double y, std::uint32_t mask = 1) {
    items.push_back(Tree::ot_obj_create(int(items.size()), x, y));
    items.back()->Mask = mask;
    Tree::ot_obj_insert(tree, items.back());
    return items.back();
  }
  // Quarter steps are exact in a double, so equal distances compare equal without a tolerance.
  double Coordinate() { return random.randomValue(0, 1024) / 4.; }  // coarse: many points share one

  std::vector<int> Within(const QnCircle& circle, std::uint32_t mask) {
    std::vector<platform::Any> found;
    Tree::ot_query(tree, &Tree::CircleNodeFilter, &Tree::CircleObjFilter, mask, found, circle,
                   [](QuadTreeItem& item, const platform::Any&) { return item.UserData; });
    std::vector<int> numbers;
    for (const platform::Any& number : found) numbers.push_back(number.Get<int>());
    // The tree returns items in its own order, while the plain search produces ascending numbers.
    std::ranges::sort(numbers);
    return numbers;
  }
};

TEST(PointTree, FindsWhatASearchOfAllFinds) {
  Points points;
  for (int i = 0; i < 500; ++i)
    points.Add(points.Coordinate(), points.Coordinate(), std::uint32_t(points.random.randomValue(0, 3)));
  for (int round = 0; round < 200; ++round) {
    // May pick an item that was removed earlier, so updates of items without an owner are
    // exercised too.
    Item& moved = points.items[std::size_t(points.random.randomValue(0, 499))];
    Tree::ot_obj_update(points.tree, *moved, points.Coordinate(), points.Coordinate());
    if (round % 3 == 0) Tree::ot_obj_remove(*points.items[std::size_t(points.random.randomValue(0, 499))]);
    if (round % 50 == 0) Tree::ot_update(points.tree);

    const QnCircle circle{{points.Coordinate(), points.Coordinate()}, points.random.randomValue(0., 120.)};
    std::vector<int> expected;
    int here = 0;
    for (const Item& item : points.items) {
      // Removal clears Owner, so this counts the items still in the tree.
      here += item->Owner != nullptr;
      if (item->Owner && item->Mask & 2 && Tree::Circle2Point(item->Position, circle))
        expected.push_back(item->UserData.Get<int>());
    }
    EXPECT_EQ(points.Within(circle, 2), expected);
    EXPECT_EQ(points.tree.Root.AllItemsCount, here);

    const QuadTreeItem& from = *points.items[std::size_t(round)];
    if (!from.Owner) continue;
    double nearest = 1e300;
    for (const Item& item : points.items)
      if (item->Owner && item.Get() != &from && item->Mask & 1)
        nearest = std::min(nearest, from.Position.DistanceSquared(item->Position));
    const auto any = [](QuadTreeItem&) { return true; };
    // Distances are compared rather than items, as several may be equally near.
    EXPECT_EQ(Tree::ot_obj_query_nearest_neighbor(from, 1, any)->Position.DistanceSquared(from.Position),
              nearest);
  }
}

TEST(PointTree, SplitsAndMerges) {
  Points points;
  for (int i = 0; i < 10; ++i) points.Add(10 + i, 10);
  EXPECT_FALSE(points.tree.Root.IsSplitted);
  const Item last = points.Add(200, 200);
  EXPECT_TRUE(points.tree.Root.IsSplitted);
  // The root's middle is 128, so (200, 200) falls into the quarter that starts there.
  EXPECT_EQ(last->Owner->AABB.Min, QNVector2d(128, 128));
  EXPECT_THROW(Tree::ot_obj_insert(points.tree, last), std::runtime_error);

  Tree::ot_obj_remove(*last);
  // Removing it a second time changes nothing.
  Tree::ot_obj_remove(*last);
  EXPECT_EQ(last->Owner, nullptr);
  EXPECT_TRUE(points.tree.Root.IsSplitted);
  Tree::ot_update(points.tree);
  EXPECT_FALSE(points.tree.Root.IsSplitted);
  EXPECT_EQ(points.tree.Root.ItemsCount, 10);
}

// Splitting can never separate equal points, so it has to stop at some depth.
TEST(PointTree, ManyAtOnePlace) {
  Points points;
  for (int i = 0; i < 100; ++i) points.Add(77, 77);
  EXPECT_EQ(points.Within({{77, 77}, 1}, 1).size(), 100u);
  // A tree without extent still has to keep every point, even those outside it.
  Tree empty(3, 3, 3, 3);
  for (const Item& item : points.items) {
    // Has to come first, as inserting an item that still has an owner throws.
    Tree::ot_obj_remove(*item);
    Tree::ot_obj_insert(empty, item);
  }
  EXPECT_EQ(empty.Root.ItemsCount, 100);
}

TEST(RectangleTree, SplitsAtTheEleventh) {
  UQuadTree tree({0, 0, 100, 100});
  for (int i = 0; i < 9; ++i) tree.Insert({{float(i), 1, 1, 1}, i});
  // Ten items still fit in one node. The next one splits it, and this one then counts four times,
  // giving 9 + 4 = 13.
  tree.Insert({{49, 49, 2, 2}, 100});  // over the centre: in all four quarters
  EXPECT_FALSE(tree.splitStatus);
  tree.Insert({{60, 60, 0, 5}, 101});  // without area: in no quarter
  EXPECT_TRUE(tree.splitStatus);

  std::vector<UQuadTree::Leaf> all;
  tree.GetAll(all);
  const auto count = [](const auto& leaves, int id) {
    return std::ranges::count(leaves, id, &UQuadTree::Leaf::Id);
  };
  EXPECT_EQ(all.size(), 9u + 4);
  EXPECT_EQ(count(all, 100), 4);
  EXPECT_EQ(count(all, 101), 0);
  EXPECT_EQ(count(tree.Select({0, 0, 100, 100}), 100), 4);
  // The rectangle asked for touches no item; Select returns everything in the quarter it reaches,
  // here the copy of 100.
  EXPECT_EQ(tree.Select({60, 60, 1, 1}).size(), 1u) << "all of the leaves reached";
  // The point lies on the line between quarters 1 and 2, and both are marked with 1.
  EXPECT_EQ(tree.GetIndex({25, 50}), (std::array{-1, 1, 1, -1}));

  UQuadTree& corner = *tree.nodes[1];
  const UQuadTree::Leaf first{{0, 1, 1, 1}, 0}, second{{1, 1, 1, 1}, 1};
  // Its left edge is inside the quarter, so all ten leaves stay: the nine small ones and the copy
  // of 100.
  corner.Move(second);
  EXPECT_EQ(corner.items.size(), 10u);
  corner.Move(first);  // removed, as its left edge lies on the border
  EXPECT_EQ(corner.items.size(), 9u);
}

}  // namespace
}  // namespace TolvekCore
