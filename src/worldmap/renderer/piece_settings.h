// The assets that say what terrains, edges and decorations look like. Init turns each element into pieces and
// registers them under a new draw id, the last element first; scripts then get the ids by index. Templates
// are drawn by pools and meshes, sprites by instancing.
#pragma once

#include <string>
#include <vector>

#include "core/attributes.h"
#include "platform/assets/data_assets.h"
#include "platform/gpu/material.h"
#include "platform/gpu/sprite.h"
#include "worldmap/renderer/piece_layouts.h"

enum class eDrawType : int {
  Instance,  // a pooled copy of the template for each tile
  Mesh,  // quads in the template's mesh
  MeshUVZW,  // Mesh, also with a tiling texture
  MeshUVZWCutting  // MeshUVZW, also cut by another slot
};

struct DrawStateDrawAttribute : Engine::Ambrel::Attribute {};  // tells content tools to show a draw state

class PieceSetting : public platform::DataAsset {
 public:
  std::vector<int> _elementsDrawId;  // 0: the element gave no piece

  int GetElementDrawId(int index) const;

 protected:
  // Registers elements `from` to `to`; build(i) returns the pieces of the i-th of them.
  template <class Registry, class Build>
  void Register(const platform::Shared<Registry>& registry, std::size_t from, std::size_t to, Build build);
  template <class Registry>
  void Unregister(const platform::Shared<Registry>& registry);

 private:
  friend void Describe(platform::Describer<PieceSetting>);
  int registry_ = 0;  // the Id of the registry that gave the draw ids
};

class PrefabTerrainSetting : public PieceSetting {  // base of the settings of terrains and edges
 public:
  struct SpriteElement {
    std::string assetPath, atlasPath;  // without a template (assetPath) there is no piece
    std::vector<std::string> spritesName;
    platform::Vec2 offset;
    bool flipX = false, flipY = false;
  };
  struct DrawState {
    eDrawType drawType = eDrawType::Instance;
    platform::Vec2 defaultZWTextureSize;  // of the tiling texture, in pixels
    float scale = 0;  // 0 becomes 1
    int defaultNumber = 0;  // instances made ahead of time; not for edges
    bool move = false;  // for scripts
  };

  std::vector<std::string> _elementsName;

  int GetElementCount() const { return int(_elementsDrawId.size()); }
  std::string GetElementName(int index) const;
};

class TiledMapDrawPrefabsTerrainSetting final : public PrefabTerrainSetting {
 public:
  struct Element : NamedTerrainPieces<SpriteElement>, DrawState {  // Init copies this base to `drawState`
    std::string name;
    DrawState drawState;
  };
  struct ElementFull {
    std::string name;
    std::vector<SpriteElement> elements;  // by eTileDirection mask
    DrawState drawState;
  };
  std::vector<Element> elements;
  std::vector<ElementFull> elementFulls;  // their draw ids follow those of `elements`

  void Init(platform::Ref<platform::SceneObject> root);
  // Sets the slot that cuts the pieces of `drawId`, and all other cutting pieces of their templates.
  void SetCuttingDrawId(int drawId, int cuttingDrawId, int terrainEdge);
  void Destroy();  // frees its draw ids
};

class TiledMapDrawPrefabsTerrainEdgeSetting final : public PrefabTerrainSetting {
 public:
  struct Element : NamedEdgePieces<SpriteElement> {
    std::string name;
    DrawState drawState;
  };
  std::vector<Element> elements;

  void Init(platform::Ref<platform::SceneObject> root);
  void SetCuttingDrawId(int drawId, int cuttingDrawId, int terrainEdge);
  void Destroy();
};

class TiledMapDrawPrefabsDecoratesSetting final : public PieceSetting {
 public:
  struct Element {
    std::string name, atlasPath, assetPath;
    std::vector<std::string> spritesName;
    platform::Vec2 offset;
    eDrawType drawType = eDrawType::Instance;  // only Instance and Mesh work
    bool isSort = false;
    // Only scripts read these.
    bool flipX = false, flipY = false, needClear = false;
    int defaultNumber = 0;
    platform::Vec2 defaultZWTextureSize;
  };
  std::vector<Element> elements;
  bool isDots = false;  // for scripts

  void Init(platform::Ref<platform::SceneObject> root);
  void Destroy();
  int GetElementCount() const { return int(elements.size()); }
  std::string GetElementName(int index) const;
};

template <class SpritesElement>
class SpritesSetting : public PieceSetting {
 public:
  using Element = SpritesElement;
  std::vector<Element> elements;
  int layer = 0;  // of all its pieces; the elements' own is not used

  int FindElementDrawId(std::string_view elementName) const {  // of the last with that name; 0: none
    for (std::size_t i = elements.size(); i-- > 0;)
      if (elements[i].name == elementName) return GetElementDrawId(int(i));
    return 0;
  }
};

struct InstancedSprite {
  platform::Shared<platform::Sprite> sprite;  // without it there is no piece
  float rotateX = 0;  // degrees
  platform::Vec2 scale{1, 1};
};
struct InstancedElement {
  std::string name;
  int layer = 0;
  platform::Shared<platform::Material> material;  // each piece gets a copy, with its sprite's texture
};
struct SpritesTerrainElement : InstancedElement, NamedTerrainPieces<InstancedSprite> {};
struct SpritesDecorateElement : InstancedElement, InstancedSprite {};

class TiledMapDrawSpritesTerrainSetting final : public SpritesSetting<SpritesTerrainElement> {
 public:
  void Init();
};

class TiledMapDrawSpritesDecoratesSetting final : public SpritesSetting<SpritesDecorateElement> {
 public:
  void Init();
};
