// The asset kinds of this folder, and the assets that templates may name without a file.
#include "base/json.h"
#include "platform/assets/kinds.h"
#include "platform/gpu/font.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/material.h"
#include "platform/gpu/mesh_file.h"
#include "platform/gpu/sprite_atlas.h"
#include "platform/scene/templates.h"

namespace platform {
namespace {

// Reads a file that is one JSON object: calls `member(in, name)` for each member, which returns false for one
// it doesn't know.
template <class F>
void ReadMembers(std::string_view json, Links& links, F member) {
  JsonReader in(json, &links);
  in.RefuseUnknown();
  in.Object([&](std::string_view name) {
    if (!member(in, name)) in.Fail("no such member: " + std::string(name));
  });
  in.Finish();
}

// ---- pictures ----

MakeAsset DecodePicture(AssetFile file) {
  return
      [name = file.name, image = DecodeTexels(file.bytes), settings = file.companion](Links& links) mutable {
        const Shared<Texture> texture = TurnIntoTexture(std::move(image));
        texture->name = name;
        std::vector<KeptObject> objects{texture};
        const auto addSprite = [&](JsonReader& in) {
          const Shared<Sprite> sprite = MakeSprite(texture);
          in.Value(TypeOf<Sprite>(), sprite.Get());
          objects.push_back(sprite);
        };
        ReadMembers(settings.empty() ? "{}" : settings, links, [&](JsonReader& in, std::string_view member) {
          if (member == "sprites") return in.Array([&] { addSprite(in); }), true;
          bool* flag = member == "smooth"   ? &texture->smooth
                       : member == "repeat" ? &texture->repeat
                       : member == "keep"   ? &texture->keep
                                            : nullptr;
          if (flag) *flag = in.Value<bool>();
          return flag != nullptr;
        });
        if (objects.size() == 1) objects.push_back(MakeSprite(texture));
        return objects;
      };
}

MakeAsset DecodeAtlas(AssetFile file) {
  return [file = std::move(file)](Links& links) {
    const auto atlas = Make<SpriteAtlas>();
    JsonReader in(file.bytes, &links);
    in.RefuseUnknown();
    in.Value(TypeOf<SpriteAtlas>(), atlas.Get());
    in.Finish();
    return Named(atlas, file.name);
  };
}

// ---- materials ----

Value ReadValue(JsonReader& in) {
  if (in.Peek() == '"') return in.Value<Shared<Texture>>();
  if (in.Peek() == '[') return in.Value<Vec4>();
  return in.Value<float>();
}

MakeAsset DecodeMaterial(AssetFile file) {
  return [file = std::move(file)](Links& links) {
    Shared<Material> material;
    ReadMembers(file.bytes, links, [&](JsonReader& in, std::string_view member) {
      if (member == "shader")
        material = Make<Material>(in.String());
      else if (!material)
        in.Fail("a material begins with its shader");
      else if (member == "queue")
        material->state.queue = in.Value<int>();
      else if (member == "keywords")
        in.Array([&] { material->SetKeyword(in.String(), true); });
      else if (member == "values")
        in.Object([&](std::string_view name) { material->Set(name, ReadValue(in)); });
      else
        return false;
      return true;
    });
    if (!material) throw std::runtime_error("a material needs a shader");
    return Named(material, file.name);
  };
}

// ---- meshes and fonts ----

MakeAsset DecodeJsonMesh(AssetFile file) {
  JsonReader in(file.bytes);
  in.RefuseUnknown();
  MeshFile mesh = in.Value<MeshFile>();
  in.Finish();
  return [name = file.name, mesh = std::move(mesh)](Links&) { return Named(mesh.ToMesh(), name); };
}

MakeAsset DecodeBinaryMesh(AssetFile file) {
  return
      [file = std::move(file)](Links&) { return Named(FromBytes<MeshFile>(file.bytes).ToMesh(), file.name); };
}

MakeAsset DecodeFont(AssetFile file) {
  return [file = std::move(file)](Links&) mutable {
    return Named(Make<Font>(std::move(file.bytes)), file.name);
  };
}

const AssetKind pictures({".png", ".jpg"}, DecodePicture, {.companion = ".picture.json"});
const AssetKind atlases({".atlas.json"}, DecodeAtlas, {.namesAssets = AssetKind::Always});
const AssetKind materials({".material.json"}, DecodeMaterial, {.namesAssets = AssetKind::Always});
const AssetKind jsonMeshes({".mesh.json"}, DecodeJsonMesh);
const AssetKind binaryMeshes({".mesh"}, DecodeBinaryMesh);
const AssetKind fonts({".ttf", ".otf"}, DecodeFont);

[[maybe_unused]] const bool provided = [] {
  ProvideAssets(TypeOf<Shader>(), Shader::Find);
  ProvideAssets(TypeOf<Material>(), [](std::string_view name) {
    const Shared<Shader> shader = Shader::Find(name);
    return shader ? Make<Material>(shader) : nullptr;
  });
  ProvideAssets(TypeOf<Font>(),
                [](std::string_view name) { return name == "default" ? DefaultFont() : nullptr; });
  ProvideAssets(TypeOf<Mesh>(), [](std::string_view name) { return name == "quad" ? UnitQuad() : nullptr; });
  return true;
}();

}  // namespace
}  // namespace platform
