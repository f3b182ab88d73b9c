#include "ui/framework/manager/ui_builder.h"

#include "base/methods.h"
#include "core/text.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "platform/canvas/scroll_rect.h"
#include "platform/scene/layers.h"
#include "platform/scene/scene_extensions.h"
#include "platform/scene/templates.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Core {
namespace {

using Utility = QirUiRuntimeUtility;
using Transform = Utility::Transform;

constexpr int kUiLayer = 5;

// Phrases that the templates below repeat.
constexpr std::pair<const char*, const char*> kPhrases[] = {
    {"$valueEcho", R"("name": "ValueEcho#", $stretched)"},
    {"$valueLooks",
     R"("alignment": "MiddleCenter", "bestFit": true, "fontSize": 14, "minSize": 6, "maxSize": 64)"},
    {"$valueOutline", R"({"class": "Outline", "effectColor": [0.3529, 0.3529, 0.3529, 0.501]})"},
    {"$stretched", R"("rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]})"},
    {"$square", R"("rect": {"sizeDelta": [512, 512]})"},
    {"$image", R"({"class": "Image", "color": [1, 1, 1, 0.65]})"},
    {"$canvas", R"("class": "Canvas", "mode": "Camera", "camera": "QirUICamera#")"},
};

constexpr char kSystem[] = R"({"name": "QirUIManager", "children": [
  {"name": "QirUICamera#", "components": [{"class": "Camera", "clearFlags": "Depth", "fieldOfView": 63.25,
    "orthographicSize": 3.6, "nearClipPlane": 10, "farClipPlane": 1000, "depth": 99}]},
  {"name": "QirFloatBackUICanvas#", $square,
   "components": [{$canvas, "sortingOrder": -10}, {"class": "GraphicRaycaster"}],
   "children": [{"name": "FloatUIBackLayer#", $stretched}]},
  {"name": "QirUICanvas#", $square, "components": [{$canvas}, {"class": "GraphicRaycaster"}], "children": [
    {"name": "QirUIBG#", $square, "components": [{"class": "RawImage", "color": [0, 0, 0, 1]}]},
    {"name": "QirRT#", $stretched, "active": false, "components": [{"class": "RawImage", "color": [1, 1, 1, 0]}]},
    {"name": "UIBackLayer#", $stretched, "children": [{"name": "CityKeyLayer", $stretched}]},
    {"name": "QirUIStage#", $square,
     "children": [{"name": "MainLayer", $stretched}, {"name": "TopLayer", $stretched}]},
    {"name": "FloatingLayer_T#", $stretched}]},
  {"name": "QirFloatFrontUICanvas#", $square,
   "components": [{$canvas, "sortingOrder": 10}, {"class": "GraphicRaycaster"}],
   "children": [{"name": "FloatFrontUIBackLayer#", $stretched}]},
  {"name": "FloatingLayer_A#", $stretched, "components": [{$canvas, "overrideSorting": true, "sortingOrder": -100}]},
  {"name": "FloatingLayer_B#", $stretched, "components": [{$canvas, "overrideSorting": true, "sortingOrder": -90}]},
  {"name": "FloatingLayer_C#", $stretched, "components": [{$canvas, "overrideSorting": true, "sortingOrder": -80}]}]})";

constexpr char kBase[] = R"({"name": "GameObject"})";
constexpr char kText[] = R"({"name": "Text", "components": [{"class": "Label"}]})";
constexpr char kImage[] = R"({"name": "Image", "components": [$image]})";
constexpr char kButton[] =
    R"({"name": "Button", "components": [$image, {"class": "Button", "targetGraphic": ""}]})";
constexpr char kPage[] = R"({"name": "QirPage", "components": [$image]})";
constexpr char kImageMapping[] = R"({"name": "ImageMapping", "components": [{"class": "Image"}]})";

constexpr char kScrollRect[] = R"({"name": "GameObject", "components": [
  {"class": "Image", "color": [0.207, 0.207, 0.207, 1]}, {"class": "Mask", "showMaskGraphic": false},
  {"class": "ScrollRect"}]})";

constexpr char kWindow[] =
    R"({"name": "QirWindow", "components": [{"class": "Image", "color": [0, 0, 0, 0.75]}],
  "children": [{"name": "Window#", "rect": {"sizeDelta": [640, 480]}, "components": [$image, {"class": "CanvasGroup"}],
    "children": [{"name": "closeBtn", "rect": {"anchorMin": [1, 1], "anchorMax": [1, 1], "sizeDelta": [64, 64]},
      "components": [$image, {"class": "Button", "targetGraphic": "Window#/closeBtn"}],
      "children": [{"name": "Text", $stretched, "components": [
        {"class": "Label", "text": "Close..", "fontSize": 16, "alignment": "MiddleCenter", "color": [0, 0, 0, 1]},
        {"class": "Outline", "effectColor": [1, 1, 1, 0.45]}]}]}]}]})";

