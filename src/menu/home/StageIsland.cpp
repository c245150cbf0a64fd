#include "menu/home/StageIsland.h"

#include "base/save/SaveLoadManager.h"
#include "engine/content/Template.h"
#include "player/config/GameSettings.h"

COMPONENT(StageIsland);

void StageIsland::Show(int stage) {
  if (stage == shown) return;
  shown = stage;
  for (engine::SceneObject* earlier : Object().Children()) earlier->Destroy();
  loading.Cancel();
  loading = Load(stage);
}

engine::Task<> StageIsland::Load(int stage) {
  const auto data = co_await engine::Assets::LoadAsync<StageData>(SaveLoadManager::Refs().stageDataRefs[stage]);
  const engine::AssetRef look =
      data->stageObjectRef.IsValid() ? data->stageObjectRef : ofGrounds.At(data->groundChunkAssetReference.Path());
  (co_await engine::Assets::LoadAsync<engine::Template>(look))->Copy(&Object());
}
