// Tiles that are whole scene objects. A pool hands out one copy of its template for each tile of a pass, and
// hides at the next submission those that are left over. Its pieces draw nothing until it has a template,
// loaded or given by a script.
#pragma once

#include <string>
#include <vector>

#include "base/any.h"
#include "platform/gpu/renderer.h"
#include "worldmap/renderer/drawer_registry.h"

class IDrawChange;

class TiledDrawSpritePrefabPool final : public platform::SharedObject, public ITiledDrawing {
 public:
  static constexpr int kMostAhead = 10000;  // instances that can be made before they are needed

  struct Element : platform::SharedObject {
    platform::Ref<platform::SpriteRenderer> sp;  // if it has one
    platform::Ref<platform::SceneObject> go, trans;
    platform::Any refObject;  // free for callers
  };

  platform::Ref<platform::SceneObject> asset;  // the template
  platform::Ref<platform::SceneObject> root;  // parent of the instances; null: the renderer's parentRoot
  platform::Shared<IDrawChange> drawChange;
  std::vector<platform::Shared<Element>> _element{16};
  int _size = 0, _offset = 0;  // how many are made, and handed out in this pass

  explicit TiledDrawSpritePrefabPool(std::string_view path);
  static platform::Shared<TiledDrawSpritePrefabPool> GetTiledDrawSpritePrefabPool(std::string_view path);
  static void ReleaseAll();
  void Release() { _path.clear(); }  // the instances stay until their parent goes

  // These three need the template.
  void AddPrefab(int size);  // adds hidden ones until there are `size`
  void InsatancePrefab();
  int SpawnIndex();

  void Reserve(int size);  // AddPrefab, as soon as it has a template
  bool TryLoad() override;
  bool OnDrawing() override;
  platform::Shared<Element> ElementAt(int index) const;

 private:
  void Finish();
  void HideFrom(int first);

  std::string _path;  // emptied when its load begins
  bool _isLoadFinish = false;
  int _lastOffset = 0;  // the instances below this index are shown
  int reserved_ = 0;
};

class IDrawChange : public platform::SharedObject {  // how a pool shows and hides an instance
 public:
  using Element = TiledDrawSpritePrefabPool::Element;
  virtual void Active(Element& element) = 0;
  virtual void UnActive(Element& element) = 0;
};

class DrawActive final : public IDrawChange {  // switches the instance on and off
 public:
  static platform::Shared<DrawActive> Instance();
  void Active(Element& element) override;
  void UnActive(Element& element) override;
};

class DrawMove final : public IDrawChange {  // hides by moving far away
 public:
  static platform::Shared<DrawMove> Instance();
  void Active(Element&) override {}
  void UnActive(Element& element) override;
};

class TiledDrawSpritePrefabDraw : public ITiledDrawBuild {
 public:
  using Instance = platform::Shared<TiledDrawSpritePrefabPool::Element>;

  platform::Vec3 offset;
  platform::Shared<TiledDrawSpritePrefabPool> pool;

  void AddDraw(int u, int v) final { Place(u, v); }
  virtual Instance Place(int u, int v);  // null while something is still loading
};

// Also gives each instance one of its sprites.
class TiledDrawSpritePrefabDrawFull final : public TiledDrawSpritePrefabDraw {
 public:
  std::string atlasPath;  // emptied when its load begins
  std::vector<std::string> spritesName;
  platform::Array<platform::Shared<platform::Sprite>> sprites;  // absent until they have arrived
  int spriteLength = 1;  // how many of `sprites` are used
  bool flipX = false, flipY = false;

  Instance Place(int u, int v) override;
};
