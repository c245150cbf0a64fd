/*
 * Loads small stages written for each test and checks how their list of waves is put together from
 * the usual waves and the stage's own lines: casts, guests, events, hordes, and factors for parts
 * of the run. With writes and loads such a stage, and many tests compare it with one that has no
 * added lines. Strength is mostly compared as a ratio of the two, or as the sums of a whole wave
 * from SumOf, so that the numbers of the usual waves cancel out. A few tests write a list of waves
 * themselves or expect an error from the load.
 */
#include "TestGame.h"
#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "run/state/EnemyDataSO.h"

using engine::Assets;

namespace {

class WaveListTest : public TestGame {
 protected:
  // What all enemies of one wave come to together, so that a few strong ones can be compared with
  // many weak ones.
  struct Sum {
    float count = 0, health = 0, damage = 0;
  };
  static std::shared_ptr<const EnemyDataSO> Kind(const engine::AssetRef& ref) { return Assets::Load<EnemyDataSO>(ref); }
  static Sum SumOf(const StageData& stage, int number) {
    const ChapterWaveData& wave = stage.stageWaveData[number];
    Sum sum;
    for (int i = 0; i < wave.enemies.Count(); i++) {
      const auto kind = Kind(wave.enemies[i]);
      // The factors of wave and stage both apply. The result isn't rounded, so that small waves
      // don't distort the ratios.
      const float count = static_cast<float>(wave.enemyCount[i]) * wave.countMultiplier * stage.countMultiplier;
      sum.count += count;
      sum.health += count * kind->baseHealth * wave.healthMultiplier * wave.crowdHealth;
      // Worth counts for the damage but not for the health above.
      sum.damage += count * kind->baseDamage * kind->worth * wave.damageMultiplier * wave.crowdDamage;
    }
    return sum;
  }
  static int CountOf(const ChapterWaveData& wave, const std::string& kind = "") {  // without a name: of all kinds
    int count = 0;
    for (int i = 0; i < wave.enemies.Count(); i++) {
      // Adds the numbers as they stand in the wave, without the multipliers that SumOf applies.
      if (kind.empty() || wave.enemies[i].Path() == "enemies/kinds/" + kind) count += wave.enemyCount[i];
    }
    return count;
  }
  // A stage with these lines added.
  std::shared_ptr<const StageData> With(const std::string& lines, float countMultiplier = 1) {
    CopyAssets();
    // The added lines are put directly behind the last field, so they must be empty or begin with
    // a comma.
    WriteAsset("stages/own.json", R"({ "kind": "StageData", "waveListRef": "stages/waves/usual", "countMultiplier": )" +
                                      std::to_string(countMultiplier) + R"(,
      "t1AltEnemyRef": "enemies/kinds/horde", "elite1Ref": "enemies/kinds/elite-bear",
      "elite2Ref": "enemies/kinds/elite-clown", "boss1Ref": "enemies/kinds/boss-demon",
      "boss2Ref": "enemies/kinds/boss-moai", "boss3Ref": "enemies/kinds/boss-skull")" +
                                      lines + "}");
    // Each call overwrites the same asset, and tests keep an earlier stage beside a later one.
    // They rely on getting a new object here, while the old one lives on through its pointer.
    return Assets::Load<StageData>("stages/own");
  }
};

