// Two ways to find what lies near on a plane: UQuadTree for rectangles with a number, QNQuadTree for points
// with an object. Neither may change while it is searched.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "base/any.h"
#include "base/delegate.h"
#include "core/vector.h"

namespace TolvekCore {

// A rectangle lies in every leaf that it overlaps, so Select can return it several times.
class UQuadTree {
 public:
  static constexpr int MAX_COUNT = 10;  // a leaf with more entries splits
  static constexpr int MAX_LEVEL = 7;  // leaves of this level don't split

  struct Vector2 {
    float x = 0, y = 0;
  };
  struct Rect {
    float x = 0, y = 0, xMax = 0, yMax = 0, width = 0, height = 0;

    constexpr Rect() = default;
    constexpr Rect(float left, float top, float Width, float Height)
        : x(left), y(top), xMax(left + Width), yMax(top + Height), width(Width), height(Height) {}
    bool Equals(const Rect& other) const;  // all six numbers; == takes four
    friend bool operator==(const Rect& a, const Rect& b) {
      return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
    }
  };
  struct Leaf {
    Rect Bounds;
    int Id = 0;
    friend bool operator==(const Leaf& a, const Leaf& b) { return a.Bounds.Equals(b.Bounds) && a.Id == b.Id; }
  };

  explicit UQuadTree(const Rect& bounds) : UQuadTree(0, bounds, nullptr, 0) {}
  UQuadTree(int level, const Rect& bounds, UQuadTree* parent, int index)
      : level(level), parent(parent), Bounds(bounds), index(index) {}

  // What overlaps no part of the tree, or has no area, is lost when its leaf splits.
  void Insert(const Leaf& quad);
  void Remove(const Leaf& quad);  // from this node, not from its children
  void Move(const Leaf& quad);  // removes it when its corner has left this node; insert it anew at the root
  void Split();

  std::vector<Leaf> Select(const Rect& rect) const;  // all entries of the leaves that `rect` overlaps
  void GetAll(std::vector<Leaf>& resultList) const;
  std::array<int, 4> GetIndex(const Rect& pRect) const;  // of each child 1 when it is overlapped, else -1
  std::array<int, 4> GetIndex(Vector2 pos) const;  // for a square of 0.1 around `pos`
  static Rect GetIntsect(const Rect& rect1, const Rect& rect2);  // all zero when they don't overlap

  int level;
  std::vector<Leaf> items;
  std::array<std::unique_ptr<UQuadTree>, 4> nodes;
  UQuadTree* parent;
  Rect Bounds;
  int index;  // among the children of the parent
  bool splitStatus = false;
};

struct QnCircle {
  QNVector2d Pos;
  double Radius = 0;
};

enum class EIntersectState { Intersect, Inside, Outside };

struct QuadTreeNode;

struct QuadTreeItem : platform::SharedObject {
  QNVector2d Position;
  QuadTreeNode* Owner = nullptr;  // null: in no tree
  std::uint32_t Mask = 0;  // found by masks that share a bit
  platform::Any UserData;
  QuadTreeItem* Prior = nullptr;
  platform::Shared<QuadTreeItem> Next;
};

// A box holds its upper sides, not its lower ones.
struct QuadTreeNode {
  QNAABB2d AABB;
  QuadTreeNode* Parent = nullptr;
  std::array<std::unique_ptr<QuadTreeNode>, 4> Children;
  QuadTreeItem Items;  // head of the list, no item itself
  int ItemsCount = 0;
  int AllItemsCount = 0;  // with those of the children
  bool IsSplitted = false;

  QuadTreeNode(const QNAABB2d& box, QuadTreeNode* parent) : AABB(box), Parent(parent) {}
  ~QuadTreeNode();
};

// Keeps its items. Searching allocates nothing but the caller's list.
class QNQuadTree {
 public:
  using Any = platform::Any;
  using ResultOperation = platform::Delegate<Any(QuadTreeItem& item, const Any& userData)>;
  using NodeFilter =
      platform::Delegate<EIntersectState(const QNAABB2d& aabb, const Any& query_obj, const Any& user_data)>;
  using ObjFilter = platform::Delegate<bool(QuadTreeItem& item, const Any& query_obj, const Any& user_data)>;
  using ObjNNSFilter = platform::Delegate<bool(QuadTreeItem& item)>;

  QNQuadTree(float min_x, float min_y, float max_x, float max_y);

  static platform::Shared<QuadTreeItem> ot_obj_create(Any user_data, double x, double y);
  static void ot_obj_insert(QNQuadTree& ot, const platform::Shared<QuadTreeItem>& item);
  static void ot_obj_remove(QuadTreeItem& item);
  static void ot_obj_destroy(QuadTreeItem& item) { ot_obj_remove(item); }
  static void ot_obj_update(QNQuadTree& ot, QuadTreeItem& item, double x, double y);
  static void ot_update(QNQuadTree& ot);  // merges what removals have thinned out

  // Adds matching items to `list`, converted by `operation`, and returns the size of the list. Nodes that
  // `node_filter` calls Inside are added without `obj_filter`.
  static int ot_query(QNQuadTree& ot, const NodeFilter& node_filter, const ObjFilter& obj_filter,
                      std::uint32_t mask, std::vector<Any>& list, const Any& query_obj,
                      const ResultOperation& operation = {}, const Any& user_data = {});
  // Null when there is no other that matches.
  static QuadTreeItem* ot_obj_query_nearest_neighbor(const QuadTreeItem& item, std::uint32_t mask,
                                                     const ObjNNSFilter& obj_filter);

  // Filters for a query_obj that is a QnCircle.
  static EIntersectState CircleNodeFilter(const QNAABB2d& aabb, const Any& query_obj, const Any& user_data);
  static bool CircleObjFilter(QuadTreeItem& item, const Any& query_obj, const Any& user_data);

  static bool Circle2Point(QNVector2d point, const QnCircle& circle);
  static bool Circle2AABB(const QNAABB2d& aabb, const QnCircle& circle);
  static bool Circle2AABB_Squr(const QNAABB2d& aabb, QNVector2d circlePos, double circleRadiusSqur);
  static EIntersectState Circle2AABB_i(const QNAABB2d& aabb, const QnCircle& circle);
  static bool CircleSqur2AABB_CheckInside(QNVector2d pos, double disSqr, const QNAABB2d& aabb);
  static bool CheckAABBInside(const QNAABB2d& target, const QNAABB2d& src);
  static bool aabb2point(QNVector2d point, const QNAABB2d& aabb);
  static double _DistanceSquared(double px1, double py1, double px2, double py2);

  QuadTreeNode Root;
};

}  // namespace TolvekCore
