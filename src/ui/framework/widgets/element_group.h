// The base of QirUIImageGroup and QirUITextGroup: a graphic that draws many elements in one mesh. Elements
// have numbers from 1 on, and are drawn in the order of `drawElementMaps`, which a removal changes. However
// many change in a frame, the mesh is built once. A number outside `elementArray` throws.
#pragma once

#include <span>

#include "core/index_map.h"
#include "ui/framework/widgets/qir_graphic.h"

template <class Base, class Record>
class ElementGroup : public QirGraphic<Base> {
 public:
  using Element = Record;

  IndexArray drawElementMaps;
  std::vector<Element> elementArray;  // by number; a removed element's record keeps its values

  int SpawnDrawElement() {  // the new element keeps the old values of its record
    const int number = drawElementMaps.SpawnIndex();
    if (number >= int(elementArray.size())) elementArray.resize(std::size_t(drawElementMaps.maxCount));
    RefreshDrawElement();
    return number;
  }
  int CopyDrawElement(int elementIndex) { return Add(elementArray[Checked(elementIndex)]); }
  void RemoveDrawElement(int index) {
    drawElementMaps.DeSpawnIndex(index);
    RefreshDrawElement();
  }
  void ClearDrawElement() {
    drawElementMaps.Clear();
    RefreshDrawElement();
  }
  void RefreshDrawElement() {  // after a change of `elementArray` by hand
    if (std::exchange(_refreshVertsDirty, false)) this->SetVerticesDirty();
  }

  void SetElementOfPosition(int elementIndex, float x, float y) {
    Element& element = Change(elementIndex);
    element.x = x;
    element.y = y;
  }
  void SetElementOfActive(int elementIndex, bool value) { Change(elementIndex).active = value; }

  const Element* FindElement(int number) const {  // null unless it is in use
    return drawElementMaps.Has(number) && std::size_t(number) < elementArray.size()
               ? &elementArray[std::size_t(number)]
               : nullptr;
  }

 protected:
  int Add(Element element) {
    const int number = SpawnDrawElement();
    Change(number) = std::move(element);
    return number;
  }
  Element& Change(int number) {
    Element& element = elementArray[Checked(number)];
    RefreshDrawElement();
    return element;
  }

  // Call this first when building a mesh: changes from here on request the next one.
  void BeginMesh() { _refreshVertsDirty = true; }

  // Calls draw(element, number) for each active element. Groups are loaded from files, so every index is
  // checked.
  template <class F>
  void EachShown(F draw) const {
    const std::vector<int>& numbers = drawElementMaps.indexPool;
    const int last = std::min(drawElementMaps.indexPoolCount, int(numbers.size()) - 1);
    const std::span<const Element> elements = elementArray;
    for (int position = 1; position <= last; ++position) {
      const auto number = std::size_t(numbers[std::size_t(position)]);
      if (number < elements.size() && elements[number].active) draw(elements[number], number);
    }
  }

 private:
  std::size_t Checked(int number) const {
    if (std::size_t(number) >= elementArray.size()) [[unlikely]]
      Refuse(number);
    return std::size_t(number);
  }
  [[noreturn, gnu::cold, gnu::noinline]] static void Refuse(int number) {
    throw std::out_of_range("no such element: " + std::to_string(number));
  }

  bool _refreshVertsDirty = true;  // no new mesh has been requested since the last was built
};
