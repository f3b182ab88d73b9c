// A screen as the game shows it: a map of tiles with towns, trees and marching soldiers, under panels with a
// scrolled list, buttons and outlined names.
#pragma once

#include <cmath>
#include <deque>
#include <string>

#include "demo_assets.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/renderer.h"
#include "platform/gpu/screen.h"
#include "platform/gpu/text.h"
#include "platform/gpu/ui_batcher.h"

namespace sample {

using namespace platform;

// Builds a fixed scene of tiles, sprites and interface meshes for one screen size, and animates it
// from a given time alone. The SampleScreen constructor sets the screen size, then adds cameras,
// ground, towns and panels. One camera shows the map in world units, and a second draws the
// interface over it in pixels. Panel keeps a mesh for each widget and batches them again only when
// `changed` is set, which Move does after shifting the list rows.
inline Matrix At(float x, float y, float scale = 1) { return Placed({}, {x, y, 0}, {}, {scale, scale, 1}); }

// A minimal user interface: widgets with a mesh each.
class Panel : public Visible {
 public:
  struct Widget {
    Vec2 place;
    Area clip;
    Shared<Material> material;
    Shared<Texture> texture;
    UiMesh mesh;
  };
  // A deque, because appending to it leaves earlier elements where they are: the references that
  // AddFrame and AddText return, and the pointers in `rows_`, must outlive later additions.
  std::deque<Widget> widgets;
  Shared<Material> normal = Make<Material>("UI/Default"), gray = normal->Copy();
  // Set this after altering a widget, or Draw goes on showing the old batches.
  bool changed = true;

  // `gray` is a copy, so the keyword does not reach the widgets drawn with `normal`.
  void OnCreate() override { gray->SetKeyword("GRAY", true); }

  // Cuts the sprite into three by three parts: corners keep their border size and the middle
  // stretches. The mesh is relative to the lower left corner of `box`, so moving `place` moves the
  // whole frame.
  Widget& AddFrame(const char* name, const Area& box, const Area& clip = {}, bool isGray = false) {
    const Shared<Sprite> sprite = DemoSprite(name);
    Widget& widget =
        widgets.emplace_back(Widget{box.Min(), clip, isGray ? gray : normal, sprite->texture, {}});
    const Border& b = sprite->border;
    const Area out = sprite->OuterUv(), in = sprite->InnerUv();
    // Each pair of neighbours bounds one column. A box 180 wide with borders of 10 gives x = 0,
    // 10, 170, 180.
    const float x[] = {0, b.left, box.width - b.right, box.width}, u[] = {out.x, in.x, in.MaxX(), out.MaxX()};
    const float y[] = {0, b.bottom, box.height - b.top, box.height},
                v[] = {out.y, in.y, in.MaxY(), out.MaxY()};
    for (int i = 0; i < 3; ++i) {
      for (int j = 0; j < 3; ++j) {
        const Area part = AreaBetween({x[i], y[j]}, {x[i + 1], y[j + 1]});
        // A border of zero leaves columns or rows without area, which need no quad.
        if (!part.IsEmpty()) widget.mesh.AddQuad(part, AreaBetween({u[i], v[j]}, {u[i + 1], v[j + 1]}), {});
      }
    }
    return widget;
  }

