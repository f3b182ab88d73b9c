#include "ui/components/layout/mini_game.h"

#include <cmath>

#include "base/methods.h"
#include "base/same_place.h"
#include "platform/canvas/image.h"
#include "platform/gpu/screen.h"

namespace MiniGame {

using platform::Area, platform::Camera, platform::Ref, platform::SceneObject, platform::Vec2, platform::Vec3;

namespace {

Vec2 InParentOf(const SceneObject& element, Vec2 screen, Ref<Camera> camera) {
  return platform::ScreenToLocal(*element.Parent(), screen, camera).value_or(Vec2{});
}

Ref<SceneObject> InnerGraphic(const SceneObject& element) {
  for (const char* name : {"Icon", "back", "Image"})
    if (const Ref<SceneObject> child = element.Child(name); child && child->IsActive()) return child;
  return element.Child("Img");
}

}  // namespace

// ---- the screen ----

int XScreen::width() { return int(platform::ScreenSize().x); }
int XScreen::height() { return int(platform::ScreenSize().y); }

Area XScreen::safeArea() {
  Area area{0, 60, platform::SafeArea().width - 120, float(height()) - 60};
  if (SAFE_AREA_TYPE == SafeAreaType::RightEqualsLeft) {
    const float margin = float(width()) - area.MaxX();
    area.width -= std::abs(area.x - margin);
    area.x = std::max(area.x, margin);
  }
  return area;
}

void YBInitor::InitSDK(platform::Delegate<void(int)> callback, SafeAreaType safeAreaType) {
  XScreen::Init(safeAreaType);
  if (callback) callback(0);
}

// ---- the adaptor ----

platform::Routine BoundingRectAdaptor::PlaceBeside(Area controls) {
  if (!(controls.width > 0)) co_return;
  co_await platform::NextFrame();
  co_await platform::Until([this] { return bool(GetCamera()); });
  for (int i = 0; i < std::ssize(mList); ++i)
    if (At(i).gameObject) Place(i, controls);
}

BoundingRectAdaptor::Entry BoundingRectAdaptor::At(int i) const {
  Entry entry = mList.at(std::size_t(i));
  if (IsSamePoint(entry.sizeScale, {})) entry.sizeScale = {1, 1};
  return entry;
}

void BoundingRectAdaptor::Place(int i, Area controls) {
  using enum Direction;
  const Entry entry = mList[std::size_t(i)] = At(i);
  AlphaObj(i);
  if (entry.direction == InsertOfObj || entry.direction == LeftOfObj) return this->InsertOfObj(mUICamera, i);
  if (entry.direction != Left && entry.direction != Down && entry.direction != Position) return;

  ScaleObj(i);
  SceneObject& element = *entry.gameObject;
  if (entry.direction == Position) return element.SetLocalPosition({entry.position.x, entry.position.y, 0});
  const Vec2 corner = InParentOf(element, controls.Min(), mUICamera), size = element.Size();
  const Vec3 place = element.LocalPosition();
  element.SetLocalPosition(entry.direction == Down
                               ? Vec3{place.x + entry.position.x, corner.y - size.y / 2, place.z}
                               : Vec3{corner.x - size.x / 2, place.y + entry.position.y, place.z});
}

void BoundingRectAdaptor::InsertOfObj(Ref<Camera> uiCamera, int i) {
  const Entry entry = At(i);
  if (!entry.insertOfObj) return;
  SceneObject &element = *entry.gameObject, &neighbour = *entry.insertOfObj;
  const float width = element.Size().x * entry.sizeScale.x, neighbourWidth = neighbour.Size().x;
  ScaleObj(i);
  if (entry.direction == Direction::InsertOfObj)
    neighbour.SetLocalPosition(neighbour.LocalPosition() + Vec3{width + entry.position.x, 0, 0});

  const Vec3 seen = uiCamera ? uiCamera->WorldToScreen(neighbour.Position()) : neighbour.Position();
  Vec3 place = element.LocalPosition();
  place.x = InParentOf(element, {seen.x, seen.y}, uiCamera).x - neighbourWidth / 2 - width / 2;
  if (entry.direction == Direction::LeftOfObj) place.x += entry.position.x;
  place.y += entry.position.y;
  element.SetLocalPosition(place);
}

void BoundingRectAdaptor::ScaleObj(int i) {
  const Entry entry = At(i);
  if (IsSamePoint(entry.sizeScale, {1, 1})) return;
  if (std::ranges::count(mList.begin(), mList.begin() + i, entry.gameObject, &Entry::gameObject)) return;

  SceneObject& element = *entry.gameObject;
  platform::NeedRect(element);
  platform::Rect rect = *element.GetRect();
  rect.sizeDelta = rect.sizeDelta + element.Size() * entry.sizeScale - element.Size();  // it may be stretched
  element.SetRect(rect);
  if (const Ref<SceneObject> graphic = InnerGraphic(element))
    graphic->SetLocalPosition({0, graphic->LocalPosition().y, 0});
}

void BoundingRectAdaptor::AlphaObj(int i) {
  const Entry entry = At(i);
  const auto image = entry.gameObject->Get<platform::Image>();
  if (!image || !(std::abs(entry.alpha - 1) > .01f)) return;
  platform::Color color = image->color;
  color.a = entry.alpha;
  image->SetColor(color);
}

Ref<SceneObject> BoundingRectAdaptor::GetUICanvas() const {
  Ref<SceneObject> place = mList.empty() ? nullptr : mList[0].gameObject;
  while (place && place->name != "QirUICanvas#") place = place->Parent();
  return place;
}

Ref<Camera> BoundingRectAdaptor::GetCamera() {
  const Ref<SceneObject> canvas = GetUICanvas();
  const Ref<SceneObject> eye = canvas && canvas->Parent() ? canvas->Parent()->Child("QirUICamera#") : nullptr;
  return mUICamera = eye ? eye->Get<Camera>() : nullptr;
}

DESCRIBE_ENUM(SafeAreaType, Original, RightEqualsLeft)
DESCRIBE(XScreen) {
  PROPERTY(width, width);
  PROPERTY(height, height);
  PROPERTY(safeArea, safeArea);
  PROPERTY(boundingArea, boundingArea);
  METHODS(Init);
}
DESCRIBE(YBInitor) { METHODS(InitSDK); }
DESCRIBE_ENUM(BoundingRectAdaptor::Direction, InsertOfObj, LeftOfObj, Left, Down, Position)
DESCRIBE(BoundingRectAdaptor::Entry) {
  FIELDS(direction, gameObject, position, sizeScale, alpha, insertOfObj);
}
DESCRIBE(BoundingRectAdaptor, platform::Component) {
  FIELDS(mList);
  PROPERTY(Entries, Entries);
  METHODS(InsertOfObj, ScaleObj, AlphaObj, GetCamera, GetUICanvas);
  METHOD("DoStart", [](BoundingRectAdaptor& self) { self.StartRoutine(self.DoStart()); });
}
DESCRIBE(InputFieldAdaptor, platform::Component) {}
DESCRIBE(RichInputFieldAdaptor, platform::Component) {}

}  // namespace MiniGame
