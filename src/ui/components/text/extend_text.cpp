#include "ui/components/text/extend_text.h"

#include <fmt/format.h>

#include <cmath>

#include "application/pattern.h"
#include "base/methods.h"
#include "base/utf.h"
#include "ui/components/text/tag_scanner.h"
#include "ui/framework/widgets/qir_text.h"
#include "ui/framework/widgets/ui_vertex_object.h"

using namespace platform;

namespace {

constexpr TagForm s_SpriteAndHrefRegex[] = {{"<sprite="}, {"<url=", TagForm::Value::Word, "</url>"}};

struct TagPattern {
  std::string text;
  Pattern pattern{"(?s)" + text};
};
TagPattern& TagsInLinks() {
  static TagPattern tags{"<.*?>"};
  return tags;
}

// Returns the range from the first unit outside all tags to after the last; nothing for a text without tags.
std::optional<std::pair<int, int>> WithinTags(std::u16string_view text) {
  std::size_t begin = 0, end = 0, at = 0;
  const auto see = [&](std::size_t from, std::size_t to) {
    if (from == to) return;
    if (begin == end) begin = from;
    end = to;
  };
  const Pattern& pattern = TagsInLinks().pattern;
  for (auto tag = pattern.Find(text); tag; tag = pattern.Find(text, at)) {
    see(at, tag->begin);
    at = tag->end;
  }
  if (!at) return std::nullopt;
  see(at, text.size());
  return std::pair(int(begin), int(end));
}

}  // namespace

ExtendText::Builder ExtendText::stringBuilder;

std::string ExtendText::s_ColorRegex() { return TagsInLinks().text; }
void ExtendText::SetColorRegex(std::string value) { TagsInLinks() = {std::move(value)}; }

UIVertexObject& ExtendText::UIVertexUtils() {
  static const Shared<UIVertexObject> buffer = Make<UIVertexObject>();
  return *buffer;
}

void ExtendText::OnCreate() {
  if (fontAsset) SetFont(fontAsset);
}

void ExtendText::OnEnable() {
  ForceRichTextAndAlignByGeometry();
  Label::OnEnable();
  SetEnableChild(true);
}

void ExtendText::ForceRichTextAndAlignByGeometry() {
  if (richTextEx) richText = alignByGeometry = true;
}

void ExtendText::SetEnableChild(bool enable) {
  for (int i = 0; richTextEx && emojRoot && i < emojRoot->ChildCount(); ++i)
    if (const Ref<Graphic> picture = emojRoot->Child(i)->Get<Graphic>()) picture->SetEnabled(enable);
}

Shared<Material> ExtendText::DefaultMaterial() const { return QirText::DistinctUITextMaterial(); }

void ExtendText::SetAsset(Ref<Object> value) {
  emojDatabase = Shared<EmojDatabase>(value.As<EmojDatabase>().Get());
  SetAllDirty();
}

void ExtendText::OnPointerClick(PointerEventData& eventData) {
  Click(eventData, PixelsPerUnit(), hrefTags, &HrefTag::link, onHrefClick);
}

// ---- rewriting ----

void ExtendText::SetVerticesDirty() {
  ProcessText(text);
  Label::SetVerticesDirty();
}

void ExtendText::ProcessText(std::string_view source) {
  emojTags.clear();
  hrefTags.clear();
  stringBuilder.Clear();
  TagScanner tags(source, s_SpriteAndHrefRegex);
  while (richTextEx && tags.Next()) {
    stringBuilder.Append(tags.before);
    tags.form->endTag.empty() ? AppendEmoj(tags.value, tags.whole) : AppendHref(tags.value, tags.body);
  }
  internalText.assign(stringBuilder.text).append(tags.Rest());
  GenerateEmojs();
}

void ExtendText::AppendEmoj(std::string_view name, std::string_view tag) {
  std::shared_ptr<const Emoj> emoj = emojDatabase ? emojDatabase->GetEmoj(name) : nullptr;
  if (!emoj) return stringBuilder.Append(tag);
  const float size = std::max(emoj->Size().x * emojScale, emoj->Size().y * emojScale);
  emojTags.push_back({stringBuilder.length, std::move(emoj)});
  char quad[64];
  stringBuilder.Append({quad, fmt::format_to(quad, "<quad color=#00000000 size={}>", size)});
}

void ExtendText::AppendHref(std::string_view link, std::string_view desc) {
  const std::u16string units = ToUtf16(desc);
  const auto tagged = WithinTags(units);
  if (!tagged) {
    const auto [r, g, b, a] = QirMesh::RoundedToEven(linkColor);
    char open[32];
    stringBuilder.Append({open, fmt::format_to(open, "<color=#{:02x}{:02x}{:02x}{:02x}>", r, g, b, a)});
  }
  const auto [begin, end] = tagged.value_or(std::pair(0, int(units.size())));
  const int before = stringBuilder.length;
  hrefTags.push_back({before + begin, before + end, std::string(desc), std::string(link)});
  stringBuilder.Append(desc);
  if (!tagged) stringBuilder.Append("</color>");
}

void ExtendText::GenerateEmojs() {
  if (!emojRoot) emojRoot = object;
  for (int i = 0; emojRoot && i < int(emojTags.size()); ++i) {
    const std::shared_ptr<const Emoj> emoj = emojTags[std::size_t(i)].emoj;
    if (i == emojRoot->ChildCount()) {
      const Ref<Image> image = SceneObject::Create("Emoj", emojRoot)->Add<Image>();
      image->object->layer = emojRoot->layer;
      image->raycastTarget = false;
      image->SetEnabled(Enabled());
    }
    const Ref<SceneObject> picture = emojRoot->Child(i);
    picture->GetOrAdd<EmojImage>()->SetEmoj(emoj);
    picture->SetLocalScale({emojScale, emojScale, 1});
    picture->SetActive(true);
  }
  for (int i = int(emojTags.size()); emojRoot && i < emojRoot->ChildCount(); ++i)
    emojRoot->Child(i)->SetActive(false);
}

