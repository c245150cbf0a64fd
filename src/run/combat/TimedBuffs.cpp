#include "run/combat/TimedBuffs.h"

#include "ecs/Contexts.h"

namespace {

// A running buff is an entity with this flag and its end time, nothing else.
struct Flag {
  void (GameContext::*set)(bool);
  ecs::Found<GameEntity> (GameContext::*entity)();
};

Flag FlagOf(TimedBuff buff) {
  switch (buff) {
    case TimedBuff::DoubleDamage:
      return {&GameContext::isDoubleDamageBuff, &GameContext::doubleDamageBuffEntity};
    case TimedBuff::DoubleXp:
      return {&GameContext::isDoubleXpBuff, &GameContext::doubleXpBuffEntity};
    case TimedBuff::Berserk:
      return {&GameContext::isBerserkBuff, &GameContext::berserkBuffEntity};
    case TimedBuff::Overcharged:
      return {&GameContext::isOverchargedBuff, &GameContext::overchargedBuffEntity};
    case TimedBuff::OverchargedCooldown:
      return {&GameContext::isOverchargedCooldown, &GameContext::overchargedCooldownEntity};
  }
  throw std::logic_error("no such buff");
}

}  // namespace

void StartBuff(TimedBuff buff, float seconds) {
  Contexts& contexts = Contexts::sharedInstance();
  const Flag flag = FlagOf(buff);
  (contexts.game.*flag.set)(true);
  GameEntity& entity = *(contexts.game.*flag.entity)();
  entity.gettingDestroyed(false);  // the buff may have run out in this very frame
  entity.ReplaceEndTime(contexts.gameState.time().value + seconds);
}
