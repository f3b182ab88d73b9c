// A Lua table held by the program; copies hold the same one. Scripts see a field, argument or result of this
// type as the table itself, or as nil when none is held. A restart lets go of the table, as with a delegate.
// Using a ScriptTable without one throws NullReference; errors of its metamethods arrive as ScriptError.
#pragma once

#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

#include "base/delegate.h"

namespace platform {

class ScriptTable {
 public:
  ScriptTable() = default;
  explicit ScriptTable(Kept<ScriptFunction> held) : held_(held) {}
  static ScriptTable Create(int names = 0);  // with room for `names` entries
  static ScriptTable Globals();

  explicit operator bool() const { return held_ && !held_->released; }
  friend bool operator==(const ScriptTable& a, const ScriptTable& b) { return a.Held() == b.Held(); }
  const ScriptFunction* Held() const { return *this ? held_.Get() : nullptr; }

  struct Key {  // a string, or a number as scripts count
    Key(std::string_view text) : name(text) {}
    Key(const std::string& text) : name(text) {}
    Key(const char* text) : name(text) {}
    Key(int index) : number(index), form(Number) {}
    std::string_view name;
    int number = 0;
    enum { Name, Number, Dotted } form = Name;
  };
  // "panel.close": through the tables on the way. Where one is missing, Get gives T() and Set throws.
  static Key Path(std::string_view path) {
    Key key(path);
    key.form = Key::Dotted;
    return key;
  }

  // T: whatever a described method can take. Nil gives T(); a value of another kind throws ScriptError.
  template <class T>
  T Get(Key key) const {
    T value{};
    Read(key, {&TypeOf<T>(), &value});
    return value;
  }
  template <class T>
  void Set(Key key, const T& value) const {
    if constexpr (std::is_null_pointer_v<T>)
      Write(key, {&TypeOf<void>()});
    else if constexpr (std::is_convertible_v<const T&, const char*>)
      Set(key, std::string_view(value));
    else
      Write(key, Pass(value));
  }
  struct Entry {
    Key key;
    Argument value;
  };
  void SetAll(std::span<const Entry> entries) const;  // in order, and much cheaper than one by one
  int Length() const;
  // The entries whose key and value are both whole numbers, in no fixed order.
  std::vector<std::pair<std::int64_t, std::int64_t>> Integers() const;

 private:
  void Read(Key key, Argument value) const;
  void Write(Key key, Argument value) const {
    const Entry entry{key, value};
    SetAll({&entry, 1});
  }
  Kept<ScriptFunction> held_;
};

template <>
struct Form<ScriptTable> {
  static constexpr Type Make() { return ValueType<ScriptTable, Kind::Table>(); }
};

}  // namespace platform
