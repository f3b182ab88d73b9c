// The two labels with emoji and links, and the scanner below them.
#include <random>
#include <regex>

#include "support/caught_log.h"
#include "ui/components/text/emoji_text.h"
#include "ui/components/text/extend_text.h"
#include "ui/components/text/tag_scanner.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

std::string TagSoup(std::mt19937& chance) {
  constexpr std::string_view kParts[] = {
      "<sprite=", "<url=", "</url>", "<ahref=", "</a>", "<quad", " size=40", "<b>", "</b>", "<",
      ">",        ">",     "a",      "7",       " ",    "\n",    "城",       "😀",  "\xE5", "<sprite=a>"};
  std::string soup;
  for (auto parts = chance() % 24; parts--;) soup += kParts[chance() % std::size(kParts)];
  return soup;
}

TEST(TagScanner, FindsWhatThePatternsWould) {
  using enum TagForm::Value;
  const std::pair<std::regex, std::vector<TagForm>> cases[] = {
      {std::regex(R"(<sprite=[^]+?>|<url=[^>\s]+>[^]*?</url>)"), {{"<sprite="}, {"<url=", Word, "</url>"}}},
      {std::regex("<quad.+?>"), {{"<quad", OnOneLine}}}};
  std::mt19937 chance(1);
  for (int round = 0; round < 1500; ++round) {
    const std::string soup = TagSoup(chance);
    for (const auto& [pattern, forms] : cases) {
      std::vector<std::string> found,
          wanted{std::sregex_token_iterator(soup.begin(), soup.end(), pattern), {}};
      for (TagScanner tags(soup, forms); tags.Next();) found.emplace_back(tags.whole);
      ASSERT_EQ(found, wanted) << soup;
    }
  }
}

class RichText : public WidgetStage {
 protected:
  RichText() {
    database->emojs = {{.name = "a", .spriteList = {SpriteOf(32, 24)}, .offset = {0, -32}},
                       {.name = "book", .spriteList = {SpriteOf(8, 20), SpriteOf(10, 8)}, .speed = 1}};
    label->emojDatabase = database;
    label->onHrefClick = faces->m_OnHrefClick = [this](std::string_view link) { clicked += link; };
    faces->m_EmojiData = Index("head\nx\t0\t1\t0\t0\t0.25\n\nx\t3\t1\t0.5\t0.25\t0.25\r\n");
    faces->raycastTarget = false;
  }
  ~RichText() override {
    EmojiText::Release();
    ExtendText::drawNumber = 1;
  }
  static Shared<TextAsset> Index(std::string_view text) {
    const auto asset = Make<TextAsset>();
    asset->bytes = text;
    return asset;
  }
  void TapAt(Vec2 pixelsFromMiddle) { Tap(100 + pixelsFromMiddle.x, 50 + pixelsFromMiddle.y); }

  Shared<EmojDatabase> database = Make<EmojDatabase>();
  Ref<ExtendText> label = Put<ExtendText>();
  Ref<EmojiText> faces = Put<EmojiText>();
  std::string clicked;
};

TEST_F(RichText, TagsAreRewritten) {
  const struct {
    std::string_view text, internal;
    int begin = -1, end = -1;
  } cases[] = {{"x<url=home>Hi</url>", "x<color=#0000ffff>Hi</color>", 18, 20},
               {"城😀<url=h>城😀</url>", "城😀<color=#0000ffff>城😀</color>", 20, 23},
               {"<url=h><color=#ff0000ff>Hi</color></url>", "<color=#ff0000ff>Hi</color>", 17, 19},
               {"<url=h><b>H</b>i<i></i></url>", "<b>H</b>i<i></i>", 3, 9},
               {"x<url=h><b></b></url>", "x<b></b>", 1, 1},
               {"<url=a b>Hi</url><sprite=b>", "<url=a b>Hi</url><sprite=b>"},
               {"<url=a　b>Hi</url>", "<url=a　b>Hi</url>"},
               {"ab<sprite=a>cd", "ab<quad color=#00000000 size=48>cd"},
               {"", ""}};
  label->emojScale = 1.5f;
  for (const auto& c : cases) {
    label->SetText(c.text);
    EXPECT_EQ(label->ShownText(), c.internal);
    ASSERT_EQ(label->HrefTags().size(), c.begin >= 0) << c.text;
    if (c.begin < 0) continue;
    EXPECT_EQ(label->HrefTags()[0].beginCharIndex, c.begin) << c.text;
    EXPECT_EQ(label->HrefTags()[0].endCharIndex, c.end) << c.text;
  }
  label->richTextEx = false;
  label->SetText("<sprite=a><url=h>Hi</url>");
  EXPECT_EQ(label->ShownText(), label->text);
}

