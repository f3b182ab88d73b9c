#include "core/call_stack.h"

#include <backtrace.h>
#include <cxxabi.h>

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

namespace TolvekCore {
namespace {

std::atomic<backtrace_state*> sources = nullptr;  // null until the debug information is read

struct Call {
  std::string function;  // without arguments
  std::string file;
  int line;
};

// "static void Game::Unit::Hurt<int>(int)" -> "Game::Unit::Hurt". A lambda gets its function's name.
std::string NameIn(std::string_view text) {
  constexpr std::string_view kNameless = "(anonymous namespace)";
  std::string name;
  int depth = 0;  // of template arguments
  for (; !text.empty(); text.remove_prefix(1)) {
    if (text.starts_with(kNameless)) {
      if (!depth) name += kNameless;
      text.remove_prefix(kNameless.size() - 1);
    } else if (text[0] == '<') {
      ++depth;
    } else if (text[0] == '>') {
      --depth;
    } else if (depth <= 0) {
      if (text[0] == '(' || text[0] == '{') break;
      name += text[0];
      if (std::strchr(" &*", text[0])) name.clear();
    }
  }
  if (name.ends_with("::")) name.resize(name.size() - 2);
  return name;
}

void Ignore(void*, const char*, int) {}  // calls that can't be found are left out

// Inlined functions share an address with the function around them, which comes last. Of them only the bare
// names are known.
int AddCall(void* calls, std::uintptr_t, const char* file, int line, const char* function) {
  const std::string_view name = function ? function : "";
  static_cast<std::vector<Call>*>(calls)->push_back(
      {std::string(name.substr(0, name.find('<'))), file ? file : "", line});
  return 0;
}

void NameLast(void* calls, std::uintptr_t, const char* symbol, std::uintptr_t, std::uintptr_t) {
  const std::unique_ptr<char, void (*)(void*)> name(
      symbol ? abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr) : nullptr, std::free);
  if (name) static_cast<std::vector<Call>*>(calls)->back().function = NameIn(name.get());
}

// Keeps what it has found, since the same places log again. Never destroyed: some log at the program's end.
const std::vector<Call>& CallsAt(backtrace_state* state, std::uintptr_t address) {
  static std::mutex mutex;
  static auto& known = *new std::unordered_map<std::uintptr_t, std::vector<Call>>;
  const std::lock_guard lock(mutex);
  const auto [place, isNew] = known.try_emplace(address);
  std::vector<Call>& calls = place->second;
  if (!isNew) return calls;
  backtrace_pcinfo(state, address, AddCall, Ignore, &calls);
  if (!calls.empty()) backtrace_syminfo(state, address, NameLast, Ignore, &calls);
  return calls;
}

// "/home/ann/game/src/battle/unit.cpp" -> "battle/unit.cpp"
std::string_view InSources(std::string_view file) {
  const auto found = file.rfind("src/");
  return file.substr(found == file.npos ? 0 : found + 4);
}
bool IsOurs(const Call& call) { return call.line && call.file.find("src/") != call.file.npos; }
bool IsLogs(const Call& call) { return InSources(call.file).starts_with("core/log."); }

// "at Game::Unit.Hurt( in battle/unit.cpp:12)"
void Append(std::string& message, const Call& call) {
  const std::string_view name = call.function;
  const auto split = name.rfind("::");
  message += "at ";
  if (split != name.npos) message.append(name.substr(0, split)) += '.';
  message.append(name.substr(split == name.npos ? 0 : split + 2)) += "( in ";
  message.append(InSources(call.file)) += ':';
  message += std::to_string(call.line) + ")\n";
}

}  // namespace

void CallStack::Prepare() {
  [[maybe_unused]] static const bool begun = [] {
    std::thread([] {
      backtrace_state* const state = backtrace_create_state(nullptr, true, Ignore, nullptr);
      if (!state) return;
      CallsAt(state, reinterpret_cast<std::uintptr_t>(&Ignore));  // the first look-up reads everything
      sources = state;
    }).detach();
    return true;
  }();
}

void CallStack::AppendTo(std::string& message, const std::source_location& caller) {
  Append(message, {NameIn(caller.function_name()), caller.file_name(), int(caller.line())});
  backtrace_state* const state = sources;
  if (!state) return;
  std::vector<std::uintptr_t> addresses;
  const auto add = [](void* all, std::uintptr_t address) {
    static_cast<std::vector<std::uintptr_t>*>(all)->push_back(address);
    return 0;
  };
  backtrace_simple(state, 1, add, Ignore, &addresses);

  bool isLogs = true;  // the log's own calls come first, then `caller`
  for (const std::uintptr_t address : addresses) {
    for (const Call& call : CallsAt(state, address))
      if (isLogs)
        isLogs = IsLogs(call);
      else if (IsOurs(call))
        Append(message, call);
  }
}

}  // namespace TolvekCore
