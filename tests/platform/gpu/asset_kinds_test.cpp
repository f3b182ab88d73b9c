/*
 * Builds archives in memory from file names and contents, loads assets of each kind from them and
 * checks the resulting objects. An asset is asked for by its path without the extension; the
 * ending decides how the bytes are read. The last test feeds in broken files, which must give no
 * asset and a reason in the log.
 */
#include <gtest/gtest.h>

#include "platform/gpu/material.h"
#include "platform/gpu/mesh_file.h"
#include "platform/gpu/sprite_atlas.h"
#include "platform/motion/animation.h"
#include "support/asset_files.h"
#include "support/caught_log.h"

using namespace platform;

TEST(AssetKinds, PicturesWithTheirSpritesAndAtlases) {
  const auto archive = ArchiveWith({
      {"UI/icons.png", PngOf(8, 4)},
      {"UI/icons.picture.json",
       R"({"repeat": true, "sprites": [{"name": "gold", "part": [0, 0, 4, 4]}, {"name": "wood"}]})"},
      {"UI/face.png", PngOf(2, 6)},
      {"all.atlas.json", R"({"sprites": ["UI/icons:gold", "UI/face"]})"},
  });
  const auto icons = archive->LoadAsync("UI/icons")->AllAssets();
  // The picture itself comes first, then its sprites in the order of the description.
  ASSERT_EQ(NamesOf(icons), "icons gold wood");
  EXPECT_TRUE(icons[0].As<Texture>()->repeat);
  // The sprite covers 4 of the picture's 8 pixels in width: 4 / 8 = .5.
  EXPECT_EQ(icons[1].As<Sprite>()->OuterUv().width, .5f);
  // Without a description the picture gets one sprite of its own name, hence the name twice.
  EXPECT_EQ(NamesOf(archive->LoadWithSubAssets("UI/face")), "face face");

  const Ref<SpriteAtlas> atlas = archive->Load("all").As<SpriteAtlas>();
  const Shared<Sprite> face = atlas->GetSprite("face");
  // GetSprite hands out a copy, marked in its name; the atlas keeps ownership, as the last check
  // shows.
  EXPECT_EQ(face->name, "face(Clone)");
  EXPECT_EQ(face->Size(), (Vec2{2, 6}));
  // The atlas lists only "gold" of the icons, so "wood" isn't found although its picture is in the
  // archive.
  EXPECT_FALSE(atlas->GetSprite("wood"));
  archive->Unload(true);
  EXPECT_FALSE(face) << "a copy ends with its atlas";
}

TEST(AssetKinds, MaterialsMeshesAndClips) {
  // Twelve floats for three vertices make four each, which is why Uv1 is read as Vec4 below. The
  // second list of triangles is empty but still counts as a submesh.
  const MeshFile triangle{
      .positions = {0, 0, 0, 0, 1, 0, 1, 0, 0}, .uv1 = std::vector<float>(12), .triangles = {{0, 1, 2}, {}}};
  const auto archive = ArchiveWith({
      {"skin.png", PngOf(2, 2)},
      {"gray.material.json", R"({"shader": "UI/Default", "queue": 7, "keywords": ["GRAY"],
                                 "values": {"_Color": [1, 0.5, 0, 1], "_Cut": 2, "_MainTex": "skin"}})"},
      {"made.mesh", ToBytes(triangle)},
      {"written.mesh.json", R"({"positions": [0, 0, 0, 0, 2, 0, 3, 0, 0], "triangles": [[2, 1, 0]]})"},
      {"wave.clip.json", R"({"events": [{"time": 2, "name": "done"}]})"},
  });
  const Ref<Material> gray = archive->Load("gray").As<Material>();
  EXPECT_TRUE(gray->HasKeyword("GRAY"));
  EXPECT_EQ(gray->state.queue, 7);
  EXPECT_EQ(gray->Vector("_Color").y, .5f);
  EXPECT_EQ(gray->Number("_Cut"), 2);
  // The same object, not an equal one: the material and the archive share the loaded picture.
  EXPECT_EQ(gray->Picture("_MainTex").Get(), archive->Load("skin").Get());

  const Ref<Mesh> made = archive->Load("made").As<Mesh>();
  EXPECT_EQ(made->Get<Vec4>(Channel::Uv1).size(), 3u);
  EXPECT_EQ(made->SubmeshCount(), 2);
  // The largest value on each axis, taken over all vertices: x from (3, 0, 0) and y from (0, 2,
  // 0).
  EXPECT_EQ(archive->LoadAsync("written")->Asset().As<Mesh>()->Bounds().max, (Vec3{3, 2, 0}));
  // The clip has nothing but an event at 2, so that sets its length.
  EXPECT_EQ(archive->Load("wave").As<AnimationClip>()->Length(), 2);
}

TEST(AssetKinds, BadFilesAreRefused) {
  // Each case is a file name, its content and a piece of the expected message. In the mesh cases
  // the numbers don't fit together: four floats are no whole number of positions, and index 1
  // needs a second vertex where there is only one.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"x.png", "no picture", "x.png: "},
      {"x.ttf", "no font", "x.ttf: "},
      {"x.material.json", R"({"queue": 1})", "begins with its shader"},
      {"x.material.json", R"({"shader": "Nope"})", "there is no shader Nope"},
      {"x.material.json", R"({"shader": "UI/Default", "colour": 1})", "no such member: colour"},
      {"x.atlas.json", R"({"sprites": ["gone"]})", "there is no Sprite \"gone\""},
      {"x.mesh.json", R"({"positions": [0, 0, 0, 1]})", "positions"},
      {"x.mesh.json", R"({"positions": [0, 0, 0], "uv0": [1]})", "texture coordinates"},
      {"x.mesh.json", R"({"positions": [0, 0, 0], "bones": [0, 0, 0, 0]})", "bones"},
      {"x.mesh.json", R"({"positions": [0, 0, 0], "triangles": [[0, 0, 1]]})", "triangles"},
  };
  for (const auto& [file, bytes, why] : cases) {
    // A new log for each case, so that a message from an earlier one can't satisfy the check.
    const CaughtLog log;
    EXPECT_FALSE(ArchiveWith({{file, bytes}})->Load("x")) << bytes;
    EXPECT_NE(log.Text().find(why), std::string::npos) << log.Text();
  }
}
