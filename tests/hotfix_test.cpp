// Scripts can replace every method that they can call, in each class that has hooks.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include "base/hotfix.h"

namespace {

// Methods such as "BattleManager::Startup" that lack a HOTFIX line, or `this` in it. Routines need none.
struct Lacking {
  std::set<std::string> hook, self;
};
Lacking ReadSources() {
  static const std::regex kDefinition(R"(^[^\s#/}][^(;]*?(\w+::\w+)\(.*)"),
      kHook("HOTFIX|co_await|co_return|StartRoutine"), kWithoutThis(R"(HOTFIX\((?!this\b))");
  Lacking lacking;
  for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
    if (file.path().extension() != ".cpp") continue;
    std::ifstream source(file.path());
    std::smatch definition;
    std::string name;
    for (std::string line; std::getline(source, line);) {
      if (std::regex_match(line, definition, kDefinition)) name = definition[1];
      if (std::regex_search(line, kWithoutThis)) lacking.self.insert(name);
      if (std::regex_search(line, kHook)) name.clear();
      if (!line.ends_with("}") || line.starts_with(" ") || name.empty()) continue;
      lacking.hook.insert(std::exchange(name, ""));
    }
  }
  return lacking;
}

}  // namespace

TEST(Hotfixes, ReachEveryMethodThatScriptsCall) {
  std::set<std::string> open, known;
  for (const platform::HotfixSlot& slot : platform::HotfixSlots()) {
    const std::string name = slot.Name();
    known.insert(name);
    open.insert(name.substr(0, name.rfind("::")));
  }
  EXPECT_GT(known.size(), 700u);
  const Lacking lacking = ReadSources();
  for (const platform::Type* type = platform::Type::First(); type; type = type->next) {
    const std::string full(type->FullName());
    if (!type->script || !open.contains(full)) continue;
    for (const platform::Method& method : type->script->methods) {
      const bool isFunction = !type->size && !method.scriptsAlone;  // belongs to a namespace
      const std::string name = std::string(type->Name()) + "::" + method.name;
      // The compiler counts the other arguments, but cannot tell a method from a function here.
      EXPECT_FALSE(method.self && lacking.self.contains(name))
          << full << "::" << method.name << " hands on no `this`";
      if (known.contains(full + "::" + method.name)) continue;
      EXPECT_FALSE(isFunction || lacking.hook.contains(name))
          << full << "::" << method.name << " lacks HOTFIX";
    }
  }
}

// A fix can still call the method that it replaces.
TEST(Hotfixes, LeaveTheMethodInReachOfScripts) {
  for (const platform::HotfixSlot& slot : platform::HotfixSlots()) {
    const std::string name = slot.Name();
    const std::size_t end = name.rfind("::");
    const std::string method = name.substr(end + 2);
    bool isInReach = false;
    for (const platform::Type* type = platform::Type::Find(name.substr(0, end)); type; type = type->base) {
      if (!type->script) continue;
      isInReach |= std::ranges::count(type->script->methods, method, &platform::Method::name) > 0;
      for (const auto& property : type->script->properties)
        isInReach |= method.starts_with("Set") && std::string_view(property.name).ends_with(method.substr(3));
    }
    EXPECT_TRUE(isInReach) << name;
  }
}
