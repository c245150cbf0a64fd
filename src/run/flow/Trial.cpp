#include "run/flow/Trial.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "engine/data/Numbers.h"
#include "engine/data/Text.h"
#include "player/config/GameSettings.h"
#include "run/encounters/Places.h"
#include "run/flow/Perks.h"
#include "run/pickups/Chests.h"
#include "run/pickups/Collectables.h"
#include "run/pickups/Pickups.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"
#include "run/state/EnemyDataSO.h"
#include "run/ultimates/UltiTrial.h"
#include "run/waves/Waves.h"
#include "run/world/Walls.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kDistance = 7, kFarther = 0.35f;  // units from the hero to the first thing; more for each further one
constexpr float kRoom = 2;                        // from an enemy's middle to a wall
constexpr float kGoldenAngle = 137.5f;            // degrees: spreads any number of enemies evenly
constexpr float kLife = 1, kLifeOfBoss = 4;  // seconds until enemies that act as they die, and idle bosses, are killed

// The kind of enemy; with `attack` a copy that can do nothing else.
std::shared_ptr<EnemyData> FindKind(std::string_view name, std::string_view attack) {
  const auto kind = engine::Assets::Load<EnemyDataSO>("enemies/kinds/" + std::string(name))->GetData();
  if (attack.empty()) return kind;
  const auto only = std::make_shared<EnemyData>(*kind);
  const auto skill = engine::EnumParse<EnemySkill>(attack);
  const auto basic = engine::EnumParse<BasicAttack>(attack);
  if (!skill && !basic) throw engine::Error("no boss can " + std::string(attack));
  if (skill ? !kind->skills.Contains(*skill) : *basic != BasicAttack::NONE && *basic != kind->basicAttack) {
    throw engine::Error(std::string(name) + " has no " + std::string(attack));
  }
  only->skills = engine::List<EnemySkill>::New();
  if (skill) only->skills.Add(*skill);
  only->basicAttack = basic.value_or(BasicAttack::NONE);
  return only;
}

// The place of the enemy with this number: they spread around the hero, within the arena.
Vec3 Place(int number) {
  GameContext& game = Contexts::sharedInstance().game;
  const Vec3 hero = game.playerEntity()->position().value;
  const auto place = static_cast<float>(number);
  const Vec3 free = engine::RotateAround(hero + Vec3(0, kDistance + kFarther * place, 0), hero, kGoldenAngle * place);
  return WallUtils::MoveInside(game, free, kRoom);
}

}  // namespace

void Trial::ChooseHero() {
  for (const std::string_view each : engine::Split(*wanted, ',')) {
    const Word word(each);
    if (const auto ulti = engine::EnumParse<UltiType>(word.name)) UltiTrial::Choose(*ulti, engine::ToInt(word.Value()));
  }
}

