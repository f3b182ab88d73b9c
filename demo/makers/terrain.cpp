// Paints the ground of the map and writes its settings: terrains, edges, and the textures that cover many
// tiles.
//   ninja -C build terrain && build/terrain demo/assets
// A terrain's tile holds its colour, and as alpha how far inside the terrain a point lies: 1 at corners whose
// four tiles are all covered, 0 at the others. So any two pieces agree where they meet, and the shader in
// shaders/land.glsl draws the outline somewhere between, moved by noise.
#include <iostream>

#include "sprite_sheet.h"

namespace {

// Half the map's resolution is enough, as the shader sharpens the tiles' soft slopes; every start unpacks a
// quarter as much.
constexpr int kTileWidth = 128, kTileHeight = 64;
constexpr float kPixelsPerUnit = 50;
constexpr int kSheetWidth = 924, kSheetHeight = 680;
std::filesystem::path assets;

// ---- tiles ----

// `paint` gets a point of the tile: x from 0 at its left side to 1 at its right one, y from upper to lower.
void AddTile(SpriteSheet& sheet, const std::string& name, const Ink& paint) {
  sheet.Add(name, kTileWidth, kTileHeight, {kTileWidth / 2, kTileHeight / 2}, [&](Vec2 pixel) {
    const float across = pixel.x / kTileWidth - .5f, down = .5f - pixel.y / kTileHeight;
    const Vec2 at{.5f + down + across, .5f + down - across};
    const bool seen = std::max(std::fabs(at.x - .5f), std::fabs(at.y - .5f)) < .56f;
    return seen ? paint(at) : Color{0, 0, 0, 0};
  });
}

struct Corner {
  std::string_view name;
  Vec2 at;
};
const Corner kCorners[] = {{"LU", {0, 0}}, {"RU", {1, 0}}, {"LD", {0, 1}}, {"RD", {1, 1}}};

const struct TerrainPiece {
  std::string name, corners;  // those that lie inside the terrain
  bool Has(const Corner& corner) const { return corners.find(corner.name) != corners.npos; }
} kTerrainPieces[] = {
    {"N", ""},
    {"U", "LU RU"},
    {"D", "LD RD"},
    {"L", "LU LD"},
    {"R", "RU RD"},
    {"LU", "LU"},
    {"LD", "LD"},
    {"RU", "RU"},
    {"RD", "RD"},
    {"LU_RD", "LU RD"},
    {"LD_RU", "LD RU"},
    {"LU_RU_RD", "LU RU RD"},
    {"RU_RD_LD", "RU RD LD"},
    {"RD_LD_LU", "RD LD LU"},
    {"LD_LU_RU", "LD LU RU"},
    {"F", "LU RU LD RD"},
};

float Depth(const TerrainPiece& piece, Vec2 at) {
  if (piece.corners.empty()) return Smooth(.5f, 0, std::hypot(at.x - .5f, at.y - .5f)) * .8f;  // a lone spot
  float depth = 0;
  int inside = 0;
  for (const Corner& corner : kCorners) {
    if (!piece.Has(corner)) continue;
    depth += (corner.at.x ? at.x : 1 - at.x) * (corner.at.y ? at.y : 1 - at.y);
    ++inside;
  }
  // Outer and inner corners follow each other along a slanting coast: flattened, they make one line.
  const float bulge = std::max(at.x * (1 - at.x), 0.f) * std::max(at.y * (1 - at.y), 0.f);
  return depth + bulge * (inside == 3 ? 1.6f : inside == 1 ? -1.6f : 0);
}

Color WithAlpha(Color color, float alpha) { return {color.r, color.g, color.b, alpha}; }

// A plot with round corners lies about every corner inside; its rim is bare earth.
Color Plots(const TerrainPiece& piece, Vec2 at) {
  const auto beyond = [&](Vec2 middle, float half) {
    const float x = std::fabs(at.x - middle.x) - half, y = std::fabs(at.y - middle.y) - half;
    return std::hypot(std::max(x, 0.f), std::max(y, 0.f)) + std::min(std::max(x, y), 0.f) - .07f;
  };
  float distance = piece.corners.empty() ? beyond({.5f, .5f}, .3f) : 1;
  for (const Corner& corner : kCorners)
    if (piece.Has(corner)) distance = std::min(distance, beyond(corner.at, .4f));
  return WithAlpha(Mix(Rgb(0xffffff), Rgb(0xa08c64), Smooth(-.05f, -.02f, distance)),
                   Smooth(.015f, -.015f, distance));
}

std::string PieceJson(const std::string& field, const std::string& drawer, const std::string& sheet,
                      const std::string& sprite) {
  return fmt::format(
      ",\n    \"{0}\": {{\"assetPath\": \"{1}{2}\", \"atlasPath\": \"{1}{3}_table\", \"spritesName\": "
      "[\"{4}\"]}}",
      field, kTerrainFolder, drawer, sheet, sprite);
}

void WriteSetting(const std::string& name, const std::string& className,
                  const std::vector<std::string>& elements) {
  std::string list;
  for (const std::string& element : elements) list += (list.empty() ? "\n  {" : ",\n  {") + element + "}";
  WriteAsset(assets, name + ".data.json",
             fmt::format(R"({{"class": "{}", "elements": [{}]}})", className, list));
}

std::string Look(const std::string& keyword, const std::string& sheet, const std::string& more = "") {
  return fmt::format(R"("shader": "Land/Tile", "keywords": ["{5}"], "values": {{
  "_MainTex": "{0}{1}", "_Grain": "{0}grain", "_Cell": [{2}, {3}, 0, 0]{4}}})",
                     kTerrainFolder, sheet, float(kTileWidth) / kSheetWidth,
                     float(kTileHeight) / kSheetHeight, more, keyword);
}

