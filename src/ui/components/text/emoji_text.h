// The older label with faces and links. Faces need no objects: each <quad> with a number becomes a square of
// the label's own mesh, whose second texture coordinates lie in the atlas of its material ("UI/Faces").
//   <ahref=home>here</a>  a link, passed to onHrefClick when it is clicked
#pragma once

#include <map>

#include "platform/assets/data_assets.h"
#include "ui/components/text/linked_label.h"

class EmojiText : public LinkedLabel {
 public:
  using HrefClickEvent = LinkEvent;
  struct EmojiInfo {
    float x = 0, y = 0, size = 0;  // its square in the atlas: the lower left corner, and the side
    int len = 0;  // length of its tag
  };
  struct HrefInfo {
    int startIndex, endIndex;  // its first and last vertex, counting four for each unit of the output text
    std::string name;
    Boxes boxes = {};  // round its glyphs, one for each line
  };

  // The index of the atlas: a header, then lines of tab-separated columns, with the key in the second and x,
  // y and size in the fourth to sixth. The first label that has one reads it for all. Key "0" stands in for
  // unknown ones.
  platform::Shared<platform::TextAsset> m_EmojiData;
  float m_EmojiHeightOffset = 0;
  std::string emojiContent;  // set only in the label that read it
  HrefClickEvent m_OnHrefClick;

  static std::string DecodeFaceText(std::string_view text);  // "[0]" to "[32]" become faces
  static void Release();  // the index will be read again

  const std::string& ShownText() const override { return m_OutputText; }
  const std::vector<HrefInfo>& HrefInfos() const { return m_HrefInfos; }
  void HrefInfosIndexAdjust(int imgIndex);  // moves the links that begin after this vertex two units back

  void SetVerticesDirty() override;
  void OnPointerClick(platform::PointerEventData& eventData) override;

 protected:
  virtual std::string GetOutputText(std::string_view outputText);  // drops the links' tags; records the links
  void Populate(platform::UiMesh& mesh) override;

 private:
  friend void Describe(platform::Describer<EmojiText>);
  using Index = std::map<std::string, EmojiInfo, std::less<>>;
  static constexpr std::string_view m_strFace_ReplaceText = "<quad name=emoji ({0})/>";

  HrefClickEvent onHrefClick() const { return m_OnHrefClick; }
  void SetOnHrefClick(HrefClickEvent value) { m_OnHrefClick = std::move(value); }
  void ReadIndex();
  static std::optional<EmojiInfo> FindFace(std::string_view tag);
  void DrawFaces(const platform::TextGenerator& layout, platform::UiMesh& mesh) const;
  void DrawFace(const EmojiInfo& face, platform::UiVertex* corners) const;

  static std::optional<Index> EmojiIndex;
  static inline std::vector<std::string> m_nFaceNameList;
  static Builder s_TextBuilder;
  std::string m_OutputText;
  std::vector<HrefInfo> m_HrefInfos;
};