TEST_F(WaveListTest, ACastIsAsStrongAsTheUsualEnemies) {
  const auto usual = With("");
  // With 0.33 only a third as many come, yet health and damage of the whole wave must stay the
  // same. So each enemy has to be stronger to make up for it.
  for (const float factor : {1.0f, 0.33f}) {
    const auto own = With(R"(, "cast": { "0": { "walker": 1 }, "5": { "heavy": 3, "goblin": 1 } })", factor);
    for (const int wave : {0, 4, 5, 38, 67, 88}) {
      const Sum ours = SumOf(*own, wave), theirs = SumOf(*usual, wave);
      // Whole enemies can't match the factor exactly, so a small difference is allowed, and it
      // shrinks with the factor: 0.03 for 1, but about 0.01 for 0.33.
      EXPECT_NEAR(ours.count / theirs.count, factor, 0.03 * factor) << wave;
      EXPECT_NEAR(ours.health / theirs.health, 1, 1e-4) << wave;
      EXPECT_NEAR(ours.damage / theirs.damage, 1, 1e-4) << wave;
    }
    // The second row of the cast begins at wave 5, so wave 4 still has walkers only, while wave 5
    // has three heavies for each goblin, apart from rounding.
    const ChapterWaveData &fourth = own->stageWaveData[4], &fifth = own->stageWaveData[5];
    EXPECT_EQ(fourth.enemies.Count(), 1);
    EXPECT_NEAR(static_cast<float>(fifth.enemyCount[0]) / static_cast<float>(fifth.enemyCount[1]), 3, 0.2);
    // Factors of the crowd don't change other enemies.
    EXPECT_EQ(own->stageWaveData[69].healthMultiplier, usual->stageWaveData[69].healthMultiplier);
    // Wave 19 is a horde and takes nobody from the cast, so there is nothing to make up for.
    EXPECT_EQ(own->stageWaveData[19].crowdHealth, 1);
  }
}

TEST_F(WaveListTest, AStageHasPeopleOfItsOwn) {
  // Wave 5 stands for the usual waves here; its first enemy shows whom the stage has put in.
  const auto firstOf = [this](const char* lines) { return With(lines)->stageWaveData[5].enemies[0].Path(); };
  EXPECT_EQ(firstOf(R"(, "t1EnemyRef": "enemies/kinds/owl")"), "enemies/kinds/owl");
  EXPECT_EQ(firstOf(""), "enemies/kinds/walker");
  // The cast decides which enemies come.
  EXPECT_EQ(firstOf(R"(, "t1EnemyRef": "enemies/kinds/owl", "cast": { "0": { "walker": 1 } })"),
            "enemies/kinds/walker");
}

TEST_F(WaveListTest, AHordeIsAsStrongWhoeverItIs) {
  const auto stage = With(R"(, "cast": { "0": { "walker": 1 } },
    "changes": [{ "at": [49], "wave": { "enemies": ["enemies/kinds/heavy"] } }])");
  const ChapterWaveData& wave = stage->stageWaveData[49];
  const auto usual = Kind("enemies/kinds/horde"), heavy = Kind("enemies/kinds/heavy");
  // The factor of the crowd makes up for the other kind: if a heavy had four times the health of
  // the usual horde, crowdHealth would have to be 0.25.
  EXPECT_NEAR(heavy->baseHealth * wave.crowdHealth, usual->baseHealth, 1e-5);
  EXPECT_NEAR(heavy->baseDamage * heavy->worth * wave.crowdDamage, usual->baseDamage, 1e-5);
}

TEST_F(WaveListTest, AStageChangesWhatItWants) {
  const auto stage = With(R"(, "cast": { "0": { "walker": 1 } }, "changes": [
    { "at": [8, 18], "wave": { "duration": 0 } },
    { "at": [49], "wave": { "enemies": ["enemies/kinds/skull"] } },
    { "at": [39], "wave": { "elites": ["enemies/kinds/elite-bear", "enemies/kinds/elite-bear", "enemies/kinds/elite-eagle"] } },
    { "at": [13], "guests": { "crab": 3 } }, { "at": [29], "guests": { "snake": 12 } }])");
  const auto& waves = stage->stageWaveData;
  EXPECT_EQ(waves[8].duration, 0);
  // A change replaces only the fields it names, so wave 8 still announces the elite of wave 9.
  EXPECT_TRUE(waves[8].preElite);
  // Wave 38 isn't in the list of the change, so it keeps its duration.
  EXPECT_NE(waves[38].duration, 0);
  EXPECT_EQ(waves[49].enemies[0].Path(), "enemies/kinds/skull");
  EXPECT_EQ(waves[19].enemies[0].Path(), "enemies/kinds/horde");
  EXPECT_EQ(waves[39].elites.Count(), 3);
  // In a usual wave guests come first in the list. In wave 29 the boss keeps the first place and
  // the guests follow at index 1.
  EXPECT_EQ(waves[13].enemies[0].Path(), "enemies/kinds/crab");
  EXPECT_EQ(waves[13].enemyCount[0], 3);
  EXPECT_EQ(waves[29].enemies[0].Path(), "enemies/kinds/boss-demon");
  EXPECT_EQ(waves[29].enemyCount[1], 12);
  EXPECT_EQ(waves[29].enemies.Count(), 3) << "the weak ones come beside guests";
  // Changes of a stage don't reach the list that all stages share.
  const auto plain = With("");
  const ChapterWaveData& usual = plain->stageWaveData[29];
  EXPECT_EQ(usual.enemies[1].Path(), "enemies/kinds/horde");
  EXPECT_EQ(usual.enemyCount[1], usual.company.count);
}