  // With `outline`, the mesh holds the text five times: four dark copies shifted by one pixel
  // along each diagonal, then the text itself.
  Widget& AddText(std::string_view text, Vec2 place, TextSettings settings, const Area& clip = {},
                  bool outline = false) {
    if (!settings.font) settings.font = DefaultFont();
    Widget& widget = widgets.emplace_back(Widget{place, clip, normal, settings.font->Picture(), {}});
    static TextGenerator generator;
    if (outline) {
      const Color32 color = settings.color;
      settings.color = {0, 0, 0, 190};
      generator.Generate(text, settings);
      // Keeps the unshifted positions as a reference. Each round appends another copy to the
      // widget's mesh and rewrites just the vertices from `first` on: with 8 vertices a copy, the
      // second round starts at 8 and reads `copy` from 0 again.
      UiMesh copy;
      generator.Fill(copy);
      for (const Vec2 way : {Vec2{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
        const std::size_t first = widget.mesh.vertices.size();
        generator.Fill(widget.mesh);
        for (std::size_t i = first; i < widget.mesh.vertices.size(); ++i)
          widget.mesh.vertices[i].position = copy.vertices[i - first].position + Vec3{way.x, way.y, 0};
      }
      settings.color = color;
    }
    // Comes after the outline, so that the coloured text lies last in the mesh and covers the dark
    // copies.
    generator.Generate(text, settings);
    generator.Fill(widget.mesh);
    return widget;
  }

  void Draw(DrawList& draws) override {
    if (std::exchange(changed, false)) {
      batcher.Reset();
      for (const Widget& w : widgets)
        batcher.Add(w.mesh, At(w.place.x, w.place.y), w.material, w.texture, w.clip);
    }
    batcher.Draw(draws, object->World(), {.order = 100, .layer = object->layer});
  }

  UiBatcher batcher;
};

// The ground, as the map draws it: one draw for each kind of tile.
class Ground : public Visible {
 public:
  struct Kind {
    Shared<Material> material;
    std::vector<Matrix> places;
  };
  std::vector<Kind> kinds;

  void Draw(DrawList& draws) override {
    for (const Kind& kind : kinds)
      draws.Add({.mesh = UnitQuad(), .material = kind.material}, kind.places, {.order = -1});
  }
};

class SampleScreen {
 public:
  // The size comes first because the cameras and panels are laid out from it.
  explicit SampleScreen(Vec2 size = {1280, 720}) : size_(size) {
    SetScreenSize(size);
    AddCameras();
    AddGround();
    AddTowns();
    AddPanels();
  }

  // Moves the soldiers and the list to where they are at `time`.
  void Move(float time) {
    for (std::size_t i = 0; i < soldiers_.size(); ++i) {
      // Soldiers follow each other .37 apart and start again after 4 units. At time 1, soldier 2
      // has way = .5 + .74 = 1.24 and stands at x = -.26, y = .75 - .62 + .24 = .37.
      const float way = std::fmod(time * .5f + float(i) * .37f, 4.f);
      soldiers_[i]->SetLocalPosition({-1.5f + way, .75f - way * .5f + float(i % 3) * .12f, 0});
    }
    // Counts from the stored starting place, so calls do not add up and may come with times in any
    // order. At 40 pixels a second the list jumps back every 5 seconds: time 6 gives 240, which
    // wraps to 40.
    for (auto& [widget, place] : rows_) widget->place = {place.x, place.y + std::fmod(time * 40, 200.f)};
    panel->changed = true;
  }

  Ref<Panel> panel;
  Ref<Camera> world, interface;

 private:
  static constexpr float kUnit = 100;  // pixels per world unit

  void AddCameras() {
    world = SceneObject::Create("World camera")->Add<Camera>();
    world->object->tag = "MainCamera";
    world->object->SetLocalPosition({0, 0, -10});
    world->orthographic = true;
    // Half the visible height in world units: 720 pixels give 3.6.
    world->orthographicSize = size_.y / 2 / kUnit;
    world->background = {.18f, .42f, .55f, 1};
    world->cullingMask = 1;
    interface = SceneObject::Create("Interface camera")->Add<Camera>();
    // Centred on half the screen, so that (0, 0) is the lower left corner and one unit is one
    // pixel.
    interface->object->SetLocalPosition({size_.x / 2, size_.y / 2, -10});
    interface->orthographic = true;
    interface->orthographicSize = size_.y / 2;
    interface->depth = 1;
    // Keeps the world camera's picture, over which this camera draws because of its greater depth.
    interface->clearFlags = ClearFlags::Nothing;
    // Must match the layer that AddPanels gives the interface object, 5; the world camera sees
    // layer 0 alone.
    interface->cullingMask = 1 << 5;
  }

  // A hash from 0 to 1023 that depends only on the tile, so the map is the same in every run. The
  // first product is made in int and fits up to 29 for `u`; AddGround stays within 26, also where
  // it swaps the arguments.
  static unsigned Chance(int u, int v) {
    auto hash = unsigned(u * 73856093) ^ unsigned(v * 19349663);
    hash = (hash ^ hash >> 13) * 0x5bd1e995u;
    return (hash ^ hash >> 15) & 1023;
  }

  // The sorting order is taken from `place` once; moving the object later does not change it.
  Ref<SpriteRenderer> AddSprite(const std::string& name, Vec2 place) {
    const auto object = SceneObject::Create(name);
    object->SetLocalPosition({place.x, place.y, 0});
    const auto renderer = object->Add<SpriteRenderer>();
    renderer->sprite = DemoSprite("world/" + name);
    renderer->sortingOrder = 1000 - int(place.y * 100);  // nearer ones cover those behind
    return renderer;
  }

  void AddGround() {
    const auto ground = SceneObject::Create("Ground")->Add<Ground>();
    // The order matters: the choice of `kind` below counts on grass at 0 to 2, water at 3 and sand
    // at 4.
    for (const char* name : {"grass.1", "grass.2", "grass.3", "water", "sand"}) {
      const Shared<Sprite> sprite = DemoSprite(std::string("world/") + name);
      auto material = Make<Material>("Map/Tile");
      const Area uv = sprite->OuterUv();
      material->Set("_MainTex", sprite->texture);
      // Scale, then offset: maps the quad's whole texture range onto this sprite's area of its
      // texture.
      material->Set("_MainTex_ST", Vec4{uv.width, uv.height, uv.x, uv.y});
      ground->kinds.push_back({material, {}});
    }
    for (int row = -26; row <= 26; ++row) {
      for (int column = -26; column <= 26; ++column) {
        // Leaves a staggered grid of diamonds, and makes the halves in the next line exact: row 3,
        // column 1 gives u = 2, v = 1.
        if ((row + column) & 1) continue;
        const int u = (row + column) / 2, v = (row - column) / 2;
        // Distance from a winding line. For u = 0, v = 5 gives 0 and so water, v = 3 gives 1.8 and
        // so sand, and v = 0 gives 4.5 and so grass.
        const float river = std::fabs(std::sin(float(u) * .5f) * 2 + float(v) * .9f - 4.5f);
        const std::size_t kind = river < 1.3f ? 3 : river < 2.1f ? 4 : Chance(u, v) % 3;
        const float x = float(column) * .64f, y = float(-row) * .32f;
        // Tiles in a row are 1.28 apart and rows of the same stagger .64, so this slightly larger
        // size overlaps the seams.
        ground->kinds[kind].places.push_back(Placed({}, {x, y, 0}, {}, {1.32f, .68f, 1}));
        if (kind < 3 && Chance(u, v) % 7 == 0) {
          AddSprite(Chance(v, u) % 2 ? "tree.1" : "tree.2", {x - .2f, y + .05f});
          AddSprite("tree.1", {x + .18f, y - .08f});
        }
      }
    }
  }

  void AddTowns() {
    for (const Vec2 place : {Vec2{.5f, .72f}, {4.05f, -.5f}, {2, -1.9f}}) {
      AddSprite("castle", place);
      // Standing 1.28 higher puts the flag about 128 behind its castle in sorting order; adding
      // 200 brings it in front.
      AddSprite("flag", place + Vec2{.02f, 1.28f})->sortingOrder += 200;
    }
    // They all wait at the origin until the first Move.
    for (int i = 0; i < 12; ++i) soldiers_.push_back(AddSprite("soldier", {})->object);
  }

  void AddPanels() {
    const auto object = SceneObject::Create("Interface");
    object->layer = 5;
    panel = object->Add<Panel>();
    const float w = size_.x, h = size_.y;
    const Color32 gold{255, 220, 140, 255}, pale{170, 190, 215, 255};
    const struct {
      const char* text;
      float x, y;
    } names[] = {{"北城 Lv.7", .54f, .565f}, {"铁矿 Lv.5", .816f, .394f}, {"石料 Lv.3", .656f, .2f}};
    for (const auto& name : names) {
      panel->AddText(name.text, {w * name.x, h * name.y},
                     {.size = 20, .color = {255, 240, 200, 255}, .anchor = TextAnchor::UpperCenter}, {},
                     true);
    }
    panel->AddFrame("ui/panel", {8, h - 56, w - 16, 48});
    const std::pair<const char*, const char*> stock[] = {{"ui/gold", "金币 128,400"},
                                                         {"ui/wood", "木材 96,020"},
                                                         {"ui/iron", "铁矿 51,377"},
                                                         {"ui/food", "粮食 203,915"}};
    for (int i = 0; i < 4; ++i) {
      panel->AddFrame(stock[i].first, {20 + float(i) * 190, h - 52, 40, 40});
      panel->AddText(stock[i].second, {66 + float(i) * 190, h - 32},
                     {.size = 19, .anchor = TextAnchor::MiddleLeft});
    }
    panel->AddFrame("ui/panel", {16, 76, 400, h - 146});
    panel->AddText("部队列表 <size=17>Armies</size>", {40, h - 84}, {.size = 28, .color = gold}, {}, true);
    // Cuts off rows that scroll out of the list. At a height of 720 it spans y from 92 to 590,
    // while the rows start between 544 and -86.
    const Area list{28, 92, 376, h - 222};
    const char* armies[] = {"先锋军",   "弓箭营", "重甲步兵", "轻骑兵", "攻城车队",
                            "后勤辎重", "守备军", "斥候小队", "长枪阵", "预备队"};
    const char* states[] = {"<color=#80e080>空闲</color>", "<color=#ffb060>行军中</color>",
                            "<color=#ff8070>战斗中</color>"};
    for (int i = 0; i < 10; ++i) {
      const float y = h - 176 - float(i) * 70;
      // Remembers each part of a row with its starting place, so that Move shifts them together.
      const auto keep = [&](Panel::Widget& widget) { rows_.push_back({&widget, widget.place}); };
      keep(panel->AddFrame("ui/row", {32, y, 368, 64}, list));
      keep(panel->AddFrame(stock[i % 4].first, {44, y + 12, 40, 40}, list));
      keep(panel->AddText(armies[i], {96, y + 58}, {.size = 22}, list));
      keep(panel->AddText("Lv." + std::to_string(42 - i * 3) + "  兵力 " + std::to_string(12000 - i * 730),
                          {96, y + 28}, {.size = 16, .color = pale}, list));
      keep(panel->AddText(states[i % 3], {384, y + 32}, {.size = 18, .anchor = TextAnchor::MiddleRight},
                          list));
    }
    const std::pair<const char*, bool> buttons[] = {{"征兵", false}, {"出征 March", true}};
    for (int i = 0; i < 2; ++i) {
      const Area box{w - 400 + float(i) * 192, 20, 180, 56};
      // The flag in `buttons` means enabled, hence the negation: the first button is gray.
      panel->AddFrame("ui/button", box, {}, !buttons[i].second);
      panel->AddText(buttons[i].first, box.Center(), {.size = 25, .anchor = TextAnchor::MiddleCenter}, {},
                     true);
    }
  }

  Vec2 size_;
  std::vector<Ref<SceneObject>> soldiers_;
  std::vector<std::pair<Panel::Widget*, Vec2>> rows_;
};

}  // namespace sample
