#include "application/pattern.h"

#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include <stdexcept>

#include "base/utf.h"

namespace {

template <auto free>
struct Freed {
  void operator()(auto* thing) const { free(thing); }
};
template <class T, auto free>
using Owned = std::unique_ptr<T, Freed<free>>;

PCRE2_SPTR Units(std::u16string_view text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

}  // namespace

struct Pattern::Compiled {
  Owned<pcre2_code, pcre2_code_free> code;
  Owned<pcre2_match_data, pcre2_match_data_free> found{pcre2_match_data_create(1, nullptr)};
  Owned<pcre2_match_context, pcre2_match_context_free> limits{pcre2_match_context_create(nullptr)};
};

Pattern::Pattern(std::string_view expression) {
  constexpr std::uint32_t kMostSteps = 10'000;  // a tenth of a millisecond
  const std::u16string units = platform::ToUtf16(expression);
  int error = 0;
  PCRE2_SIZE at = 0;
  auto made = std::make_shared<Compiled>();
  made->code.reset(
      pcre2_compile(Units(units), units.size(), PCRE2_UCP | PCRE2_ALT_BSUX, &error, &at, nullptr));
  if (!made->code) throw std::invalid_argument("not a regular expression: " + std::string(expression));
  pcre2_set_match_limit(made->limits.get(), kMostSteps);
  compiled_ = std::move(made);
}

std::optional<Pattern::Match> Pattern::Find(std::u16string_view text, std::size_t from) const {
  const auto& [code, found, limits] = *compiled_;
  if (pcre2_match(code.get(), Units(text), text.size(), from, PCRE2_NOTEMPTY, found.get(), limits.get()) < 0)
    return std::nullopt;
  const PCRE2_SIZE* ends = pcre2_get_ovector_pointer(found.get());
  return Match{ends[0], ends[1]};
}
