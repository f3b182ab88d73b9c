// The updater of resources that come as archives. The host calls SetListener and GetGameZipInfo, waits for
// OnGameZipGetInfoSuc, and calls StartDownloadZip: the missing archives are downloaded, and then every
// archive of the folder is unpacked that has not been yet.
#pragma once

#include "sdk/client/lasting.h"
#include "sdk/client/patch/updater.h"

namespace VandSpace {

class GameZipListener : public GamePatchListener {
 public:
  // `totalSize`: bytes to download or, if none, to unpack.
  virtual void OnGameZipGetInfoSuc(std::string_view path, std::int64_t totalSize) = 0;
  virtual void OnGameZipGetInfoFail(std::string_view msg) = 0;
  virtual void OnGameZipDownloadSuc(std::string_view path) = 0;
  virtual void OnGameZipDownloading(std::int64_t downloadSize, std::int64_t totalSize,
                                    std::int64_t speed) = 0;
  virtual void OnGameZipDownloadFail(std::string_view msg) = 0;
  virtual void OnResStartDecompress() = 0;
  virtual void OnResDecompressIng(std::int64_t decomSize, std::int64_t totalSize) = 0;
  virtual void OnResDecompressSuc(std::string_view path) = 0;
  virtual void OnResDecompressFail(std::string_view msg) = 0;

 private:  // every updater's events, under the names above
  void OnGetGamePatchInfoSuc(std::string_view path, std::int64_t size) final {
    OnGameZipGetInfoSuc(path, size);
  }
  void OnGetGamePatchInfoFail(std::string_view msg) final { OnGameZipGetInfoFail(msg); }
  void OnDownloadGamePatchSuc(std::string_view path) final { OnGameZipDownloadSuc(path); }
  void OnDownloadGamePatching(std::int64_t size, std::int64_t total, std::int64_t speed) final {
    OnGameZipDownloading(size, total, speed);
  }
  void OnDownloadGamePatchFail(std::string_view msg) final { OnGameZipDownloadFail(msg); }
};

class GameZipSDK : public Updater {
 public:
  GameZipSDK();
  static GameZipSDK& GetInstance() { return Lasting<GameZipSDK>(); }

  void SetListener(GameZipListener* listener) { AddListener(listener); }
  void GetGameZipInfo(const std::string& url, std::string resourceVersion);
  void StartDownloadZip();
  static void ClearCache();

 private:
  void OnInfoReply(std::string_view result) override;
  bool ChooseVersion(const Dictionary& data) override;
  void OnDownloadListSettingSuc(std::string_view path) override;
  void OnDownloadListSettingFail(std::string_view errorMsg) override { InfoFail(errorMsg); }
  void OnDownloadSuc(std::string_view path) override;
  void OnDownloadFail(std::string_view errMsg) override;
  void InfoFail(std::string_view msg) override;

  std::optional<DownloadBeans> Listed() const;
  void TellSize(DownloadBeans missing);
  void Fetch(DownloadBeans missing);
  platform::Routine DoUnZip();
  void OnIng(std::int64_t decomSize, std::int64_t totalSize);
  void OnCompleted(std::string_view path);
  void OnException(std::string_view msg);
  template <class F>
  void TellOfUnpacking(F event) {
    Tell([&](GamePatchListener& listener) { event(static_cast<GameZipListener&>(listener)); });
  }

  std::string version;
  platform::Ref<platform::Running> unpacking;
};

}  // namespace VandSpace
