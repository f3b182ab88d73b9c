// What would be drawn, as text: no device is needed.
#include <gtest/gtest.h>

#include "platform/gpu/camera.h"
#include "platform/gpu/renderer.h"
#include "platform/gpu/screen.h"
#include "platform/gpu/ui_batcher.h"
#include "platform/scene/app.h"
#include "support/demo_assets.h"

namespace platform {
namespace {

Matrix At(float x, float y) { return Placed({}, {x, y, 0}, {}, {1, 1, 1}); }

// The app is declared before the camera because members are built in that order, and the camera's
// object needs a running app.
struct Draws : testing::Test {
  App app;
  Ref<Camera> camera = SceneObject::Create("camera")->Add<Camera>();

  // Turns draws into text by recording them through the camera. What comes before the first
  // \"draw\", such as setting up the target, is cut off, and a list without draws gives an empty
  // string.
  std::string Seen(const DrawList& draws) const {
    CommandList list;
    camera->Record(draws, list);
    std::string text = list.Text();
    return text.substr(text.find("draw") == text.npos ? text.size() : text.find("draw"));
  }
  // Gathers the draws of the scene's renderers and then empties the frame's list, so that a second
  // call in one test starts afresh.
  std::string Seen() const {
    const std::string text = Seen(CollectDraws());
    FrameDraws().Reset();
    return text;
  }
};

// The name is what stands at the end of a line in the recorded text, so tests tell draws apart by
// it.
Shared<Texture> Named(const char* name) {
  auto texture = Make<Texture>(8, 8);
  texture->name = name;
  return texture;
}

TEST_F(Draws, WidgetsJoinWhereNothingLiesBetween) {
  const auto material = Make<Material>("UI/Default"), mask = material->Copy();
  mask->state.stencilWrite = 1;
  const auto sheet = Named("sheet"), font = Named("font");
  UiMesh box;
  box.AddQuad({0, 0, 100, 40}, {}, {});
  UiBatcher batcher;
  // Empties the batcher after reading it, so each part of the test begins with nothing in it.
  const auto look = [&] {
    DrawList draws;
    batcher.Draw(draws, {});
    const std::string seen = Seen(draws);
    batcher.Reset();
    return seen;
  };

  // Three rows of a scrolled list, each a frame under a label: the last is outside, the second is cut.
  for (int i = 0; i < 3; ++i) {
    // The boxes are 40 high and start at 0, 80 and 160, and the clip ends at 100. The first lies
    // wholly inside and is drawn without a clip, the second reaches to 120 and keeps it, and the
    // third is dropped.
    batcher.Add(box, At(0, float(i) * 80), material, sheet, {0, 0, 200, 100});
    batcher.Add(box, At(0, float(i) * 80), material, font, {0, 0, 200, 100});
  }
  EXPECT_EQ(look(),
            "draw 2 triangles x1 UI/Default sheet\n"
            "draw 2 triangles x1 UI/Default font\n"
            "draw 2 triangles x1 UI/Default sheet clip 0,0 200x100\n"
            "draw 2 triangles x1 UI/Default font clip 0,0 200x100\n");

  // Apart they join; over one another they keep their order, and so does what lies round a mask.
  for (int i = 0; i < 3; ++i) {
    batcher.Add(box, At(0, float(i) * 80), material, sheet);
    batcher.Add(box, At(0, float(i) * 80), material, font);
  }
  // No frame touches the label of another row, so the later frames can move ahead of the earlier
  // labels: three boxes of two triangles make one draw for each texture.
  EXPECT_EQ(look(), "draw 6 triangles x1 UI/Default sheet\ndraw 6 triangles x1 UI/Default font\n");
  // All three lie on the same spot. The last one cannot join the first without slipping under the
  // one between them, so they stay three draws.
  for (const auto& texture : {sheet, font, sheet}) batcher.Add(box, {}, material, texture);
  EXPECT_EQ(batcher.DrawCount(), 3);
  batcher.Reset();
  batcher.Add(box, {}, material, sheet);
  // The boxes are far apart, so nothing but the mask's stencil write keeps the outer two from
  // joining.
  batcher.Add(box, At(500, 0), mask, sheet);
  batcher.Add(box, At(900, 0), material, sheet);
  EXPECT_EQ(batcher.DrawCount(), 3);
}

TEST_F(Draws, CamerasPickAndSort) {
  const auto opaque = Make<Material>("UI/Default"), clear = Make<Material>("UI/Default");
  // A queue of 2000 puts the walls before the glass. Walls are expected from near to far, and
  // glass from far to near, as blending needs it.
  opaque->state.queue = 2000;
  DrawList draws;
  const auto add = [&](const char* name, const Shared<Material>& material, float z, Showing showing) {
    draws.Add({.mesh = UnitQuad(), .material = material, .texture = Named(name)},
              Placed({}, {0, 0, z}, {}, {1, 1, 1}), showing);
  };
  const auto other = SceneObject::Create("other")->Add<Camera>();
  // It is the farthest of all and would be the first glass by distance, but its order of 1 comes
  // before distance.
  add("over all", clear, 9, {.order = 1});
  add("near glass", clear, 2, {});
  add("far glass", clear, 5, {});
  add("far wall", opaque, 5, {});
  add("near wall", opaque, 2, {});
  add("other layer", clear, 5, {.layer = 3});
  add("other camera", clear, 5, {.only = other});
  // Only layer 0 is let through, so the thing on layer 3 drops out.
  camera->cullingMask = 1;
  std::string names;
  // Takes one line at a time, cuts off the start that is the same for all, and keeps the texture's
  // name. Each line must end in a line break: without one, find would return npos, adding 1 would
  // wrap to 0, and the loop would never end.
  for (std::string text = Seen(draws); !text.empty(); text = text.substr(text.find('\n') + 1)) {
    constexpr std::size_t kBefore = std::string_view("draw 2 triangles x1 UI/Default ").size();
    names += text.substr(kBefore, text.find('\n') - kBefore) + ", ";
  }
  EXPECT_EQ(names, "near wall, far wall, far glass, near glass, over all, ");
}

TEST_F(Draws, SpritesOfOneSheetAreOneDraw) {
  std::vector<Ref<SpriteRenderer>> sprites;
  for (const char* name : {"world/castle", "world/tree.1", "world/castle"}) {
    sprites.push_back(SceneObject::Create(name)->Add<SpriteRenderer>());
    sprites.back()->sprite = DemoSprite(name);
  }
  EXPECT_EQ(Seen(), "draw 2 triangles x3 Sprites/Default world\n");
  // At 100 pixels to a unit it is 1.5 high, and a fifth of that, 0.3, lies below its origin.
  const Box castle = sprites[0]->Bounds();  // 150 pixels wide and high, standing on a fifth of its height
  EXPECT_NEAR(castle.min.y, -.3f, 1e-5f);
  EXPECT_NEAR(castle.max.y, 1.2f, 1e-5f);
  // A sprite with no alpha and one whose object is inactive are both left out, not drawn
  // invisibly, so one instance remains of three.
  sprites[0]->color.a = 0;
  sprites[1]->object->SetActive(false);
  EXPECT_EQ(Seen(), "draw 2 triangles x1 Sprites/Default world\n");
}

TEST_F(Draws, MeshesShowOneMaterialForEachPart) {
  const auto object = SceneObject::Create("model");
  const auto renderer = object->Add<MeshRenderer>();
  // A renderer without a mesh filter draws nothing and does no harm.
  EXPECT_EQ(Seen(), "");
  object->Add<MeshFilter>()->mesh = Make<Mesh>();
  const Vec3 corners[] = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}};
  object->Get<MeshFilter>()->mesh->Set<Vec3>(Channel::Position, corners);
  object->Get<MeshFilter>()->mesh->Triangles(0) = {0, 1, 2};
  object->Get<MeshFilter>()->mesh->Triangles(1) = {2, 1, 0, 0, 1, 2};
  const auto shared = Make<Material>("UI/Default");
  renderer->materials = {shared, shared};
  // The parts have the same material but their own triangles, so they remain two draws.
  EXPECT_EQ(Seen(), "draw 1 triangles x1 UI/Default -\ndraw 2 triangles x1 UI/Default -\n");
  // Asking for an own material makes a copy once and returns the same one afterwards. Only the
  // first part gets it; the second keeps the shared one.
  EXPECT_NE(renderer->OwnMaterial(), shared);
  EXPECT_EQ(renderer->OwnMaterial(), renderer->OwnMaterial());
  EXPECT_EQ(renderer->materials[1], shared);
}

