#include "ui/components/text/tag_scanner.h"

#include "core/text.h"

namespace {

constexpr std::size_t kNone = std::string_view::npos;

std::size_t FindWhiteSpace(std::string_view text, std::size_t at) {
  while (at < text.size()) {
    const std::size_t here = at;
    if (text[at] > ' ' && text[at] < 127)
      ++at;
    else if (TolvekCore::IsWhiteSpace(platform::NextCodePoint(text, at)))
      return here;
  }
  return kNone;
}

}  // namespace

bool TagScanner::Next() {
  const char first = forms_[0].open[0];
  for (std::size_t at = text_.find(first, end_); at != kNone; at = text_.find(first, at + 1)) {
    for (std::size_t i = 0; i < forms_.size(); ++i)
      if (Match(at, forms_[i], ahead_.at(i))) return true;
  }
  return false;
}

bool TagScanner::Match(std::size_t at, const TagForm& tried, Ahead& ahead) {
  using enum TagForm::Value;
  if (!text_.substr(at).starts_with(tried.open)) return false;
  const std::size_t from = at + tried.open.size();
  const std::size_t earliest = from + (tried.value != Word);  // others may begin with the closing mark
  if (ahead.close < earliest) ahead.close = text_.find('>', earliest);
  if (ahead.close == kNone || (tried.value == Word && ahead.close == from)) return false;

  if (tried.value == Word || tried.value == OnOneLine) {
    if (ahead.forbidden < from)
      ahead.forbidden = tried.value == Word ? FindWhiteSpace(text_, from) : text_.find('\n', from);
    if (ahead.forbidden < ahead.close) return false;
  }

  const std::size_t behind = ahead.close + 1;
  if (ahead.endTag < behind) ahead.endTag = text_.find(tried.endTag, behind);  // an empty one matches at once
  if (ahead.endTag == kNone) return false;

  form = &tried;
  before = text_.substr(end_, at - end_);
  value = text_.substr(from, ahead.close - from);
  body = text_.substr(behind, ahead.endTag - behind);
  end_ = ahead.endTag + tried.endTag.size();
  whole = text_.substr(at, end_ - at);
  return true;
}
