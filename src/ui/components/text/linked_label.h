// Base of the two labels with links: they lay out a rewritten text, box the links in it line by line, and
// find the one that is clicked.
#pragma once

#include "platform/canvas/events.h"
#include "platform/canvas/label.h"

class LinkedLabel : public platform::Label, public platform::ClickHandler {
 public:
  using LinkEvent = platform::Delegate<void(std::string_view link)>;
  using Boxes = std::vector<platform::Area>;

 protected:
  // A text that is put together in parts, and knows its length in UTF-16 units, by which layouts count.
  struct Builder {
    std::string text;
    int length = 0;
    void Clear();
    void Append(std::string_view part);
  };

  // Fills `boxes` with one box for each line, round what `boxOf` returns for the units from `begin` to before
  // `end`. Empty boxes are skipped.
  template <class BoxOf>
  static void BoxLines(const platform::TextGenerator& layout, int begin, int end, Boxes& boxes, BoxOf boxOf) {
    boxes.clear();
    end = std::min(end, layout.shownCount);
    for (int unit = std::max(begin, 0), line = layout.LineOf(unit); unit < end; ++line) {
      const bool last = std::size_t(line) + 1 == layout.lines.size();
      const int lineEnd = last ? end : std::min(end, layout.lines[std::size_t(line) + 1].first);
      platform::Area box;
      for (; unit < lineEnd; ++unit)
        box = Round(box, boxOf(std::size_t(unit), layout.lines[std::size_t(line)]));
      if (!box.IsEmpty()) boxes.push_back(box);
    }
  }

  // Calls `listeners` for the first link under the pointer; `scale` turns the label's units into the boxes'.
  template <class Link>
  void Click(const platform::PointerEventData& data, float scale, const std::vector<Link>& links,
             std::string Link::* address, LinkEvent listeners) const {
    for (const Link& link : links) {
      if (!IsOver(data, scale, link.boxes)) continue;
      if (listeners) listeners(std::string(link.*address));  // a copy: they may change the text
      return;
    }
  }

  // Returns how far to move the text so that it is aligned to whole pixels, on a canvas that asks for it.
  platform::Vec2 TakeRoundingOffset();

 private:
  static platform::Area Round(const platform::Area& a, const platform::Area& b);
  bool IsOver(const platform::PointerEventData& data, float scale, const Boxes& boxes) const;
};
