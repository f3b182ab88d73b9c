// Pieces that put a sprite of an atlas into a mesh drawer, as a quad at every tile. They draw nothing until
// their sprite table and the drawer's template have arrived, and never if the table lacks one of their names.
#pragma once

#include <string>
#include <vector>

#include "worldmap/renderer/mesh_drawers.h"

class TextureSpritesSetting;

class TiledDrawMeshRenderSprite : public ITiledDrawBuild, public ITiledDrawUV {
 public:
  std::string atlasPath;  // of the sprite table; emptied when its load begins
  std::vector<std::string> spritesName;  // emptied when the table arrives; the first gives size and pivot
  bool flipX = false, flipY = false;
  float scale = 1;
  platform::Vec3 offset;
  platform::Shared<QuadMeshDrawer> tiledDrawMeshRenderDrawer;

  void Init(const TextureSpritesSetting& setting);
  void AddDraw(int u, int v) final {
    const UVData tile{u, v};
    AddDraws({&tile, 1});
  }
  void AddDraws(std::span<const UVData> tiles) override;
  std::span<const platform::Vec4> LoadUVs() override;

 protected:
  std::span<const UVData> Drawable(std::span<const UVData> tiles);  // drops tiles until everything is loaded
  // Returns the first quad's first vertex. `tiling(u, v)`: a tile's texture coordinates besides the sprite's.
  template <class Tiling>
  int Place(std::span<const UVData> tiles, Tiling tiling);

 private:
  friend void Describe(platform::Describer<TiledDrawMeshRenderSprite>);
  bool Load();

  std::vector<platform::Vec4> uvs;
  int uvLength = 0;
  float width = 0, height = 0;  // negative when mirrored
  bool ready_ = false;
};

// Its texture coordinates have two more components, which lay a large texture over the tiles without a seam.
class TiledDrawMeshRenderSpriteUVZW : public TiledDrawMeshRenderSprite {
 public:
  float textureWidth = 0, textureHeight = 0;  // in pixels

  void AddDraws(std::span<const UVData> tiles) override;

 protected:
  platform::Vec4 TilingAt(int u, int v) const;
};

// Also gives the shader the sprite that the drawer's cutting slot has at the tile.
class TiledDrawMeshRenderSpriteUVZWCutting final : public TiledDrawMeshRenderSpriteUVZW {
 public:
  void AddDraws(std::span<const UVData> tiles) override;
  platform::Ref<TiledDrawMeshRenderDrawerZWUVCutting> Drawer() const;
};
