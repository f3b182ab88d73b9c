// Describes to scripts what all ElementGroups share. Only the groups' sources include it.
#pragma once

#include "base/methods.h"

template <class Group>
void DescribeElements(platform::Describer<Group> d) {
  METHOD("SpawnDrawElement", [](Group& self) { return self.SpawnDrawElement(); });
  METHOD("CopyDrawElement", [](Group& self, int number) { return self.CopyDrawElement(number); });
  METHOD("RemoveDrawElement", [](Group& self, int number) { self.RemoveDrawElement(number); });
  METHOD("ClearDrawElement", [](Group& self) { self.ClearDrawElement(); });
  METHOD("RefreshDrawElement", [](Group& self) { self.RefreshDrawElement(); });
  METHOD("SetElementOfPosition",
         [](Group& self, int number, float x, float y) { self.SetElementOfPosition(number, x, y); });
  METHOD("SetElementOfActive",
         [](Group& self, int number, bool value) { self.SetElementOfActive(number, value); });
}
