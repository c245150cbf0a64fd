#include "menu/stages/StageObjectContainer.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <set>

#include "base/save/SaveLoadManager.h"
#include "base/settings/HapticManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/content/Template.h"
#include "engine/core/Static.h"
#include "menu/shell/IslandOf.h"
#include "player/config/GameSettings.h"
#include "player/progress/StageProgressData.h"
#include "run/state/EnemyDataSO.h"

using engine::Vec2;

COMPONENT(StageObjectContainer);

namespace {

constexpr float kLockedLight = 0.55f, kLockedGrey = 0.6f;
constexpr float kMarkPlace = 220;  // units by which the mark of an island at the screen's edge is nearer to the middle
constexpr float kAside = 300;      // units from which the islands beside the middle come in

// Assets of islands stay loaded, so that a visited island is never missing.
engine::Static<std::set<std::shared_ptr<const void>>> known;

}  // namespace

engine::AssetRef StageObjectContainer::IslandOf(const StageData& stage) {
  if (stage.stageObjectRef.IsValid()) return stage.stageObjectRef;
  const auto place = engine::Assets::Load<engine::Template>("screens/island");
  return place->Prototype().Need<StageObjectContainer>()->ofGrounds.At(stage.groundChunkAssetReference.Path());
}

void StageObjectContainer::Show(int stage) {
  if (stage != shown || loading.HasFailed()) {
    shown = stage;
    for (engine::SceneObject* earlier : look->Object().Children()) earlier->Destroy();
    island = nullptr;
    loading.Cancel();
    loading = Load(stage);
  }
  Refresh();
}

engine::Task<> StageObjectContainer::Load(int stage) {
  const auto data = co_await engine::Assets::LoadAsync<StageData>(SaveLoadManager::Refs().stageDataRefs[stage]);
  const auto boss = co_await engine::Assets::LoadAsync<EnemyDataSO>(data->boss3Ref);
  known->insert({data, boss});
  island = (co_await engine::Assets::LoadAsync<engine::Template>(IslandOf(*data)))->Make<StageObject>(&look->Object());
  island->ShowBoss(boss->assetReference);
  island->Play("sleep", true);
  Refresh();
}

void StageObjectContainer::Refresh() {
  const bool isLocked = !Saved<StageProgressData>().HasSeenStageOpen(shown);
  const int waves = Saved<StageProgressData>().GetStageProgress(shown);
  look->brightness = isLocked ? kLockedLight : 1;
  look->grey = isLocked ? kLockedGrey : 0;
  lockRt->SetActive(isLocked);
  wonRt->SetActive(!isLocked && waves >= StageData::kWaves);
  if (island) island->ShowFlags(waves / StageData::kWavesPerMilestone);
}

void StageObjectContainer::Stand(float places, float lifted, float apart) {
  const float away = std::min(std::abs(places), 1.0f), side = places < 0 ? -1.0f : 1.0f;
  engine::SceneObject& object = model->Object();
  object.SetActive(apart > 0 || away < 0.5f);
  model->isTutorialButton = apart > 0;
  Object().SetLocalScale({Vec2(1 - (1 - farScale) * away), 1});
  model->Get<engine::Rect>()->SetAnchoredPosition({side * away * (1 - apart) * kAside, height * lifted * (1 - away)});
  object.SetLocalEuler({0, 0, -lean * std::clamp(places * 2, -1.0f, 1.0f) * (1 - away) * lifted});
  mark->SetAnchoredPosition({-side * away * kMarkPlace, mark->AnchoredPosition().y});
  mark->Object().SetActive(apart > 0);
  wonRt->SetLocalScale({Vec2(away), 1});  // the sign of a won stage is for islands at the sides
}

void StageObjectContainer::Squash(const std::string& movement) { look->Need<engine::Timelines>()->Play(movement); }

// The island may leave the strip meanwhile, which ends the movement.
engine::Task<> StageObjectContainer::Unlock() {
  co_await engine::WaitSecondsUnscaled(Need<engine::Timelines>()->Play("unlock").Duration());
}

void StageObjectContainer::Burst() {
  HapticManager::PlayHapticPreset(engine::HapticPreset::HeavyImpact);
  SfxManager::PlayMetaSfx(MetaType::LevelHighlight);
  SfxManager::Play2D(SoundEvent::ui_meta_stage_new);  // lasts until the splash
}

engine::AssetRef IslandOf(int stage) {
  return StageObjectContainer::IslandOf(*engine::Assets::Load<StageData>(SaveLoadManager::Refs().stageDataRefs[stage]));
}

std::vector<std::string> CheckIslands() {
  std::vector<std::string> faults;
  const auto settings = engine::Assets::Load<GameSettings>("settings/game");
  for (const engine::AssetRef& ref : settings->stageDataRefs) {
    try {
      const auto stage = engine::Assets::Load<StageData>(ref);
      const engine::AssetRef& ground = stage->groundChunkAssetReference;
      const auto container = engine::Assets::Load<engine::Template>("screens/island");
      const auto& ofGrounds = container->Prototype().Need<StageObjectContainer>()->ofGrounds;
      if (!stage->stageObjectRef.IsValid() && ground.IsValid() && !ofGrounds.Find(ground.Path())) {
        faults.push_back(fmt::format("{}/{}.json: its ground '{}' has no island in screens/island",
                                     engine::Assets::Folder(), ref.Path(), ground.Path()));
      }
    } catch (const engine::Error&) {
      // The check of single files tells it.
    }
  }
  return faults;
}
