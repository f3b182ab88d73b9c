// A growable list whose slots can be blanked (set to nullptr) in place: a loop from the end to the start may
// blank, add and remove items, and remove the blank slots that it meets.
#pragma once

#include <algorithm>
#include <iterator>
#include <span>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/delegate.h"

namespace TolvekCore {

template <class T, class Allocator = std::allocator<T>>
class QNList {
 public:
  using CompareFunc = platform::Delegate<int(const T& left, const T& right)>;  // above 0: right goes first

  explicit QNList(int firstCapacity = 32, const Allocator& allocator = Allocator())
      : _buffer(allocator), firstCapacity_(firstCapacity) {}

  // Any slot of the buffer, also after the last item; throws outside it.
  T& operator[](int index) {
    if (unsigned(index) >= _buffer.size()) [[unlikely]]
      throw std::out_of_range("QNList: index out of range");
    return _buffer[unsigned(index)];
  }
  const T& operator[](int index) const { return const_cast<QNList&>(*this)[index]; }

  int Size() const { return _size; }
  void SetSize(int size) {  // up to Capacity(); slots gained keep what they held
    if (size < 0 || size > Capacity()) throw std::out_of_range("QNList: size outside the buffer");
    _size = size;
  }
  int Capacity() const { return int(_buffer.size()); }

  void Add(T item) {
    if (_size == Capacity()) AllocateMore();
    (*this)[_size++] = std::move(item);
  }
  void Insert(int index, T item) {
    if (_size == Capacity()) AllocateMore();
    if (index < 0 || index >= _size) return Add(std::move(item));
    std::move_backward(At(index), At(_size), At(_size + 1));
    ++_size;
    _buffer[unsigned(index)] = std::move(item);
  }

  bool Contains(const T& item) const { return IndexOf(item) >= 0; }
  int IndexOf(const T& item) const {
    if (IsBlank(item)) return -1;
    return Find(item);
  }
  bool Remove(const T& item) {  // the first equal one; a blank item removes the first blank slot
    const int index = Find(item);
    RemoveAt(index);
    return index >= 0;
  }
  void RemoveAt(int index) {
    if (index < 0 || index >= _size) return;
    std::move(At(index + 1), At(_size), At(index));
    _buffer[unsigned(--_size)] = T();
  }
  int CountBlanks() const { return int(std::count_if(_buffer.begin(), _buffer.begin() + _size, IsBlank)); }
  void RemoveBlanks() {
    const auto end = std::remove_if(At(0), At(_size), IsBlank);
    std::fill(end, At(_size), T());
    _size = int(end - At(0));
  }
  T Pop() { return _size > 0 ? std::exchange(_buffer[unsigned(--_size)], T()) : T(); }

  // The list's own storage, cut to its size; null when it is empty.
  std::span<T> ToArray() {
    Trim();
    return {_size > 0 ? _buffer.data() : nullptr, _buffer.size()};
  }

  // Stable, and quick where little is out of order: neighbours are swapped.
  void Sort(const CompareFunc& comparer) {
    const int last = _size - 1;
    int start = 0;
    for (bool changed = true; changed && start < last;) {
      changed = false;
      for (int i = start; i < last; ++i) {
        if (comparer(_buffer[unsigned(i)], _buffer[unsigned(i + 1)]) > 0) {
          std::swap(_buffer[unsigned(i)], _buffer[unsigned(i + 1)]);
          changed = true;
        } else if (!changed) {
          start = std::max(i - 1, 0);
        }
      }
    }
  }

  void AllocateMore() { _buffer.resize(std::max(_buffer.size() * 2, std::size_t(firstCapacity_))); }
  void Trim() {
    _buffer.resize(std::size_t(_size));
    _buffer.shrink_to_fit();
  }
  void Clear() { _size = 0; }  // what it held stays in the buffer until it is overwritten
  void Release() { *this = QNList(firstCapacity_, _buffer.get_allocator()); }

  // Visits blank slots too, and what is added on the way.
  class Iterator {
   public:
    Iterator(const QNList& list, int index) : list_(&list), index_(index) {}
    const T& operator*() const { return (*list_)[index_]; }
    Iterator& operator++() {
      ++index_;
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return index_ >= list_->Size(); }

   private:
    const QNList* list_;
    int index_;
  };
  Iterator begin() const { return {*this, 0}; }
  std::default_sentinel_t end() const { return {}; }

 private:
  static bool IsBlank(const T& item) {
    if constexpr (requires { item == nullptr; })
      return item == nullptr;
    else
      return false;
  }
  int Find(const T& item) const {
    const auto end = _buffer.begin() + _size;
    const auto found = std::find(_buffer.begin(), end, item);
    return found == end ? -1 : int(found - _buffer.begin());
  }
  auto At(int index) { return _buffer.begin() + index; }

  std::vector<T, Allocator> _buffer;
  int _size = 0;
  int firstCapacity_;
};

}  // namespace TolvekCore
