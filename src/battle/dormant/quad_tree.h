// An index of scene objects by their bounds. A region with too many splits into four, and an object lies in
// the smallest region that contains it. Entries belong to the caller and link themselves, so moving one
// allocates nothing.
#pragma once

#include <array>
#include <memory>

#include "battle/sim/scene.h"

namespace BattleSystem {

class QuadTree;

struct NodeData {
  QNRect Bounds;
  QuadTree* Owner = nullptr;  // null outside a tree
  SceneObject* Obj = nullptr;  // null in the head of a list
  NodeData *prior = nullptr, *next = nullptr;

  explicit NodeData(QNRect bounds) : Bounds(bounds) {}
  explicit NodeData(SceneObject& t) : Bounds(t.OnRefreshBounds()), Obj(&t) {}
};

class QuadTree {
 public:
  static constexpr std::int32_t MAX_COUNT = 10, MAX_LEVEL = 6;
  using Filter = platform::Delegate<bool(SceneObject& object)>;

  const std::int32_t level;
  NodeData root;  // head of the list of this region's entries, newest first
  std::array<std::unique_ptr<QuadTree>, 4> nodes;  // counter-clockwise from the upper right
  QuadTree* const parent;
  const QNRect bounds;
  const std::int32_t index;  // place in the parent's `nodes`
  bool isSplit = false;
  std::int32_t nodeNum = 0, allNodeNum = 0;  // entries in this region; with those of regions below

  QuadTree(std::int32_t Level, QNRect Bounds, QuadTree* Parent, std::int32_t Index)
      : level(Level), root(Bounds), parent(Parent), bounds(Bounds), index(Index) {}
  explicit QuadTree(QNRect Bounds) : QuadTree(0, Bounds, nullptr, 0) {}
  QuadTree(const QuadTree&) = delete;

  bool IsContain(QNRect rect) const;  // edges included
  QNRect GetIntsect(QNRect rect) const;  // Zero when they don't overlap
  static bool CheckIntsect(QNRect rect1, QNRect rect2);
  std::int32_t GetIndex(QNRect rect) const;  // a bit for each quarter that `rect` overlaps

  void AddNode(NodeData& node);  // what no region from here upwards contains is not stored
  void Insert(NodeData& node);  // from here downwards
  void Remove(NodeData& node);
  void Update();  // follows enabled objects that have left their region
  void RefreshNode();  // merges regions that have emptied
  // Appends all objects of the smallest region, from this one upwards, that contains `rect`: also those
  // outside `rect`.
  void Query(QNRect rect, std::vector<SceneObject*>& result, const Filter& filter = nullptr) const;

  void AddItem(NodeData& node);  // to this region's list
  static void RemoveItem(NodeData& node);
  void Split();

 private:
  void Count(std::int32_t change);
};

}  // namespace BattleSystem
