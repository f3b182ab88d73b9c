// Runs a script's call of a described method: its arguments become C++ values, its results Lua's. For
// platform/script alone.
#pragma once

#include <memory>
#include <vector>

#include "base/script_words.h"
#include "platform/script/lua_values.h"

namespace platform {

// Takes the arguments from Lua's stack, the method's object first. Pushes the results and returns their
// number.
int CallMethod(lua_State* L, const Method& method);
int CallOverload(lua_State* L, const Method& newest);  // chooses the overload that takes the arguments
void PushMethod(lua_State* L, const Method& method);  // as a function

// Storage of the arguments of one call; cleans up whatever was built.
class Arguments {
 public:
  ~Arguments() {
    while (count_--) built_[count_].type->destroy(built_[count_].value);
  }
  void* Place(const Type& type) {
    used_ = (used_ + 15) & ~std::size_t(15);
    if (used_ + type.size > sizeof area_) [[unlikely]]
      return PlaceLarge(type);
    void* place = area_ + used_;
    used_ += type.size;
    return place;
  }
  void Built(const Type& type, void* value) {
    if (type.destroy) built_[count_++] = {&type, value};
  }
  void* Make(const Type& type) {
    if (!type.construct) throw ScriptError("no script form: " + ScriptName(type));
    void* value = Place(type);
    type.construct(value);
    Built(type, value);
    return value;
  }
  static constexpr int kMost = 24;
  void* values[kMost];

 private:
  [[gnu::cold]] void* PlaceLarge(const Type& type) {
    return large_.emplace_back(std::make_unique<char[]>(type.size)).get();
  }
  std::vector<std::unique_ptr<char[]>> large_;
  alignas(16) char area_[1024];
  struct {
    const Type* type;
    void* value;
  } built_[kMost + 1];
  int count_ = 0;
  std::size_t used_ = 0;
};

}  // namespace platform
