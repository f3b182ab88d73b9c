// Finds the game's own tags in a text, from left to right and each as short as it can be. Players write these
// texts: whatever they leave unclosed, the time grows only with the length, and nothing is allocated.
//   for (TagScanner tags(text, kForms); tags.Next();) Use(tags.before, tags.value);
#pragma once

#include <array>
#include <span>
#include <string_view>

// A tag is `open` VALUE >, followed by BODY `endTag` if it has an end tag. VALUE is never empty.
struct TagForm {
  enum class Value { Any, OnOneLine, Word };
  std::string_view open;
  Value value = Value::Any;
  std::string_view endTag = {};
};

class TagScanner {
 public:
  // One form or two, which begin with the same character. Both arguments must outlive the scanner.
  TagScanner(std::string_view text, std::span<const TagForm> forms) : text_(text), forms_(forms) {}

  bool Next();
  std::string_view Rest() const { return text_.substr(end_); }  // after the last tag that was found

  // The tag that Next found.
  const TagForm* form = nullptr;
  std::string_view before;  // the text since the previous tag
  std::string_view whole, value, body;

 private:
  // Where the last searches for a form ended; each is repeated only when the scan has passed that place.
  struct Ahead {
    std::size_t close = 0, forbidden = 0, endTag = 0;
  };
  bool Match(std::size_t at, const TagForm& tried, Ahead& ahead);

  std::string_view text_;
  std::span<const TagForm> forms_;
  std::array<Ahead, 2> ahead_;
  std::size_t end_ = 0;
};
