// Makes objects from a class's name and arguments. A name from data reaches only classes registered by Enter.
// The battle's own kinds come from sim/creater.h instead.
#pragma once

#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/any.h"
#include "config/varying_number.h"

namespace BattleSystem {

class IReflectionCreatable {
 public:
  virtual ~IReflectionCreatable() = default;
  virtual void SetData(const std::vector<platform::Any>& args) = 0;
};

template <class T>
struct ReflectionData {
  std::string Type;
  std::vector<platform::Any> Args;
};

class ReflectionUtils {
 public:
  template <class T>
  static void Enter(std::string name) {
    Table()[std::move(name)] = []() -> Made { return std::make_unique<T>(); };
  }

  template <class T>
  static std::unique_ptr<T> Create(const std::vector<platform::Any>& args) {
    auto made = std::make_unique<T>();
    made->SetData(args);
    return made;
  }
  // Both throw unless `data` names a registered class that derives from T.
  template <class T>
  static std::unique_ptr<T> Create(const ReflectionData<T>& data) {
    return Named<T>(data.Type, data.Args);
  }
  template <class T>
  static std::unique_ptr<T> Create(const ReflectionData<T>& data,
                                   const TolvekCore::LevelVaryingExtension& ex) {
    return Named<T>(data.Type, {platform::Any(data.Args), platform::Any(ex)});
  }

 private:
  using Made = std::unique_ptr<IReflectionCreatable>;
  static std::map<std::string, Made (*)()>& Table() {
    static std::map<std::string, Made (*)()> table;
    return table;
  }
  template <class T>
  static std::unique_ptr<T> Named(const std::string& name, const std::vector<platform::Any>& args) {
    const auto entry = Table().find(name);
    Made made = entry == Table().end() ? nullptr : entry->second();
    if (!dynamic_cast<T*>(made.get())) throw std::invalid_argument("ReflectionData Type Error!");
    made->SetData(args);
    return std::unique_ptr<T>(dynamic_cast<T*>(made.release()));
  }
};

}  // namespace BattleSystem