TEST_F(WaveListTest, AnEventIsNamedAndTheWaveBeforeAnnouncesIt) {
  const auto stage = With(R"(, "changes": [{ "at": [12, 64], "event": "thief", "wave": { "damageMultiplier": 1 } },
    { "at": [24], "event": "early-horde", "wave": { "horde": "ring" } }, { "at": [59], "wave": { "isElite": true } }])");
  const auto& waves = stage->stageWaveData;
  for (const int thief : {12, 64}) {
    EXPECT_EQ(waves[thief].elites[0].Path(), "enemies/kinds/elite-thief") << thief;
    // The mark belongs to the wave before, so the event in wave 12 has to change wave 11 as well,
    // and the one in wave 64 wave 63.
    EXPECT_TRUE(waves[thief - 1].preElite) << thief;
  }
  EXPECT_TRUE(waves[23].preHorde);
  EXPECT_EQ(waves[24].hordeData.from, HordeWay::RING);
  EXPECT_FALSE(waves[24].preHorde || waves[24].preElite) << "nobody special comes after it";
  EXPECT_TRUE(waves[58].preBoss && !waves[58].preElite) << "a boss comes before his guards";
  // A name that no event has is an error when the stage is loaded and isn't passed over.
  EXPECT_THROW(With(R"(, "changes": [{ "at": [12], "event": "chief" }])"), engine::Error);
}

TEST_F(WaveListTest, AChangeMayMeanAllUsualWavesOfAPartOfTheStage) {
  const auto stage = With(R"(, "changes": [{ "from": 61, "to": 88, "wave": { "duration": 3 } }])");
  // The numbers are gathered as text, so that a failure shows at once which waves are missing or
  // too many.
  std::string changed;
  for (int i = 0; i < stage->stageWaveData.Count(); i++) {
    if (stage->stageWaveData[i].duration == 3) changed += std::to_string(i) + " ";
  }
  // Both ends are included. Waves 69 and 79 are left out because elites and a horde come there, so
  // 26 of the 28 waves change.
  EXPECT_EQ(changed, "61 62 63 64 65 66 67 68 70 71 72 73 74 75 76 77 78 80 81 82 83 84 85 86 87 88 ");
  // The last wave is 89, so an end of 90 is refused and not cut down.
  EXPECT_THROW(With(R"(, "changes": [{ "from": 61, "to": 90, "wave": { "duration": 3 } }])"), engine::Error);
}

