/*
 * Converts between text and JSON trees; the library's own parse errors leave as JsonError.
 */
#include "base/json_tree.h"

#include "base/json.h"

namespace platform {

JsonTree ParseJsonTree(std::string_view text) {
  // Drops a UTF-8 byte order mark, so both readers below start at the JSON itself.
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  JsonReader(text).Skip();  // throws when nested too deeply
  try {
    return JsonTree::parse(text);
  } catch (const JsonTree::exception& error) {
    throw JsonError(std::string("bad JSON: ") + error.what());
  }
}

std::string JsonText(const JsonTree& tree, int indent) {
  return tree.dump(indent, ' ', false, JsonTree::error_handler_t::replace);
}

}  // namespace platform
