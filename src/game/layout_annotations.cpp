// How an editor's viewer shows the game's data assets. Here, since their folders lie below the tools.
#include "application/loading/string_map.h"
#include "battleview/scene/hud/floating_service.h"
#include "devtools/window/layoutviewer/data_view_attributes.h"
#include "presentation/animation/clip_data.h"

namespace Engine::LayoutViewer {
namespace {

using Assets::Scripts::Project::BattleNew::ScriptConfigs::EventTipConfig;
using Assets::Scripts::Project::BattleNew::ScriptConfigs::EventTipData;
using namespace RazavOvudodaze2V;

const Attached kAnnotations[] = {
    OnType<StringMapObject>(new LayoutEditorAttribute),
    OnMember<StringMapObject>("list", With(new HideHeaderAttribute, &HideHeaderAttribute::Key, "T")),
    OnMember<StringMapObject>("list", new ReorderableListAttribute),
    OnType<StringMapObject::KeyValuePair>(new HorizontalGroupAttribute("")),
    OnMember<StringMapObject::KeyValuePair>("Key", new TitleAttribute("")),
    OnMember<StringMapObject::KeyValuePair>("Value", new TitleAttribute("")),

    OnType<EventTipConfig>(new LayoutEditorAttribute),
    OnMember<EventTipConfig>("EventTipList", With(new HideHeaderAttribute, &HideHeaderAttribute::Key, "T")),
    OnMember<EventTipConfig>("EventTipList", new TitleAttribute("EventTip对应的图片")),
    OnMember<EventTipConfig>("EventTipList", new ReorderableListAttribute),
    OnType<EventTipData>(new HorizontalGroupAttribute("")),
    OnMember<EventTipData>("IconName", new TitleAttribute("")),
    OnMember<EventTipData>("IconName", With(new LayoutAttribute, &LayoutAttribute::Width, 120)),
    OnMember<EventTipData>("Icon", new TitleAttribute("")),

    OnType<ClipData>(new LayoutEditorAttribute),
    OnMember<SpriteClipData>("Frames", new ReorderableListAttribute),
    OnMember<UVClipData>("Frames", new ReorderableListAttribute),
};

}  // namespace
}  // namespace Engine::LayoutViewer
