#include "TestGame.h"
#include "base/content/AddressableService.h"
#include "base/save/SaveLoadManager.h"
#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/world/Picture.h"
#include "player/config/GameSettings.h"
#include "player/progress/StageProgressData.h"
#include "run/enemies/EnemyDataSO.h"
#include "run/world/PoolManager.h"
#include "run/world/VisualReferences.h"

using namespace engine;

namespace {

constexpr Quat kAnyRotation(0, 0, 0, 0);

class PoolManagerTest : public TestGame {
 protected:
  PoolManagerTest() {
    WriteAsset("bolt.json", R"({ "scale": [2, 2, 2], "Picture": { "picture": "emoji/fire" }, "ParticleSystem": {},
      "VisualReferences": { "renderer": ".", "particleSystems": ["."], "palettes": ["emoji/fire", "emoji/bat"],
                            "effectColors": ["#ff0000", "#00ff00"] } })");
    AddressableServiceInstaller().InstallBindings();
    manager = SceneObject::Make("pools")->Add<PoolManager>();
  }
  SceneObject* Take(Vec3 place = {}, SceneObject* parent = nullptr) {
    return manager->Instantiate("bolt", place, parent, kAnyRotation);
  }
  void MakePool(bool isEnemy = false, int palette = 0) {
    manager->InitializeAddressable("bolt", isEnemy, palette);
    Step(2);
  }

  PoolManager* manager;
};

TEST_F(PoolManagerTest, HandsOutWhatCameBackLast) {
  MakePool();
  SceneObject* parent = SceneObject::Make("parent");
  parent->SetPosition({5, 0, 0});
  SceneObject *first = Take(), *second = Take({1, 2, 3}, parent);
  EXPECT_NE(first, second);
  EXPECT_EQ(second->Name(), "bolt");
  EXPECT_EQ(second->Position(), Vec3(1, 2, 3));
  EXPECT_FALSE(second->IsActive());

  second->SetActive(true);
  second->SetLocalScale(Vec3(0));  // shrunk by its exit
  manager->DestroyObject(first, false);
  manager->DestroyObject(second, false);
  manager->DestroyObject(second, false);  // twice: not handed to two users
  EXPECT_FALSE(second->IsActive());
  EXPECT_EQ(Take({7, 8, 9}, parent), second);
  EXPECT_EQ(second->Position(), Vec3(7, 8, 9));
  EXPECT_EQ(second->LocalScale(), Vec3(2));
  EXPECT_FALSE(second->IsActive());
  EXPECT_EQ(Take(), first);

  manager->DestroyObject(first, false);
  first->Destroy();  // by somebody who still had it
  EXPECT_NE(Take(), first);
  second->SetActive(true);
  second->SetName("mine");
  manager->DestroyObject(second, false);
  EXPECT_TRUE(second->IsActive());
}

TEST_F(PoolManagerTest, MakesAPoolAtItsFirstUse) {
  Log::Capture log;
  EXPECT_THROW(Take(), Error);
  const auto alone = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation, true);
  std::string trace;
  const auto a = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation, false,
                                           [&trace](SceneObject* object) { trace += object->Name(); });
  const auto b = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation);
  Step(2);
  EXPECT_TRUE(log.Contains("Name of bolt is bolt."));
  EXPECT_EQ(trace, "bolt");
  EXPECT_TRUE(alone.Result()->IsActive());
  EXPECT_FALSE(a.Result()->IsActive());
  manager->DestroyObject(a.Result(), false);
  manager->DestroyObject(b.Result(), false);
  EXPECT_EQ(manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation).Result(), b.Result());
  const auto copy = manager->InstantiateAsync("bolt", {9, 9, 9}, nullptr, kAnyRotation, true);
  EXPECT_FALSE(copy.Result()->IsActive());
  EXPECT_EQ(copy.Result()->Position(), Vec3(0));
  EXPECT_EQ(Take(), a.Result());  // the pool was not touched
}

