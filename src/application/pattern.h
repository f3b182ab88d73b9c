// A regular expression as scripts give it, over UTF-16 units. Players write what is searched, so a search
// that takes too many steps ends without a match.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

class Pattern {
 public:
  struct Match {
    std::size_t begin, end;
  };
  explicit Pattern(std::string_view expression);  // throws for a malformed one
  std::optional<Match> Find(std::u16string_view text, std::size_t from = 0) const;  // never an empty match

 private:
  struct Compiled;
  std::shared_ptr<const Compiled> compiled_;
};
