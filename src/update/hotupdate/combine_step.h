// The last step of a hot update. On a worker, one DownloadsPlan installs the new bundles with database and
// version text, and deletes the expired ones. A retry or the next start continues after a failure.
#pragma once

#include "update/hotupdate/update_step.h"

namespace Engine::Bundle::Update::Steps {

class CombineDiffsStep : public UpdateStep {
 public:
  BundleUpdateState UpdateState() const override { return BundleUpdateState::CombineDiffs; }
  void Execute() override;
};

}  // namespace Engine::Bundle::Update::Steps
