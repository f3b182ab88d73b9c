// The operations of the SDK server. None returns anything: each ends in one result of its pair of codes.
#pragma once

namespace VandSpace {

class IData {
 public:
  virtual ~IData() = default;
  virtual void GetAppInfo() = 0;  // of the device and the package; asks no server
  virtual void GetInitExtraData() = 0;  // what the channel's operator has set for the game
};

class DataSDK : public IData {
 public:
  void GetAppInfo() override;
  void GetInitExtraData() override;
};

}  // namespace VandSpace
