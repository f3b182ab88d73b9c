#include "ui/framework/widgets/image_group.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "ui/framework/widgets/describe_elements.h"

using namespace platform;

const Sprite* QirUIImageAtlas::FindSprite(int index) const {
  return std::size_t(index) < sprites.size() ? sprites[std::size_t(index)].Get() : nullptr;
}

std::string QirUIImageAtlas::GetSpriteName(int index) const {
  const Sprite* sprite = FindSprite(index);
  return sprite ? sprite->name : "";
}

// What a mesh needs of a sprite, worked out once for all elements that show it.
struct QirUIImageGroup::Look {
  const Sprite* sprite = nullptr;
  Vec2 pixels, uvMin, uvMax;
  float pixelsPerUnit = 1;
  bool framed = false;
};

void QirUIImageGroup::SetElementOfSize(int elementIndex, float w, float h) {
  Element& element = Change(elementIndex);
  element.w = w;
  element.h = h;
}

Shared<Texture> QirUIImageGroup::MainTexture() const {
  const Shared<Texture> texture = imageAtlas ? imageAtlas->texture
                                  : material ? material->Picture("_MainTex")
                                             : nullptr;
  return texture ? texture : WhiteTexture();
}

inline Vec2 QirUIImageGroup::SizeOf(const Element& element, const Look& look) const {
  if (elementSizeType == eElementSizeType::NativeSize)
    return look.pixels * (elementScale / look.pixelsPerUnit);
  const Vec2 size = Vec2{element.w, element.h} * elementScale;
  if (elementSizeType != eElementSizeType::PreserveAspect) return size;
  const float aspect = look.pixels.x / look.pixels.y;
  return aspect > size.x / size.y ? Vec2{size.x, size.x / aspect} : Vec2{size.y * aspect, size.y};
}

void QirUIImageGroup::Populate(UiMesh& mesh) {
  BeginMesh();
  if (QirMesh::IsClear(color) || !imageAtlas) return;
  const Ref<Canvas> canvas = GetCanvas();
  const float reference = canvas ? canvas->PixelsPerUnit() : 100;
  static std::vector<Look> looks;
  looks.clear();
  for (const Shared<Sprite>& sprite : imageAtlas->sprites) {
    Look& look = looks.emplace_back();
    if (!sprite) continue;
    const Area uv = sprite->OuterUv();
    look = {sprite.Get(),
            sprite->Size(),
            uv.Min(),
            uv.Max(),
            sprite->pixelsPerUnit / reference,
            type == Type::Sliced && sprite->border != Border{}};
  }
  const auto eachDrawn = [this, all = std::span<const Look>(looks)](auto draw) {
    EachShown([&](const Element& element, std::size_t) {
      const auto index = std::size_t(element.spriteIndex);
      if (index < all.size() && all[index].sprite) draw(element, all[index]);
    });
  };

  // Without framed sprites, making room for every element and cutting off the rest is quicker than counting.
  std::size_t quads = 0;
  if (std::ranges::any_of(looks, &Look::framed))
    eachDrawn([&](const Element&, const Look& look) { quads += look.framed ? 9 : 1; });
  else
    quads = std::min(std::size_t(drawElementMaps.indexPoolCount), drawElementMaps.indexPool.size());
  UiVertex* corners = mesh.AddQuads(quads);
  const Color32 tint = QirMesh::Truncated(color);
  eachDrawn([&](const Element& element, const Look& look) {
    const Vec2 center{element.x, element.y}, half = SizeOf(element, look) * .5f;
    if (look.framed) {
      const NineSlice frame(*look.sprite, AreaBetween(center - half, center + half), look.pixelsPerUnit);
      QirMesh::WriteFrame(corners, frame, true, tint);
    } else {
      QirMesh::WriteQuad(corners, center - half, center + half, look.uvMin, look.uvMax, tint);
    }
    corners += look.framed ? 36 : 4;
  });
  const auto spare = std::size_t(mesh.vertices.data() + mesh.vertices.size() - corners) / 4;
  mesh.vertices.resize(mesh.vertices.size() - 4 * spare);
  mesh.indices.resize(mesh.indices.size() - 6 * spare);
}

DESCRIBE(QirUIImageAtlas, DataAsset) {
  FIELDS(texture, sprites);
  CONSTRUCTORS(());
  METHODS(GetSpriteNameCount, GetSpriteName);
}
DESCRIBE(ImageElement) { FIELDS(spriteIndex, x, y, w, h, active); }
DESCRIBE_ENUM(QirUIImageGroup::eElementSizeType, None, PreserveAspect, NativeSize)
DESCRIBE_ENUM(QirUIImageGroup::Type, Simple, Sliced)
DESCRIBE(QirUIImageGroup, Graphic) {
  FIELDS(elementSizeType, elementScale, imageAtlas, drawElementMaps, elementArray, type, _use2DMaskClip);
  READ_ONLY(drawElementMaps);
  PROPERTY(mainTexture, MainTexture);
  METHODS(AddDrawElement, SetElementOfSpriteIndex, SetElementOfSize, GetSpriteNameCount, GetSpriteName);
  DescribeElements(d);
}
