#include "menu/stages/BossArena.h"

#include "base/save/SaveLoadManager.h"
#include "engine/content/Template.h"
#include "engine/ui/Timelines.h"
#include "menu/stages/StageObjectContainer.h"
#include "player/config/GameSettings.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/BossRushData.h"
#include "run/state/EnemyDataSO.h"

using engine::Assets;
using engine::Template;

COMPONENT(BossArena);

void BossArena::OnEnable() { hero->ShowWorn(Saved<HeroesData>().GetCurrentHeroType()); }

void BossArena::Update() {
  if (const int stage = Saved<BossRushData>().stage; stage != shown) loading = Load(stage);
}

engine::Task<> BossArena::Load(int stage) {
  shown = stage;
  const auto data = co_await Assets::LoadAsync<StageData>(SaveLoadManager::Refs().stageDataRefs[stage]);
  const auto kind = co_await Assets::LoadAsync<EnemyDataSO>(data->boss3Ref);
  const auto who = co_await Assets::LoadAsync<Template>(kind->assetReference);
  const auto island = co_await Assets::LoadAsync<Template>(StageObjectContainer::IslandOf(*data));
  kept = {data, kind, who, island};
  for (engine::SceneObject* earlier : ground->Object().Children()) earlier->Destroy();
  StageObject& place = *island->Make<StageObject>(&ground->Object());
  place.stand->Object().SetActive(false);
  place.flags->SetActive(false);
  light->color = place.lightColor;
  dust->color = place.splashEffectColor;
  StageObject::ShowBoss(*boss, kind->assetReference);
  Need<engine::Timelines>()->Play("land");
}
