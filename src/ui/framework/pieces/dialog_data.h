// A scripted dialogue as plain data: who speaks, where they stand, what they say. Dialogue screens fill and
// read it.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/object.h"

namespace TolvekAmbrel::GUI::QirUI::Components {

enum class DialogPortraitType : int { Image, RawImage, prefab };
enum class DialogPortraitTitleType : int { Text, Image };
enum class DialogPortraitPosition : int { PositionA, PositionB };

struct DialogPortraitInfo : platform::SharedObject {
  int PortraitID = 0;
  DialogPortraitType PortraitType = DialogPortraitType::Image;
  std::string PortraitPath, PortraitMaterialPath;
  DialogPortraitTitleType PortraitTitleType = DialogPortraitTitleType::Text;
  std::string PortraitTitleValue, PortraitTitleMaterialPath;
};

struct DialogData : platform::SharedObject {
  std::map<int, platform::Shared<DialogPortraitInfo>> PortraitDic;  // by PortraitID
  std::vector<int> PortraitList;
  std::vector<DialogPortraitPosition> ProtraitPosList;
  std::vector<std::string> DialogList, DialogAudioPathList, DialogEventList;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
