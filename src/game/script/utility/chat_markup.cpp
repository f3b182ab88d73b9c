/*
 * Turns the markers in chat texts into tags and links, and reads a clicked link back into
 * coordinates. Marker::ReplaceIn does the scanning for both places and unions, with a callback
 * that decides what replaces each marker. DecodeLocationText handles the shared JSON first, then
 * the places, then the "{share:" ending. Its links have the form "12,34", which OnClickSpecFuntion
 * takes apart again. Nothing is kept between calls.
 */
#include "game/script/utility/chat_markup.h"

#include <algorithm>
#include <optional>

#include "base/hotfix.h"
#include "base/json.h"
#include "base/methods.h"
#include "core/ascii.h"
#include "core/log.h"
#include "platform/canvas/label.h"

using namespace platform;
using TolvekCore::Replace, TolvekCore::Split;

DESCRIBE(LocalizationBaseShareData) { FIELDS(country, country1, country2, desc, otherStr, stype, unionName); }

namespace GameUtility {
namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Cuts the leading digits off `text` and returns them, or an empty view if there are none. The
// result points into the caller's characters and is valid only as long as they are.
std::string_view TakeDigits(std::string_view& text) {
  const auto digits = text.substr(0, std::size_t(std::ranges::find_if_not(text, IsDigit) - text.begin()));
  text.remove_prefix(digits.size());
  return digits;
}

bool Take(std::string_view& text, char wanted) {
  if (!text.starts_with(wanted)) return false;
  text.remove_prefix(1);
  return true;
}

int Integer(std::string_view text) {
  if (const auto number = TolvekCore::ParseNumber<int>(text)) return *number;
  throw std::invalid_argument("not an integer: " + std::string(text));
}

std::string Link(std::string_view target, std::string_view color) {  // shows its target as text
  return "<ahref=" + std::string(target) + ">" + GetColorText(target, color) + "</a>";
}

// Markers in a text: an opening, two numbers with a sign between them, and "}".
struct Marker {
  std::string_view opening;
  char between;

  // Replaces each marker by with(first, second), or keeps it when that returns nothing.
  template <class F>
  std::string ReplaceIn(std::string_view text, F with) const {
    // After a broken marker only its opening is copied and the search goes on right behind it, so
    // a whole marker inside a broken one is still found. In "{localization:1{localization:2-3}"
    // the first opening and the "1" stay, and the rest is replaced.
    std::string out;
    for (std::size_t at; (at = text.find(opening)) != text.npos;) {
      out += text.substr(0, at);
      text.remove_prefix(at + opening.size());
      // The scan runs on a copy; `text` moves past the marker only once it has been replaced.
      std::string_view rest = text;
      // The order of these two matters, since each TakeDigits moves `rest` forward.
      const std::string_view first = TakeDigits(rest), second = Take(rest, between) ? TakeDigits(rest) : "";
      std::optional<std::string> instead;
      if (!first.empty() && !second.empty() && Take(rest, '}')) instead = with(first, second);
      if (instead) {
        out += *instead;
        text = rest;
      } else {
        out += opening;
      }
    }
    return out += text;
  }
};
constexpr Marker kPlace{"{localization:", '-'}, kUnion{"{unionMsg:", ','};

bool HasPlaceInAnyCase(std::string_view text) {
  // Lowering ASCII letters keeps the length, so a shorter result means that at least one whole
  // marker was removed.
  return kPlace.ReplaceIn(TolvekCore::AsciiLower(text), [](auto, auto) { return ""; }).size() != text.size();
}

// What stands before the first place. Its length is measured without leading white space, but its characters
// include that.
std::string SharePrefix(std::string_view text) {
  const std::string_view trimmed = TolvekCore::Trim(text);
  const std::size_t at = trimmed.find(kPlace.opening);
  return at == trimmed.npos ? "" : ToUtf8(ToUtf16(text).substr(0, Utf16Length(trimmed.substr(0, at))));
}

std::optional<LocalizationBaseShareData> ReadShare(std::string_view prefix) {
  // These cheap tests sort out ordinary texts before the JSON is parsed. They also refuse an empty
  // prefix.
  const auto has = [&](std::string_view word) { return prefix.find(word) != prefix.npos; };
  if (!has("stype") || !has("desc") || !TolvekCore::Trim(prefix).starts_with('{')) return {};
  try {
    return FromJson<LocalizationBaseShareData>(prefix);
  } catch (const JsonError&) {  // it is a player's own words
    return {};
  }
}

std::string Description(const LocalizationBaseShareData& share) {
  constexpr int kWithUnion = 6;
  // For stype 6 the union's name follows in brackets, as in "[AB]"; without a name the brackets
  // are left out as well. Both forms include a space, which keeps the description apart from the
  // link behind it.
  if (share.stype != kWithUnion) return GetColorText(share.desc + " ", "#c1b28e");
  const std::string name =
      share.unionName.empty() ? "" : GetColorText("[" + share.unionName + "]", "#c1b28e");
  return GetColorText(share.desc, "#81CBFF") + name + " ";
}

bool IsWide(char16_t unit) {
  // CJK ideographs, their compatibility forms and the ideographic space, which are guessed at the
  // full font size.
  return (unit >= 0x4E00 && unit <= 0x9FA5) || (unit >= 0xF900 && unit <= 0xFA2D) || unit == 0x3000;
}

}  // namespace

