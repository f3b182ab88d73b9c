// Chat texts: their markers become tags and links, and a clicked link becomes a place. The texts are other
// players': only whole markers count, and anything else stays as it is.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/array.h"

namespace platform {
class Label;
}

// A shared thing, which stands as JSON before a text's first place.
struct LocalizationBaseShareData {
  int country = 0, country1 = 0, country2 = 0;
  std::string desc, otherStr;
  int stype = 0;
  std::string unionName;
};

namespace GameUtility {

// What stands between each `starSymbol` and the next `endSymbol`, which are taken literally.
std::vector<std::string> ReplaceRegax(std::string_view text, std::string_view starSymbol,
                                      std::string_view endSymbol);
std::string GetColorText(std::string_view str, std::string_view color);

std::string ChatStringReplace(std::string_view content);  // "[0]" to "[23]" become sprites
// "{localization:12-34}" becomes a link to "12,34". In a text that has one, the shared thing before it
// becomes its description, and "{share:words}" ends the text with those words.
std::string DecodeLocationText(std::string_view text);
// "{unionMsg:77,3}" is removed, and a link called `click` is appended. Without one nothing changes; one whose
// country is no number that fits stays as it is.
std::string DecodeUnionText(std::string_view text, std::string_view click, platform::Text& unionUid,
                            int& unionCountry);

// "12,34", also in brackets. `x` and `y` become -1 for a link that is no place, and keep their values for one
// with more or too long parts. Throws for a part that is no number.
void OnClickSpecFuntion(std::string_view link, int& x, int& y);

float CalcStingInLabelLength(std::string_view str, const platform::Label& text);  // in pixels, without tags

}  // namespace GameUtility
