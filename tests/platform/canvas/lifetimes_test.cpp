// Parts of a screen are destroyed or added while others still refer to them.
#include "platform/canvas/buttons.h"
#include "platform/canvas/dropdown.h"
#include "platform/canvas/image.h"
#include "platform/canvas/mask.h"
#include "stage.h"
#include "support/caught_log.h"

using namespace platform;

namespace {

using Lifetimes = Stage;

TEST_F(Lifetimes, GroupsAndClipsNeedNoRectangle) {
  const auto plain = SceneObject::Create("plain", canvas->object);
  int clicks = 0;
  const auto button = SceneObject::Create("button", plain);
  button->Add<Image>();
  button->Add<Button>()->onClick = [&] { ++clicks; };
  Frame();
  const auto group = plain->Add<CanvasGroup>();
  group->blocksRaycasts = false;
  Tap(100, 50);
  EXPECT_EQ(clicks, 0);
  const auto clip = plain->Add<RectMask>();
  Frame();
  DestroyNow(group);
  DestroyNow(clip);
  Frame();
  Tap(100, 50);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Lifetimes, AnOpenListOutlivesItsDropdown) {
  const auto dropdown = SceneObject::Create("dropdown", canvas->object)->Add<Dropdown>();
  dropdown->listTemplate = SceneObject::Create("list", canvas->object);
  SceneObject::Create("item", dropdown->listTemplate)->Add<Toggle>();
  dropdown->options = {{"a"}, {"b"}};
  dropdown->Show();
  const auto chosen = canvas->object->Child("Dropdown List/Item 1")->Get<Toggle>()->onValueChanged;
  const auto blocked = canvas->object->Child("Blocker")->Get<Button>()->onClick;
  DestroyNow(dropdown);
  Frame();
  chosen(true);
  EXPECT_FALSE(blocked);
}

TEST_F(Lifetimes, TilesTooSmallToCountAreDrawnLarger) {
  const CaughtLog log;
  const auto image = SceneObject::Create("image", canvas->object)->Add<Image>();
  image->sprite = Make<Sprite>();
  image->sprite->texture = WhiteTexture();
  image->sprite->part = {0, 0, 1, 1};
  image->type = ImageType::Tiled;
  image->pixelsPerUnitMultiplier = 1e30f;
  Frame();
  EXPECT_NE(log.Text().find("too many tiles"), std::string::npos);
}

}  // namespace
