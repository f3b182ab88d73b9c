// The frame source of a battle that was fought elsewhere. It fights nothing: each step announces the next
// frame's number to the scripts, who hold the frames themselves. It announces one frame past the last.
#pragma once

#include "battleview/runtime/battle_simulator.h"

namespace BattleAmbrelView {
struct BattleViewNetData;
}

namespace BattleNew {

class NetBattleSimulator : public IBattleSimulator {
 public:
  NetBattleSimulator(platform::Shared<BattleEnv> battleEnv, int maxFrameIndex);
  // Reads a packed BattleViewNetData, without a slot (battle/data/record.h), by the country's view schema.
  // With `canRecord` the scripts' OnReciveBattleReplayData gets the bytes first. Throws for damaged data.
  NetBattleSimulator(std::string_view bytes, bool canRecord);
  NetBattleSimulator(std::string_view bytes, int offset, int length, bool canRecord);
  ~NetBattleSimulator() override;

  platform::Shared<BattleEnv> GetBattleEnv() const;  // a new one, without units; it needs a record
  void UpdateTime() { SetClock(frameIndex); }

  bool IsComplete() const override { return frameIndex >= maxFrameIndex; }
  void ReStart() override { frameIndex = -1; }
  void Release() override { isStart = false; }
  void SimulateOneFrame() override;
  void SimulateToEnd() override;  // announces nothing

 private:
  friend void Describe(platform::Describer<NetBattleSimulator>);
  bool isStart = false;
  platform::Shared<BattleAmbrelView::BattleViewNetData> battleViewNetData;
  int frameIndex = -1, maxFrameIndex = 0;
};

}  // namespace BattleNew
