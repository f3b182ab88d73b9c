/*
 * Replaces the values of secret keys by a fixed text, both in text for the log and in Lua source.
 * Masker goes through its text once: it reads a run of key characters, and a `=` behind it leads
 * to Field, anything else to Member, which looks for a quoted JSON key. `taken_` marks how far the
 * input has been copied or replaced; Hide copies up to a value and moves the mark behind it, and
 * the rest is added at the end. LeaveOut works the same way on Lua entries that begin with a
 * quoted key.
 */
#include "base/secrets.h"

#include <algorithm>
#include <cctype>
#include <charconv>

namespace {

// Both return the place after what begins at `at`.
std::size_t SkipText(std::string_view source, std::size_t at) {
  // A backslash takes the next character with it, so an escaped quote does not end the text. Text
  // that is never closed reaches to the end of the source.
  for (++at; at < source.size() && source[at] != '"'; ++at) at += source[at] == '\\';
  return std::min(at + 1, source.size());
}
std::size_t SkipExpression(std::string_view source, std::size_t at) {
  for (int depth = 0; at < source.size();) {
    const char c = source[at];
    // Only a comma or brace outside inner tables ends the expression. Quoted texts are skipped
    // whole, so those within them don't count.
    if (depth == 0 && (c == ',' || c == '}')) break;
    depth += (c == '{') - (c == '}');
    at = c == '"' ? SkipText(source, at) : at + 1;
  }
  return at;
}

// Turns npos, for nothing found, into the end of the text, which substr accepts.
std::size_t Within(std::string_view text, std::size_t at) { return std::min(at, text.size()); }
std::size_t SkipSpace(std::string_view text, std::size_t at) {
  return Within(text, text.find_first_not_of(" \t\r\n", at));
}
std::size_t Backslashes(std::string_view text, std::size_t at) {
  return Within(text, text.find_first_not_of('\\', at)) - at;
}
bool InKey(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-'; }

// `quote` is " in plain JSON, \" in JSON inside a text, and so on at each further level.
std::size_t SkipJsonText(std::string_view text, std::size_t at, std::string_view quote) {
  for (at += quote.size(); at < text.size(); ++at) {
    const std::size_t run = Backslashes(text, at);
    at += run;
    // A closing quote has quote.size() - 1 backslashes of its own, and each escaped backslash
    // before it adds twice quote.size(). For \" that makes 1 or 5 backslashes, while 3 belong to a
    // quote inside the text.
    if (text.substr(at).starts_with('"') && run % (2 * quote.size()) == quote.size() - 1) return at + 1;
  }
  return text.size();
}
std::size_t SkipJsonValue(std::string_view text, std::size_t at, std::string_view quote) {
  for (int depth = 0; at < text.size();) {
    const char c = text[at];
    if (depth == 0 && (c == ',' || c == '}' || c == ']')) break;
    depth += (c == '{' || c == '[') - (c == '}' || c == ']');
    // Texts are skipped whole, as a bracket or comma inside one must not end the value.
    at = text.substr(at).starts_with(quote) ? SkipJsonText(text, at, quote) : at + 1;
  }
  return at;
}

constexpr std::string_view kJsonAmpersand = "\\u0026";

std::size_t SkipFormValue(std::string_view text, std::size_t at) {
  // A backslash ends the value only if its run leads to a quote or forms an escaped ampersand;
  // otherwise it belongs to the value and the search goes on behind the run.
  while ((at = Within(text, text.find_first_of("&\" \t\r\n\\", at))) < text.size() && text[at] == '\\') {
    const std::size_t behind = at + Backslashes(text, at);
    if (text.substr(behind).starts_with('"') || text.substr(behind - 1).starts_with(kJsonAmpersand)) break;
    at = behind;
  }
  return at;
}

std::string PercentDecoded(std::string_view text) {
  std::string plain;
  for (std::size_t at = 0; at < text.size(); ++at) {
    const char* digits = text.data() + at + 1;
    unsigned char byte = 0;
    // Both digits must be there and be read: "%41" becomes "A", while "%4g" and a "%" near the end
    // stay as they are.
    const bool coded = text[at] == '%' && at + 2 < text.size() &&
                       std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
    plain += coded ? char(byte) : text[at] == '+' ? ' ' : text[at];
    at += coded ? 2 : 0;
  }
  return plain;
}

// Holds only a view, so the text must outlive the Masker.
class Masker {
 public:
  Masker(std::string_view text, int decodings) : text_(text), decodings_(decodings) {}

  std::string Run() {
    while (at_ < text_.size()) {
      const std::size_t begin = at_;
      while (at_ < text_.size() && InKey(text_[at_])) ++at_;
      const std::string_view key = text_.substr(begin, at_ - begin);
      // An escaped ampersand is skipped as one piece, or its "u0026" would be read as the
      // beginning of the next key.
      if (key.empty())
        at_ += text_.substr(at_).starts_with(kJsonAmpersand) ? kJsonAmpersand.size() : 1;
      else if (text_.substr(at_).starts_with('='))
        Field(key);
      else
        Member(key);
    }
    return out_.append(text_, taken_);
  }

 private:
  void Member(std::string_view key) {
    // The backslashes before the key's closing quote show how deep the JSON is nested, and the
    // value's own quotes are matched at that depth. If the key is not secret, `at_` stays before
    // the value, so keys inside it are still searched.
    const std::string_view quote = text_.substr(at_, Backslashes(text_, at_) + 1);
    if (!quote.ends_with('"')) return;
    const std::size_t colon = SkipSpace(text_, at_ + quote.size());
    if (!text_.substr(colon).starts_with(':') || !Secrets::IsSecret(key)) return;
    const std::size_t value = SkipSpace(text_, colon + 1);
    Hide(value, SkipJsonValue(text_, value, quote), quote);
  }

  void Field(std::string_view key) {
    // Run has seen the `=` right behind the key, so the view that is one character longer than the
    // key stays inside the text.
    const std::size_t value = ++at_;
    // A key listed as "name=" is secret only in forms.
    if (Secrets::IsSecret(key) || Secrets::IsSecret({key.data(), key.size() + 1}))
      return Hide(value, SkipFormValue(text_, value));
    if (value <= decodedUntil_) return;  // inside a value that was searched already
    // Remembering the end keeps a long value with many `=` from being decoded again at each of
    // them.
    decodedUntil_ = SkipFormValue(text_, value);
    if (HoldsSecret(text_.substr(value, decodedUntil_ - value))) Hide(value, decodedUntil_);
  }

  // A field may hold percent-encoded JSON or another address.
  bool HoldsSecret(std::string_view encoded) const {
    // Without a percent sign there is nothing to decode, and Run goes through the value anyway.
    // The count falls by one at each level, which ends the recursion.
    if (decodings_ == 0 || encoded.find('%') == encoded.npos) return false;
    const std::string plain = PercentDecoded(encoded);
    // The masked copy is thrown away; a difference alone tells that a secret was found. For
    // example, data=%7B%22a%22%3A1%7D is searched as {"a":1}, and if "a" is secret the whole
    // encoded value is hidden.
    return Masker(plain, decodings_ - 1).Run() != plain;
  }

  // `begin` must not lie before `taken_`. In JSON the replacement is always a quoted text, even
  // for a number or an object, so the result keeps its form; form values get no quotes.
  void Hide(std::size_t begin, std::size_t end, std::string_view quote = {}) {
    out_.append(text_, taken_, begin - taken_).append(quote).append(Secrets::kShown).append(quote);
    at_ = taken_ = end;
  }

  const std::string_view text_;
  const int decodings_;  // how many more levels of percent-encoding to search
  std::string out_;
  std::size_t at_ = 0, taken_ = 0, decodedUntil_ = 0;
};

}  // namespace

std::string Secrets::Mask(std::string_view text) { return Masker(text, 3).Run(); }

void platform::LogMasked(std::string_view text, LogKind kind) { WriteLog(kind, Secrets::Mask(text)); }

std::string Secrets::LeaveOut(std::string_view luaSource) {
  std::string out;
  std::size_t taken = 0;
  for (std::size_t at = 0; at < luaSource.size();) {
    if (!luaSource.substr(at).starts_with("{\"")) {
      // Texts are skipped whole, so a {" inside one is not taken for an entry.
      at = luaSource[at] == '"' ? SkipText(luaSource, at) : at + 1;
      continue;
    }
    const std::size_t key = at + 2;
    at = SkipText(luaSource, at + 1);
    // `at` is now behind the closing quote: for {"ab", at the start of the source it is 5 and
    // `key` is 2, which gives a length of 2. If the key is not secret, the search goes on from
    // here and still reaches tables inside the value.
    if (!luaSource.substr(at).starts_with(',') || !IsSecret(luaSource.substr(key, at - 1 - key))) continue;
    // Copies up to and including the comma. The expression behind it, of whatever kind, is then
    // skipped and a quoted text stands in its place.
    out.append(luaSource, taken, at + 1 - taken).append("\"").append(kShown).append("\"");
    at = taken = SkipExpression(luaSource, at + 1);
  }
  return out.append(luaSource, taken);
}
