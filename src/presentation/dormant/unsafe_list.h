// A view of one list, for code that fills thousands of vertices a frame: it sets the length and writes
// straight into the storage. The list must outlive the binding.
#pragma once

#include "base/object.h"
#include "core/reflection_list.h"

template <class T>
class UnsafeList {
 public:
  void Bind(ReflectionList<T>& list) { _list = &list; }
  void Release() { _list = nullptr; }

  T* arrayAddress() const { return _list ? _list->array() : nullptr; }  // ask again after the list has grown
  int Size() const { return Bound().Size(); }
  void SetSize(int size) { Bound().SetSize(size); }  // growing brings back what was cut off

 private:
  ReflectionList<T>& Bound() const {
    if (!_list) throw platform::NullReference("UnsafeList is not bound");
    return *_list;
  }

  ReflectionList<T>* _list = nullptr;
};