TEST_F(RichText, PicturesLieInTheirRoomAndAreKeptForTheNextText) {
  label->SetText("<sprite=a>x<sprite=book>\n\n\n\n\n\n<sprite=a>");
  Frame();
  const auto picture = [&](int i) { return label->object->Child(i)->Get<Image>(); };
  EXPECT_EQ(picture(0)->object->LocalPosition(), (Vec3{-50 + 16, 50 - 16, 0}));
  EXPECT_EQ(picture(0)->object->Size(), (Vec2{32, 24}));
  EXPECT_NEAR(label->Layout().lines[0].height, 32, 1);
  EXPECT_EQ(picture(2)->Tint().a, 0) << "its line is cut off";
  for (const std::size_t frame : {1, 0}) {
    Frame(.25), Frame(.25), Frame(.25), Frame(.25);
    EXPECT_EQ(picture(1)->sprite, database->emojs[1].spriteList[frame]);
  }
  EXPECT_FALSE(picture(0)->object->Get<EmojImage>()->Enabled());

  label->SetText("<sprite=book>");
  ASSERT_EQ(label->object->ChildCount(), 3);
  EXPECT_TRUE(picture(0)->IsRunning() && !picture(1)->IsRunning() && !picture(2)->IsRunning());
  label->SetEnabled(false);
  EXPECT_FALSE(picture(0)->Enabled());
  label->SetEnabled(true);
  EXPECT_TRUE(picture(0)->Enabled());
  label->SetAsset(WhiteTexture().Get());
  EXPECT_EQ(label->ShownText(), "<sprite=book>");
}

TEST_F(RichText, AWrappedLinkIsUnderlinedAndClickedOnBothLines) {
  ExtendText::drawNumber = 2;
  label->SetText("<sprite=a><url=far>HHHH HHHHH</url>");
  const auto& vertices = Vertices(label);
  const auto boxes = label->HrefTags().at(0).boxes;
  ASSERT_EQ(boxes.size(), 2u);
  ASSERT_EQ(vertices.size(), 2 * 4 * 10 + 24u);
  EXPECT_EQ(vertices[4], vertices[44]);
  // The first line is as high as its picture; yet both underlines lie equally far below their letters.
  const float gap = vertices[7].position.y - vertices[83].position.y;
  EXPECT_TRUE(gap > 0 && gap < 10) << gap;
  EXPECT_NEAR(vertices[23].position.y - vertices[95].position.y, gap, .01);
  EXPECT_FLOAT_EQ(vertices[80].position.x, boxes[0].x);
  EXPECT_FLOAT_EQ(vertices[89].position.x, boxes[0].MaxX());
  EXPECT_EQ(vertices[84].uv, vertices[85].uv);

  for (const Vec2 point : {boxes[0].Center(), boxes[1].Center(), Vec2{-40, 35}, Vec2{0, -40}}) TapAt(point);
  EXPECT_EQ(clicked, "farfar");
  label->onHrefClick = [&](std::string_view link) {
    label->SetText("");
    label->onHrefClick = nullptr;
    clicked = link;
  };
  TapAt(boxes[1].Center());
  EXPECT_EQ(clicked, "far");
}

TEST_F(RichText, LinksAreAsLargeAsTheyAreDrawn) {
  const auto scaler = canvas->object->Add<CanvasScaler>();
  label->fontSize = 10;
  label->minSize = 5;
  label->maxSize = 30;
  const struct {
    std::string_view text;
    float factor;
    bool bestFit;
    float height;  // in pixels
  } cases[] = {{"<url=a>gh</url>", 1, false, 10},
               {"<url=a>gh</url>", 2, false, 20},
               {"<url=a>gh</url>", 1, true, 30},
               {"城<size=20><url=a>gh</url></size>", 1.5f, false, 30},
               {"<size=30>城</size><url=a>gh</url>", 1, false, 10}};
  for (const auto& c : cases) {
    scaler->scaleFactor = c.factor;
    label->bestFit = c.bestFit;
    label->SetText("");
    label->SetText(c.text);
    const auto& vertices = Vertices(label);
    const Area box = label->HrefTags().at(0).boxes.at(0);
    EXPECT_NEAR(box.height, c.height, .01f) << c.text;
    // The letters lie in the box, and the underline below their line.
    const std::size_t letters = vertices.size() - 12;
    const auto at = [&](std::size_t i) { return vertices[i].position.y * c.factor; };
    EXPECT_TRUE(at(letters - 5) >= box.y - 1 && at(letters - 4) <= box.MaxY() + 1) << c.text;
    EXPECT_LT(at(letters), at(letters - 1)) << c.text;
    clicked.clear();
    for (const float part : {.1f, .9f}) TapAt({box.Center().x, box.y + part * box.height});
    EXPECT_EQ(clicked, "aa") << c.text;
  }
}

