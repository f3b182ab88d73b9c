// What only a device can show: pixels.
#include <gtest/gtest.h>

#include "platform/gpu/environment.h"
#include "platform/scene/app.h"
#include "support/caught_log.h"
#include "support/pictures.h"
#include "support/sample_effects.h"
#include "support/sample_screen.h"

namespace platform {
namespace {

// The screen is a member of the fixture, so it exists before a test's body starts and outlives the
// textures and lists that are local to the body.
struct Device : testing::Test {
  Screen screen{64, 64, false};
};

// Reads the whole texture back for one pixel, which is slow but simple. Rows are stored one after
// another from the lowest up, so y counts upwards; x and y must lie inside the texture, as nothing
// checks them.
Color32 At(const Texture& texture, int x, int y) {
  return texture.Read()[std::size_t(y * texture.Width() + x)];
}

// The texture is square. Write takes the pixels row by row, size * size of them.
Shared<Texture> Filled(Color32 color, int size = 4) {
  auto texture = Make<Texture>(size, size);
  const std::vector<Color32> pixels(std::size_t(size * size), color);
  texture->Write(0, 0, size, size, pixels.data());
  return texture;
}

// A corner of the sample screen, 1:1: frames, rows cut by their list, icons, outlined text, the map behind.
struct Corner {
  App app;
  sample::SampleScreen sample;
  Shared<Texture> target = Make<Texture>(480, 270, Format::Rgba8, true);
  Corner() {
    // The middle is 135 below the top edge at 720. With a half height of 135, the camera shows 270
    // units on 270 rows, one unit for each pixel: x from 20 to 500 and y from 450 to 720.
    const Vec2 middle{260, 720 - 135};
    sample.Move(1);
    sample.interface->orthographicSize = 135;
    sample.interface->object->SetLocalPosition({middle.x, middle.y, -10});
    // The world is measured in hundredths of the interface's units, with its origin at 640, 360.
    // So 135 becomes 1.35 and the middle becomes -3.8, 2.25, which keeps both cameras on the same
    // part of the screen.
    sample.world->orthographicSize = 1.35f;
    sample.world->object->SetLocalPosition({(middle.x - 640) / 100, (middle.y - 360) / 100, -10});
  }
};

TEST_F(Device, DrawsTheSampleScreen) {
  Corner corner;
  DrawFrame(corner.target);
  ExpectPicture("screen", *corner.target);
}

// One effect sits on the world's camera and the other on the interface's, so the picture shows
// both how effects follow one another and what each of them covers.
TEST_F(Device, EffectsWorkOnTheWholePicture) {
  Corner corner;
  corner.sample.world->object->Add<sample::SampleBloom>();
  const auto shade = corner.sample.interface->object->Add<MaterialEffect>();
  shade->material = Make<Material>("Hidden/PostEffect/ShadeDrawShader");
  shade->material->Set("_brightness", 1);
  shade->material->Set("_fade", .8f);
  DrawFrame(corner.target);
  ExpectPicture("effects", *corner.target);
}

TEST_F(Device, EffectThatDrawsNothingLeavesThePicture) {
  struct Looker : Component, ImageEffect {
    // Writes nothing to the picture it is given to fill and asks for its own removal while the
    // camera is still at work. The camera's red must come through all the same.
    void RenderImage(const Shared<Texture>&, const Shared<Texture>&) override { Destroy(this); }
  };
  App app;
  const auto camera = SceneObject::Create("camera")->Add<Camera>();
  camera->background = {1, 0, 0, 1};
  camera->object->Add<Looker>();
  const auto target = Make<Texture>(8, 8);
  DrawFrame(target);
  EXPECT_EQ(At(*target, 3, 3), (Color32{255, 0, 0, 255}));
}

// Both textures start out red and the camera clears nothing. The picture handed to DrawFrame must
// turn black, while the camera's own target must keep what it held.
TEST_F(Device, OnlyACamerasOwnPictureLasts) {
  App app;
  const auto camera = SceneObject::Create("camera")->Add<Camera>();
  camera->clearFlags = ClearFlags::Nothing;
  const Color32 red{255, 0, 0, 255};
  const auto shown = Filled(red), own = Filled(red);
  DrawFrame(shown);
  EXPECT_EQ(At(*shown, 1, 1), (Color32{0, 0, 0, 255})) << "nothing is left of the last frame";
  camera->target = own;
  DrawFrame(shown);
  EXPECT_EQ(At(*own, 1, 1), red);
}

TEST_F(Device, ABoundlessViewportIsCutToTheTarget) {
  App app;
  const auto own = Filled({0, 0, 255, 255});
  // The first camera covers only the lower left quarter, so the pixel at 3, 3 turns red only if
  // the second one reaches it. Its edges are far outside the range of an int, and converting such
  // floats before they are cut to the target would be undefined behaviour.
  for (const Area viewport : {Area{0, 0, .5f, .5f}, {-1e30f, -1e30f, INFINITY, INFINITY}}) {
    const auto camera = SceneObject::Create("camera")->Add<Camera>();
    camera->background = {1, 0, 0, 1};
    camera->viewport = viewport;
    camera->target = own;
  }
  DrawFrame(Filled({0, 0, 0, 255}));
  EXPECT_EQ(At(*own, 3, 3), (Color32{255, 0, 0, 255}));
}

// A target made in the middle of a list does not take the place of a texture in use.
TEST_F(Device, TargetsAndTexturesInOneList) {
  const auto a = Make<Texture>(8, 8), b = Make<Texture>(8, 8);
  const auto material = Make<Material>("Hidden/Copy");
  material->Set("_MainTex", Filled({255, 0, 0, 255}));
  CommandList list;
  list.View({});
  // Both draws read the same red texture through the same material, and the second target comes
  // into use only after the first draw. If preparing it disturbed the texture's binding, b would
  // not be red.
  for (const auto& target : {a, b}) {
    list.Target(target);
    list.Add({.mesh = UnitQuad(), .material = material});
  }
  list.Run();
  for (const auto& target : {a, b}) EXPECT_EQ(At(*target, 4, 4).r, 255);
}

TEST_F(Device, TexturesRepeatMirroredAndKeepSmallerCopies) {
  const auto material = Make<Material>("Hidden/Copy");
  // Draws a part of a texture into a fresh target and returns the lowest row as digits. The part
  // is a scale in x and y followed by an offset, and it is set anew for each call because the
  // material is shared between them.
  const auto draw = [&](const Shared<Texture>& from, Vec4 part, int width, int height) {
    const auto target = Make<Texture>(width, height);
    material->Set("_MainTex_ST", part);
    Blit(from, target, material);
    std::string row;  // of the lowest: how bright it is, 0 to 9
    // Black gives 0, full red gives 9, and an even mix of both gives 4, since 128 * 9 / 255 is
    // rounded down.
    for (int x = 0; x < width; ++x) row += char('0' + At(*target, x, 0).r * 9 / 255);
    return row;
  };
  // Columns of the given width take turns, starting with black; a default Color32 is the bright
  // one. Smoothing is off, so a sample is one of the two colours and not a blend.
  const auto striped = [](int size, int stripe) {
    auto texture = Make<Texture>(size, size);
    std::vector<Color32> pixels(std::size_t(size * size));
    for (std::size_t i = 0; i < pixels.size(); ++i)
      pixels[i] = int(i) % size / stripe % 2 ? Color32{} : Color32{0, 0, 0, 255};
    texture->Write(0, 0, size, size, pixels.data());
    texture->smooth = false;
    return texture;
  };
  const struct {
    bool repeat, mirror;
    const char* row;  // from one width before the picture to two after
  } cases[] = {{false, false, "00099999"},
               {true, false, "09090909"},
               {true, true, "90099009"},
               {false, true, "9009"}};  // beyond that, some devices repeat
  // With a scale of 4 and an offset of -1, the eight pixels sample at -0.75, -0.25, 0.25 and so on
  // up to 2.75. At -0.75 a repeated texture gives what lies at 0.25, which is black, and a
  // mirrored one what lies at 0.75, which is bright.
  for (const auto& c : cases) {
    const Shared<Texture> two = striped(2, 1);
    two->repeat = c.repeat;
    two->mirror = c.mirror;
    // Only the start of the row is compared, so the last case can stop after the four pixels on
    // which devices agree.
    EXPECT_TRUE(draw(two, {4, 4, -1, 0}, 8, 8).starts_with(c.row)) << c.repeat << c.mirror;
  }

  // Shrinks 64 columns, in stripes of two, to the given width and always to 4 rows. A width of 4
  // shrinks both ways alike, while a width of 64 shrinks only the height, which is what a surface
  // seen at a slant looks like.
  const auto smallOf = [&](bool mipmaps, int anisotropy, int width) {
    const Shared<Texture> stripes = striped(64, 2);
    stripes->smooth = stripes->mipmaps = mipmaps;
    stripes->anisotropy = anisotropy;
    return draw(stripes, {1, 1, 0, 0}, width, 4);
  };
  // Without smaller copies, the four samples fall on columns 8, 24, 40 and 56, which are all
  // black, so the bright stripes are missed altogether.
  EXPECT_EQ(smallOf(false, 1, 4), "0000");
  EXPECT_EQ(smallOf(true, 1, 4), "4444") << "seen from afar, stripes blend";
  // The width is not shrunk at all, but the height is, by 16. Without anisotropy the stronger
  // shrinking picks the smaller copy for both directions, and the stripes blur although there is
  // room for them.
  EXPECT_EQ(smallOf(true, 1, 64).substr(0, 8), "44444444");
  EXPECT_NE(smallOf(true, 16, 64).substr(0, 8), "44444444") << "seen at a slant, they stay";
}

// Instances have values of their own, by name, and a function in a command list runs each time anew.
TEST_F(Device, InstancesDiffer) {
  Shader::AddLibrary(R"(
shader "Test/Lift" blend=off
#ifdef VERTEX
layout(location = 12) in float _Lift;
void main() { Standard(aPosition + vec3(0, _Lift, 0)); }
#else
void main() { result = color; }
#endif
)");
  const auto target = Make<Texture>(8, 8);
  const auto lifts = Make<Properties>();
  // One value for each instance, in the order of the places given below.
  lifts->Set("_Lift", std::vector<float>{0, .5f});
  float x = -.5f;
  CommandList list;
  list.Target(target);
  list.Clear({0, 0, 0, 1});
  list.View({});
  const Draw draw{.mesh = UnitQuad(), .material = Make<Material>("Test/Lift"), .block = lifts};
  // The function captures x by reference and works out its places when the list runs, not when it
  // is added. That is why a change of x between two runs shows without recording the list again.
  list.Add([&](CommandList& now) {
    const Place places[] = {sample::At(x, -.5f, .5f), sample::At(-x, -.5f, .5f)};
    const Look looks[] = {{.tint = {255, 0, 0, 255}}, {.tint = {0, 255, 0, 255}}};
    now.Add(draw, places, looks);
  });
  // Reads the upper two quarters first and then the lower two, each from left to right. So
  // \"..rg\" means an empty upper half with red at the lower left and green at the lower right.
  const auto seen = [&] {
    list.Run();
    std::string text;
    for (const int y : {5, 2}) {
      for (const int i : {2, 5}) {
        const Color32 c = At(*target, i, y);
        text += c.r ? 'r' : c.g ? 'g' : '.';
      }
    }
    return text;
  };
  EXPECT_EQ(seen(), "..rg");
  x = .5f;
  EXPECT_EQ(seen(), "..gr");
}

// Drawn with another material, a model keeps the vertex shader, values and keywords of its own.
TEST_F(Device, AnotherLookKeepsThePose) {
  // The vertex step halves the quad and moves it a quarter to the left, and _Raise moves it up or
  // down for each instance. Its own colour is red, so a blue pixel in that place shows that the
  // other material's colour step ran with this vertex step.
  Shader::AddLibrary(R"(
shader "Test/Raised" each=_Raise _Aside=.25
#ifdef VERTEX
uniform float _Aside;
void main() {
  Standard(aPosition * 0.5 + vec3(-_Aside, aEach0.x, 0));
#ifdef MIRRORED
  gl_Position.x = -gl_Position.x;
#endif
}
#else
void main() { result = vec4(1, 0, 0, 1); }
#endif
shader "Test/Blue" blend=off
void main() { result = vec4(0, 0, 1, 1); }
)");
  App app;
  const auto material = Make<Material>("Test/Raised"), blue = Make<Material>("Test/Blue");
  const auto renderer = [&](float raise) {
    const auto object = SceneObject::Create("model");
    object->Add<MeshFilter>()->mesh = UnitQuad();
    const Ref<MeshRenderer> made = object->Add<MeshRenderer>();
    made->materials = {material};
    made->block = Make<Properties>();
    made->block->Set("_Raise", raise);
    return made;
  };
  const Ref<MeshRenderer> low = renderer(-.25f), high = renderer(.25f);
  const auto target = Make<Texture>(8, 8);
  const auto seen = [&] {  // the middle of each quarter, from the upper left, and in how many draws
    // The counter runs on through the whole program, so only the difference belongs to this list.
    const long draws = deviceCounters.draws;
    CommandList list;
    list.Target(target);
    list.Clear({0, 0, 0, 1});
    // Doubles x and y. A unit quad reaches from -0.5 to 0.5, and this view stretches it over the
    // whole target, which spans -1 to 1.
    list.View({{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}});
    for (const Ref<MeshRenderer> one : {low, high}) one->Record(list, blue);
    list.Run();
    std::string text;
    for (const int y : {6, 2})
      for (const int x : {2, 6}) text += At(*target, x, y) == Color32{0, 0, 255, 255} ? 'b' : '.';
    return text + std::to_string(deviceCounters.draws - draws);
  };
  // Both models are on the left, one above the other, and share a single draw although their
  // _Raise differs, because the shader declares it as a value for each instance.
  EXPECT_EQ(seen(), "b.b.1");
  // The keyword is set on the model's material, not on the blue one, and still flips the picture
  // to the right.
  material->SetKeyword("MIRRORED", true);
  EXPECT_EQ(seen(), ".b.b1");
  low->materials = high->materials = {Make<Material>("Hidden/Copy")};  // without a vertex step of its own
  // Now neither quad is halved or moved, so each fills the target, and the two are drawn
  // separately.
  EXPECT_EQ(seen(), "bbbb2");
}

// A recorded draw equals the one before it, while a different one follows: all keep their places.
TEST_F(Device, RecordedDrawsKeepTheirPlaces) {
  const auto target = Make<Texture>(8, 8);
  const auto copy = Make<Material>("Hidden/Copy");
  const Draw red{.mesh = UnitQuad(), .material = copy, .texture = Filled({255, 0, 0, 255})};
  CommandList list;
  list.Target(target);
  list.Clear({0, 0, 0, 1});
  list.View({});
  list.Add(red, sample::At(-.5f, -.5f, .5f));
  // Runs between two recorded draws and adds one with the same mesh, material and texture as the
  // draw before it. If its place were mixed up with those already in the list, a quad would turn
  // up in the wrong quarter.
  list.Add([&](CommandList& now) { now.Add(red, sample::At(.5f, .5f, .5f)); });
  list.Add({.mesh = UnitQuad(), .material = copy, .texture = Filled({0, 0, 255, 255})},
           sample::At(.5f, -.5f, .5f));
  list.Run();
  // Pixels 2 and 5 have their centres at -0.375 and 0.375 in a space from -1 to 1, so each check
  // looks into a different quarter.
  EXPECT_EQ(At(*target, 2, 2).r, 255);
  EXPECT_EQ(At(*target, 5, 5).r, 255);
  EXPECT_EQ(At(*target, 5, 2).b, 255);
}

// Draws the same nine turned boxes twice, once cut by a stencil mask and once by a clip rectangle
// of the same area, and expects nearly the same picture.
TEST_F(Device, MasksAndClipRectanglesAgree) {
  // The copies have a state of their own, so changing it leaves the plain material fit for the run
  // without a mask.
  const auto material = Make<Material>("UI/Default"), writer = material->Copy(), inside = material->Copy();
  writer->state.stencilWrite = 255;
  writer->state.stencilValue = 1;
  // The mask leaves its mark in the stencil only and must not show up as a colour.
  writer->state.colorMask = 0;
  inside->state.stencilTest = Compare::Equal;
  inside->state.stencilValue = 1;
  const Area area{20, 10, 30, 40};
  UiMesh hole, box;
  hole.AddQuad(area, {}, {});
  box.AddQuad({0, 0, 25, 25}, {}, {200, 100, 50, 255});
  const auto draw = [&](bool masked) {
    UiBatcher batcher;
    // The mask has to come before the boxes, since they are drawn only where the stencil already
    // holds 1.
    if (masked) batcher.Add(hole, {}, writer, {});
    for (int i = 0; i < 9; ++i) {
      const Matrix place =
          Placed({}, {float(i % 3 * 22), float(i / 3 * 22), 0}, FromEuler({0, 0, 20}), {1, 1, 1});
      batcher.Add(box, place, masked ? inside : material, {}, masked ? Area{} : area);
    }
    App app;
    const auto camera = SceneObject::Create("camera")->Add<Camera>();
    camera->orthographic = true;
    // Half a height of 32 around 32, 32 shows 0 to 64 on 64 pixels, so the area's edges fall on
    // whole pixels.
    camera->orthographicSize = 32;
    camera->object->SetLocalPosition({32, 32, -10});
    batcher.Draw(FrameDraws(), {});
    const auto target = Make<Texture>(64, 64, Format::Rgba8, true);
    DrawFrame(target);
    return ReadImage(*target);
  };
  const Bitmap masked = draw(true);
  // A few pixels may differ where the slanted edges of the boxes meet the border.
  EXPECT_LE(CountDifferent(masked, draw(false)), 4);
  // The area has 30 * 40 = 1200 pixels. Without this check, two empty pictures would agree and
  // pass.
  EXPECT_GT(std::ranges::count_if(masked.pixels, [](Color32 c) { return c.r > 100; }), 500);
}

// One white model, ten units before the camera.
TEST_F(Device, LightsAndFogReachModels) {
  App app;
  const auto camera = SceneObject::Create("camera")->Add<Camera>();
  camera->background = {0, 0, 0, 1};
  const auto model = SceneObject::Create("model");
  model->SetLocalPosition({0, 0, 10});
  model->SetLocalScale({50, 50, 1});
  model->Add<MeshFilter>()->mesh = Make<Mesh>();
  Mesh& mesh = *model->Get<MeshFilter>()->mesh;
  const Vec3 corners[] = {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}},
             normals[] = {{0, 0, -1}, {0, 0, -1}, {0, 0, -1}, {0, 0, -1}};
  mesh.Set<Vec3>(Channel::Position, corners);
  mesh.Set<Vec3>(Channel::Normal, normals);
  mesh.Triangles() = {0, 1, 2, 2, 3, 0};
  model->Add<MeshRenderer>()->materials = {Make<Material>("Models/Default")};
  const auto target = Make<Texture>(8, 8, Format::Rgba8, true);
  const auto seen = [&] {
    DrawFrame(target);
    const Color32 c = At(*target, 4, 4);
    return std::array<int, 3>{c.r, c.g, c.b};
  };
  // The differences of the three channels are added up, which leaves room for rounding on the
  // device.
  const auto near = [](std::array<int, 3> a, std::array<int, 3> b) {
    return std::abs(a[0] - b[0]) + std::abs(a[1] - b[1]) + std::abs(a[2] - b[2]) < 6;
  };
  environment = {.ambient = {.2f, .2f, .2f, 1}};
  // Ambient light alone: 0.2 * 255 = 51 in each channel.
  EXPECT_TRUE(near(seen(), {51, 51, 51}));
  globals.Set("_DirectionalLightDir", Vec4{0, 0, -1, .5f});
  globals.Set("_DirectionalLightColor", Vec4{1, 0, 0, 1});
  // The model faces the light, and the fourth value of the direction weighs it by half: 51 + 127.5
  // makes about 179 in red, while the others stay as they were.
  EXPECT_TRUE(near(seen(), {179, 51, 51}));
  globals.Set("_CustomLightColor1", Vec4{0, 1, 0, 1});  // far before it, and far-reaching
  globals.Set("_CustomLightPosZ", Vec4{0, -990, 0, 0});
  globals.Set("_CustomLightAtten", Vec4{0, 1e12f, 0, 0});
  // Green gets a full light on top of the ambient 0.2 and stops at 255.
  EXPECT_TRUE(near(seen(), {179, 255, 51}));
  // Ten units away is halfway between 0 and 20, so half of the model's colour is mixed with half
  // of the fog's blue. Without ambient light, red is 127.5 before the fog and about 63 after it,
  // and blue comes from the fog alone.
  environment = {.fog = true, .fogColor = {0, 0, 1, 1}, .fogStart = 0, .fogEnd = 20, .ambient = {0, 0, 0, 1}};
  EXPECT_TRUE(near(seen(), {63, 127, 128}));
  // The environment and the globals belong to the whole program, and what is left in them would
  // light the models of later tests. The checks above don't end the test when they fail, so this
  // is reached in that case too.
  environment = {};
  for (const char* name : {"_DirectionalLightDir", "_DirectionalLightColor", "_CustomLightColor1"})
    globals.Set(name, Vec4{});
}

TEST_F(Device, FaultsAreToldAndStopNobody) {
  CaughtLog log;
  // Adding the library succeeds although its body names something undeclared; the fault comes to
  // light only when the shader is used for a draw.
  Shader::AddLibrary("shader \"Test/Broken\"\nvoid main() { result = nothing; }\n");
  const auto target = Make<Texture>(8, 8);
  CommandList list;
  list.Target(target);
  list.View({});
  list.Add({.mesh = UnitQuad(), .material = Make<Material>("Test/Broken")});
  list.Add(
      {.mesh = UnitQuad(), .material = Make<Material>("Hidden/Copy"), .texture = Filled({0, 0, 255, 255})});
  list.Run();
  // Running a list does not empty it, so the broken draw comes up a second time and must not be
  // reported again.
  list.Run();
  EXPECT_EQ(log.Count(LogKind::Exception), 1) << log.Text();
  EXPECT_NE(log.Text().find("Test/Broken"), std::string::npos);
  EXPECT_EQ(At(*target, 4, 4).b, 255);

  const auto mesh = Make<Mesh>();
  mesh->Set<Vec3>(Channel::Position, std::array<Vec3, 2>{});
  // Index 2 points past the two corners of the mesh. This is logged as an Error, apart from the
  // shader's Exception, and again once for two runs.
  mesh->Triangles() = {0, 1, 2};
  list.Add({.mesh = mesh, .material = Make<Material>("Hidden/Copy")});
  list.Run();
  list.Run();
  EXPECT_EQ(log.Count(LogKind::Error), 1) << log.Text();

  EXPECT_THROW(Blit(target, target), std::logic_error);
  EXPECT_THROW(Material("No/Such"), std::invalid_argument);
  EXPECT_THROW(Shader::AddLibrary("shader \"A\" blend=maybe\n"), std::invalid_argument);
  const auto once = Filled({});
  Blit(once, target);
  // The place is within the texture, so what stops this write is that the texture has been drawn
  // without being marked to keep its pixels.
  EXPECT_THROW(once->Write(0, 0, 1, 1, "\0\0\0\0"), std::logic_error);
  // Column 3 plus a width of 2 passes the edge at 4. An out_of_range is also a logic_error, so
  // expecting the narrower type shows that the range is checked before the state that stopped the
  // write above.
  EXPECT_THROW(once->Write(3, 3, 2, 1, "\0\0\0\0\0\0\0\0"), std::out_of_range);
}

// What outlives a window is drawn in the next one.
TEST(Devices, FollowOneAnother) {
  const auto material = Make<Material>("UI/Default");
  const auto kept = Filled({9, 200, 9, 255});
  // The pixels have to stay with the texture after its first use, since the second screen needs
  // them once more.
  kept->keep = true;
  for (int i = 0; i < 2; ++i) {
    Screen screen(64, 64, false);
    const auto target = Make<Texture>(8, 8);
    Blit(kept, target, material);
    EXPECT_EQ(At(*target, 4, 4).g, 200) << i;
  }
  // The last screen is gone by now, and drawing without one throws.
  EXPECT_THROW(Blit(kept, {}), std::logic_error);
}

// The last pixel is fully transparent and must still come back with its colour, so the colours may
// not be multiplied by alpha on the way.
TEST(Bitmaps, ComeBackFromFiles) {
  const Bitmap image{2, 2, {{1, 2, 3, 255}, {250, 0, 0, 128}, {0, 250, 0, 255}, {9, 9, 9, 0}}};
  const std::string png = EncodePng(image);
  EXPECT_EQ(DecodeImage(png).pixels, image.pixels);
  // The signature and the header chunk take 33 bytes, so the cut at 40 falls into the start of the
  // next chunk.
  EXPECT_THROW(DecodeImage(png.substr(0, 40)), std::runtime_error);
  EXPECT_THROW(DecodeImage(""), std::runtime_error);
  // Begins like a JPEG, so that the failure comes from that reader and not from an unknown kind of
  // file.
  EXPECT_THROW(DecodeImage("\xFF\xD8\xFF nonsense"), std::runtime_error);
}

}  // namespace
}  // namespace platform
