/*
 * Drives the whole game for tests: starts and restarts it, enters a run, sends creatures into it
 * and reads back what came of it. Each way of starting again ends with Prepare, as the constructor
 * does, so waves are held when the test goes on. Go, PlayStage and FireUltimate check with ASSERT,
 * which on failure leaves only that method; its caller runs on.
 */
#include "run/RunGame.h"

#include "audio/engine/diagnostics/Information.h"
#include "engine/App.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "player/items/MakeGear.h"
#include "player/progress/StageProgressData.h"
#include "run/spells/SpellTrial.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/Waves.h"

void RunGame::Prepare() {
  Waves::areHeld = true;  // only enemies come that a test sends
  PlayerStart::MakeServices();
  PlayerStart::LetPartnersAnswer();
  SaveLoadManager::SetTutorialComplete(true);
}

RunGame::RunGame() { Prepare(); }

void RunGame::CloseAndStartAgain() {
  // The pause event comes before the restart; KillAndStartAgain raises none.
  engine::App::OnPause().Raise("test", true);
  StartAgain();
  Prepare();
}

void RunGame::KillAndStartAgain() {
  Restart();
  Start();
  Prepare();
}

void RunGame::BeginAnew() {
  Restart();
  // Must stay between Restart and Start, so that the new start finds nothing stored by the player
  // before.
  std::filesystem::remove_all(Folder());
  Start();
  Prepare();
}

void RunGame::KnowEverySpell() { SpellTrial::BringAll(); }

void RunGame::Go(SceneEnum scene) {
  SceneTransitionManager::LoadNewScene(scene);
  // Waits 600 frames at most, so a scene that never finishes loading fails the check below instead
  // of hanging the test.
  for (int i = 0; i < 600 && *SceneTransitionManager::Loading; i++) Step();
  ASSERT_FALSE(*SceneTransitionManager::Loading);
}

void RunGame::Wear(ItemSlot slot, int archetype, ItemRarity rarity) {
  Saved<GearsData>().equippedGears[static_cast<size_t>(slot)] = MakeGear(slot, rarity, 1, archetype);
}

void RunGame::Disarm() { SpellTrial::Disarm(); }

void RunGame::PlayStage(int stage) {
  Saved<StageProgressData>().UnlockAllStages();
  ASSERT_TRUE(Saved<StageProgressData>().TryChangeCurrentStage(stage));
  Play();
}

void RunGame::FireUltimate() {
  // Gives the charge up to 100 waits of one second each.
  for (int i = 0; i < 100 && !game.ultiEntity()->isReady(); i++) StepSeconds(1);
  ASSERT_TRUE(game.ultiEntity()->isReady());
  constexpr engine::Vec2 kMiddle{-100, 100};
  Tap(engine::Vec2(engine::SceneObject::Find("ultiButton")->Position()) + kMiddle);
  StepSeconds(0.2);
}

std::vector<double> RunGame::Stats() {
  // The order is fixed, since a caller can tell the values only by their place.
  const GameEntity& he = hero();
  return {he.dodge().value, he.damageReduction().value,  he.cooldownReduction().value, he.critChance().value,
          he.speed().value, he.damageMultiplier().value, he.hpRegen().value,           he.xpMultiplier().value};
}

GameEntity& RunGame::AddCreature(engine::Vec3 place, const char* look) {
  GameEntity& creature = *game.CreateEntity();
  creature.isEnemy(true);
  creature.AddId(creature.creationIndex());
  creature.AddPosition(place);
  creature.AddDirection({0, 0, 0});
  creature.AddSpeed(3);
  creature.AddHealth(1e6);
  creature.AddMaxHealth(1e6);
  creature.AddKnockbackInfo(0, 0);  // the hero's spells leave him where a test wants him
  creature.AddAddressablePrefab(look);
  creature.AddPhysicsPrefab("run/physics/enemy");
  creature.AddSkillIdList({});  // a boss who has this is given no attacks
  return creature;
}

GameEntity& RunGame::SendBoss(const std::string& name) {
  GameEntity& boss = *game.CreateEntity();
  boss.AddEnemyData(engine::Assets::Load<EnemyDataSO>("enemies/kinds/boss-" + name)->GetData());
  boss.AddHealthMultiplier(1);
  boss.AddDamageMultiplier(1);
  return boss;
}

GameEntity& RunGame::SendLastBoss() {
  // Waves count from zero: of 20, the last is 19.
  state.ReplaceWave(state.stageData().value->stageWaveData.Count() - 1);
  GameEntity& boss = SendBoss("demon");
  StepSeconds(2);
  // Lifts the hold that Prepare set, but only after the boss has had two seconds to arrive.
  Waves::areHeld = false;
  return boss;
}

void RunGame::LetSound() { engine::Assets::Load<engine::Template>("sounds/boot")->Copy(); }

int RunGame::TimesHeard(std::string_view event) {
  using namespace quellon::audio;
  const auto& posted = Information::Instance().GetRecord(InfoType::ExecutedAudioEvent).AffectedAudioEvents;
  const auto found = posted.find(std::string(event));
  // A sound that was never posted has no entry and counts as 0.
  return found == posted.end() ? 0 : found->second;
}
