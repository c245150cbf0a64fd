#include "run/chronicle/ChronicleRun.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "engine/physics/Body.h"
#include "engine/world/Pointer.h"
#include "player/config/GameSettings.h"
#include "player/skills/SkillData.h"
#include "run/bosses/BossFight.h"
#include "run/screens/OfferedSkills.h"
#include "run/world/PoolManager.h"

using engine::AssetRef;
using engine::IVec2;
using engine::List;
using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr Vec2 kThumb{400, 500};
constexpr double kHealth = 1e6;
constexpr float kBegin = 4096, kPause = 16;  // seconds: until the double of the first its clock is as exact
constexpr int kKinds = 10;
const Vec3 kHome(17, -12, 0);  // not the middle of the world: what forgets to ask where he is would go unseen

}  // namespace

// ---- The numbers that designers change often

template <class Data, class Set>
void ChronicleRun::Change(const List<AssetRef>& skills, Set set) {
  for (const AssetRef& each : skills) {
    const auto data = std::const_pointer_cast<Data>(engine::Assets::Load<Data>(each));
    set(*data);
    changed.push_back(data);
  }
}

// They are changed where they were loaded: a run that goes on has them from its first frame on. Spells send two objects
// that do 10; at the last level they are four, larger and always critical.
void ChronicleRun::SetSkills() {
  const auto& refs = SaveLoadManager::Refs();
  Change<ActiveSkillData>(refs.SkillDataRefs, [](ActiveSkillData& spell) {
    spell.knockback = 1, spell.radius = 3;
    spell.baseDamage = 10, spell.baseCooldown = 1, spell.baseSize = 1, spell.baseDuration = 1, spell.baseSpeed = 12;
    spell.baseProjectileCount = 2, spell.basePierceCount = 2;
    spell.upgrades = {{6, SkillUpgradeType::ProjectileCount, 2}, {6, SkillUpgradeType::Size, 50}};
    spell.critChance = {0, 0, 0, 0, 0, 100};
    spell.UpdateData();
  });
  Change<EvolveSkillData>(refs.EvolveSkillDataRefs,
                          [](EvolveSkillData& evolved) { evolved.strength = evolved.secondStrength = 1; });
  Change<PassiveSkillData>(refs.PassiveSkillDataRefs,
                           [](PassiveSkillData& skill) { skill.value = {10, 20, 30, 40, 50, 60}; });
}

// Settings in percent. All of them are unusual, to see that each has an effect.
void ChronicleRun::SetSettings() {
  auto& all = orvell::OrvellFramework::Settings();
  const std::pair<float*, float> percents[] = {{&all.globalMovementSpeed, 100},    {&all.playerMovementSpeed, 100},
                                               {&all.enemyMovementSpeed, 100},     {&all.bossMovementSpeed, 130},
                                               {&all.eliteMovementSpeed, 140},     {&all.hordeSpeedMultiplier, 150},
                                               {&all.evolveDamageMultiplier, 120}, {&all.ultiDamageMultiplier, 110},
                                               {&all.bossDamageMultiplier, 160},   {&all.bossHealthMultiplier, 170}};
  for (const auto& [setting, percent] : percents) *setting = percent;
}

void ChronicleRun::SetHero() {
  hero().ReplaceBaseMaxHealth(kHealth), hero().ReplaceMaxHealth(kHealth), hero().ReplaceHealth(kHealth);
  hero().ReplaceBaseMovementSpeed(7), hero().ReplaceSpeed(7);
  hero().ReplaceBaseLootRadius(50), hero().ReplaceLootRadius(50);
  hero().ReplaceBaseDamageMultiplier(1), hero().ReplaceDamageMultiplier(1);
}

// ---- Fights

void ChronicleRun::Enter() {
  changed.clear();
  SetSkills();
  SetSettings();
  LetSound();
  engine::Random::Seed(1);
  Play();
  SetHero();
  *state.swarmData().value->GetData() = *Kind("Swarm");
  ready = Pools();
  Press(kThumb);
}

std::set<std::string> ChronicleRun::Pools() {
  std::set<std::string> pools;
  for (const std::string& each : engine::Assets::Below("run")) {
    if ((*PoolManager::instance)->Has(each)) pools.insert(each);
  }
  return pools;
}

// Events of the run may not load anything.
void ChronicleRun::TearDown() {
  for (const std::string& each : Pools()) {
    EXPECT_TRUE(ready.contains(each)) << each << " had no pool when the run began";
  }
}

