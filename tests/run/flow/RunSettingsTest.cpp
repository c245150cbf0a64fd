#include <cmath>
#include <functional>
#include <map>

#include "Golden.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "player/skills/EntityUtils.h"
#include "player/skills/SkillData.h"
#include "run/RunGame.h"
#include "run/screens/OfferedSkills.h"
#include "run/screens/ReviveUI.h"
#include "run/state/EnemyData.h"
#include "run/state/GameConfigData.h"
#include "run/waves/Difficulty.h"
#include "run/world/EnemyHealthBar.h"
#include "ui/Popups.h"

using Settings = orvell::OrvellFrameworkSettings;
using engine::Vec3;

namespace {

// What whoever tunes runs from afar can change: golden/run-settings.txt has what becomes different in a run when one
// setting has another value, and by how much.
class RunSettingsTest : public RunGame {
 protected:
  using Facts = std::map<std::string, double>;
  static RemoteConfigData& Remote() { return const_cast<RemoteConfigData&>(SaveLoadManager::remoteConfigData()); }

  GameEntity& Send(EnemyType type, void (GameEntity::*mark)(bool) = nullptr) {
    const auto kind = std::make_shared<EnemyData>();
    kind->guid = "enemies/rat", kind->type = type, kind->baseMovementSpeed = 100, kind->radius = 0.5f, kind->mass = 1;
    kind->baseHealth = 1000, kind->baseDamage = 10;
    GameEntity& enemy = *game.CreateEntity();
    if (mark) (enemy.*mark)(true);
    enemy.AddHealthMultiplier(1), enemy.AddDamageMultiplier(1), enemy.AddXpAmount(10);
    enemy.AddEnemyData(kind);
    return enemy;
  }
  static double SpeedOf(const GameEntity& who) {
    return static_cast<double>(glm::length(who.rigidbody().value->velocity));
  }

  void LookAtWaves(Facts& facts) {
    const StageData stage;
    for (const int wave : {0, 20, 50, 89}) {
      for (const bool isBoss : {false, true}) {
        ChapterWaveData data;
        data.healthMultiplier = data.damageMultiplier = 1, data.isBoss = isBoss;
        const auto strength =
            EntityUtils::GetWaveMultipliers(game, stage, data, state.stateEntity()->level().value, wave);
        const std::string who = fmt::format("{} {}", isBoss ? "boss" : "crowd", wave);
        facts[who + " health"] = strength.health, facts[who + " damage"] = strength.damage;
      }
    }
  }

  void LookAtEnemies(Facts& facts) {
    std::vector<GameEntity*> crowd;
    for (int i = 0; i < 40; i++) crowd.push_back(&Send(EnemyType::WEAK1));
    const GameEntity &horde = Send(EnemyType::WEAK1, &GameEntity::isHorde),
                     &elite = Send(EnemyType::WEAK1, &GameEntity::isElite), &boss = Send(EnemyType::BOSS);
    Step(2);
    double nearest = 1000, farthest = 0;
    for (const GameEntity* each : crowd) {
      const double distance = static_cast<double>(glm::distance(each->position().value, hero().position().value));
      nearest = std::min(nearest, distance), farthest = std::max(farthest, distance);
    }
    facts["nearest arrival"] = nearest, facts["farthest arrival"] = farthest;
    facts["walker's speed"] = SpeedOf(*crowd[0]), facts["horde's speed"] = SpeedOf(horde);
    facts["elite's speed"] = SpeedOf(elite), facts["boss's speed"] = SpeedOf(boss);
    facts["boss's health"] = boss.health().value, facts["boss's damage"] = boss.damage().value;
    Step(2);
    facts["boss has a bar of his own"] = boss.view().gameObject->GetInChildren<EnemyHealthBar>(true) != nullptr;
    const float xp = hero().xpAmount().value;
    crowd[0]->gettingDestroyed(true);
    Step(2);
    facts["experience at once"] = static_cast<double>(hero().xpAmount().value - xp);
    for (GameEntity* each : game.GetGroup(GameMatcher::EnemyData).Copy())
      each->isInstant(true), each->gettingDestroyed(true);
    Step(2);
  }

