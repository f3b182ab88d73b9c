// Why a download or a package has failed.
#pragma once

struct DownloadErrorCode {
  static constexpr int InnerError = -1;  // a hook of the back end, or the saver, threw
  static constexpr int NetError = 10;
  static constexpr int DownloadingError = 20;
  static constexpr int DownReadError = 50;  // the body ended early
  static constexpr int IOError = 60;
  static constexpr int WriteDiskDataException = 62;  // never retried
  static constexpr int LocalPackageNotExist = 80;
  static constexpr int UnpackPackageFailed = 81;
  static constexpr int CRCFaield = 90;
  static constexpr int IOException = 100;
  static constexpr int LocalDataException = 110;  // the saver holds more bytes than the file should have
  static constexpr int UnsetPackagePacker = 120;
};