std::vector<std::string> ReplaceRegax(std::string_view text, std::string_view starSymbol,
                                      std::string_view endSymbol) {
  const std::vector<std::string_view> pieces = Split(text, starSymbol);
  std::vector<std::string> found;
  // The first piece stood before any `starSymbol`, so it is skipped; this relies on Split
  // returning at least one piece. From "a{share:x}b{share:y" the pieces are "a", "x}b" and "y",
  // and only "x" is found, since "y" has no end.
  for (const std::string_view piece : std::span(pieces).subspan(1))
    if (const std::size_t end = piece.find(endSymbol); end != piece.npos)
      found.emplace_back(piece.substr(0, end));
  return found;
}

std::string GetColorText(std::string_view str, std::string_view color) {
  return "<color=" + std::string(color) + ">" + std::string(str) + "</color>";
}

std::string ChatStringReplace(std::string_view content) {
  HOTFIX(content);
  std::string out;
  for (std::size_t at; (at = content.find('[')) != content.npos;) {
    out += content.substr(0, at);
    content.remove_prefix(at + 1);
    std::string_view rest = content;
    const std::string_view number = TakeDigits(rest);
    // Comparing as text works because both sides have two digits. "[5]" and "[23]" are known,
    // while "[05]" and "[24]" stay as they are.
    const bool known = number.size() == 1 || (number.size() == 2 && number >= "10" && number <= "23");
    if (known && Take(rest, ']')) {
      out += "<sprite=" + std::string(number) + ">";
      content = rest;
    } else {
      // Only the bracket is copied, and the search resumes behind it, so "[[5]" becomes "[" and
      // the sprite 5.
      out += '[';
    }
  }
  return out += content;
}

std::string DecodeLocationText(std::string_view text) {
  HOTFIX(text);
  std::string out(text);
  if (!HasPlaceInAnyCase(text)) return out;
  const std::string prefix = SharePrefix(text);
  // Done before the links are made, while the text still contains the prefix as it was read.
  // ReadShare never accepts an empty prefix, so Replace has something to look for.
  if (const auto share = ReadShare(prefix)) out = Replace(text, prefix, Description(*share));
  out = kPlace.ReplaceIn(out, [](std::string_view x, std::string_view y) {
    return Link(std::string(x) + "," + std::string(y), "green");
  });
  const std::vector<std::string> shared = ReplaceRegax(out, "{share:", "}");
  // "a{share:b}c" becomes "ab": what follows the marker is dropped. Without a marker, find gives
  // npos and substr keeps everything.
  return out.substr(0, out.find("{share:")) + (shared.empty() ? "" : shared[0]);
}

std::string DecodeUnionText(std::string_view text, std::string_view click, Text& unionUid,
                            int& unionCountry) {
  HOTFIX(text, click, unionUid, unionCountry);
  std::string_view uid;
  const std::string rest = kUnion.ReplaceIn(
      text, [&](std::string_view first, std::string_view second) -> std::optional<std::string> {
        const auto country = TolvekCore::ParseNumber<int>(second);
        // Returning nothing makes ReplaceIn keep the marker as it stands.
        if (!country) return std::nullopt;
        // The first valid marker wins; later ones are removed but change neither value. An empty
        // uid can serve as the sign for "none yet" because ReplaceIn passes only non-empty digits.
        if (uid.empty()) uid = first, unionCountry = *country;
        return "";
      });
  // Without a valid marker both outputs keep their values.
  if (uid.empty()) return rest;
  unionUid = uid;
  return rest + " " + Link(click, "#73fb3e");
}

void OnClickSpecFuntion(std::string_view link, int& x, int& y) {
  HOTFIX(link, x, y);
  constexpr std::size_t kLongest = 4;
  // Full-width commas and brackets are accepted too: "（12，34）" becomes "12,34".
  std::string bare = Replace(link, "，", ",");
  for (const char* bracket : {"（", "）", "(", ")"}) bare = Replace(bare, bracket, "");
  const std::vector<std::string_view> parts = Split(bare, ",");
  const auto digitsMeet = [](std::string_view a, std::string_view b) {
    return !a.empty() && !b.empty() && IsDigit(a.back()) && IsDigit(b.front());
  };
  // A place needs a digit directly on both sides of some comma. "12,34" passes; "hello" and "a,b"
  // set both values to -1.
  if (std::ranges::adjacent_find(parts, digitsMeet) == parts.end()) return void(x = y = -1);
  if (parts.size() != 2) return;
  if (Utf16Length(parts[0]) > kLongest || Utf16Length(parts[1]) > kLongest)
    return TolvekCore::Log::Warning("The localization is not available!");
  // Parts such as "a1" pass the test above by their last character, so Integer can still throw
  // here.
  x = Integer(parts[0]);
  y = Integer(parts[1]);
}

float CalcStingInLabelLength(std::string_view str, const Label& text) {
  HOTFIX(str, text);
  const int size = InRange(text.fontSize, {0, 500}, "fontSize");
  float width = 0;
  bool inTag = false;
  for (const char16_t unit : ToUtf16(str)) {
    if (unit == '<' || unit == '>') {
      // Everything from "<" to the next ">" has no width, and neither have the two signs
      // themselves.
      inTag = unit == '<';
    } else if (!inTag) {
      const float guess = IsWide(unit) ? float(size) : float(size) / 2;
      // The font's own advance is used where it has the character. Otherwise, at size 20, a wide
      // character counts 20 and any other 10.
      width += size > 0 && text.font && text.font->Has(unit) ? text.font->Advance(unit, size, text.IsBold())
                                                             : guess;
    }
  }
  return width;
}

DESCRIBE_NAMESPACE(GameUtility) {
  FUNCTIONS(ChatStringReplace, DecodeLocationText, DecodeUnionText, OnClickSpecFuntion,
            CalcStingInLabelLength);
}

}  // namespace GameUtility