  void LookAtHero(Facts& facts) {
    facts["pace"] = static_cast<double>(engine::Time::Scale());
    facts["camera's distance"] = static_cast<double>(-game.cameraEntity()->offset().value.z);
    const auto weapon = game.GetGroup(GameMatcher::AllOf({GameMatcher::InitialSkill, GameMatcher::Level})).Single();
    const auto& data = dynamic_cast<const ActiveSkillData&>(GameConfigData::Of(*weapon));
    facts["his weapon's damage"] = static_cast<double>(data.GetDamage(0));
    facts["his weapon's damage in the end"] = static_cast<double>(data.GetDamage(5));
    Press({400, 500});
    Move({480, 500});
    Step(2);
    facts["his speed"] = SpeedOf(hero());
    Release({480, 500});
    hero().ReplaceHealth(0);
    StepSeconds(4);
    facts["seconds to get up"] = std::stod("0" + Popups::Get<ReviveUI>("popups/revive")->countText->Shown());
  }

  Facts Look(int stage, const std::function<void(Settings&)>& change) {
    Settings& all = orvell::OrvellFramework::Settings();
    RemoteConfigData& remote = Remote();
    const Settings usual = all;
    const RemoteConfigData usualRemote = remote;
    change(all);
    engine::Random::Seed(1);
    Wear(ItemSlot::Weapon, 0, ItemRarity::Common);
    PlayStage(stage);
    (*OfferedSkills::instance)->lastPlayerLevel = 1000;  // so that no cards are offered
    hero().ReplaceInvulnerable(state.time().value, 1e6f);
    Facts facts;
    LookAtWaves(facts);
    LookAtEnemies(facts);
    hero().RemoveInvulnerable();
    LookAtHero(facts);
    state.SetGameOver(false, true);
    Step();
    Go(SceneEnum::UI);
    all = usual, remote = usualRemote;
    return facts;
  }
};

TEST_F(RunSettingsTest, EachChangesWhatItSays) {
  struct Setting {
    const char* name;
    std::function<void(Settings&)> change;
    int stage = 1;
  };
#define TWICE(name) {#name, [](Settings& all) { all.name *= 2; }}
#define OTHER(name) {#name, [](Settings& all) { all.name = !all.name; }}
#define REMOTE(name) {#name, [](Settings&) { Remote().name *= 2; }}
#define ON_FIRST_STAGE(name, value) {#name " on the first stage", [](Settings& all) { all.name = value; }, 0}
  const Setting settings[] = {TWICE(gameSpeedMultiplier),
                              TWICE(cameraDistance),
                              TWICE(minEnemySpawnDistance),
                              TWICE(maxEnemySpawnDistance),
                              TWICE(globalMovementSpeed),
                              TWICE(playerMovementSpeed),
                              TWICE(enemyMovementSpeed),
                              TWICE(eliteMovementSpeed),
                              TWICE(bossMovementSpeed),
                              TWICE(hordeSpeedMultiplier),
                              TWICE(bossHealthMultiplier),
                              TWICE(bossDamageMultiplier),
                              OTHER(bossHealthBarInUI),
                              TWICE(weaponSkillDamageMultiplier),
                              TWICE(evolveDamageMultiplier),
                              TWICE(firstWaveHpModifier),
                              OTHER(limitEnemyDamageScaling),
                              TWICE(enemyDamageLimitMultiplier),
                              {"directXpGainAmount", [](Settings& all) { all.directXpGainAmount = 50; }},
                              TWICE(reviveTime),
                              REMOTE(positiveEnforcerStrength),
                              REMOTE(negativeEnforcerStrength),
                              REMOTE(enemyHealthMultiplier),
                              REMOTE(enemyDamageMultiplier),
                              ON_FIRST_STAGE(stage1EnforcerStrength, 4),
                              ON_FIRST_STAGE(stage1BossEnforcerMultiplier, 100),
                              ON_FIRST_STAGE(firstStageDirectXpGainAmount, 60)};
#undef TWICE
#undef REMOTE
#undef OTHER
#undef ON_FIRST_STAGE
  const Facts usual[] = {Look(0, [](Settings&) {}), Look(1, [](Settings&) {})};
  std::string told;
  for (const Setting& each : settings) {
    told += std::string(each.name) + "\n";
    const Facts facts = Look(each.stage, each.change);
    for (const auto& [what, value] : facts) {
      const double before = usual[each.stage].at(what), factor = before == 0 ? value : value / before;
      if (std::abs(value - before) > 0.1 * std::abs(before)) told += fmt::format("  {} times {:.1f}\n", what, factor);
    }
  }
  ExpectGolden("run-settings", told, 0.15);
}

}  // namespace