void ChronicleRun::Begin() {
  Enter();
  Disarm();
  (*OfferedSkills::instance)->lastPlayerLevel = 1000;     // so that no cards are offered
  List<IVec2> fields = state.containerSpawnData().value;  // keeps boxes from appearing
  for (int i = 0; i < 81; i++) fields.Add({i % 9 - 4, i / 9 - 4});
  state.ReplaceTime(kBegin);
  GoOn(0.5f);
}

// Removes everything but the hero and heals him.
void ChronicleRun::Clear() {
  for (int i = 0; i < 3; i++) {  // several rounds, since some enemies leave something behind
    for (GameEntity* each : passing.All()) {
      each->isContainer(false);  // or it would open, like chests, on whose end a screen waits
      if (each->isChest() && each->hasGameDestroyedListener()) each->RemoveGameDestroyedListener();
      each->isInstant(true), each->gettingDestroyed(true);
    }
    Step(2);
  }
  // Clocks that have gone on for longer are less exact, and some things depend on the number of an entity.
  state.ReplaceTime(kPause * (std::floor(state.time().value / kPause) + 1));
  for (int last = 0; last % kKinds != kKinds - 1;) {
    GameEntity& each = *game.CreateEntity();
    last = each.creationIndex();
    each.Destroy();
  }
  if (hero().hasShield()) hero().RemoveShield();
  hero().ReplaceXpAmount(0);
  hero().ReplaceHealth(0.6 * kHealth);  // neither of the states "well" and "badly hurt"
  frame = 0;
  stands = false;
  Step(30);  // until the last effects have faded
  hero().rigidbody().value->SetPosition(Vec2(kHome));
  Step(2);
}

void ChronicleRun::Tell(const std::string& subject, const std::string& like, float seconds,
                        const std::function<void()>& act) {
  Clear();
  chronicle.Begin(subject, like);
  act();
  GoOn(seconds);
  chronicle.End();
}

void ChronicleRun::GoOn(float seconds) {
  if (testing::Test::HasFatalFailure()) return;
  for (float time = 0; time < seconds; time += 0.02f) {
    const Vec2 way = stands ? Vec2(0) : frame % 120 < 60 ? Vec2(0, 1) : Vec2(1, 0);
    if (stands && hero().hasDirection()) hero().RemoveDirection();
    frame++;
    engine::Pointer::Feed({engine::Pointer::Change::Move, 0, kThumb + 80.0f * way});
    engine::Random::Seed(frame);  // seeded anew, so that one draw more changes only this frame
    const float before = state.time().value;
    Step();
    ASSERT_GT(state.time().value, before) << "a screen has stopped the run";
    chronicle.Look();
  }
}

// ---- Others

std::shared_ptr<EnemyData> ChronicleRun::Kind(const char* name) {
  auto kind = std::make_shared<EnemyData>();
  kind->nameStr = name, kind->guid = "enemies/rat", kind->type = EnemyType::WEAK1;
  kind->baseHealth = 45, kind->baseDamage = 5, kind->baseMovementSpeed = 50;
  kind->radius = 0.5f, kind->knockbackMultiplier = 1, kind->maxKnockback = 5;
  return kind;
}

std::shared_ptr<EnemyDataSO> ChronicleRun::Definition(const char* name, EnemyType type) {
  const auto kind = std::make_shared<EnemyDataSO>();
  static_cast<EnemyValues&>(*kind) = *Kind(name);
  kind->baseDamage = 0;  // stages multiply it
  kind->type = type, kind->attacks = EveryAttack(), kind->assetReference = "enemies/rat";
  return kind;
}

GameEntity& ChronicleRun::Add(Vec3 place) {
  GameEntity& thing = *game.CreateEntity();
  thing.AddPosition(kHome + place);
  return thing;
}

GameEntity& ChronicleRun::Send(const std::shared_ptr<EnemyData>& kind, Vec3 place) {
  GameEntity& enemy = *game.CreateEntity();
  enemy.AddEnemyData(kind);
  enemy.AddHealthMultiplier(1);
  enemy.AddDamageMultiplier(1);
  enemy.AddXpAmount(1);
  enemy.AddEnemyChapterIndex(0);
  enemy.AddInitialPosition(kHome + place);
  return enemy;
}

void ChronicleRun::SendCrowd() {
  const auto crowd = Kind("Crowd");
  for (int i = 0; i < 12; i++) {
    const float away = 2.5f + 2 * static_cast<float>(i % 4), turn = 30 * static_cast<float>(i);
    Send(crowd, hero().position().value - kHome + engine::RotateAround({0, away, 0}, Vec3(0), turn));
  }
}
