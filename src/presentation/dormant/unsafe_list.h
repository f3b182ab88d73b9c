// For those who fill thousands of vertices a frame: a view of one list, to set its length and write straight
// into its storage. The list must outlive the binding. Nothing uses it yet.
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
  void SetSize(int size) { Bound().SetSize(size); }  // what lay beyond the old length is still there

 private:
  ReflectionList<T>& Bound() const {
    if (!_list) throw platform::NullReference("UnsafeList is not bound");
    return *_list;
  }

  ReflectionList<T>* _list = nullptr;
};
