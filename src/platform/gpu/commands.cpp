/*
 * Keeps commands as a flat array of small entries, while places, looks, blocks, viewpoints, values
 * and callbacks go into side arrays that the entries index. Entries stand in the order of the
 * calls, and only a draw can merge into the entry before it. Reset empties the commands together
 * with the side arrays, because their indices mean nothing without them. Text walks the same
 * entries to print them.
 */
#include "platform/gpu/commands.h"

#include <fmt/format.h>

namespace platform {

// The texture travels in the draw's own field, and the shared pointer keeps it alive until Reset.
void CommandList::Target(Shared<Texture> target) {
  commands_.push_back({.kind = Kind::Target, .draw = {.texture = std::move(target)}});
}

void CommandList::Clear(Color color, bool colors, bool depth) {
  commands_.push_back({.kind = Kind::Clear, .colors = colors, .depth = depth, .color = color});
}

void CommandList::View(const Matrix& viewProjection, Vec3 eye, const Area& part) {
  // The size before the append is the index of the viewpoint that the next line adds; Set and the
  // callbacks do the same.
  commands_.push_back({.kind = Kind::View, .first = std::uint32_t(views_.size())});
  views_.push_back({viewProjection, eye, part});
}

void CommandList::Set(Name name, Value value) {
  commands_.push_back({.kind = Kind::Set, .first = std::uint32_t(values_.size())});
  values_.emplace_back(name, std::move(value));
}

void CommandList::Add(std::function<void(CommandList&)> record) {
  commands_.push_back({.kind = Kind::Record, .first = std::uint32_t(records_.size())});
  records_.push_back(std::move(record));
}

// Appends the instances first, then decides whether they extend the last command or need a new
// one. Example: 3 places on an empty list give first 0 and count 3; an equal draw of 2 places
// starts at 3 = 0 + 3, so the count just grows to 5.
void CommandList::Add(const Draw& draw, std::span<const Place> places, std::span<const Look> looks) {
  if (!draw.mesh || !draw.material || places.empty()) return;
  const auto first = std::uint32_t(places_.size()), firstLook = std::uint32_t(looks_.size());
  const auto count = std::uint32_t(places.size());
  places_.insert(places_.end(), places.begin(), places.end());
  looks_.insert(looks_.end(), looks.begin(), looks.end());
  const bool posed = draw.pose && draw.pose->GetShader()->HasVertexStep();
  const Material& posing = posed ? *draw.pose : *draw.material;
  const std::vector<Name>& each = posing.GetShader()->each;
  const auto firstBlock = std::uint32_t(blocks_.size());
  // Noted even when the block is null, or the counts would no longer line up with the instances of
  // a joined run.
  if (!each.empty()) blocks_.push_back({draw.block, count});
  // A value outside `each` holds for a whole draw, so a block with such a value keeps its command
  // to itself.
  const bool joinable = !draw.block || (!each.empty() && draw.block->HasOnly(each));

  if (!commands_.empty() && commands_.back().kind == Kind::Draw) {
    Command& last = commands_.back();
    const Draw& d = last.draw;
    const bool beside = last.first + last.count == first;  // false when a `record` has added draws between
    const bool equal = beside && last.hasLooks == !looks.empty() && d.mesh == draw.mesh &&
                       d.material == draw.material && d.texture == draw.texture &&
                       d.submesh == draw.submesh && d.pass == draw.pass && d.clip == draw.clip &&
                       d.pose.Get() == (posed ? &posing : nullptr) && d.shaded == draw.shaded &&
                       last.joinable && joinable;
    if (equal) {
      last.count += count;
      return;
    }
  }
  commands_.push_back({.kind = Kind::Draw,
                       .hasLooks = !looks.empty(),
                       .joinable = joinable,
                       .first = first,
                       .count = count,
                       .firstLook = firstLook,
                       .firstBlock = each.empty() ? kNoBlocks : firstBlock,
                       .draw = draw});
  // The comparison above expects null for a draw without posing, so the next equal draw can join.
  if (!posed) commands_.back().draw.pose = nullptr;
}

void CommandList::Reset() {
  commands_.clear();
  places_.clear();
  looks_.clear();
  blocks_.clear();
  views_.clear();
  values_.clear();
  records_.clear();
}

std::string CommandList::Text() const {
  std::string text;
  const auto out = std::back_inserter(text);
  for (const Command& c : commands_) {
    const Draw& draw = c.draw;
    const std::string_view texture = draw.texture ? std::string_view(draw.texture->name) : "-";
    switch (c.kind) {
      case Kind::Target:
        fmt::format_to(out, "target {}\n", draw.texture ? texture : "window");
        break;
      case Kind::Clear: {
        const Color32 color = ToColor32(c.color);
        // Opaque red with both flags set reads "clear ff0000 depth".
        fmt::format_to(out, "clear {}{}\n",
                       c.colors ? fmt::format("{:02x}{:02x}{:02x}", color.r, color.g, color.b) : "",
                       c.depth ? " depth" : "");
        break;
      }
      case Kind::View:
        text += "view\n";
        break;
      case Kind::Set:
        fmt::format_to(out, "set {}\n", values_[c.first].first.Text());
        break;
      case Kind::Record:
        text += "record\n";
        break;
      case Kind::Draw:
        fmt::format_to(out, "draw {} triangles x{} {} {}", draw.mesh->GetTriangles(draw.submesh).size() / 3,
                       c.count, draw.material->GetShader()->name, texture);
        if (!draw.clip.IsEmpty()) {
          fmt::format_to(out, " clip {:g},{:g} {:g}x{:g}", draw.clip.x, draw.clip.y, draw.clip.width,
                         draw.clip.height);
        }
        text += '\n';
    }
  }
  return text;
}

}  // namespace platform
