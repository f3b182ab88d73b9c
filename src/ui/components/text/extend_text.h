// The label of chat lines and notices. Beside the usual tags it knows two of its own:
//   <sprite=smile>           an emoji of its database, shown by a child object; unknown ones stay as written
//   <url=map:3,4>here</url>  a link: coloured, underlined, and passed to onHrefClick when it is clicked
// The tags are rewritten whenever the vertices are marked dirty; pictures and boxes are placed with the next
// mesh.
#pragma once

#include "application/localization.h"
#include "ui/components/text/emoj.h"
#include "ui/components/text/linked_label.h"

class UIVertexObject;

class ExtendText : public LinkedLabel, public LocalizationAsset::ILoadAction {
 public:
  using HrefClickedEvent = LinkEvent;
  // Indexes count UTF-16 units of the internal text.
  struct EmojTag {
    int charIndex;  // of the <quad> that leaves room for it
    std::shared_ptr<const Emoj> emoj;
  };
  struct HrefTag {
    int beginCharIndex, endCharIndex;  // its first visible unit, and the one after its last
    std::string desc, link;  // the text between the tags, and the address in the first
    Boxes boxes = {};  // one for each line, in pixels
  };

  static inline platform::Shared<platform::Font> fontAsset;  // those created from now on take it
  static inline int drawNumber = 1;  // how often the characters are drawn, in meshes built from now on
  // What counts as a tag within a link: a regular expression, whose dots match line breaks too.
  static std::string s_ColorRegex();
  static void SetColorRegex(std::string value);  // throws for a malformed one

  platform::Shared<EmojDatabase> emojDatabase;
  float emojScale = 1;
  platform::Ref<platform::SceneObject> emojRoot;  // null: its own object. All children there are its pictures
  platform::Vec2 textOffset;  // moves the characters alone
  platform::Color linkColor{0, 0, 1, 1};  // for links without tags of their own
  platform::Color linkUnderlineColor{0, 0, 1, 1};
  float linkOffsetY = 3;  // the underline lies one pixel less than this below a link's box
  bool richTextEx = true;  // false: a plain label
  HrefClickedEvent onHrefClick;
  int test = 0;  // only scripts use it

  const std::string& ShownText() const override { return internalText; }
  const std::vector<EmojTag>& EmojTags() const { return emojTags; }
  const std::vector<HrefTag>& HrefTags() const { return hrefTags; }

  void SetVerticesDirty() override;
  platform::Shared<platform::Material> DefaultMaterial() const override;
  void OnPointerClick(platform::PointerEventData& eventData) override;

  platform::Ref<platform::Object> asset() const override { return emojDatabase.Get(); }
  void SetAsset(platform::Ref<platform::Object> value) override;

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override {
    LinkedLabel::OnDisable();
    SetEnableChild(false);
  }

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  friend void Describe(platform::Describer<ExtendText>);
  using Vertices = std::span<platform::UiVertex>;
  static constexpr char32_t underline = '_';
  static UIVertexObject& UIVertexUtils();

  HrefClickedEvent OnHrefClick() const { return onHrefClick; }
  void SetOnHrefClick(HrefClickedEvent value) { onHrefClick = std::move(value); }
  void ForceRichTextAndAlignByGeometry();
  void SetEnableChild(bool enable);

  void ProcessText(std::string_view source);
  void AppendEmoj(std::string_view name, std::string_view tag);
  void AppendHref(std::string_view link, std::string_view desc);
  void GenerateEmojs();

  void PositionEmojs(const platform::TextGenerator& layout);
  void GenerateHrefHitBox(const platform::TextGenerator& layout);
  void GenerateUnderline(Vertices vertexs, std::size_t& vertexIndex);
  void GetUnderlineVerts(int pixels);
  void FillUnderline(platform::Area box, Vertices vertexs, std::size_t& vertexIndex, float unit) const;

  static Builder stringBuilder;
  std::string internalText;
  std::vector<EmojTag> emojTags;
  std::vector<HrefTag> hrefTags;
  platform::UiVertex underlineVerts[4];
};