TEST_F(WaveListTest, EachPartOfAStageIsAsHardAsItsFactor) {
  const auto usual = With(""), stage = With(R"(, "blows": { "usual": [1, 2, 3, 4, 5, 6, 7, 8, 9], "hordes": [2, 3, 4] },
    "health": { "bosses": [3, 2, 1], "elites": [1, 1, 5] })");
  // The nine usual values belong to three parts of the run, three to each. The 2.041 for wave 15
  // is 2 * 1.5^0.05: it fits a value of 2 at 14.5 and of 3 at 24.5 with a geometric way between
  // them. Nothing is blended across a boss, so wave 28 has 3 and wave 30 already 4. Hordes, elites
  // and bosses take their values in order, as wave 69 has the third one for elites, 5.
  const struct {
    int wave;
    float blows, health;
  } cases[] = {{4, 1, 1},  {15, 2.041f, 1}, {28, 3, 1}, {30, 4, 1}, {88, 9, 1}, {9, 1, 1},
               {69, 1, 5}, {19, 2, 1},      {79, 4, 1}, {29, 1, 3}, {89, 1, 1}};
  for (const auto& each : cases) {
    const ChapterWaveData &ours = stage->stageWaveData[each.wave], &theirs = usual->stageWaveData[each.wave];
    // Dividing by the usual stage leaves just the factor that the added lines have brought in.
    EXPECT_NEAR(ours.damageMultiplier / theirs.damageMultiplier, each.blows, 1e-3) << each.wave;
    EXPECT_NEAR(ours.healthMultiplier / theirs.healthMultiplier, each.health, 1e-4) << each.wave;
  }
  const ChapterWaveData &elites = stage->stageWaveData[69], &theirs = usual->stageWaveData[69];
  // The health factor of wave 69 is 5 for everybody in it, so the crowd gets 1 / 5 = 0.2, and 5 *
  // 0.2 = 1 leaves it unchanged.
  EXPECT_NEAR(elites.crowdHealth / theirs.crowdHealth, 0.2, 1e-4) << "who comes with elites is as usual";
  // The first slip has too few values, the second has a 0 among them, and either must stop the
  // load.
  for (const char* slip : {R"("usual": [1, 2])", R"("bosses": [1, 0, 1])"})
    EXPECT_THROW(With(std::string(R"(, "blows": { )") + slip + " }"), engine::Error) << slip;
}

TEST_F(WaveListTest, AStageThatWritesItsOwnWavesWritesAll) {
  CopyAssets();
  // One wave too few and one too many are tried beside the right number, since a list of its own
  // isn't filled up or cut.
  for (const int count : {StageData::kWaves - 1, StageData::kWaves, StageData::kWaves + 1}) {
    // The first wave stands here already, so the loop begins at 1 to reach the exact count.
    std::string waves = "{}";
    for (int i = 1; i < count; i++) waves += ", {}";
    const std::string name = "stages/own-" + std::to_string(count);
    WriteAsset(name + ".json", R"({ "kind": "StageData", "stageWaveData": [)" + waves + "] }");
    if (count == StageData::kWaves) {
      EXPECT_EQ(Assets::Load<StageData>(name)->stageWaveData.Count(), count);
    } else {
      EXPECT_THROW(Assets::Load<StageData>(name), engine::Error) << count;
    }
  }
}

TEST_F(WaveListTest, AMildBeginningRisesElitesAndHordeWithIt) {
  const auto mild = With(R"(, "beginning": { "healthMultiplier": 4, "damageMultiplier": 0.1 })"), usual = With("");
  const auto& theirs = usual->stageWaveData;
  // These lie just outside the factors of the beginning, 4 and 0.1, so that wave 0 passes the same
  // comparison as the waves that follow.
  float health = 4.1f, damage = 0.09f;
  for (int i = 0; i < 29; i++) {
    const ChapterWaveData& ours = mild->stageWaveData[i];
    const float nowHealth = ours.healthMultiplier / theirs[i].healthMultiplier,
                nowDamage = ours.damageMultiplier / theirs[i].damageMultiplier;
    // The additional health has to shrink with each wave, without a step that stays level, until
    // nothing of it is left at wave 29.
    EXPECT_LT(nowHealth, health) << i;
    // Damage rises with each wave up to 18, where it has to reach exactly 1, and it stays there.
    // That is why both conditions hold for wave 18.
    if (i <= 18) EXPECT_GT(nowDamage, damage) << i;
    if (i >= 18) EXPECT_EQ(nowDamage, 1) << i << ": he shall be hurt well before the first boss";
    health = nowHealth, damage = nowDamage;
  }
  for (const int wave : {29, 30, 89}) {
    EXPECT_EQ(mild->stageWaveData[wave].damageMultiplier, theirs[wave].damageMultiplier) << wave;
    EXPECT_EQ(mild->stageWaveData[wave].healthMultiplier, theirs[wave].healthMultiplier) << wave;
  }
}