constexpr char kBloodBar[] = R"({"name": "BloodBar",
  "components": [{"class": "Image", "color": [0.3294, 0.3294, 0.3294, 1]}], "children": [
  {"name": "MColorL#", "rect": {"anchorMin": [0, 0], "anchorMax": [0.9, 1], "pivot": [0, 0.5], "sizeDelta": [0, 0]},
   "components": [{"class": "Image", "color": [0.588, 0, 0, 1]}]},
  {"name": "TColorL#", "rect": {"anchorMin": [0, 0], "anchorMax": [0.75, 1], "pivot": [0, 0.5], "sizeDelta": [0, 0]},
   "components": [{"class": "Image", "color": [0.1921, 0.7882, 0.36862, 1]}]},
  {$valueEcho, "components": [{"class": "Label", "text": "100 / 100", $valueLooks}, $valueOutline]}]})";

constexpr char kProgressBar[] = R"({"name": "ProgressBar", "children": [
  {"name": "pgb_bg#", $stretched, "components": [{"class": "Image", "color": [0.36862, 0.36862, 0.36862, 1]}],
   "children": [
    {"name": "pgb_fillArea#", $stretched, "children": [
      {"name": "pgb_fill#", "rect": {"anchorMin": [0, 0], "anchorMax": [0.75, 1], "sizeDelta": [0, 0]},
       "components": [{"class": "Image", "color": [1, 0.51, 0.51, 1]}]}]},
    {$valueEcho, "components": [{"class": "Label", "text": "0", $valueLooks}, $valueOutline]},
    {"name": "pgb_point#", "rect": {"anchorMin": [0, 0.5], "anchorMax": [0, 0.5], "sizeDelta": [64, 64]},
     "components": [{"class": "Image", "color": [0.4549, 0.9125, 0.9125, 0.3921]}]}]}]})";

constexpr char kNumFollow[] = R"({"name": "NumFollow",
  "components": [{"class": "Label", "text": "0", "fontSize": 16, "alignment": "MiddleLeft"}]})";

constexpr char kTipBox[] = R"({"name": "TipBox", "children": [{"name": "bg#",
  "rect": {"anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0], "position": [-20, 15], "sizeDelta": [110, 35]},
  "components": [{"class": "Image", "color": [0, 0, 0, 0.545]}], "children": [{"name": "echo#",
    "rect": {"anchorMin": [0, 0], "anchorMax": [0, 0], "pivot": [0, 0], "position": [5, 5], "sizeDelta": [0, 0]},
    "components": [{"class": "Label", "text": "tip message", "fontSize": 18},
      {"class": "Outline", "effectColor": [0, 0, 0, 0.6274]},
      {"class": "ContentSizeFitter", "horizontalFit": "PreferredSize", "verticalFit": "PreferredSize"}]}]}]})";

constexpr char kDialogues[] = R"({"name": "DialoguesSystem", "children": [
  {"name": "backround#", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 0.35], "sizeDelta": [0, 0]},
   "components": [$image]},
  {"name": "PortraitContentA#",
   "rect": {"anchorMin": [0, 0], "anchorMax": [0, 0], "position": [130, 240], "sizeDelta": [240, 320]}},
  {"name": "PortraitContentB#",
   "rect": {"anchorMin": [1, 0], "anchorMax": [1, 0], "position": [-130, 240], "sizeDelta": [240, 320]}},
  {"name": "TitleBox#",
   "rect": {"anchorMin": [0.5, 0], "anchorMax": [0.5, 0], "position": [0, 195], "sizeDelta": [720, 70]},
   "components": [{"class": "Label", "text": "Title", "fontSize": 46}]},
  {"name": "DialogBox#",
   "rect": {"anchorMin": [0.5, 0], "anchorMax": [0.5, 0], "position": [0, 80], "sizeDelta": [720, 140]},
   "components": [{"class": "Label", "text": "New Text", "fontSize": 34}]},
  {"name": "SkipButton#",
   "rect": {"anchorMin": [1, 0], "anchorMax": [1, 0], "position": [-130, 40], "sizeDelta": [240, 55]},
   "components": [$image, {"class": "Button", "targetGraphic": "SkipButton#"}],
   "children": [{"name": "Text", $stretched, "components": [
     {"class": "Label", "fontSize": 14, "alignment": "MiddleCenter", "color": [0.2, 0.2, 0.2, 1]}]}]}]})";

constexpr char kGridPanel[] = R"({"name": "GridView",
  "components": [{"class": "Image", "color": [0, 0.6274, 1, 0.84]}, {"class": "Mask", "showMaskGraphic": false}],
  "children": [
    {"name": "Panel#", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1], "sizeDelta": [0, 0]}}]})";

constexpr char kGridItem[] = R"({"name": "GridViewItem",
  "components": [{"class": "Image", "color": [0.698, 0.698, 0.698, 1]}],
  "children": [{"name": "Text", $stretched, "components": [{"class": "Label", "text": "没有导入数据", "fontSize": 13,
    "alignment": "MiddleCenter", "color": [0.196, 0.196, 0.196, 1]}]}]})";

Transform Load(std::string json) {  // the object is not in the scene yet
  for (const auto& [word, phrase] : kPhrases) json = TolvekCore::Replace(json, word, phrase);
  const Transform root = LoadTemplate(json);
  TolvekBridge::TransformExtends::SetLayer(root, kUiLayer);
  return root;
}

