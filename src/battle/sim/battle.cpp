#include "battle/sim/battle.h"

#include "base/methods.h"
#include "battle/sim/external_actions.h"
#include "battle/sim/records/input_records.h"

namespace BattleSystem {
namespace {

using platform::Shared;

// The first frame is the fullest: its list holds the start of every passive, and their first firings.
constexpr std::size_t kRoomForRecords = 4096;

const BattleConstConfig* ConstantsOf(TolvekCore::ConfigManagerImpl& registry) {
  return &Required<BattleConstConfig>(registry, 1);
}

}  // namespace

void ThrowMissingRow(const platform::Type& table, std::int64_t id) {
  throw std::runtime_error("the battle needs row " + std::to_string(id) + " of " + std::string(table.Name()));
}

Battle::Battle(TolvekCore::ConfigManagerImpl& configManagerImpl, BattleScene& scene)
    : Scene(&scene),
      ConfigManagerImpl(&configManagerImpl),
      BattleConstConfig(ConstantsOf(configManagerImpl)),
      BattleCreater(*this, scene.region),
      rows_(BattleConstConfig->Hold()) {
  if (scene.mBattle) throw std::invalid_argument("a battle needs a new scene");
  scene.mBattle = this;
  logicEventList.reserve(kRoomForRecords);
}

Battle::~Battle() = default;

Scratch Battle::Borrow() {
  if (borrowed_ == scratches_.size()) scratches_.push_back(New<Roles>());
  return {*scratches_[borrowed_], borrowed_};
}

// Keeps a battle alive while it is stepped, and throws when a listener steps it again.
class Battle::Running {
 public:
  explicit Running(Battle& battle) : battle_(battle), kept_(&battle) {
    if (std::exchange(battle.running_, true))
      throw std::logic_error("a battle is stepped from within itself");
  }
  ~Running() { battle_.running_ = false; }

 private:
  Battle& battle_;
  Held<Battle> kept_;
};

void Battle::Start() {
  if (IsStart || IsEnd) throw std::logic_error("a battle starts only once, and only when it was built whole");
  const Running running(*this);
  IsStart = true;
  Scene->Raise(EBattleEvent::BattleStart, this);
  ActiveRolePassiveEffect();
  OnBattleStart();
  OnBattleRoundStart();
}

void Battle::Update(double delta) {
  if (!IsStart || Pause || IsEnd) return;
  const Running running(*this);
  FrameDelta += delta / BattleDefine::FRAME_DELTA;
  while (FrameDelta >= 1 && !IsEnd) {
    FrameDelta -= 1;
    RunFrame();
  }
}

void Battle::RunFrame() {
  OnFrameChanged();
  ++Frame;
  RunExternalActions();
  Scene->Update();
  OnBattleUpdate();
  HandOver();
}

// Empties the list even when a consumer throws, so no record is delivered twice. When a frame throws before
// this, its records come with the next frame's.
void Battle::HandOver() {
  struct Delivered {
    std::vector<LogicEvent>& list;
    ~Delivered() { list.clear(); }
  } const delivered{logicEventList};
  for (std::size_t i = 0; i < ExtraFunctions.size(); ++i)
    ExtraFunctions[i]->ParseOneFrameData(delivered.list);
}

void Battle::End(std::int32_t /*victorCamp*/, bool isTimeOver) {
  const Held<Battle> kept(this);
  IsEnd = true;
  OnBattleEnd();
  Scene->Raise(EBattleEvent::BattleEnd, this, isTimeOver);
}

std::string Battle::GetSummary() const {
  const platform::Type* type = platform::FindType(*this);
  std::string text = "BattleType: " + std::string(type ? type->Name() : "Battle") + "\n";
  text += "Frame: " + std::to_string(Frame) + "\n";
  text += "RandomSeed: " + std::to_string(Random.getSeed()) + "\n";
  for (const std::string& line : summaryList) text.append(line).append("\n");
  return text;
}

void Battle::DoExternalAction(Shared<BattleExternalAction> action) {
  DoExternalAction(std::move(action), Frame + 1);
}

void Battle::DoExternalAction(Shared<BattleExternalAction> action, std::int32_t frame) {
  if (!action || (IsStart && frame <= Frame)) return;
  _externalActions.GetOrAdd(frame).push_back(std::move(action));
}

void Battle::RunExternalActions() {
  const int index = _externalActions.IndexOf(Frame);
  if (index < 0) return;
  const auto due = [&]() -> auto& { return _externalActions.Values()[index]; };  // listeners may queue more
  for (std::size_t i = 0; i < due().size(); ++i)
    if (!due()[i]->OnAction(*this)) due()[i] = nullptr;
}

std::vector<Shared<ActionInfo>> Battle::GetActionInfos() const {
  std::vector<Shared<ActionInfo>> infos;
  for (int i = 0; i < _externalActions.Count(); ++i) {
    const std::int32_t frame = _externalActions.Keys()[i];
    if (frame > Frame) continue;
    for (const Shared<BattleExternalAction>& action : _externalActions.Values()[i])
      if (action) infos.push_back(action->Serialize(frame));
  }
  return infos;
}

void Battle::GetExternalAction(std::span<const Shared<ActionInfo>> cmds) {
  for (const Shared<ActionInfo>& cmd : cmds)
    DoExternalAction(BattleExternalAction::Unserialize(*this, *cmd), cmd->frame);
}

DESCRIBE(Battle, BattleObject) {
  LOCALS(Pause, Scene, Frame, IsStart, IsEnd, m_isWebBattle);
  READ_ONLY(Scene, Frame, IsStart, IsEnd, m_isWebBattle);
  METHODS(Start, Update, GetSummary, GetActionInfos);
  METHOD("DoExternalAction",
         [](Battle& self, Shared<BattleExternalAction> action) { self.DoExternalAction(action); });
  METHOD("DoExternalAction", [](Battle& self, Shared<BattleExternalAction> action, std::int32_t frame) {
    self.DoExternalAction(action, frame);
  });
  METHOD("GetExternalAction",
         [](Battle& self, platform::Array<Shared<ActionInfo>> cmds) { self.GetExternalAction(cmds); });
}

}  // namespace BattleSystem
