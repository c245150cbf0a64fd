/*
 * Builds the world in which spell tests run: a new game config, a staff, the bounds of the screen
 * and an empty list of close enemies. Define stores a spell's numbers in the shared config under
 * the name of its type, and AddSkill makes an entity that carries the same name. Learn does both
 * and then runs a pass at 10 seconds, so that the skill has its numbers when the test goes on.
 * Fuse reads the ids of two skills, so they must exist before it is called.
 */
#include "run/spells/SpellTest.h"

#include "base/settings/OrvellFramework.h"
#include "engine/physics/Body.h"
#include "player/skills/EntityUtils.h"
#include "run/state/GameConfigData.h"
#include "run/world/EnemyTargeter.h"

using engine::Vec3;
using M = GameMatcher;

SpellTest::SpellTest() {
  orvell::OrvellFramework::UseShippedSettings();
  Contexts::sharedInstance().config.ReplaceGameConfig(std::make_shared<GameConfigData>());
  engine::SceneObject* staff = engine::SceneObject::Make("staff");
  staff->SetPosition({0, 1, -2});
  game.ReplaceSpellSource(staff);
  state.ReplaceScreenBounds(10, 20);
  ForgetClose();
}

ActiveSkillData& SpellTest::Define(SkillType type) {
  const auto data = std::make_shared<ActiveSkillData>();
  data->skillType = type;
  data->id = EntityUtils::SkillTypeToString(type);
  data->maxLevel = 6;
  data->knockback = 3;
  data->baseDamage = 10;
  data->baseCooldown = 2;
  data->baseSize = 1;
  data->baseDuration = 4;
  data->baseSpeed = 12;
  data->baseProjectileCount = 1;
  data->basePierceCount = 1;
  data->critChance = {0, 0, 0, 0, 0, 5};
  data->projectilePhysicsPrefabRef = data->projectile2PhysicsPrefabRef = data->projectile3PhysicsPrefabRef =
      "run/physics/shot";
  data->UpdateData();
  Contexts::sharedInstance().config.gameConfig().value->activeSkillDatas[data->id] = data;
  return *data;
}

GameEntity& SpellTest::AddSkill(SkillType type, int level) {
  const std::string name = EntityUtils::SkillTypeToString(type);
  // An existing definition stays. Otherwise the projectile count that Learn has just set would
  // fall back to 1 here.
  if (!Contexts::sharedInstance().config.gameConfig().value->activeSkillDatas.Find(name)) Define(type);
  GameEntity& skill = *game.CreateEntity();
  skill.isSkill(type < SkillType::ELECTROBRIDGE);
  skill.isInitialSkill(type >= SkillType::ELECTROBRIDGE);
  skill.isActive(true);
  EntityUtils::GetEntitySkillAction(type)(skill);
  skill.AddName(name);
  skill.AddId(skill.creationIndex());
  skill.AddLevel(level);
  return skill;
}

GameEntity& SpellTest::AddClose(float x, float y) {
  GameEntity& enemy = AddEnemy({x, y, 0});
  enemy.isCloseToPlayer(true);
  // The distance is measured from the origin, wherever the hero stands: (3, 5) gives 34.
  enemy.AddDistanceToPlayerSqr(x * x + y * y);
  game.closeEnemies().list.Add(&enemy);
  return enemy;
}

void SpellTest::ForgetClose() { game.ReplaceCloseEnemies(EnemyTargeter::List::New()); }

std::vector<GameEntity*> SpellTest::Objects(SkillType type, bool isShown) {
  // A copy, because AllOf and NoneOf change the matcher that they are called on.
  M::Of matcher = *EntityUtils::SkillTypeToGameMatcher(type);
  matcher.AllOf({M::Projectile}).NoneOf({M::Destroyed});
  return game.GetGroup(isShown ? matcher.AllOf({M::Prefab}) : matcher.NoneOf({M::Prefab})).Copy();
}

GameEntity& SpellTest::Learn(SkillType type, int projectiles) {
  ActiveSkillData& data = Define(type);
  data.baseProjectileCount = projectiles;
  // Define has already worked out the data with one projectile, so this must run again after the
  // change.
  data.UpdateData();
  GameEntity& skill = AddSkill(type);
  PassAt(10);
  return skill;
}

GameEntity& SpellTest::Fuse(SkillType type, const GameEntity& first, const GameEntity& second) {
  GameEntity& evolved = Add(Vec3(0));
  evolved.isEvolveSkill(true);
  EntityUtils::GetEntitySkillAction(type)(evolved);
  evolved.AddName(EntityUtils::SkillTypeToString(type));
  // The order counts: objects with source 0 take their numbers from the first skill, those with
  // source 1 from the second.
  evolved.AddEvolveLinks({first.id().value, second.id().value});
  Contexts::sharedInstance().config.gameConfig().value->evolveSkillDatas[evolved.name().value] =
      std::make_shared<EvolveSkillData>();
  evolved.isEvolveReady(true);
  evolved.isEvolved(true);
  return evolved;
}

void SpellTest::GiveBody(GameEntity& object) {
  auto* view = engine::SceneObject::Make("object");
  auto* body = view->Add<engine::Body>();
  body->isKinematic = true;
  view->SetPosition(object.position().value);
  object.AddView(view);
  engine::SceneObject* look = engine::SceneObject::Make("look");
  engine::SceneObject::Make("first part", look);
  object.AddVisual(look);
  object.AddPhysicsGO(view);
  object.AddRigidbody(body);
}
