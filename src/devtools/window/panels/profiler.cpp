/*
 * Shows the memory of the process and, for each kind of object, a table of the objects measured.
 * The summary reads its figures at every draw, while a memory page keeps one sample, taken when
 * its button is pressed, and draws from it until the next. Taking a sample fills the list, sorts
 * it and then marks repeated entries; the marking compares neighbours, so it must follow the sort.
 * The table asks the page to draw each row by its index in that list.
 */
#include "devtools/window/panels/profiler.h"

#include <fmt/format.h>

#include <algorithm>

#include "application/script/lumo_manager.h"
#include "assets/asseter_ex.h"
#include "core/text_order.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/panels/information.h"
#include "platform/assets/object_archive.h"
#include "platform/audio/audio_clip.h"
#include "platform/facts/memory.h"
#include "platform/gpu/particles.h"
#include "platform/motion/animation.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;
using platform::TypeOf;
using TolvekCore::CompareTexts;
using MemoryPage = Profiler::RuntimeMemoryInformation;

// ---- the process ----

struct Profiler::Summary : FactPage {
  Summary() : FactPage("Profiler", "Summary", 10, "<b>Profiler Information</b>") {}

  std::vector<Fact> Facts() const override {
    const platform::ProcessMemory memory = platform::ReadProcessMemory();
    // Free memory is the difference of two readings, so it is unavailable unless both exist. The
    // used heap is shown under two labels.
    return {
        {"总内存:", Megabytes(memory.reserved)},
        {"已占用内存:", Megabytes(memory.resident)},
        {"空闲中内存:",
         memory.reserved && memory.resident ? Megabytes(*memory.reserved - *memory.resident) : FactText()},
        {"总Ovo堆内存:", Megabytes(memory.heap)},
        {"已占用Ovo堆内存:", Megabytes(memory.heapUsed)},
        {"Lua Memory Size:", Megabytes(GetLuaMemory())},
        {"使用堆大小:", Megabytes(memory.heapUsed)},
        {"临时分配器的大小:", {}},
        // The platform has no profiler of its own.
        {"是否支持:", false},
        {"是否启用:", false},
        {"是否启用二进制日志: ", false}};
  }

  void DrawContent() override {
    // Runs inside the base page's scrolled box, so the buttons below scroll along with the rows.
    FactPage::DrawContent();
    {
      const XGUILayout::HorizontalScope row;
      if (XGUILayout::Button("UnloadUnused()")) UnloadUnused();
      // The button stands first in the condition so that it is drawn even without an environment.
      if (XGUILayout::Button("CollectScriptGarbage()") && FindLuaEnv()) FindLuaEnv()->FullGc();
      if (XGUILayout::Button("TrimHeap()")) platform::TrimHeap();
    }
    DrawRecycleButton();
  }

  static void UnloadUnused() {
    platform::BuiltInResources().UnloadUnused();
    AsseterEx::ForceAssetRecyleCheck();  // frees a bundle together with its assets
  }
};

// ---- the objects ----

MemoryPage::RuntimeMemoryInformation(const platform::Type& kind, std::string_view name, int priority)
    : kind_(kind),
      name_(name),
      typeName(kind.Name()),
      priority_(priority),
      table_(TableView::Headers::Labels,
             {{fmt::format("<b>{0} Name</b>", typeName)}, {"<b>Type</b>", 240}, {"<b>Size</b>", 80}}) {
  // The callback holds this page's address, so the page must not move while its table is in use.
  // The first heading is built from typeName, which therefore has to be declared before table_.
  table_.List().OnDrawItem = {this, &MemoryPage::DrawItem};
  table_.List().OnItemCustomEvent = ProcessLogItemSelect;
}

// Puts larger objects first, then orders by type and by name. Two samples alike in all three come
// before each other in neither direction, which TakeSample uses to find repeats.
bool MemoryPage::SampleComparer(const SampleItem& a, const SampleItem& b) {
  if (a.Size != b.Size) return a.Size > b.Size;
  return (a.Type != b.Type ? CompareTexts(a.Type, b.Type) : CompareTexts(a.Name, b.Name)) < 0;
}

