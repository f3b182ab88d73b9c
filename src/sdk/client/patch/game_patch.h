// The two updaters of single files. The host calls SetListener and GetGamePatchInfo, waits for
// OnGetGamePatchInfoSuc, and calls StartHotUpdate. Where the server demands a newer application, a dialog
// takes the place of every event. A list that cannot be fetched means "no patches".
#pragma once

#include "sdk/client/lasting.h"
#include "sdk/client/patch/updater.h"

namespace VandSpace {

namespace GamePatchUpdateType {
inline constexpr std::string_view Download = "download", Web = "web";
}

class PatchUpdater : public Updater {
 public:
  void SetListener(GamePatchListener* listener) { AddListener(listener); }
  void GetGamePatchInfo(const std::string& url) { Ask(url); }
  void StartHotUpdate();
  static void ClearCache();

 protected:
  // `list` is the file to download, `current` the list in it, copied to `backup` when all its files are
  // there.
  PatchUpdater(std::string_view list, std::string_view current, std::string_view backup);

  virtual void ChooseAmong(const Dictionary& cdns, const Dictionary& versions) = 0;
  virtual void StartDownload() = 0;
  std::string BeginList() override;
  virtual std::string ListUrl() const { return GetSettingUrl(); }
  void GoOnWithoutPatches();
  void OnDownloadSuc(std::string_view path) override;
  void OnDownloadFail(std::string_view errMsg) override;
  void InfoFail(std::string_view msg) override;

  const std::string_view LIST_SETTING, LIST_SETTING_BACKUP;
  DownloadBeans needDownloadBeans;

 private:
  void OnInfoRequestFail(std::string_view errorMsg) override;
  bool ChooseVersion(const Dictionary& data) override;
  void OnNoVersion() override;
  void OnDownloadListSettingFail(std::string_view errorMsg) override;
};

// Downloads the files that don't have their listed length and MD5.
class GamePatchSDK : public PatchUpdater {
 public:
  GamePatchSDK();
  static GamePatchSDK& GetInstance() { return Lasting<GamePatchSDK>(); }

 private:
  void ChooseAmong(const Dictionary& cdns, const Dictionary& versions) override;
  void OnDownloadListSettingSuc(std::string_view path) override;
  void OnMissing(DownloadBeans missing);
  void StartDownload() override { Download(needDownloadBeans); }
};

// Its list comes zipped, and only names count: a file is there when the last completed list or the
// application's own names it, or when it arrived before a download was interrupted.
class GamePatchSDK2 : public PatchUpdater {
 public:
  GamePatchSDK2();
  static GamePatchSDK2& GetInstance() { return Lasting<GamePatchSDK2>(); }

 private:
  void ChooseAmong(const Dictionary& cdns, const Dictionary& versions) override;
  std::string ListUrl() const override;
  void OnDownloadListSettingSuc(std::string_view path) override;
  platform::Routine Unpack(std::string list);
  DownloadBeans GetNeedDownloadPatch() const;
  void StartDownload() override;
  void OnDownloadFileSuc(const DownloadBean& bean) override;
  void OnDownloadSuc(std::string_view path) override;
  void OnDownloadFail(std::string_view errMsg) override;
  void EndDownload();

  bool isDowning = false;
  platform::Ref<platform::Running> unpacking;  // of a list
  bool hasArrived_ = false;  // a download, which ends once the list is unpacked
};
using GamePatchListener2 = GamePatchListener;

}  // namespace VandSpace
