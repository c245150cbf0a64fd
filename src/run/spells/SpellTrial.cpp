#include "run/spells/SpellTrial.h"

#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "player/config/RemoteFeatures.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/Evolutions.h"
#include "run/spells/Spell.h"
#include "run/state/EnemyDataSO.h"

using M = GameMatcher;

namespace {

void Learn(GameEntity& skill, int level) {
  skill.isDead(false);
  skill.ReplaceLevel(level);
}

}  // namespace

void SpellTrial::BringAll() {
  auto spells = SaveLoadManager::remoteSpellData().spells, evolves = SaveLoadManager::remoteSpellData().evolves;
  spells["1"] = evolves["1"] = ConvertedPlayerData::GetAllSkills();  // changes the settings: maps are shared
}

void SpellTrial::Disarm() {
  for (GameEntity* skill :
       Contexts::sharedInstance().game.GetGroup(M::Active.AnyOf({M::Skill, M::InitialSkill})).All()) {
    skill->isDead(true);
  }
}

GameEntity& SpellTrial::Arm(SkillType spell, int level) {
  Disarm();
  return Teach(spell, level);
}

GameEntity& SpellTrial::Teach(SkillType spell, int level) {
  GameContext& game = Contexts::sharedInstance().game;
  M::Of flag = *EntityUtils::SkillTypeToGameMatcher(spell);
  const auto found = game.GetGroup(flag.AnyOf({M::Active, M::EvolveSkill})).Single();
  if (!found) throw engine::Error("a run of this stage has no " + engine::EnumName(spell));
  GameEntity& skill = *found;
  if (!skill.isEvolveSkill()) return Learn(skill, level), skill;
  const Spell pair(skill);
  for (const int i : {0, 1}) Learn(pair.Source(i), kFusingLevel);
  skill.isEvolveReady(true);
  skill.isEvolved(true);
  return skill;
}

void SpellTrial::KeepCrowd(int level, bool isHorde, double toughness) {
  GameContext& game = Contexts::sharedInstance().game;
  const int count = isHorde ? 300 : 15 + 9 * level;
  const double health = toughness * (isHorde ? 5 + level : 20 + 15 * level);
  const auto kind = engine::Assets::Load<EnemyDataSO>("enemies/kinds/walker")->GetData();
  for (int i = game.GetGroup(M::EnemyData.NoneOf({M::Destroyed})).Count(); i < count; i++) {
    GameEntity& enemy = *game.CreateEntity();
    enemy.AddEnemyData(kind);
    enemy.AddHealthMultiplier(engine::Random::Range(0.5f, 1.5f) * health / static_cast<double>(kind->baseHealth));
    enemy.AddDamageMultiplier(0);
    enemy.AddXpAmount(0);
    enemy.AddEnemyChapterIndex(0);
  }
}
