// The cheap paths that everything runs through: events, pools, and log lines that nobody wants.
#include "base/log.h"
#include "benches/bench.h"
#include "core/call_stack.h"
#include "core/event.h"
#include "core/log.h"
#include "core/object_pool.h"

using namespace TolvekCore;

// Only Hit is dispatched. The listeners of Quiet are there so that the source holds more than one
// event.
enum class EBench { Quiet, Hit };
struct Listener : platform::SharedObject {
  std::int64_t sum = 0;
  // Takes the second argument; the first is the source. The dispatch passes std::int64_t(3) so
  // that the type matches this Get.
  void OnHit(EventArgs args) { sum += args[1].Get<std::int64_t>(); }
};

FIGURE("core.dispatch", "ns") {  // to 8 listeners, with two arguments
  const auto source = platform::Make<QNEvent>();
  std::vector<platform::Shared<Listener>> listeners(8);
  for (auto& listener : listeners) {
    listener = platform::Make<Listener>();
    source->AddEvent(EBench::Quiet, {listener.Get(), &Listener::OnHit});
    source->AddEvent(EBench::Hit, {listener.Get(), &Listener::OnHit});
  }
  return Nanoseconds([&] { source->DispatchEvent(EBench::Hit, {source.Get(), std::int64_t(3)}); });
}

FIGURE("core.log_off", "ns") {
  struct Sink : ConsoleLogger {
  } sink;
  Log::Init(&sink);
  // Info is below this level, so the figure shows what a call costs when its line isn't wanted,
  // with its arguments still evaluated.
  Log::Level = Log::LogLevel::Error;
  int id = 0;
  const double time = Nanoseconds(
      [&] {
        for (int i = 0; i < 1000; ++i) Log::Info("bullet ", ++id, " of ", 0.5);
      },
      1000);
  // The sink is a local, so the log must let go of it before the function returns.
  Log::Init(nullptr);
  return time;
}

// Keeps only the latest message, whatever its level, so that core.log_line can look into it.
struct KeptLine : LoggerUtility {
  std::string text;
  void Debug(const std::string& message) override { text = message; }
  void Info(const std::string& message) override { text = message; }
  void Warning(const std::string& message) override { text = message; }
  void Error(const std::string& message) override { text = message; }
};
// Calls itself down to 0, each time through Guarded, and only the innermost call logs. The line is
// thus written below a deep stack.
void LogBelow(int calls) {
  platform::Guarded([=] { calls ? LogBelow(calls - 1) : Log::Error("bullet ", calls); });
}
FIGURE("core.log_line", "ns") {  // ten calls deep, with the place of each in the sources
  KeptLine line;
  Log::Init(&line);
  // The loop that follows logs until a line contains "Guarded", so the timing starts only once the
  // function names appear in the text.
  CallStack::Prepare();
  while (line.text.find("Guarded") == line.text.npos) LogBelow(10);
  const double time = Nanoseconds([] { LogBelow(10); });
  Log::Init(nullptr);
  return time;
}

struct Pooled {
  int value = 0;
};
FIGURE("core.pool", "ns") {  // taken and given back
  TolvekCore::FreeList<Pooled> pool;
  // The object goes back in the same expression, so no more than one is out of the pool at a time.
  return Nanoseconds([&] { pool.Give(pool.TakeOrMake()); });
}
FIGURE("core.pool_any_thread", "ns") {
  Engine::Ambrel::FastPool<Pooled> pool;
  return Nanoseconds([&] { pool.Recycle(pool.Spawn()); });
}
