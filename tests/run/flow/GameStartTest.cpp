/*
 * Starts runs from prepared save data and reads back from the entities what the hero brought
 * along: perks, statistics, his first spell, swarm waves and enemies that stand ready. The usual
 * path is to change the saved data, call Play(), step a moment so that the systems act, compare,
 * and call Leave() before the next start. Other tests call CloseAndStartAgain() in the middle of a
 * run and expect the continued run to match. Saved data outlives a run, so what one pass of a loop
 * puts on is still worn in the next unless it is taken off.
 */
#include <map>
#include <set>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "engine/data/ToJson.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/TalentsData.h"
#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SkillDraw.h"
#include "run/state/EnemyDataSO.h"
#include "run/world/PoolManager.h"

using engine::Map;

namespace {

// Values that the hero brings into a run.
class GameStartTest : public RunGame {
 protected:
  // The names of all flags and values of the run that begin so, in the order of the alphabet.
  std::string Perks(const std::set<std::string>& beginnings) {
    std::set<std::string> found;
    // Goes through all component types by index. A name is found when at least one entity of the
    // game has that component, whether it is the hero or another one.
    for (int i = 0; i < GameComponentsLookup::TotalComponents; i++) {
      const std::string name = game.ComponentNames()[i];
      for (const std::string& beginning : beginnings) {
        if (name.starts_with(beginning) && game.ecs::Context::GetGroup(i).Count() > 0) found.insert(name);
      }
    }
    std::string text;
    // The set has already sorted the names and dropped duplicates. Ring3_1 and Ring3_2 become
    // "Ring3_1 Ring3_2", and no match gives an empty text.
    for (const std::string& name : found) text += (text.empty() ? "" : " ") + name;
    return text;
  }
  static void PlayAs(HeroType type) {  // starts a run as this hero with all his perks
    auto& heroes = Saved<HeroesData>();
    heroes.currentHero = type;
    // The last argument is the level; at 80 both hero perks are there, as the test of heroes and
    // talents shows. The hero is a new object, so his data is loaded before the run starts.
    heroes.heroesDict[type] = std::make_shared<Hero>(type, true, 1, 80);
    heroes.GetCurrentHero()->LoadData();
    Play();
  }
  void Leave() {
    // The run is ended first, and one step lets the systems see it before the menu is loaded.
    state.SetGameOver(false, true);
    Step();
    run().LoadMainMenu();
    // Waits until the scene has changed, so that Play() can follow at once. After 300 steps it
    // gives up rather than hang.
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
};

// In a perk's name the archetype counts from one and the tier follows: archetype 4 at Epic gives
// Weapon5_1 and Weapon5_2, and Artifact adds Weapon5_3. Chest pieces go by the name Armor.
TEST_F(GameStartTest, GearGivesAPerkForEachTierOfItsRarity) {
  const struct {
    ItemSlot slot;
    int archetype;
    ItemRarity rarity;
    std::string perks;
  } cases[] = {
      {ItemSlot::Weapon, 4, ItemRarity::Epic, "Weapon5_1 Weapon5_2"},
      {ItemSlot::Weapon, 4, ItemRarity::Artifact, "Weapon5_1 Weapon5_2 Weapon5_3"},
      {ItemSlot::Weapon, 0, ItemRarity::Common, ""},
      {ItemSlot::Ring, 2, ItemRarity::Artifact, "Ring3_1 Ring3_2"},
      {ItemSlot::Glove, 2, ItemRarity::Rare, "Glove3_1"},
      {ItemSlot::Boot, 1, ItemRarity::Uncommon, "Boot2_1"},
      {ItemSlot::Amulet, 3, ItemRarity::Legendary, "Amulet4_1 Amulet4_2"},
      {ItemSlot::Chest, 4, ItemRarity::Artifact, "Armor5_1 Armor5_2 Armor5_3"},
  };
  for (const auto& [slot, archetype, rarity, perks] : cases) {
    SCOPED_TRACE(perks);
    // Takes off the piece of the former case, whose perks would otherwise show up in this one.
    Saved<GearsData>().equippedGears = {};
    Wear(slot, archetype, rarity);
    Play();
    StepSeconds(0.1);
    EXPECT_EQ(Perks({"Weapon", "Armor", "Glove", "Boot", "Ring", "Amulet"}), perks);
    // The comparison is with a bool: one extra life for the case that ends with Armor5_3, none for
    // the others.
    EXPECT_EQ(hero().extraLives().value, perks.ends_with("Armor5_3"));
    Leave();
  }
}

// Each fusion consists of the two spells that its card names.
TEST_F(GameStartTest, EachFusionKnowsItsTwoSpells) {
  KnowEverySpell();
  Play();
  StepSeconds(0.1);
  int count = 0;
  for (const GameEntity* each :
       game.GetGroup(GameMatcher::AllOf({GameMatcher::EvolveSkill, GameMatcher::Name})).All()) {
    const SkillType type = EntityUtils::StringToSkillType(each->name().value);
    const engine::IVec2 links = each->evolveLinks().value;
    for (const int i : {0, 1}) {
      // The order counts: x has to be source 0 and y source 1, for both are compared place by
      // place.
      const auto source = GetEntityWithId(game, i == 0 ? links.x : links.y);
      EXPECT_EQ(source->name().value, EntityUtils::SkillTypeToString(AllSkills::SourceOf(type, i)))
          << each->name().value;
    }
    count++;
  }
  // Without this an empty group would pass, since the loop would have compared nothing.
  EXPECT_GT(count, 20);
}

// Better gear makes his attacks stronger and lets him survive more.
TEST_F(GameStartTest, HisGearCountsInTheRun) {
  // The pass without gear has to come first, because the two pieces stay on.
  for (const int pieces : {0, 2}) {
    if (pieces > 0) Wear(ItemSlot::Weapon, 1, ItemRarity::Epic), Wear(ItemSlot::Chest, 1, ItemRarity::Epic);
    Play();
    StepSeconds(0.1);
    const BaseStats stats = Saved<GearsData>().RecalculateAndGetBaseStats();
    // Attack power counts in units of 30: a power of 60 would make the multiplier 2. Without other
    // bonuses, the multiplier in use equals the base one.
    EXPECT_NEAR(hero().baseDamageMultiplier().value, stats.attackPower / 30, 1e-6) << pieces;
    EXPECT_NEAR(hero().damageMultiplier().value, stats.attackPower / 30, 1e-6);
    EXPECT_EQ(hero().health().value, hero().maxHealth().value);
    EXPECT_NEAR(hero().baseMaxHealth().value, static_cast<double>(stats.maxHealth), 1e-6);
    Leave();
  }
}

TEST_F(GameStartTest, FromTwoPiecesOnTheEnchantedSetHasAnAura) {
  int pieces = 0;
  // One more piece is put on in each pass and the former ones stay, so the runs have one, two and
  // three pieces.
  for (const ItemSlot slot : {ItemSlot::Weapon, ItemSlot::Chest, ItemSlot::Glove}) {
    Wear(slot, 4, ItemRarity::Epic);
    Play();
    StepSeconds(0.2);
    // Raises the count as well, and the next line relies on that: in the second pass 2 is expected
    // here, and 2 > 1 asks for the aura.
    EXPECT_EQ(game.hexSetBonus().value, ++pieces);
    EXPECT_EQ(game.isProjectileAura(), pieces > 1) << pieces;
    EXPECT_TRUE(hero().hasExtraLives());
    Leave();
  }
}

TEST_F(GameStartTest, HeroesAndTalentsCountFromTheirLevelOn) {
  auto& heroes = Saved<HeroesData>();
  heroes.currentHero = HeroType::Zada;
  auto& talents = Saved<TalentsData>();
  Saved<ConvertedPlayerData>().level = 3;
  // The talent is written straight into the saved group as already purchased, so nothing has to be
  // bought first.
  talents.talentGroupData[0]->talents[TalentGroupData::kMajor] = {
      .purchased = true, .type = TalentType::WISDOM, .value = 0.5f};
  // These levels lie around the two thresholds: 39 is just below the first, 40 reaches it and 80
  // reaches the second.
  for (const int level : {39, 40, 80}) {
    SCOPED_TRACE(level);
    heroes.heroesDict[HeroType::Zada] = std::make_shared<Hero>(HeroType::Zada, true, 1, level);
    heroes.GetCurrentHero()->LoadData();
    Play();
    StepSeconds(0.1);
    EXPECT_EQ(Perks({"Dived_", "Zada_", "Vaverov_", "Ruzazo_", "Zoz_", "Dovu_", "Talent"}),
              level < 40   ? "TalentWisdom"
              : level < 80 ? "TalentWisdom Zada_1"
                           : "TalentWisdom Zada_1 Zada_2");
    // The same in all three passes, so the hero's level has no part in it.
    EXPECT_EQ(hero().xpAmount().value, 50);
    Leave();
  }
}

TEST_F(GameStartTest, SwarmsComeInTwoToEightPartsOfTheRun) {
  std::set<size_t> counts;
  // The waves differ from run to run, so several runs are needed to see how far their number
  // varies.
  for (int i = 0; i < 12; i++) {
    Play();
    StepSeconds(0.1);
    std::set<int> parts;
    for (const GameStateEntity* each : state.GetGroup(GameStateMatcher::SwarmSpawnWave).All()) {
      const int wave = each->swarmSpawnWave().value;
      // The tens of a wave are its part of the run and the units its place there: 34 is place 4 in
      // part 3. Parts 1 to 8 and places 1 to 7 are allowed.
      EXPECT_TRUE(wave >= 11 && wave <= 87 && wave % 10 >= 1 && wave % 10 <= 7) << wave;
      // The insertion fails for a part that is already there, so two swarms in one part are an
      // error.
      EXPECT_TRUE(parts.insert(wave / 10).second) << wave;
    }
    EXPECT_GE(parts.size(), 2u);
    counts.insert(parts.size());
    Leave();
  }
  // At least three different numbers of swarms must occur in the twelve runs; a fixed number would
  // fail.
  EXPECT_GT(counts.size(), 2u);
}

TEST_F(GameStartTest, TheFirstSpellIsTheWeapons) {
  // Active skills that have a level are the learned ones. The whole set is compared, so an
  // additional spell would fail too.
  const auto firstSpells = [this] {
    std::set<std::string> names;
    for (const GameEntity* skill : game.GetGroup(GameMatcher::AllOf({GameMatcher::Active, GameMatcher::Level})).All()) {
      names.insert(skill->name().value);
    }
    return names;
  };
  Play();
  // Checked before the first step, as Play() alone has to record it.
  EXPECT_GT(Saved<ConvertedPlayerData>().highestAp, 0) << "how strong he has ever been";
  StepSeconds(0.1);
  EXPECT_EQ(firstSpells(), std::set<std::string>{"Frostbolt"});
  Leave();
  Wear(ItemSlot::Weapon, 4, ItemRarity::Common);
  Play();
  StepSeconds(0.1);
  EXPECT_EQ(firstSpells(), std::set<std::string>{"ElectroBridge"});
}

// A continued run has the learned skills and the same hero.
TEST_F(GameStartTest, AnInterruptedRunHasItsSkillsAgain) {
  Play();
  StepSeconds(0.2);
  // Looks the skill up anew on each call, because entities from before a restart are gone. Asking
  // for Skill or EvolveSkill leaves out other entities with the same flag.
  const auto find = [this](GameMatcher::Each skill) {
    return game.GetGroup(GameMatcher::AllOf({skill}).AnyOf({GameMatcher::Skill, GameMatcher::EvolveSkill})).Single();
  };
  find(GameMatcher::Frostbolt)->ReplaceLevel(4);
  find(GameMatcher::MaxHPSkill)->ReplaceLevel(2);
  Step();
  // Set only after a step, so that the raised levels have had their effect and can't change these
  // values any more.
  hero().ReplaceHealth(7);
  hero().ReplaceExtraLives(-1);
  EntityUtils::AddPermaDamage(hero(), 0.5f);
  state.ReplaceGoldCollected(33);
  state.ReplaceWave(12);
  const int swarms = state.GetGroup(GameStateMatcher::SwarmSpawnWave).Count();
  // The second pass continues a run that was itself restored. Anything applied once more on
  // loading, such as the damage bonus, would have grown beyond 1.5 by then.
  for (int i = 0; i < 2; i++) {
    CloseAndStartAgain();
    Play();
    StepSeconds(0.2);
    EXPECT_EQ(find(GameMatcher::Frostbolt)->level().value, 4);
    EXPECT_EQ(find(GameMatcher::MaxHPSkill)->level().value, 2);
    EXPECT_EQ(hero().health().value, 7);
    EXPECT_EQ(hero().extraLives().value, -1);
    EXPECT_FLOAT_EQ(hero().permaDamage().value, 1.5f);
    EXPECT_FLOAT_EQ(hero().bonusDamageMultiplier().value, 1.5f);
    EXPECT_EQ(state.goldCollected().value, 33);
    EXPECT_EQ(state.wave().value, 12);
    EXPECT_EQ(state.GetGroup(GameStateMatcher::SwarmSpawnWave).Count(), swarms);
  }
}

// Skills and perks work as before, and can be raised further.
TEST_F(GameStartTest, AnInterruptedRunHasTheWholeHeroAgain) {
  const auto play = [] {
    KnowEverySpell();
    Play();
    Disarm();
    StepSeconds(0.5);
  };
  // All components of the hero and his skills, except listeners and changing values.
  const auto parts = [this] {
    std::map<std::string, std::set<std::string>> all;
    for (const GameEntity* each : game.GetGroup(GameMatcher::AnyOf({GameMatcher::Player, GameMatcher::Level})).All()) {
      // The hero goes under "he" and each skill under its name; entities of the same name share
      // one set.
      std::set<std::string>& names = all[each->isPlayer() ? "he" : each->name().value];
      for (int i = 0; i < GameComponentsLookup::TotalComponents; i++) {
        const std::string name = game.ComponentNames()[i];
        const bool isUsual = name.ends_with("Listener") || name == "TotalDamageDone";
        if (each->HasComponent(i) && !isUsual) names.insert(name);
      }
    }
    return all;
  };
  play();
  // Works on a copy, since learning makes skills active and so changes the group. Each is learned
  // twice, with a step after each time.
  for (GameEntity* skill : game.GetGroup(GameMatcher::Skill.NoneOf({GameMatcher::Active})).Copy()) {
    for (int i = 0; i < 2; i++) SkillDraw::Learn(*skill), Step();
  }
  hero().isSpeedBlessing(true), hero().isHealthBlessing(true), hero().isDamageBlessing(true);
  StepSeconds(0.5);
  const auto usual = Stats();
  // Not const, because the comparison below uses operator[]; a skill that is new after the restart
  // meets an empty set there and fails.
  auto before = parts();
  CloseAndStartAgain();
  play();
  const auto now = Stats();
  for (size_t i = 0; i < usual.size(); i++) EXPECT_NEAR(now[i], usual[i], 1e-4) << "of statistic " << i;
  for (const auto& [name, names] : parts()) EXPECT_EQ(names, before[name]) << name;
}

// Nothing is loaded while he plays: whoever a stage names stands ready.
TEST_F(GameStartTest, WhoeverMayComeIsReady) {
  // Makes the encounter certain, so that its wave can be checked. Stage 0 has none even so.
  orvell::OrvellFramework::Settings().randomEncounterChance = 100;
  for (const int stage : {0, 3, 12}) {
    PlayStage(stage);
    StepSeconds(0.1);
    EXPECT_EQ(state.hasEncounterWave(), stage > 0);
    if (stage > 0) EXPECT_TRUE(state.encounterWave().value >= 15 && state.encounterWave().value < 45);
    const std::string text = engine::ToJson(*state.stageData().value).ToText();
    std::set<std::string> kinds;
    // Searches the stage's text instead of its structure, so kinds are found at any depth. Each
    // path runs up to the closing quote, and the set keeps it once.
    for (size_t at = text.find("enemies/kinds/"); at != std::string::npos; at = text.find("enemies/kinds/", at + 1)) {
      kinds.insert(text.substr(at, text.find('"', at) - at));
    }
    EXPECT_GT(kinds.size(), 5u);
    for (const std::string& each : kinds) {
      const auto kind = engine::Assets::Load<EnemyDataSO>(each);
      EXPECT_TRUE((*PoolManager::instance)->Has(kind->assetReference)) << each;
      if (!kind->minionSo.IsValid()) continue;
      // Minions are named by their master's data and not necessarily by the stage, so they are
      // looked up separately.
      const auto minion = engine::Assets::Load<EnemyDataSO>(kind->minionSo);
      EXPECT_TRUE((*PoolManager::instance)->Has(minion->assetReference)) << each << "'s minion";
    }
    Leave();
  }
}

// Temporary bonuses return once; healing isn't repeated.
TEST_F(GameStartTest, WhatLastsIsBackInAnInterruptedRun) {
  const auto play = [] {
    Wear(ItemSlot::Chest, 0, ItemRarity::Uncommon);
    Wear(ItemSlot::Boot, 2, ItemRarity::Epic);
    PlayAs(HeroType::Zada);
  };
  play();
  // Six seconds without a hit bring the two stacks that are expected below.
  StepSeconds(6);
  hero().ReplaceTotalDistanceWalked(4000);
  StepSeconds(0.3);
  hero().ReplaceHealth(0.3 * hero().maxHealth().value);
  StepSeconds(0.3);
  const float dodge = hero().dodge().value;
  EXPECT_EQ(game.zadaNoHitBuff().stack, 2);
  // In percent: 5 points on top of the base and 5 more for each of the two stacks. With a base of
  // 0 that would be 15 / 100 = 0.15.
  EXPECT_FLOAT_EQ(dodge, (hero().baseDodge().value + 5 + 2 * 5) / 100);
  // Twice, because a bonus that is added again on each load would raise the dodge from pass to
  // pass.
  for (int i = 0; i < 2; i++) {
    CloseAndStartAgain();
    play();
    StepSeconds(0.3);
    EXPECT_FLOAT_EQ(hero().dodge().value, dodge);
    EXPECT_NEAR(hero().health().value, 0.3 * hero().maxHealth().value, 1e-3);
    EXPECT_GT(hero().bonusDamageMultiplier().value, 1.05f);
  }
}

TEST_F(GameStartTest, WhoLeftWoundedHitsAsHardAgain) {
  PlayAs(HeroType::Zoz);
  StepSeconds(0.1);
  // Without dodge the blow can't miss, and 60 percent of his health is surely lost.
  hero().ReplaceDodge(0);
  hero().ReplaceDamaged(0.6 * hero().maxHealth().value, false);
  Step();
  const float rage = hero().missingHpDamageMultiplier().value;
  EXPECT_GT(rage, 1.2f);
  CloseAndStartAgain();
  PlayAs(HeroType::Zoz);
  Step();
  // Stops here if the component is missing, as the next line reads its value.
  ASSERT_TRUE(hero().hasMissingHpDamageMultiplier());
  EXPECT_NEAR(hero().missingHpDamageMultiplier().value, rage, 1e-3f);
}

}  // namespace