TEST_F(RichText, FacesComeFromTheAtlasAndLinksStayOnTheirGlyphs) {
  EXPECT_EQ(EmojiText::DecodeFaceText("[3][12][33]4"), "<quad name=emoji (3)/><quad name=emoji (12)/>[33]4");
  faces->SetText("ab<ahref=p>Hi</a>");
  EXPECT_EQ(faces->ShownText(), "abHi");
  EXPECT_EQ(std::pair(faces->HrefInfos().at(0).startIndex, faces->HrefInfos()[0].endIndex), std::pair(8, 15));

  faces->raycastTarget = true;
  faces->SetText(EmojiText::DecodeFaceText("<ahref=p>城</a> [3][12]<ahref=q>H\nH</a>"));
  for (const float width : {100.f, 100.5f}) {  // the second has a rounding offset
    canvas->pixelPerfect = true;
    faces->object->SetRect({.sizeDelta = {width, 100}});
    const auto& vertices = Vertices(faces);
    ASSERT_EQ(vertices.size(), 20u);
    EXPECT_EQ(vertices[4].uv1, (Vec2{.5f + .25f / 128, .25f + .25f / 128}));
    EXPECT_EQ(vertices[10].uv1, (Vec2{.25f - .25f / 128, .25f - .25f / 128})) << "face 0 stands in";
    EXPECT_EQ(vertices[6].position - vertices[4].position, (Vec3{14, 14, 0}));
    EXPECT_EQ(vertices[4].position.x, std::round(vertices[4].position.x));
    EXPECT_EQ(vertices[4].color, Color32{});
    const auto& boxes = faces->HrefInfos().at(1).boxes;
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_EQ(boxes[0].Min(), (Vec2{vertices[15].position.x, vertices[15].position.y}));
    TapAt(boxes[1].Center());
  }
  EXPECT_EQ(clicked, "qq");
}

TEST_F(RichText, FaultsOfIndexAndDatabaseAreToldOnce) {
  const CaughtLog log;
  faces->m_EmojiData = Index("head\nshort\t1\nx\t3\t1\t0.5\t0\t0.5\nx\t3\t1\t0\t0\t0.5\n");
  database->emojs.push_back({.name = "a"});
  for (const std::string_view end : {"", "!"}) {
    faces->SetText(EmojiText::DecodeFaceText("[3][4][5]") += end);
    label->SetText(std::string("<sprite=a>") += end);
    EXPECT_GT(Vertices(faces).at(0).uv1.x, .5f);
    EXPECT_EQ(Vertices(faces).at(4).color.a, 0);
    EXPECT_EQ(label->EmojTags().at(0).emoj->Size(), (Vec2{32, 24}));
  }
  EXPECT_EQ(log.Count(LogKind::Error), 4) << log.Text();

  EmojiText::Release();
  faces->m_EmojiData = Index("head\nx\t3\t1\t0\t0\t0.5");
  faces->SetText(EmojiText::DecodeFaceText("[3]"));
  EXPECT_LT(Vertices(faces).at(0).uv1.x, .5f);
}

TEST_F(RichText, AnyTextCanBeShown) {
  const CaughtLog log;
  std::mt19937 chance(2);
  for (int round = 0; round < 1500; ++round) {
    const std::string soup = TagSoup(chance);
    label->SetText(soup);
    faces->SetText(soup);
    Frame();
    for (const auto& href : label->HrefTags())
      ASSERT_TRUE(0 <= href.beginCharIndex && href.endCharIndex <= int(label->Layout().quads.size())) << soup;
  }
  EXPECT_EQ(log.Text(), "");
}

TEST_F(RichText, NoTextMakesAPatternCostly) {
  const std::string usual = ExtendText::s_ColorRegex();
  ExtendText::SetColorRegex("(a+)+b");
  label->SetText("<url=h>" + std::string(5000, 'a') + "</url>");  // plain backtracking would never end
  EXPECT_EQ(label->HrefTags().size(), 1u);
  ExtendText::SetColorRegex(usual);
}

TEST_F(RichText, ScriptsUseThem) {
  Lua(R"(
    local words, name = New "ExtendText", New "EmojiText"
    words.text = "Hi"
    local width = words.preferredWidth
    words.text = "<url=a_long_link>Hi</url>"
    assert(width > 0 and words.preferredWidth == width and words.preferredHeight > 0)
    words.OnHrefClick, name.onHrefClick = print, print
    for text, pattern in pairs {["{x}Hi"] = "{.*?}", ["#fHi"] = "#[0-9a-f]|<b>", ["<b>Hi"] = "<.*?>"} do
      CS.ExtendText.s_ColorRegex = pattern
      words.text = "<url=a>" .. text .. "</url>"
      assert(words.internalText == text)
    end
    assert(not pcall(function() CS.ExtendText.s_ColorRegex = "(" end))
    CS.ExtendText.s_ColorRegex = "<.*?>"
    assert(CS.EmojiText.DecodeFaceText "[1]" == "<quad name=emoji (1)/>")
    CS.EmojiText.Release()

    local Tools = CS.ColorTools
    assert(Tools.HandlerTextAddColor(Tools.Qulity_Blue, "a") == "<color=#81cbff>a</color>")
    assert(Tools.HandlerTextAddColor(Tools.GemColor_Purple, "a") == "<color=#824d95>a</color>")
    assert(Tools.HandlerTextAddColor("123456", "a") == "<color=#123456>a</color>")
    assert(Tools.GetTextColor(CS.platform.Color(1, 0.001, 10 / 255)) == "<color=#ff010a>")
    for n = 0, 255 do assert(Tools.fTon(Tools.nTof(n)) == n) end)");
}

}  // namespace
