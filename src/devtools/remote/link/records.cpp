#include "devtools/remote/link/records.h"

#include <fmt/format.h>

#include "base/codec.h"
#include "devtools/remote/link/frame.h"
#include "devtools/remote/link/remote_net_helper.h"
#include "platform/gpu/image_file.h"

namespace RemoteNetDebug {

std::string UserInfoData::ToString() const {
  return fmt::format("{}_{}_{}_{}_{}_{}", AppVersion, DeviceNumber, UserUID(), ServerID(), ServerName(),
                     DateTexts::Day(LocalNow()));
}

// After the fields come the length of the picture, 0 without a texture, and its JPEG data.
static void WriteCapture(std::string& out, const void* record) {
  const auto& capture = *static_cast<const SCCapture*>(record);
  platform::WriteFields(out, platform::TypeOf<SCCapture>(), record);
  const std::string image = capture.textureValue ? EncodeJpeg(ReadImage(*capture.textureValue)) : "";
  platform::Put(out, std::int32_t(image.size()));
  out += image;
}

static void ReadCapture(platform::Reader& in, void* record) {
  auto& capture = *static_cast<SCCapture*>(record);
  platform::ReadFields(in, platform::TypeOf<SCCapture>(), record);
  const std::string_view image = in.Take(in.Get<std::uint32_t>());
  capture.textureValue = image.empty() ? nullptr : MakeTexture(platform::DecodeImage(image));
}

DESCRIBE(RunLuaCodeData) { FIELDS(luaCode); }
DESCRIBE(ErrorMsg) { FIELDS(Content); }
DESCRIBE(LocalFile) { FIELDS(FileName, FileExtend, FullName); }
DESCRIBE(LocalDirector) {
  FIELDS(DirectorName, ChildDirectorList, ChildFileList);
  LOCALS(DirectorFullName);
}
DESCRIBE(CSLocalFileData) { FIELDS(FileFullName); }
DESCRIBE(RuntimeLocalSaveLog) { FIELDS(FileName, LogContent, FileExtendName); }
DESCRIBE(DownLoadMultiFileName) { FIELDS(SaveFilePath, DownLoadFileName); }
DESCRIBE(RuntimeLocalFile) { FIELDS(FileName, LogContent, FileExtendName, SaveDirectorPath, IsLastFile); }
DESCRIBE(UserInfoData) { FIELDS(userUID, serverID, serverName, AppVersion, DeviceNumber); }
DESCRIBE(CSGetRuntimeSceneInfoData) { FIELDS(name); }
DESCRIBE(CSCapture) {}
DESCRIBE(SCCapture) {
  FIELDS(width, height);
  LOCALS(textureValue);
  d.type.write = WriteCapture;
  d.type.read = ReadCapture;
}

DESCRIBE_ENUM(CMD, ConsoleLog, NetLog, SDKLog, RunLuaCode, LocalFileList, LocalFile, UserInfomation,
              GetCacheData, RuntimeInSceneGameObjects, RuntimeComponents, OnUpdateGameObjectProperties,
              OnUpdateComponentProperties, DownLoadFiles, ErrorMsg, Capture)

}  // namespace RemoteNetDebug