TEST_F(Draws, SolidThingsOutsideTheViewAreLeftOut) {
  const auto isSeen = [&](const char* shader, Vec3 at) {  // with a view of 45 degrees to each side
    DrawList draws;
    draws.Add({.mesh = UnitQuad(), .material = Make<Material>(shader)}, Placed({}, at, {}, {2, 2, 2}));
    return !Seen(draws).empty();
  };
  camera->fieldOfView = 90;
  // The square target gives the view the same angle sideways as upwards, whatever size the screen
  // has.
  camera->target = Named("square");
  EXPECT_TRUE(isSeen("Models/Default", {0, 0, 20}));
  // At a distance of 20 the view ends at x = 20. This quad is 2 wide and reaches from 20 to 22,
  // while the next one begins at 25.
  EXPECT_TRUE(isSeen("Models/Default", {21, 0, 20})) << "it sticks in";
  EXPECT_FALSE(isSeen("Models/Default", {26, 0, 20}));
  EXPECT_FALSE(isSeen("Models/Default", {0, 0, -5}));
  EXPECT_TRUE(isSeen("Sprites/Default", {26, 0, 20})) << "where it is drawn may be its shader's business";
}

TEST_F(Draws, ThoseThatRemainKeepTheirOrder) {
  std::vector<Ref<SpriteRenderer>> all;
  for (int i = 0; i < 30; ++i) {
    all.push_back(SceneObject::Create("sprite")->Add<SpriteRenderer>());
    all.back()->sprite = MakeSprite(Named(std::to_string(i).c_str()));
  }
  for (std::size_t i = 0; i < all.size(); ++i) {
    // 7 and 30 have no common factor, so i * 7 % 30 meets each sprite once, in a mixed order.
    // Those whose number ends in 4 are spared.
    if (const std::size_t shuffled = i * 7 % all.size(); shuffled % 10 != 4) Destroy(all[shuffled]->object);
    // Lets the removal take effect before the next one, so the list of renderers shrinks step by
    // step. Filling a gap with the last entry would change the order that is checked below.
    app.Step(0);
  }
  const std::string one = "draw 2 triangles x1 Sprites/Default ";
  EXPECT_EQ(Seen(), one + "4\n" + one + "14\n" + one + "24\n");
}