Trial::Trial(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      ending(game.GetGroup(M::Enemy.AnyOf({M::Melee1, M::OnDeath1, M::OnDeath2, M::OnDeath3}).NoneOf({M::Minion}))) {
  Waves::areHeld = true;
}

void Trial::Execute() {
  if (!state.hasWave() || !state.waveEntity()->hasHealthMultiplier()) return;
  if (!hasBegun) Begin();
  if (hasCrowd) SpellTrial::KeepCrowd(levelOfSpells);
  if (end > 0 && state.time().value > end) End();
}

void Trial::Begin() {
  hasBegun = true;
  end = state.time().value + kLife;
  SpellTrial::Disarm();
  for (const std::string_view each : engine::Split(*wanted, ',')) Take(Word(each));
  if (!hasOthers) GatherCrowd();
}

void Trial::GatherCrowd() {
  hasCrowd = true;
  SpellTrial::KeepCrowd(levelOfSpells);
  int place = 0;
  for (GameEntity* enemy : game.GetGroup(M::EnemyData).All()) enemy->AddInitialPosition(Place(place++));
}

void Trial::End() {
  for (GameEntity* enemy : ending.All()) enemy->gettingDestroyed(true);
  for (GameEntity* boss : game.GetGroup(M::Boss).All()) {
    const EnemyData& kind = *boss->enemyData().value;
    if (kind.skills.IsEmpty() && kind.basicAttack == BasicAttack::NONE) boss->ReplaceHealth(0);
  }
  end = 0;
}

// ---- What each word brings

const Trial::Kind Trial::kKinds[] = {&Trial::Teach, &Trial::GivePerk,    &Trial::Charge, &Trial::DropChests,
                                     &Trial::Lay,   &Trial::LayForEvent, &Trial::Build,  &Trial::Send};

void Trial::Take(const Word& word) {
  for (const Kind kind : kKinds) {
    if ((this->*kind)(word)) return;
  }
}

Trial::Word::Word(std::string_view text) {
  const auto parts = engine::Split(text, '*'), names = engine::Split(parts[0], ':');
  name = names[0];
  if (names.size() > 1) detail = names[1];
  if (parts.size() > 1) number = std::stoi(std::string(parts[1]));
}

float Trial::Word::Value() const { return detail.empty() ? 1 : std::stof(std::string(detail)); }

bool Trial::Teach(const Word& spell) {
  const auto type = engine::EnumParse<SkillType>(spell.name);
  if (!type) return false;
  const int level = engine::ToInt(spell.Value()) - 1;
  const Spell taught(SpellTrial::Teach(*type, level));  // the two spells of an evolved one are at their last level
  levelOfSpells = std::max(levelOfSpells, taught.Source(0).level().value);
  return true;
}

bool Trial::GivePerk(const Word& perk) {
  const Perks::Give give = Perks::Find(perk.name);
  if (give) give(game, perk.Value());
  return give;
}

// `ChooseHero` has chosen the hero with this ultimate already.
bool Trial::Charge(const Word& ulti) {
  if (!engine::EnumParse<UltiType>(ulti.name)) return false;
  UltiTrial::Charge();
  return true;
}

bool Trial::DropChests(const Word& chest) {
  if (chest.name != "CHEST") return false;
  hasOthers = true;
  for (int i = 0; i < chest.number; i++) {
    GameEntity& each = *game.CreateEntity();
    each.AddPosition(game.playerEntity()->position().value);
    SkillChests::Make(each, false);
  }
  return true;
}

// Lays the pickups around the hero, nearer than enemies.
bool Trial::Lay(const Word& pickup) {
  const auto kind = engine::EnumParse<PowerupKind>(pickup.name);
  if (!kind) return false;
  for (int i = 0; i < pickup.number; i++) Pickups::Make(AddNear(), *kind);
  return true;
}

bool Trial::LayForEvent(const Word& thing) {
  const engine::AssetRef look("run/visuals/event-" + std::string(thing.name));
  if (!engine::Assets::Exists(look.Path())) return false;
  for (int i = 0; i < thing.number; i++) Collectables::Make(AddNear(), std::string(thing.name), look);
  return true;
}

GameEntity& Trial::AddNear() {
  GameEntity& thing = *game.CreateEntity();
  thing.AddPosition((game.playerEntity()->position().value + Place(game.GetGroup(M::Powerup).Count())) * 0.5f);
  return thing;
}

bool Trial::Build(const Word& encounter) {
  const auto type = engine::EnumParse<EncounterType>(encounter.name);
  if (!type) return false;
  hasOthers = true;
  const GameSettings& refs = SaveLoadManager::Refs();
  state.ReplaceMegaBossData(engine::Assets::Load<EnemyDataSO>(refs.megaBossRef));
  state.ReplaceGuardianData(engine::Assets::Load<EnemyDataSO>(refs.guardianRef));
  GameEntity& place = *game.CreateEntity();
  place.AddPosition(game.playerEntity()->position().value + Vec3(0, kDistance, 0));
  Places::Make(place, *type);
  return true;
}

// Any other word is a kind of enemy.
bool Trial::Send(const Word& enemy) {
  hasOthers = true;
  const std::shared_ptr<EnemyData> data = FindKind(enemy.name, enemy.detail);
  // Makes the wave a milestone at which bosses have skills.
  if (data->type == EnemyType::BOSS) {
    state.waveEntity()->isFirstMilestone(data->skills.IsEmpty());
    state.waveEntity()->isSecondMilestone(!data->skills.IsEmpty());
    state.waveEntity()->isFinalMilestone(enemy.detail.empty());
    if (enemy.detail == "NONE") end = state.time().value + kLifeOfBoss;
  }
  for (int i = 0; i < enemy.number; i++) {
    GameEntity& each = *game.CreateEntity();
    each.AddEnemyData(data);
    each.isElite(enemy.name.starts_with("elite-"));
    each.AddHealthMultiplier(1000);
    each.AddDamageMultiplier(1);
    each.AddInitialPosition(Place(game.GetGroup(M::EnemyData).Count() - 1));
  }
  return true;
}
