/*
 * Loads sprite sheets and templates from the packaged files and offers them to templates and
 * scripts by name. A sheet is read when first asked for, picture and list together, and then kept,
 * so later lookups share its texture and sprites.
 */
#include "platform/gpu/packaged.h"

#include <map>
#include <stdexcept>

#include "base/json.h"
#include "base/methods.h"
#include "platform/device/packaged_files.h"
#include "platform/gpu/font.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/material.h"
#include "platform/scene/templates.h"

namespace platform {
namespace {

struct Sheet {
  Shared<Texture> texture;
  std::map<std::string, Shared<Sprite>, std::less<>> sprites;
};

Sheet ReadSheet(const std::string& name) {
  const PackagedFiles files("pictures");
  Sheet sheet{MakeTexture(files.Read(name + ".png", DecodeImage)), {}};
  sheet.texture->name = name;
  sheet.texture->keep = true;  // held for good: outlives a window
  files.Read(name + ".json", [&](std::string_view list) {
    JsonReader in(list);
    in.RefuseUnknown();
    in.Array([&] {
      auto sprite = Make<Sprite>();
      in.Value(TypeOf<Sprite>(), sprite.Get());
      // Comes after the list's values are read, so that the sprite ends up with this sheet's
      // texture.
      sprite->texture = sheet.texture;
      // When two entries share a name, the later one wins.
      sheet.sprites[sprite->name] = sprite;
    });
  });
  return sheet;
}

const Sheet& FindSheet(std::string_view name) {
  static std::map<std::string, Sheet, std::less<>> sheets;
  const auto known = sheets.find(name);
  // The right side of the assignment runs first, so a sheet that fails to load leaves no empty
  // entry and is tried again next time. The returned reference stays valid, as a map doesn't move
  // its entries.
  return known != sheets.end() ? known->second : sheets[std::string(name)] = ReadSheet(std::string(name));
}

}  // namespace

Shared<Texture> FindPackagedTexture(std::string_view sheet) { return FindSheet(sheet).texture; }

Shared<Sprite> FindPackagedSprite(std::string_view name) {
  // The first slash splits: "world/castle" has it at 5, which gives "world" and "castle". Without
  // a slash the whole text names the sheet and the sprite's name is empty.
  const std::size_t slash = std::min(name.find('/'), name.size());
  const Sheet& sheet = FindSheet(name.substr(0, slash));
  const auto found = sheet.sprites.find(name.substr(std::min(slash + 1, name.size())));
  if (found == sheet.sprites.end()) throw std::runtime_error("there is no sprite " + std::string(name));
  return found->second;
}

// Reads the file at each call; unlike with sheets, nothing is kept here.
Ref<SceneObject> LoadPackagedTemplate(std::string_view name) {
  return PackagedFiles("templates").Read(std::string(name) + ".json", LoadTemplate);
}

void ProvidePackagedPictures() {
  ProvideAssets(TypeOf<Sprite>(), [](std::string_view name) { return FindPackagedSprite(name); });
  ProvideAssets(TypeOf<Texture>(), [](std::string_view name) { return FindPackagedTexture(name); });
  // Each request makes a new material, so changing one leaves the others alone, whereas sprites
  // and textures are shared.
  ProvideAssets(TypeOf<Material>(), [](std::string_view name) { return Make<Material>(name); });
  ProvideAssets(TypeOf<Font>(), [](std::string_view) { return DefaultFont(); });
}

// What scripts see: CS.platform.Packaged.Sprite("world/castle").
struct Packaged {};
DESCRIBE(Packaged) {
  METHOD("Sprite", &FindPackagedSprite);
  METHOD("Texture", &FindPackagedTexture);
  METHOD("Template", &LoadPackagedTemplate);
}

}  // namespace platform
