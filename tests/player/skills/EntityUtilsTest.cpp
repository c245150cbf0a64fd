#include <gtest/gtest.h>

#include "ecs/Contexts.h"
#include "player/skills/EntityUtils.h"

using namespace EntityUtils;

namespace {

TEST(EntityUtils, KnowsEverySkillByIdFlagAndKind) {
  Contexts contexts;
  for (int i = 0; i < static_cast<int>(SkillType::count); i++) {
    const auto type = static_cast<SkillType>(i);
    const std::string id = SkillTypeToString(type);
    SCOPED_TRACE(id);
    std::string upper = id;
    for (char& each : upper) each = static_cast<char>(std::toupper(each));
    EXPECT_EQ(engine::EnumName(type), upper);
    EXPECT_EQ(StringToSkillType(id), type);
    EXPECT_EQ(SkillNameToGameMatcher(id), SkillTypeToGameMatcher(type));
    EXPECT_EQ(IsEvolved(type), i >= 25 && i <= 54);

    GameEntity* entity = contexts.game.CreateEntity();
    GetEntitySkillAction(type)(*entity);
    EXPECT_EQ(GetSkillTypeFromEntity(*entity), type);
    EXPECT_EQ(engine::EnumName(GetWeaponTypeFromEntity(*entity)), i > 54 ? upper : "count");
    EXPECT_EQ(contexts.game.GetGroup(*SkillTypeToGameMatcher(type)).Single(), entity);
  }
  EXPECT_EQ(StringToSkillType("Beamorbs"), SkillType::count);
  EXPECT_EQ(SkillTypeToString(SkillType::count), "");
  EXPECT_FALSE(SkillTypeToGameMatcher(SkillType::count) || GetEntitySkillAction(SkillType::count));
  contexts.Reset();
}

TEST(EntityUtils, KnowsPassiveSkillsByIdAndFlag) {
  Contexts contexts;
  GameEntity* entity = contexts.game.CreateEntity();
  GetPassiveSkillAction("Dodge")(*entity);
  EXPECT_TRUE(entity->isDodgeSkill());
  EXPECT_EQ(SkillNameToGameMatcher("Dodge"), ecs::MatcherOf<GameEntity>(GameMatcher::DodgeSkill));
  EXPECT_EQ(StringToSkillType("Dodge"), SkillType::count);
  EXPECT_FALSE(SkillNameToGameMatcher("Juggling"));
  EXPECT_THROW(GetPassiveSkillAction("Fireball"), std::out_of_range);
  contexts.Reset();
}

TEST(EntityUtils, TellsWhatHit) {
  Contexts contexts;
  GameEntity* hit = contexts.game.CreateEntity();
  EXPECT_EQ(GetSkillTypeFromEntity(*hit), SkillType::count);
  EXPECT_EQ(GetWeaponTypeFromEntity(*hit), WeaponType::count);
  hit->isLightningBolt(true);
  hit->isThunderbolt(true);
  EXPECT_EQ(GetSkillTypeFromEntity(*hit), SkillType::THUNDERBOLT);
  hit->isMeteorite(true);
  hit->isMeteor(true);
  EXPECT_EQ(GetSkillTypeFromEntity(*hit), SkillType::METEOR);
  hit->isStaff(true);
  hit->isSpellbook(true);
  EXPECT_EQ(GetWeaponTypeFromEntity(*hit), WeaponType::SPELLBOOK);
  GetSkillMagicAction(SkillCategory::NONE)(*hit);
  GetSkillMagicAction(SkillCategory::FROST)(*hit);
  EXPECT_TRUE(hit->isFrost() && !hit->isArcane() && !hit->isFire() && !hit->isLightning());
  contexts.Reset();
}

TEST(EntityUtils, WhatIsGainedForGoodAddsUp) {
  Contexts contexts;
  GameEntity& hero = *contexts.game.CreateEntity();
  hero.ReplacePermaDamage(1), hero.ReplaceBonusDamageMultiplier(2);
  hero.ReplacePermaSpeed(1), hero.ReplaceBonusMovementSpeed(2);
  for (int i = 0; i < 2; i++) AddPermaDamage(hero, 0.5f), AddPermaSpeed(hero, 0.5f);
  EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, 2 * (1 + 0.5f + 0.5f));
  EXPECT_FLOAT_EQ(hero.bonusMovementSpeed().value, 2 * (1 + 0.5f + 0.5f));
  contexts.Reset();
}

}  // namespace
