// What the game pays for a statistics page that nobody looks at.
#include <fmt/format.h>

#include <string>
#include <vector>

#include "assets/asseter.h"
#include "benches/bench.h"
#include "devtools/window/assetmonitor/loads_page.h"

FIGURE("window.load_watched", "ns") {  // one reported load, of 5,000 paths in turn
  using Engine::Ambrel::Asseter;
  Engine::Bundle::ResourceAnalysisPanel page;
  page.Initialize();
  page.OpenPanel();
  std::vector<std::string> paths;
  for (int i = 0; i < 5000; ++i) paths.push_back(fmt::format("Pictures/Heroes/portrait_{}", i * 7919));
  const auto reportAll = [&] {
    for (const std::string& path : paths)
      Asseter::AssetLoadMonitor->AssetLoadComplete(path, {}, true, nullptr, .001, .004);
  };
  const double time = Nanoseconds(reportAll, double(paths.size()));
  Asseter::AssetLoadMonitor = nullptr;
  return time;
}
