// Finds the shortest path through a graph of a few dozen nodes that scripts build, while some nodes are
// closed. Edges go both ways. Nodes that are not in the graph throw.
#pragma once

#include <vector>

#include "base/any.h"

class ArmsDrillFindWay : public platform::SharedObject {
 public:
  static constexpr int Infinity = 9999;  // from this length on, an edge or path counts as missing
  struct Vertex : platform::SharedObject {
    platform::Any Data;
    bool IsVisited = false;
  };
  // A node is named by its index, by its Vertex, or by its data, which can't be a number.
  using Node = platform::Any;

  ArmsDrillFindWay() = default;  // Reset must follow
  explicit ArmsDrillFindWay(int vCount) { Reset(vCount); }
  void Reset(int vCount);

  platform::Shared<Vertex> AddVertex(platform::Any data);
  void AddEdge(const Node& start, const Node& end, int weight);  // replaces an earlier one
  platform::Any Item(int idx) const;  // the vertex's data; empty beyond the last

  // The indices from start to end; only the start's if there is no path. Of equally long paths, the one
  // through the node reached first. `visitedVertex`: closed nodes; a closed end is still reached by an edge
  // from the start.
  std::vector<int> GetShortestPath(const Node& start, const Node& end,
                                   const std::vector<Node>& visitedVertex);

 private:
  friend void Describe(platform::Describer<ArmsDrillFindWay>);
  struct MinDistance {
    int ParentIndex, Distance;
  };

  std::size_t IndexOf(const Node& node) const;
  int& Weight(std::size_t from, std::size_t to) { return matrix[from * vertexArr.size() + to]; }
  bool IsOpen(std::size_t index) const { return vertexArr[index] && !vertexArr[index]->IsVisited; }
  void Search(std::size_t start);

  int currentIndex = 0, vertexCount = 1;
  std::vector<platform::Shared<Vertex>> vertexArr;
  std::vector<MinDistance> minDistanceArr;
  std::vector<int> matrix;
};
