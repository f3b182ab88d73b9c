// Records that commands carry: scripts to run, log files, the player. Like every record of the link, each is
// written and read by its field list (base/codec.h), which records.cpp gives in wire order.
#pragma once

#include <string>
#include <vector>

#include "platform/gpu/texture.h"

namespace RemoteNetDebug {

struct RunLuaCodeData {
  std::string luaCode;
};

struct ErrorMsg {
  std::string Content;
};

// ---- the device's log files; names come without their extension, extensions with their dot ----

struct LocalFile {
  std::string FileName, FileExtend, FullName;
};

struct LocalDirector {
  std::string DirectorName;
  std::string DirectorFullName;  // not sent
  std::vector<LocalDirector> ChildDirectorList;
  std::vector<LocalFile> ChildFileList;
};

struct CSLocalFileData {
  std::string FileFullName;  // a LocalFile's FullName
};

struct RuntimeLocalSaveLog {
  std::string FileName, FileExtendName, LogContent;
};

struct DownLoadMultiFileName {
  std::string SaveFilePath;  // a folder of the desktop
  std::vector<CSLocalFileData> DownLoadFileName;
};

struct RuntimeLocalFile {
  std::string FileName, FileExtendName, LogContent;
  std::string SaveDirectorPath;  // the request's SaveFilePath
  bool IsLastFile = false;
};

// ---- records that both sides know and neither sends ----

struct UserInfoData {
  std::string userUID, serverID, serverName, AppVersion, DeviceNumber;

  std::string UserUID() const { return userUID.empty() ? "X" : userUID; }
  std::string ServerID() const { return serverID.empty() ? "0" : serverID; }
  std::string ServerName() const { return serverName.empty() ? "Empty" : serverName; }
  std::string ToString() const;  // fit for a folder's name: ends in today's date
};

struct CSGetRuntimeSceneInfoData {
  std::string name = "None";
};

struct CSCapture {};

struct SCCapture {
  int width = 0, height = 0;
  platform::Shared<platform::Texture> textureValue;  // sent as a JPEG image
};

}  // namespace RemoteNetDebug
