// Panels about memory: the process's figures, with buttons that free some, and pages that list the living
// objects of one kind by size, on request. A sample keeps no object alive.
#pragma once

#include "base/type.h"
#include "devtools/remote/link/remote_net_helper.h"
#include "devtools/window/debugger_panel.h"
#include "devtools/window/gui/table_view.h"

namespace Engine::Ambrel::DebugGUI {

class Profiler : public DebuggerPanel {
 public:
  struct Summary;
  struct Memory_All;
  struct Texture_All;
  struct Mesh_All;
  struct Material_All;
  struct AnimationClip_All;
  struct AudioClip_All;
  struct Font_All;
  struct Particle_All;
  struct GameObject_All;

  struct SampleItem {
    std::string Name, Type;
    std::int64_t Size = 0;
    bool Highlight = false;  // perhaps a copy: equals the item before
  };

  class RuntimeMemoryInformation : public DebuggerPanel {
   public:
    std::vector<SampleItem> samples;  // the largest first

    std::string Name() const override { return std::string(name_); }
    std::string ParentPath() const override { return "Profiler/Memory"; }
    int Priority() const override { return priority_; }
    void OnDraw() override;

    void TakeSample();
    std::string SampleText() const;  // summary of the last sample
    static std::string GetSizeString(std::int64_t size);

   protected:
    RuntimeMemoryInformation(const platform::Type& kind, std::string_view name, int priority = 0);

   private:
    static bool SampleComparer(const SampleItem& a, const SampleItem& b);
    void DrawItem(const platform::Area& rect, int index, bool selected, bool focused);

    const platform::Type& kind_;
    std::string_view name_, typeName;
    int priority_;
    std::int64_t sampleSize = 0, duplicateSampleSize = 0;
    int duplicateSimpleCount = 0;
    RemoteNetDebug::Ticks sampleTime = 0;  // 0: never
    GUIExtensions::TableView table_;
  };

  std::string Name() const override { return "Profiler"; }
};

}  // namespace Engine::Ambrel::DebugGUI