void MakeTerrains() {
  const auto shaded = [](unsigned rim, unsigned inside) {
    return [=](const TerrainPiece& piece, Vec2 at) {
      const float depth = Depth(piece, at);
      return WithAlpha(Mix(Rgb(rim), Rgb(inside), Smooth(.3f, 1, depth)), depth);
    };
  };
  const struct {
    std::string name, keyword, type;
    int order;
    std::function<Color(const TerrainPiece&, Vec2)> paint;
  } terrains[] = {
      {"grass", "GRASS", "Mesh", -90, shaded(0x4f8438, 0x3f7034)},  // the darker one, under trees
      {"field", "FIELD", "Mesh", -70, Plots},
      {"sand", "SAND", "MeshUVZWCutting", -60, shaded(0xdcc78e, 0xe4d19c)},
      {"water", "WATER", "MeshUVZW", -50, shaded(0x5db6c8, 0x3b8cc0)},
  };

  SpriteSheet sheet(kSheetWidth, kSheetHeight, kPixelsPerUnit);
  AddTile(sheet, "ground", Rgb(0x7cab4c));
  AddTile(sheet, "nothing", Rgb(0, 0));
  WriteMeshTemplate(assets, "ground", -100, Look("GROUND", "tiles"));
  std::vector<std::string> elements = {
      R"("name": "ground", "drawType": "Mesh")" + PieceJson("N", "ground", "tiles", "ground"),
      R"("name": "waterline", "drawType": "Mesh")"};
  for (const auto& [name, keyword, type, order, paint] : terrains) {
    std::string element = fmt::format(
        R"("name": "{}", "drawType": "{}", "defaultZWTextureSize": {{"x": 1024, "y": 512}})", name, type);
    for (const TerrainPiece& piece : kTerrainPieces) {
      const std::string sprite = name + "." + piece.name;
      AddTile(sheet, sprite, [&](Vec2 at) { return paint(piece, at); });
      element += PieceJson(piece.name, name, "tiles", sprite);
      // Where the shader darkens the sand: along the water's shapes, and nowhere (N) on tiles without water.
      if (name == "water")
        elements[1] += PieceJson(piece.name, "ground", "tiles", piece.name == "N" ? "nothing" : sprite);
    }
    elements.push_back(element);
    const std::string ripples =
        name == "water" ? fmt::format(R"(, "_Ripples": "{}ripples")", kTerrainFolder) : "";
    WriteMeshTemplate(assets, name, order, Look(keyword, "tiles", ripples));
  }
  sheet.Save(assets, "tiles");
  WriteSetting("terrains", "TiledMapDrawPrefabsTerrainSetting", elements);
}

// ---- edges ----

const std::string kEdgePieces[] = {
    "U",       "D",          "L",          "R",          "LU",         "RU",      "LD",      "RD",
    "UD",      "LR",         "ULR",        "DLR",        "UDL",        "UDR",     "UDLR",    "C_LU",
    "C_RU",    "C_LD",       "C_RD",       "C_LU_RU",    "C_LD_RD",    "C_LU_LD", "C_RU_RD", "C_LU_RD",
    "C_LD_RU", "C_LU_RU_LD", "C_LU_RU_RD", "C_LU_LD_RD", "C_RU_LD_RD", "C_F"};

// From a point of an edge cell to what is covered, with inner corners rounded.
float DistanceToCovered(const std::string& piece, Vec2 at) {
  const auto has = [&](std::string_view part) { return piece == "C_F" || piece.find(part) != piece.npos; };
  if (piece.starts_with("C_")) {  // a cell that lies up and left of a tile touches it down and right
    float distance = 1;
    for (const Corner& corner : kCorners)
      if (has(corner.name))
        distance = std::min(distance, std::hypot(1 - corner.at.x - at.x, 1 - corner.at.y - at.y));
    return distance;
  }
  constexpr float kRound = .5f;
  const float x = std::min(has("L") ? at.x : 1, has("R") ? 1 - at.x : 1);
  const float y = std::min(has("U") ? at.y : 1, has("D") ? 1 - at.y : 1);
  return kRound - std::hypot(std::max(kRound - x, 0.f), std::max(kRound - y, 0.f));
}

