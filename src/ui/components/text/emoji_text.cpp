#include "ui/components/text/emoji_text.h"

#include <fmt/format.h>

#include "base/methods.h"
#include "core/text.h"
#include "ui/components/text/tag_scanner.h"

using namespace platform;

namespace {

constexpr TagForm s_HrefRegex[] = {{"<ahref=", TagForm::Value::Word, "</a>"}};
constexpr TagForm kQuad[] = {{"<quad", TagForm::Value::OnOneLine}};

bool toldOfMissingFace = false;

std::string_view FirstNumberIn(std::string_view text) {
  constexpr std::string_view kDigits = "0123456789";
  text.remove_prefix(std::min(text.find_first_of(kDigits), text.size()));
  return text.substr(0, text.find_first_not_of(kDigits));
}

std::optional<EmojiText::EmojiInfo> ReadFace(const std::vector<std::string_view>& columns) {
  if (columns.size() < 6) return std::nullopt;
  const auto number = [&](std::size_t column) { return TolvekCore::ParseNumber<float>(columns[column]); };
  const auto x = number(3), y = number(4), size = number(5);
  if (!x || !y || !size) return std::nullopt;
  return EmojiText::EmojiInfo{*x, *y, *size};
}

}  // namespace

std::optional<EmojiText::Index> EmojiText::EmojiIndex;
EmojiText::Builder EmojiText::s_TextBuilder;

std::string EmojiText::DecodeFaceText(std::string_view text) {
  constexpr std::size_t kFaces = 33;
  while (m_nFaceNameList.size() < kFaces)
    m_nFaceNameList.push_back(fmt::format("[{}]", m_nFaceNameList.size()));
  std::string decoded(text);
  for (std::size_t face = 0; face < kFaces; ++face) {
    if (decoded.find(m_nFaceNameList[face]) == decoded.npos) continue;
    decoded = TolvekCore::Replace(decoded, m_nFaceNameList[face], fmt::format(m_strFace_ReplaceText, face));
  }
  return decoded;
}

void EmojiText::Release() {
  EmojiIndex.reset();
  m_nFaceNameList.clear();
  toldOfMissingFace = false;
}

// ---- links ----

void EmojiText::SetVerticesDirty() {
  Label::SetVerticesDirty();
  m_OutputText = GetOutputText(text);
}

std::string EmojiText::GetOutputText(std::string_view outputText) {
  s_TextBuilder.Clear();
  m_HrefInfos.clear();
  TagScanner tags(outputText, s_HrefRegex);
  while (tags.Next()) {
    s_TextBuilder.Append(tags.before);
    const int start = s_TextBuilder.length;
    s_TextBuilder.Append(tags.body);
    m_HrefInfos.push_back({4 * start, 4 * s_TextBuilder.length - 1, std::string(tags.value)});
  }
  s_TextBuilder.Append(tags.Rest());
  return s_TextBuilder.text;
}

void EmojiText::HrefInfosIndexAdjust(int imgIndex) {
  for (HrefInfo& href : m_HrefInfos)
    if (href.startIndex > imgIndex) href.startIndex -= 8, href.endIndex -= 8;
}

void EmojiText::OnPointerClick(PointerEventData& eventData) {
  Click(eventData, 1, m_HrefInfos, &HrefInfo::name, m_OnHrefClick);
}

// ---- faces ----

void EmojiText::ReadIndex() {
  emojiContent = std::string_view(m_EmojiData->bytes);
  EmojiIndex.emplace();
  const std::vector<std::string_view> lines = TolvekCore::Split(emojiContent, "\n");
  for (std::size_t i = 1; i < lines.size(); ++i) {
    if (TolvekCore::Trim(lines[i]).empty()) continue;
    const std::vector<std::string_view> columns = TolvekCore::Split(lines[i], "\t");
    const std::optional<EmojiInfo> face = ReadFace(columns);
    if (face && EmojiIndex->emplace(columns[1], *face).second) continue;
    LogError(fmt::format("EmojiText: line {} of {} {}", i + 1, m_EmojiData->name,
                         face ? "repeats a key" : "gives no face"));
  }
}

std::optional<EmojiText::EmojiInfo> EmojiText::FindFace(std::string_view tag) {
  for (const std::string_view key : {FirstNumberIn(tag), std::string_view("0")}) {
    if (!EmojiIndex) break;
    const auto found = EmojiIndex->find(key);
    if (found == EmojiIndex->end()) continue;
    EmojiInfo face = found->second;
    face.len = int(Utf16Length(tag));
    return face;
  }
  if (!std::exchange(toldOfMissingFace, true))
    LogError(EmojiIndex ? "EmojiText: the index has no face 0" : "EmojiText: there is no index of faces");
  return std::nullopt;
}

void EmojiText::Populate(UiMesh& mesh) {
  if (!EmojiIndex && m_EmojiData) ReadIndex();
  const TextGenerator& layout = Layout();
  layout.Fill(mesh);
  if (richText) DrawFaces(layout, mesh);
  const Vec2 offset = TakeRoundingOffset();
  for (UiVertex& vertex : mesh.vertices) vertex.position = vertex.position + Vec3{offset.x, offset.y};

  const float scale = 1 / PixelsPerUnit();
  const auto glyph = [&](std::size_t unit, const TextGenerator::Line&) {
    const Area& box = layout.quads[unit].box;
    return AreaBetween(box.Min() * scale + offset, box.Max() * scale + offset);
  };
  for (HrefInfo& href : m_HrefInfos)
    BoxLines(layout, href.startIndex / 4, (href.endIndex + 1) / 4, href.boxes, glyph);
}

// The layout has a quad for each UTF-16 unit, the mesh only for visible ones.
void EmojiText::DrawFaces(const TextGenerator& layout, UiMesh& mesh) const {
  std::size_t unit = 0, counted = 0, seen = 0;
  for (TagScanner tags(m_OutputText, kQuad); tags.Next(); unit += Utf16Length(tags.whole)) {
    unit += Utf16Length(tags.before);
    if (unit >= layout.quads.size()) return;
    for (; counted < unit; ++counted) seen += !layout.quads[counted].IsEmpty();
    const TextQuad& room = layout.quads[unit];
    if (room.IsEmpty() || !room.uv.IsEmpty()) continue;  // cut off, or no tag to the layout
    if (const auto face = FindFace(tags.whole)) DrawFace(*face, &mesh.vertices[4 * seen]);
  }
}

void EmojiText::DrawFace(const EmojiInfo& face, UiVertex* corners) const {
  constexpr Vec2 kCorners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  const Vec3 origin = corners[3].position + Vec3{0, m_EmojiHeightOffset};
  const float side = corners[0].position.y - corners[3].position.y;
  const float edge = face.size / 128;  // keeps its neighbours in the atlas out
  const Color32 white{.a = ToColor32(color).a};
  for (const Vec2 corner : kCorners) {
    const Vec2 inAtlas = Vec2{face.x + edge, face.y + edge} + corner * (face.size - 2 * edge);
    *corners++ = {origin + Vec3{corner.x, corner.y} * side, white, {}, inAtlas};
  }
}

DESCRIBE(EmojiText, LinkedLabel) {
  FIELDS(m_EmojiData, m_EmojiHeightOffset);
  LOCALS(emojiContent);
  PROPERTY(onHrefClick, onHrefClick, SetOnHrefClick);
  METHODS(DecodeFaceText, Release, OnPointerClick);
}
