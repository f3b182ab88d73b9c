// The last step: installs the waiting bundles with their database and version text, and deletes the expired
// ones, all as one DownloadsPlan, on a worker. A retry, or else the next start, goes on where a failure has
// stopped it.
#pragma once

#include "update/hotupdate/update_step.h"

namespace Engine::Bundle::Update::Steps {

class CombineDiffsStep : public UpdateStep {
 public:
  BundleUpdateState UpdateState() const override { return BundleUpdateState::CombineDiffs; }
  void Execute() override;
};

}  // namespace Engine::Bundle::Update::Steps