TEST_F(WaveListTest, AHordeIsNamedAndMixedByItsName) {
  const auto stage = With(R"(, "changes": [{ "at": [19], "wave": { "horde": "mixed" } }])");
  // Only wave 19 is changed here. Wave 49 is a mixed horde in the usual list already, so both must
  // come out alike.
  for (const int wave : {19, 49}) {
    const ChapterWaveData& horde = stage->stageWaveData[wave];
    EXPECT_EQ(horde.hordeData.text, "ui_run_hordeMixed");
    EXPECT_EQ(horde.enemies[0].Path(), "enemies/kinds/horde");
    // One of twenty is a heavy, rounded down, and the whole number includes them: 410 enemies
    // would have 20.
    EXPECT_EQ(CountOf(horde, "heavy"), CountOf(horde) / 20);
  }
  EXPECT_EQ(stage->stageWaveData[79].hordeData.from, HordeWay::RING);
  // A usual wave may come like a horde, too.
  const auto fronts = With(R"(, "changes": [{ "wave": { "horde": "fronts" } }])");
  EXPECT_EQ(fronts->stageWaveData[3].hordeData.from, HordeWay::FRONTS);
  EXPECT_EQ(fronts->stageWaveData[19].hordeData.from, HordeWay::AROUND);
  EXPECT_EQ(CountOf(stage->stageWaveData[79], "heavy"), 0);
}

TEST_F(WaveListTest, LateInARunUsualWavesComeInAnotherWayUnlessTheStageSaysSo) {
  const auto stage = With(R"(, "changes": [{ "at": [71], "wave": { "horde": "fronts" } }])");
  const auto& waves = stage->stageWaveData;
  // An empty name means that the wave has no special way of coming.
  EXPECT_EQ(waves[5].horde, "");
  // Wave 70 has "hunt" from the usual list, and the stage's own change replaces it in wave 71
  // only.
  EXPECT_EQ(waves[70].horde, "hunt");
  EXPECT_EQ(waves[71].horde, "fronts");
  EXPECT_EQ(waves[79].hordeData.from, HordeWay::RING) << "hordes and bosses have nothing of it";
  EXPECT_EQ(waves[89].horde, "");
}

TEST_F(WaveListTest, AStageNamesHowItsHordesCome) {
  // The three names belong to the hordes of waves 19, 49 and 79 in this order, and t2EnemyRef says
  // who the star is.
  const auto stage = With(R"(, "cast": { "0": { "walker": 1 } }, "t2EnemyRef": "enemies/kinds/wolf",
    "hordes": ["giants", "star", "wall"])");
  const ChapterWaveData &giants = stage->stageWaveData[19], &star = stage->stageWaveData[49];
  EXPECT_EQ(giants.enemies[0].Path(), "enemies/kinds/heavy");
  // One of eleven is a star, which makes ten others for each: 330 enemies would have 30 wolves.
  EXPECT_EQ(CountOf(star, "wolf"), CountOf(star) / 11);
  EXPECT_EQ(stage->stageWaveData[79].hordeData.from, HordeWay::ROWS);
  // A tenth as many at once bear as much together, and each pays ten times as much.
  const auto usual = Kind("enemies/kinds/horde"), heavy = Kind("enemies/kinds/heavy");
  EXPECT_NEAR(heavy->baseHealth * giants.crowdHealth, 10 * usual->baseHealth, 1e-4);
  EXPECT_EQ(CountOf(giants), CountOf(With("")->stageWaveData[19]) / 10);
  // The star joins each horde: whoever outruns the others must look out for somebody.
  for (const int wave : {19, 49, 79}) EXPECT_GT(CountOf(stage->stageWaveData[wave], "wolf"), 0) << wave;
}

}  // namespace