void MemoryPage::TakeSample() {
  sampleTime = RemoteNetDebug::LocalNow();
  sampleSize = duplicateSampleSize = duplicateSimpleCount = 0;
  samples.clear();
  // The reference is not const so that the names can be moved out of the measured list.
  for (platform::ObjectSize& object : platform::MeasureObjects(kind_)) {
    samples.push_back({std::move(object.name), std::string(object.className), object.bytes});
    sampleSize += object.bytes;
  }
  std::ranges::sort(samples, SampleComparer);
  for (std::size_t i = 1; i < samples.size(); ++i) {
    // In sorted order a neighbour that doesn't come strictly before this one equals it. The first
    // of a run stays unmarked: three equal entries of 100 bytes give a count of 2 and a size of
    // 200.
    if (SampleComparer(samples[i - 1], samples[i])) continue;
    samples[i].Highlight = true;
    duplicateSampleSize += samples[i].Size;
    ++duplicateSimpleCount;
  }
}

std::string MemoryPage::GetSizeString(std::int64_t size) {
  if (size < 1024) return fmt::format("{0} Bytes", size);
  constexpr std::string_view kUnits[] = {"KB", "MB", "GB", "TB"};
  float amount = float(size) / 1024;
  std::size_t unit = 0;
  // The unit is chosen from the whole number, not from the rounded amount, and stops at TB. For
  // 1572864 bytes the amount starts at 1536 KB; size >> 20 is 1, so it becomes 1.5, and size >> 30
  // is 0, giving "1.50 MB".
  for (; unit + 1 < std::size(kUnits) && size >> (10 * unit + 20); ++unit) amount /= 1024;
  return fmt::format("{:.2f} {}", amount, kUnits[unit]);
}

std::string MemoryPage::SampleText() const {
  if (!sampleTime) return fmt::format("<b>Please take sample for {0} first.</b>", typeName);
  const char* text = duplicateSimpleCount
                         ? "<b>{0} {1}s ({2}) obtained at {3}, while {4} {1}s ({5}) might be duplicated.</b>"
                         : "<b>{0} {1}s ({2}) obtained at {3}.</b>";
  // The text is chosen at run time, so fmt needs runtime() here. The shorter text leaves the last
  // two arguments unused, which fmt allows.
  return fmt::format(fmt::runtime(text), samples.size(), typeName, GetSizeString(sampleSize),
                     RemoteNetDebug::RemoteNetHelper::FormatDateTime(sampleTime, false), duplicateSimpleCount,
                     GetSizeString(duplicateSampleSize));
}

void MemoryPage::OnDraw() {
  DebuggerPanel::OnDraw();
  XGUILayout::Label(fmt::format("<b>{0} Runtime Memory Information</b>", typeName));
  const XGUILayout::VerticalScope box(BoxStyle(), {kFillHeight});
  // Handled before the text and the table, so a press shows its result in the same draw.
  if (XGUILayout::Button(fmt::format("Take Sample for {0}", typeName), {}, {LayoutOption::Height(30)}))
    TakeSample();
  XGUILayout::Label(SampleText());
  if (!sampleTime) return;
  if (!samples.empty()) table_.DrawHeaders();
  table_.DrawRows(int(samples.size()));
}

void MemoryPage::DrawItem(const Area& rect, int index, bool /*selected*/, bool /*focused*/) {
  const SampleItem& item = samples.at(std::size_t(index));
  // The order must match the headings of the table: name, type, size.
  for (int column = 0; const std::string& text : {item.Name, item.Type, GetSizeString(item.Size)}) {
    XGUI::Label(table_.Cell(column++, rect),
                item.Highlight ? fmt::format("<color=yellow>{0}</color>", text) : text, LineStyle());
  }
}

// Defines a page for one kind and describes it. The arguments after the kind go to the
// constructor, so a page may leave out its priority, as all but the first do.
#define MEMORY_PAGE(Page, Kind, ...)                              \
  struct Profiler::Page : MemoryPage {                            \
    Page() : MemoryPage(TypeOf<platform::Kind>(), __VA_ARGS__) {} \
  };                                                              \
  DESCRIBE(Profiler::Page, DebuggerPanel) {}

MEMORY_PAGE(Memory_All, Object, "All", 99)
MEMORY_PAGE(Texture_All, Texture, "Texture")
MEMORY_PAGE(Mesh_All, Mesh, "Mesh")
MEMORY_PAGE(Material_All, Material, "Material")
MEMORY_PAGE(AnimationClip_All, AnimationClip, "AnimationClip")
MEMORY_PAGE(AudioClip_All, AudioClip, "AudioClip")
MEMORY_PAGE(Font_All, Font, "Font")
MEMORY_PAGE(Particle_All, ParticleSystem, "Particle")
MEMORY_PAGE(GameObject_All, SceneObject, "GameObject")

DESCRIBE(Profiler, DebuggerPanel) {}
// The summary isn't made by the macro, so it needs its own description.
DESCRIBE(Profiler::Summary, DebuggerPanel) {}

}  // namespace Engine::Ambrel::DebugGUI