TEST_F(PoolManagerTest, AFailedPoolCanBeTriedAgain) {
  Log::Capture log;
  for (int i = 0; i < 2; i++) {
    const Task<> making = manager->InitializeAddressable("none", false, 0);
    EXPECT_TRUE(manager->InitializeAddressable("none", false, 0).IsDone());
    EXPECT_THROW(manager->Instantiate("none", {}, nullptr, kAnyRotation), Error);
    StepSeconds(6.2);
    EXPECT_TRUE(making.HasFailed());
  }
}

TEST_F(PoolManagerTest, EffectsTakeTheColourOfTheStage) {
  const auto colorAt = [this](int stage) {
    Restart();
    AddressableServiceInstaller().InstallBindings();
    manager = SceneObject::Make("pools")->Add<PoolManager>();
    SaveLoadManager::LoadRemoteDatas();
    SaveLoadManager::LoadSavable<StageProgressData>(true)->currentStageIndex = stage;
    const auto made = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation);
    Step(2);
    return made.Result()->Get<ParticleSystem>()->look.startColor;
  };
  EXPECT_EQ(colorAt(4), Color(1, 0, 0));
  EXPECT_EQ(colorAt(5), Color(0, 1, 0));
}

TEST_F(PoolManagerTest, EnemiesHaveAPalette) {
  const auto pictureOf = [](SceneObject* object) {
    const auto& materials = object->Get<Picture>()->SharedMaterials();
    const AssetRef* picture = materials.empty() ? nullptr : materials[0]->ForDrawing(nullptr).picture;
    return picture ? picture->Path() : "";
  };
  WriteAsset("minion.json", R"({ "Picture": {} })");
  WriteAsset("imp.json", R"({ "kind": "EnemyDataSO", "nameStr": "Imp", "assetReference": "minion" })");
  const auto enemy = std::make_shared<EnemyDataSO>();
  enemy->nameStr = "Wizard";
  enemy->assetReference = "bolt";
  enemy->stagePaletteOverrides[1] = 2;
  enemy->minionSo = "imp";
  manager->InitializeEnemyPool(enemy);
  Step(6);
  SceneObject* wizard = Take();
  EXPECT_EQ(pictureOf(wizard), "emoji/bat");
  EXPECT_EQ(wizard->Get<ParticleSystem>()->look.startColor, Color(0, 1, 0));
  EXPECT_NE(manager->Instantiate("minion", {}, nullptr, kAnyRotation), nullptr);
  Log::Capture log;
  manager->InitializeEnemyPool(enemy);
  EXPECT_TRUE(log.Contains("Pool already exists: Wizard"));
}

TEST_F(PoolManagerTest, AFinishedEffectGoesHome) {
  WriteAsset("puff.json",
             R"({ "ParticleSystem": { "look": { "burst": 3, "seconds": 0.1, "life": [0.1, 0.1] } },
                               "PooledParticleDestroyer": {} })");
  manager->InitializeAddressable("puff", false, 0);
  Step(2);
  SceneObject* puff = manager->Instantiate("puff", {}, nullptr, kAnyRotation);
  for (int i = 0; i < 2; i++) {
    puff->SetActive(true);
    StepSeconds(0.5);
    EXPECT_FALSE(puff->IsActive());
    EXPECT_EQ(manager->Instantiate("puff", {}, nullptr, kAnyRotation), puff);
  }
}

TEST_F(PoolManagerTest, EveryThingOfARunHasATemplate) {
  Assets::SetFolder(GAME_FOLDER "/assets");
  const auto settings = Assets::Load<GameSettings>("settings/game");
  int count = 0;
  for (const FieldInfo& field : IngameAssetRefs::Record().Fields()) {
    if (field.type != &TypeOf<AssetRef>()) continue;
    const auto& ref = *static_cast<const AssetRef*>(field.In(&settings->ingameAssetRefs));
    ASSERT_TRUE(ref.IsValid()) << field.name;
    EXPECT_NE(Assets::Load<Template>(ref)->Prototype().GetInChildren<Collider>(true), nullptr) << field.name;
    count++;
  }
  EXPECT_EQ(count, 42);
  for (const auto& [name, ref] : settings->ingameAssetRefs.visualRefs) {
    EXPECT_NE(Assets::Load<Template>(ref)->Prototype().Get<VisualReferences>(), nullptr) << name;
  }
}

}  // namespace