void MakeEdges() {
  SpriteSheet sheet(kSheetWidth, kSheetHeight, kPixelsPerUnit);
  const std::string state = R"(, "drawState": {"drawType": "Mesh"})";
  const Color bank = Rgb(0x5a9140, .42f);  // faint, since it follows the tiles and not the coast
  AddTile(sheet, "shore.N", bank);
  std::vector<std::string> elements = {R"("name": "shore")" + state +
                                       PieceJson("N", "shore", "rims", "shore.N")};
  for (const std::string& piece : kEdgePieces) {
    AddTile(sheet, "shore." + piece,
            [&](Vec2 at) { return WithAlpha(bank, bank.a * (1 - DistanceToCovered(piece, at) * 2)); });
    AddTile(sheet, "border." + piece, [&](Vec2 at) {  // a line that glows away from what is covered
      const float distance = DistanceToCovered(piece, at),
                  line = Smooth(.034f, .012f, std::fabs(distance - .07f));
      return Rgb(0xffffff, std::max(line * .85f, distance > .07f ? Smooth(.48f, -.1f, distance) * .36f : 0));
    });
    elements[0] += PieceJson(piece, "shore", "rims", "shore." + piece);
  }
  WriteMeshTemplate(assets, "shore", -80, Look("GRASS", "rims"));

  const char* const colors[] = {"1, 0.8, 0.3", "0.45, 0.75, 1", "1, 0.42, 0.35", "0.8, 0.55, 1"};
  for (int i = 0; i < 4; ++i) {
    const std::string name = fmt::format("border{}", i);
    std::string& element = elements.emplace_back(fmt::format(R"("name": "{}"{})", name, state));
    for (const std::string& piece : kEdgePieces) element += PieceJson(piece, name, "rims", "border." + piece);
    WriteMeshTemplate(assets, name, -40 + i,
                      Look("BORDER", "rims", fmt::format(R"(, "_Color": [{}, 1])", colors[i])));
  }
  sheet.Save(assets, "rims");
  WriteSetting("edges", "TiledMapDrawPrefabsTerrainEdgeSetting", elements);
}

// ---- textures that repeat ----

void Stroke(Painting& picture, Vec2 size, Vec2 from, Vec2 to, float bend, float thickness, Color color) {
  for (const float x : {-size.x, 0.f, size.x}) {
    for (const float y : {-size.y, 0.f, size.y}) {
      const Vec2 start = from + Vec2{x, y}, way = to - from, reach{40, 40};
      const auto distance = [=](Vec2 p) {
        const Vec2 off = p - start;
        const float t =
            std::clamp((off.x * way.x + off.y * way.y) / (way.x * way.x + way.y * way.y), 0.f, 1.f);
        const float belly = 4 * t * (1 - t);
        return std::hypot(off.x - way.x * t, off.y - way.y * t - bend * belly) - thickness * belly;
      };
      picture.Fill(start + way * .5f - reach, start + way * .5f + reach, distance, color);
    }
  }
}

void SaveRepeating(const Painting& picture, const std::string& name) {
  picture.Save(assets / (kTerrainFolder + name + ".png"), false);
  WriteAsset(assets, name + ".picture.json", R"({"repeat": true, "sprites": []})");
}

// Red: broad noise. Green: finer noise. Blue: tufts of grass, lighter and darker than a half.
void MakeGrain() {
  const Vec2 size{512, 512};
  Painting tufts(512, 512), grain(512, 512);
  tufts.Wash(Rgb(0x808080));
  Chance chance(3);
  for (int i = 0; i < 620; ++i) {
    const Vec2 root{chance(0, 512), chance(0, 512)};
    const Color color = i % 5 < 2 ? Rgb(0xffffff, chance(.3f, .8f)) : Rgb(0, chance(.3f, .8f));
    const float height = chance(4, 8);
    for (const float lean : {-1.f, 0.f, 1.f}) {
      Stroke(tufts, size, root + Vec2{lean * 1.6f, 0}, root + Vec2{lean * 4.5f, height - std::fabs(lean) * 2},
             0, .7f, color);
    }
  }
  grain.Wash([&](Vec2 p) {
    const auto noise = [&](int hills) { return Noise(p * (float(hills) / 512), unsigned(hills), hills); };
    return Color{.5f + noise(4) * .4f + noise(9) * .2f, .5f + noise(14) * .35f + noise(31) * .18f,
                 tufts.At(p).b, 1};
  });
  SaveRepeating(grain, "grain");
}

void MakeRipples() {
  Painting picture(1024, 512);
  picture.Wash(Rgb(0));
  Chance chance(5);
  for (int i = 0; i < 130; ++i) {
    const Vec2 from{chance(0, 1024), chance(0, 512)};
    const float length = chance(20, 44);
    const Color color = Rgb(0xffffff, chance(.4f, 1));
    Stroke(picture, {1024, 512}, from, from + Vec2{length, 0}, -length / 9, 1.7f, color);
    if (i % 2)
      Stroke(picture, {1024, 512}, from + Vec2{length, 0}, from + Vec2{length * 1.7f, 0}, -length / 12, 1.4f,
             color);
  }
  SaveRepeating(picture, "ripples");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: terrain ASSETS_FOLDER\n", 2;
  assets = arguments[1];
  MakeTerrains();
  MakeEdges();
  MakeGrain();
  MakeRipples();
}
