#include "ui/framework/pieces/dialog_data.h"

#include "base/methods.h"

namespace TolvekAmbrel::GUI::QirUI::Components {

DESCRIBE_ENUM(DialogPortraitType, Image, RawImage, prefab)
DESCRIBE_ENUM(DialogPortraitTitleType, Text, Image)
DESCRIBE_ENUM(DialogPortraitPosition, PositionA, PositionB)
DESCRIBE(DialogPortraitInfo, platform::SharedObject) {
  FIELDS(PortraitID, PortraitType, PortraitPath, PortraitMaterialPath, PortraitTitleType, PortraitTitleValue,
         PortraitTitleMaterialPath);
  CONSTRUCTORS(());
}
DESCRIBE(DialogData, platform::SharedObject) {
  using Portrait = platform::Shared<DialogPortraitInfo>;
  HIDDEN(PortraitDic);
  FIELDS(PortraitList, ProtraitPosList, DialogList, DialogAudioPathList, DialogEventList);
  CONSTRUCTORS(());
  // Scripts can't read a map.
  METHOD("SetPortrait", [](DialogData& self, int id, Portrait portrait) { self.PortraitDic[id] = portrait; });
  METHOD("GetPortrait", [](DialogData& self, int id) {
    const auto found = self.PortraitDic.find(id);
    return found == self.PortraitDic.end() ? Portrait() : found->second;
  });
}

}  // namespace TolvekAmbrel::GUI::QirUI::Components