Transform Build(const char* json, Transform parent, const Rect& rect) {
  const Transform root = Load(json);
  root->SetRect(rect);
  root->SetParent(parent);
  return root;
}

template <auto build>
auto FromNumbers(Transform parent, float x, float y, float w, float h, float anchorsMinX, float anchorsMinY,
                 float anchorsMaxX, float anchorsMaxY, float pivotX, float pivotY) {
  return build(parent,
               {{anchorsMinX, anchorsMinY}, {anchorsMaxX, anchorsMaxY}, {pivotX, pivotY}, {x, y}, {w, h}});
}

}  // namespace

Transform Utility::ResetRectTransform(Transform rectTransform) {
  rectTransform->SetLocalPosition({});
  rectTransform->SetRect(kStretched);
  return rectTransform;
}

Ref<Camera> Utility::CreatePrefab_Camera() { return SceneObject::Create("Camera")->Add<Camera>(); }

Transform Utility::CreatePrefab_QirUIManger(bool isOrthographicCamera) {
  const Transform root = Load(kSystem);
  const Ref<Camera> camera = root->Child("QirUICamera#")->Get<Camera>();
  camera->orthographic = isOrthographicCamera;
  camera->cullingMask = 1 << kUiLayer;
  if (const int paused = FindLayer("BattlePause"); paused >= 0) camera->cullingMask |= 1 << paused;
  for (const Ref<Canvas> canvas : root->GetInChildren<Canvas>(true))
    canvas->planeDistance = isOrthographicCamera ? 50 : 100;
  root->SetParent({});
  return root;
}

Transform Utility::CreatePrefab_UIBase(Transform parent, const Rect& rect) {
  return Build(kBase, parent, rect);
}
Ref<Label> Utility::CreatePrefab_Text(Transform parent, const Rect& rect) {
  return Build(kText, parent, rect)->Get<Label>();
}
Ref<Image> Utility::CreatePrefab_Image(Transform parent, const Rect& rect) {
  return Build(kImage, parent, rect)->Get<Image>();
}
Ref<Button> Utility::CreatePrefab_Button(Transform parent, const Rect& rect) {
  return Build(kButton, parent, rect)->Get<Button>();
}
Ref<ScrollRect> Utility::CreatePrefab_ScrollRect(Transform parent, const Rect& rect) {
  return Build(kScrollRect, parent, rect)->Get<ScrollRect>();
}
Transform Utility::CreatePrefab_QirPage(Transform parent) { return Build(kPage, parent, kStretched); }
Transform Utility::CreatePrefab_QirWindow(Transform parent) { return Build(kWindow, parent, kStretched); }
Transform Utility::CreatePrefab_BloodBar(Transform parent, const Rect& rect) {
  return Build(kBloodBar, parent, rect);
}
Transform Utility::CreatePrefab_ProgressBar(Transform parent, const Rect& rect) {
  return Build(kProgressBar, parent, rect);
}
Transform Utility::CreatePrefab_ImageMapping(Transform parent, const Rect& rect) {
  return Build(kImageMapping, parent, rect);
}
Transform Utility::CreatePrefab_NumFollow(Transform parent, const Rect& rect) {
  return Build(kNumFollow, parent, rect);
}
Transform Utility::CreatePrefab_TipBox(Transform parent, const Rect& rect) {
  return Build(kTipBox, parent, rect);
}
Transform Utility::CreatePrefab_DialoguesSystem(Transform parent, const Rect& rect) {
  return Build(kDialogues, parent, rect);
}
Transform Utility::CreatePrefab_GridPanelItem(Transform parent, const Rect& rect) {
  return Build(kGridItem, parent, rect);
}

Transform Utility::CreatePrefab_GridPanel(Transform parent, const Rect& rect) {
  const Transform grid = Build(kGridPanel, parent, rect);
  const Rect first{.anchorMin = {0, 1}, .anchorMax = {0, 1}, .position = {25, -25}, .sizeDelta = {50, 50}};
  CreatePrefab_GridPanelItem(grid->Child("Panel#"), first)->name = "GridViewItem[CreatePrefabOrDontDelete]";
  return grid;
}

#define BY_NUMBERS(name) METHOD(#name, &FromNumbers<&Utility::name>);
DESCRIBE(QirUiRuntimeUtility) {
  METHODS(ResetRectTransform, CreatePrefab_Camera, CreatePrefab_QirUIManger, CreatePrefab_QirPage,
          CreatePrefab_QirWindow);
  PX_EACH(BY_NUMBERS, CreatePrefab_UIBase, CreatePrefab_Text, CreatePrefab_Image, CreatePrefab_Button,
          CreatePrefab_ScrollRect, CreatePrefab_BloodBar, CreatePrefab_ProgressBar, CreatePrefab_ImageMapping,
          CreatePrefab_NumFollow, CreatePrefab_TipBox, CreatePrefab_DialoguesSystem, CreatePrefab_GridPanel,
          CreatePrefab_GridPanelItem)
}

}  // namespace TolvekAmbrel::GUI::QirUI::Core