// ---- the mesh ----

void ExtendText::Populate(UiMesh& mesh) {
  const TextGenerator& layout = Layout();
  std::size_t boxes = 0;
  if (richTextEx) {
    PositionEmojs(layout);
    GenerateHrefHitBox(layout);
    for (const HrefTag& href : hrefTags) boxes += href.boxes.size();
  }

  layout.Fill(mesh);
  const Vec2 offset = TakeRoundingOffset() + textOffset;
  const std::size_t copies = std::size_t(std::clamp(drawNumber, 0, QirMesh::kMostCopies));
  const Vertices buffer = UIVertexUtils().GetBuffer(int(boxes * 3 + mesh.vertices.size() / 4 * copies));
  std::size_t vertexIndex = 0;
  for (std::size_t copy = 0; copy < copies; ++copy) {
    for (UiVertex vertex : mesh.vertices) {
      vertex.position = vertex.position + Vec3{offset.x, offset.y};
      buffer[vertexIndex++] = vertex;
    }
  }
  if (boxes) GenerateUnderline(buffer, vertexIndex);
  mesh.Clear();
  UIVertexUtils().AddUIVertexStream(mesh);
}

void ExtendText::PositionEmojs(const TextGenerator& layout) {
  const float unit = 1 / PixelsPerUnit();
  const int count = emojRoot ? std::min(int(emojTags.size()), emojRoot->ChildCount()) : 0;
  for (int i = 0; i < count; ++i) {
    const EmojTag& tag = emojTags[std::size_t(i)];
    const Ref<SceneObject> picture = emojRoot->Child(i);
    const bool shown = tag.charIndex < layout.shownCount;
    if (const Ref<Graphic> graphic = picture->Get<Graphic>()) graphic->CrossFadeAlpha(shown ? 1 : 0, 0);
    if (!shown) continue;
    const TextGenerator::Character& room = layout.characters[std::size_t(tag.charIndex)];
    const Vec2 place = (room.cursor + Vec2{room.width, room.width} * .5f) * unit + tag.emoj->offset;
    picture->SetLocalPosition({place.x, place.y, 0});
  }
}

// A box is as high as the font size, and begins below the base line, where the letters' room does.
void ExtendText::GenerateHrefHitBox(const TextGenerator& layout) {
  for (HrefTag& href : hrefTags) {
    if (href.endCharIndex > layout.shownCount) return;
    BoxLines(layout, href.beginCharIndex, href.endCharIndex, href.boxes,
             [&](std::size_t unit, const TextGenerator::Line& line) {
               const auto [cursor, width, pixels] = layout.characters[unit];
               const float below = font->LineHeight(pixels) - font->Ascent(pixels);
               return Area{cursor.x, line.base - below, width, float(pixels)};
             });
  }
}

void ExtendText::GenerateUnderline(Vertices vertexs, std::size_t& vertexIndex) {
  for (const HrefTag& href : hrefTags) {
    for (const Area& box : href.boxes) {
      GetUnderlineVerts(int(std::lround(box.height)));
      FillUnderline(box, vertexs, vertexIndex, 1 / PixelsPerUnit());
    }
  }
}

void ExtendText::GetUnderlineVerts(int pixels) {
  const Glyph glyph = font->Get(underline, pixels, IsBold());
  TextQuad{glyph.box, glyph.uv, {}}.Write(underlineVerts, 1);
}

// Writes the two halves of the glyph, with its middle column stretched between them.
void ExtendText::FillUnderline(Area box, Vertices vertexs, std::size_t& vertexIndex, float unit) const {
  const auto& [topLeft, topRight, bottomRight, bottomLeft] = underlineVerts;
  const float half = (topRight.position.x - topLeft.position.x) / 2;
  const float bottom = box.y - linkOffsetY + 1, top = bottom + topRight.position.y - bottomRight.position.y;
  const float stops[] = {box.x, box.x + half, box.MaxX() - half, box.MaxX()}, parts[] = {0, .5f, .5f, 1};
  const Color32 ink = QirMesh::RoundedToEven(linkUnderlineColor);
  const auto add = [&](int stop, float y, const UiVertex& left, const UiVertex& right) {
    vertexs[vertexIndex++] = {
        {stops[stop] * unit, y * unit, 0}, ink, left.uv + (right.uv - left.uv) * parts[stop], {}};
  };
  for (int quad = 0; quad < 3; ++quad) {
    add(quad, top, topLeft, topRight);
    add(quad + 1, top, topLeft, topRight);
    add(quad + 1, bottom, bottomLeft, bottomRight);
    add(quad, bottom, bottomLeft, bottomRight);
  }
}

DESCRIBE(ExtendText, LinkedLabel) {
  STATICS(fontAsset, drawNumber);
  FIELDS(emojDatabase, emojScale, emojRoot, textOffset, linkColor, linkUnderlineColor, linkOffsetY,
         richTextEx, test);
  LOCALS(onHrefClick, internalText);
  READ_ONLY(emojRoot, internalText);
  INTERFACES(LocalizationAsset::ILoadAction);
  PROPERTY(s_ColorRegex, s_ColorRegex, SetColorRegex);
  PROPERTY(OnHrefClick, OnHrefClick, SetOnHrefClick);
  PROPERTY(preferredWidth, PreferredWidth);
  PROPERTY(preferredHeight, PreferredHeight);
  METHODS(OnPointerClick);
}