TEST_F(Draws, ScreenAndWorldAgree) {
  SetScreenSize({800, 400});
  camera->object->SetLocalPosition({1, 2, -10});
  const struct {
    // The second case is 5 units right of the camera and 5 above it. The default half height of 5
    // covers 200 pixels, or 40 for each unit, which leads to 600, 400.
    bool orthographic;
    Vec3 angles, world;
    Vec3 screen;  // z: distance
  } cases[] = {
      {true, {}, {1, 2, 0}, {400, 200, 10}},
      {true, {}, {6, 7, 5}, {600, 400, 15}},
      {false, {}, {1, 2, 0}, {400, 200, 10}},
      {false, {}, {11, 2, 0}, {600, 200, 10}},  // 90 degrees high: as far up as away
      {false, {0, 90, 0}, {11, 2, -10}, {400, 200, 10}},
  };
  camera->fieldOfView = 90;
  for (const auto& c : cases) {
    camera->orthographic = c.orthographic;
    camera->object->SetLocalRotation(FromEuler(c.angles));
    const auto near = [](Vec3 a, Vec3 b) { return Length(a - b) < 1e-2f; };
    EXPECT_TRUE(near(camera->WorldToScreen(c.world), c.screen)) << camera->WorldToScreen(c.world).x;
    EXPECT_TRUE(near(camera->ScreenToWorld(c.screen), c.world));
    const Ray ray = camera->ScreenRay({c.screen.x, c.screen.y});
    // The cross product is zero when the point lies on the line of the ray, however far along it
    // is.
    EXPECT_LT(Length(Cross(ray.direction, c.world - ray.origin)), 1e-2f);
    EXPECT_TRUE(Sees(camera->Frustum(), {c.world - Vec3{1, 1, 1}, c.world + Vec3{1, 1, 1}}));
    // Five units behind the camera, in whichever direction it is turned, so a box of one unit to
    // each side cannot reach into the view.
    const Vec3 behind = camera->object->Position() - camera->object->Rotation() * Vec3{0, 0, 5};
    EXPECT_FALSE(Sees(camera->Frustum(), {behind - Vec3{1, 1, 1}, behind + Vec3{1, 1, 1}}));
  }
}

}  // namespace
}  // namespace platform
