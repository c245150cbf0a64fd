/*
 * Tests the checks that tell authors what is wrong with their stages, waves and enemies. Assets
 * are changed or written through the fixture, a check such as CheckWaves returns its faults as
 * lines of text, and these are compared with expected parts, with a whole text or with a golden
 * file. Several tests first demand that the assets have no fault before the changes, so that what
 * is found afterwards stems from the changes. Where many faults are gathered, folders and
 * changeable numbers are cut out before the comparison.
 */
#include <fmt/format.h>

#include <array>
#include <map>
#include <regex>
#include <set>

#include "Golden.h"
#include "TestGame.h"
#include "audio/game/SoundCheck.h"
#include "engine/content/Assets.h"
#include "menu/stages/StageObjectContainer.h"
#include "run/bosses/BossCheck.h"
#include "run/flow/RunCheck.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/NeighbourCheck.h"
#include "run/waves/SpecialCheck.h"
#include "run/waves/WaveCheck.h"

using engine::Assets;

class WaveCheckTest : public TestGame {};

TEST_F(WaveCheckTest, TellsWhatWouldSpoilARun) {
  // The assets have to be without fault before the changes. Each fault is a failure of its own, so
  // that one run shows them all.
  for (const std::string& each : CheckWaves()) ADD_FAILURE() << each;
  ChangeAsset("stages/01.json", R"("cast":)", "/*");  // without its cast the stage has the usual enemies
  // Closes the comment that the change above opens in place of the key "cast". Everything between
  // the two keys is skipped, and the list of hordes stays in force.
  ChangeAsset("stages/01.json", R"("hordes":)", R"(*/ "hordes":)");
  // One change makes two faults: a boss in a wave that should have none, and a kind that doesn't
  // exist. Both are told for wave 10 of stages/01.json, which uses this list, and not for the
  // list's own file.
  ChangeAsset("stages/waves/first.json", R"("crab":)", R"("boss-skull": 1, "crap":)");
  ChangeAsset("enemies/kinds/boss-demon.json", R"("skills": ["LASER", )", R"("skills": [)");
  ChangeAsset("enemies/kinds/vampire.json", R"(, "minionSo": "enemies/kinds/small-bat")", "");
  // The fault is told at the megaBossRef that names this enemy, so the expected text below has no
  // path of the enemy's file.
  ChangeAsset("enemies/kinds/mega-boss.json", R"("CHASER")", R"("BOUNCER")");
  ChangeAsset("enemies/kinds/goblin.json", R"("cooldown": 3)", R"("cooldown": 0)");
  ChangeAsset("enemies/kinds/walker.json", R"("radius": 0.65)", R"("radius": 0)");
  ChangeAsset("stages/07.json", "kinds/elite-ghost", "kinds/boss-moai");
  ChangeAsset("stages/08.json", R"("countMultiplier": )", R"("countMultiplier": 100)");
  std::string faults;
  // Cuts off the test's folder and eight more characters, so that the text doesn't depend on where
  // the folder lies. A fault shorter than that would make substr throw.
  for (const std::string& each : CheckWaves()) faults += each.substr(Folder().size() + 8) + "\n";
  // These are parts, looked for one by one in the joined text. For stage 8 the number between
  // "wave 0: " and " enemies can't come" is left out, because it follows from the counts of the
  // wave.
  for (const char* each : {"enemies/kinds/boss-demon.json: a boss needs two skills, not 1",
                           "enemies/kinds/vampire.json: RANGE4 needs a minionSo", "megaBossRef: he can't have BOUNCER",
                           "enemies/kinds/goblin.json: its cooldown must be 0.5 to 60, not 0",
                           "enemies/kinds/walker.json: its radius must be 0.2 to 3, not 0",
                           "stages/07.json: wave 9: 'enemies/kinds/boss-moai' can't be an elite",
                           "stages/08.json: wave 0: ", " enemies can't come",
                           "stages/01.json: wave 10: there is no enemy 'enemies/kinds/crap'",
                           "stages/01.json: wave 10: it has 1 bosses, not 0"}) {
    EXPECT_NE(faults.find(each), std::string::npos) << each << "\nis not in\n" << faults;
  }
}

TEST_F(WaveCheckTest, TellsThatTooFewComeForTheFirstLevel) {
  // Leaves 3 enemies in the wave, one fewer than the 4 that the fault asks for.
  ChangeAsset("stages/tutorial.json", "[12]", "[3]");
  const std::vector<std::string> faults = CheckWaves();
  ASSERT_EQ(faults.size(), 1u);
  // Only the end is compared, since the folder of the test stands before it.
  EXPECT_TRUE(faults[0].ends_with("stages/tutorial.json: wave 1: it needs 4 enemies for his first level")) << faults[0];
  // The first slip is taken back before the second is made, because exactly one fault is expected
  // each time.
  ChangeAsset("stages/tutorial.json", "[3]", "[12]");
  // The file gets a new key by putting it before one that is already there. Even a factor as small
  // as 1.1 has to be refused in this wave.
  ChangeAsset("stages/tutorial.json", R"("damageMultiplier": )", R"("countMultiplier": 1.1, "damageMultiplier": )");
  const std::vector<std::string> others = CheckWaves();
  ASSERT_EQ(others.size(), 1u);
  EXPECT_TRUE(others[0].ends_with("stages/tutorial.json: wave 1: nothing multiplies it")) << others[0];
}

// The faults that are reported when an enemy's numbers are missing or far too large.
TEST_F(WaveCheckTest, TellsTheLimitsOfEachNumber) {
  CopyAssets();
  const auto& types = EnumInfoOf(EnemyType()).Values();
  for (const auto& [name, type] : types) {
    // Each type gets two kinds, one with 0 in all ten fields and one with 1000, so that both ends
    // of each range are tried.
    for (const int number : {0, 1000}) {
      std::string fields;
      for (const char* each : {"baseHealth", "baseDamage", "baseMovementSpeed", "worth", "radius", "mass", "range",
                               "projectileSpeed", "projectileCount", "cooldown"}) {
        // Each field brings its own comma in front, so that the whole string can follow the type
        // in the JSON below.
        fields += fmt::format(R"(, "{}": {})", each, number);
      }
      // The number is part of the name as well as of the file, because two enemies with the same
      // name would be a fault of their own. MELEE4 gives "MELEE40" and "MELEE41000".
      WriteAsset(
          fmt::format("enemies/kinds/zz-{}-{}.json", name, number),
          fmt::format(R"({{ "kind": "EnemyDataSO", "nameStr": "{}{}", "type": "{}"{} }})", name, number, name, fields));
    }
  }
  std::map<std::string, std::set<std::string>> faults;  // who has each fault
  for (const std::string& each : CheckWaves()) {
    const size_t mine = each.find("/zz-");
    // Faults that aren't about the kinds written above are left out.
    if (mine == std::string::npos) continue;
    // The first ": " ends the path, and what follows is the fault itself. It is the key under
    // which types with the same fault come together.
    const std::string fault = each.substr(each.find(": ") + 2);
    // Takes the type out of the file's name: from "/zz-MELEE4-1000.json" it skips the four
    // characters "/zz-" and reads up to the next hyphen, which gives "MELEE4". The set keeps a
    // type once, even if both of its kinds have the same fault.
    faults[fault].insert(each.substr(mine + 4, each.find('-', mine + 4) - mine - 4));
  }
  std::string told;
  for (const auto& [fault, who] : faults) {
    // A fault that more than half of the types have is written as "all" with the exceptions, a
    // rarer one with those who have it. Of 10 types, 6 make it usual (12 > 10), but 5 don't (10 >
    // 10 is false).
    const bool isUsual = 2 * who.size() > types.size();
    told += fault + (isUsual ? ": all" : ":");
    std::string but = isUsual ? " but " : " ";
    for (const auto& [name, type] : types) {
      // For a usual fault this picks the types without it, for a rare one those with it. The
      // exchange hands out " but " once, before the first exception, and a plain space from then
      // on, as in "all but A B". With no exception the line ends after "all".
      if (who.contains(name) != isUsual) told += std::exchange(but, " ") + name;
    }
    told += "\n";
  }
  ExpectGolden("kind-limits", told);
}

// How far one stage may go from the others, and a wave from the one before: golden/stage-limits.txt has what an author
// reads who writes a factor nearly too large or too small, and a little more so.
TEST_F(WaveCheckTest, TellsTheLimitsOfEachFactor) {
  CopyAssets();
  // Writes a whole stage that differs from the others only in its number, its factors and its
  // change. The factors stand directly before the next key, so they must be empty or end with a
  // comma. Doubled braces come out of fmt as single ones, and {:02} turns stage 4 into "04".
  const auto write = [this](int stage, const std::string& factors, const std::string& change) {
    WriteAsset(fmt::format("stages/{:02}.json", stage), fmt::format(R"({{ "kind": "StageData", "stageNo": {}, {}
      "groundChunkAssetReference": "world/grounds/swamp", "wallAssetReference": "world/walls/segment", "closedWallAssetReference": "world/walls/piece",
      "waveListRef": "stages/waves/usual", "cast": {{ "0": {{ "walker": 4, "snake": 1 }} }}, "changes": [{}],
      "t1AltEnemyRef": "enemies/kinds/horde", "elite1Ref": "enemies/kinds/elite-bear", "elite2Ref": "enemies/kinds/elite-clown",
      "boss1Ref": "enemies/kinds/boss-t-rex", "boss2Ref": "enemies/kinds/boss-moai", "boss3Ref": "enemies/kinds/boss-mammoth" }})",
                                                                    stage, factors, change));
  };
  // The dollar sign passes through fmt untouched and is filled later: inWave(21,
  // "healthMultiplier") gives { "at": [21], "wave": { "healthMultiplier": $ } }.
  const auto inWave = [](int wave, const char* what) {
    return fmt::format(R"({{ "at": [{}], "wave": {{ "{}": $ }} }})", wave, what);
  };
  struct Factor {
    const char* name;
    // Exactly one of the two is used by each factor below, and the other stays empty: a factor
    // belongs either to the whole stage or to one wave of it.
    std::string ofStage, change;
    std::array<double, 4> values;  // too small, just large enough, just small enough, too large
  };
  const Factor factors[] = {
      {"a stage's health", R"("healthMultiplier": $, )", "", {0.22, 0.28, 3.6, 4.6}},
      {"a stage's damage", R"("damageMultiplier": $, )", "", {0.07, 0.1, 10, 14}},
      {"a crowd's health", "", inWave(21, "healthMultiplier"), {0.22, 0.32, 3.2, 4.4}},
      {"a crowd's damage", "", inWave(21, "damageMultiplier"), {0.22, 0.32, 3.2, 4.4}},
      {"a horde's health", "", inWave(19, "healthMultiplier"), {0.03, 0.045, 0.5, 0.7}},
      {"a horde's damage", "", inWave(19, "damageMultiplier"), {0.05, 0.08, 9, 12}},
  };
  // Six factors with four values each take the stages 4 to 27, one stage for each value, so that
  // one check covers them all.
  int stage = 4;
  for (const Factor& each : factors) {
    for (const double value : each.values) {
      // Takes the text by value, because the same template is filled again for the next value. A
      // text without a dollar sign comes back as it is.
      const auto fill = [value](std::string text) {
        const size_t place = text.find('$');
        return place == std::string::npos ? text : text.replace(place, 1, fmt::format("{}", value));
      };
      write(stage++, fill(each.ofStage), fill(each.change));
    }
  }
  // Stages 28 and 29 are written without a factor. Stages are measured against each other, so
  // these have to be made like the rest, too.
  for (; stage <= 29; stage++) write(stage, "", "");
  const std::vector<std::string> faults = CheckWaves();
  std::string told;
  // Runs through factors and values in the same order as above, so that the number alone leads
  // back to the value: stage 8 has the first value of the second factor, 0.07.
  stage = 4;
  for (const Factor& factor : factors) {
    for (const double value : factor.values) {
      const std::string file = fmt::format("stages/{:02}.json: ", stage++);
      // This line is written for each value, with or without a fault, so the golden file also
      // shows which values are accepted.
      told += fmt::format("{} times {}\n", factor.name, value);
      for (const std::string& each : faults) {
        // A fault is matched by file name with its ": ", and only the text behind that is kept.
        const size_t found = each.find(file);
        if (found == std::string::npos) continue;
        static const std::regex kTimes(R"([\d.]+ times)");  // the exact factor depends on the waves of all stages
        told += "  " + std::regex_replace(each.substr(found + file.size()), kTimes, "# times") + "\n";
      }
    }
  }
  ExpectGolden("stage-limits", told);
}

TEST_F(WaveCheckTest, TellsWhatNeighboursShare) {
  for (const std::string& each : CheckNeighbours()) ADD_FAILURE() << each;
  ChangeAsset("stages/03.json", "grounds/woods", "grounds/orchard");
  ChangeAsset("stages/03.json", R"("0": { "owl": 1 })", R"("0": { "hedgehog": 1 })");
  ChangeAsset("stages/03.json", "kinds/chestnut", "kinds/horde");  // looks different on that stage: no fault
  ChangeAsset("stages/11.json", "kinds/ice-cube", "kinds/horde");
  ChangeAsset("stages/12.json", "kinds/glass", "kinds/horde");  // stages 11 and 12 look alike, their neighbours don't
  ChangeAsset("stages/03.json", R"("ring")", R"("giants")");
  ChangeAsset("stages/03.json", "kinds/boss-dragon", "kinds/boss-demon-swarm");
  std::string faults;
  // Keeps what follows the word "before" and one more character. Each fault has to contain that
  // word, since its position is used without a test.
  for (const std::string& each : CheckNeighbours()) faults += each.substr(each.find("before") + 7) + "\n";
  // The whole text is compared, so an additional fault or another order fails as well. Creatures
  // are told by their look and not by their kind: boss-demon-swarm appears as enemies/boss-demon
  // and horde as enemies/zombie.
  EXPECT_EQ(faults,
            "has the same ground: world/grounds/orchard\nhas the same first creature: enemies/hedgehog 1\n"
            "has the same way of a horde: giants\nhas the same boss: enemies/boss-demon 1\n"
            "has the same horde: enemies/zombie 1\n");
}

// Mistakes that designers may make in stages and enemies, each with the file and place reported.
TEST_F(WaveCheckTest, TellsTheSlipsOfAuthors) {
  EXPECT_TRUE(CheckSounds().empty());  // from now on it is known which sounds are answered
  // All slips are made before a single check, so those in the same file must not hide one another;
  // stages/16, for example, has three of them. Each "from" has to match the text of its file,
  // which for the stages is the one written below.
  const struct {
    // In this file, "from" is replaced by "to", and "told" is a part of the fault that must then
    // be reported for the same file.
    const char *file, *from, *to, *told;
  } kSlips[] = {
      {"enemies/kinds/goblin", R"("projectileSpeed": 7)", R"("projectileSpeed": 0)", "its projectileSpeed must be"},
      {"enemies/kinds/scorpion", R"("range": 8)", R"("range": 80)", "its range must be"},
      {"enemies/kinds/bat", R"("baseMovementSpeed": 220)", R"("baseMovementSpeed": 2200)",
       "its baseMovementSpeed must be"},
      {"enemies/kinds/wolf", R"("nameStr": "Wolf")", R"("nameStr": "Boar")", "its name 'Boar' is that of"},
      {"enemies/kinds/snake", R"("cooldown": 5)", R"("range": 5)", "its cooldown must be"},
      {"enemies/kinds/boss-demon", R"("gap": 0.4)", R"("gap": 0)", "attacks.CHASER.gap must be more than 0"},
      {"enemies/kinds/spider", R"("baseDamage": 0.07, )", "", "its baseDamage must be"},
      {"enemies/kinds/ghost", R"("type": "MELEE4",)", "", "it needs a type"},
      {"enemies/kinds/boar", "enemies/boar", "world/things/log", "world/things/log is no enemy's look"},
      {"stages/waves/first", R"("healthMultiplier": 0.25, )", "", "bands: from wave 40 on: its healthMultiplier"},
      {"enemies/kinds/skull", "kinds/bone", "kinds/walker", "minionSo: 'enemies/kinds/walker' must be"},
      // Faults in stages with a cast of their own.
      {"stages/04", "heavy", "heavvy", "wave 20: there is no asset 'enemies/kinds/heavvy'"},
      {"stages/05", R"("0": {)", R"("3": {)", "cast: nobody comes before wave 3"},
      {"stages/06", R"("20": {)", R"("2": {)", "cast: wave 2 stands behind wave 5"},
      {"stages/07", R"("duration")", R"("durration")", "durration: a ChapterWaveData has no such field"},
      {"stages/08", R"("at": [8)", R"("at": [98)", "changes: there is no wave 98"},
      {"stages/09", R"("countMultiplier": 1)", R"("countMultiplier": 10)", " enemies can't come"},
      {"stages/10", "heavy", "boss-moai", "wave 20: its boss must be the first of its enemies"},
      {"stages/11", R"("0": { "walker")", R"("0": { "crab")", "wave 0: half of its experience runs away"},
      {"stages/12", R"("duration": 0)", R"("duration": 800)", "wave 8: it can't last 800 s"},
      {"stages/13", R"("stageNo": 13)", R"("stageNo": 14)", "its stageNo must be 13, not 14"},
      {"stages/14", R"("damageMultiplier": 1,)", R"("damageMultiplier": 0,)",
       "its damageMultiplier must be more than 0"},
      {"stages/15", R"("elite1Ref": "enemies/kinds/elite-bear",)", "", "wave 9: '' can't be an elite"},
      {"stages/16", R"(, "HalfHeight": 22.5)", "", "arena: a CLOSED one has no room of that size"},
      {"stages/17", R"("StageWallType": "CLOSED", )", "", "arena: only a CLOSED one has both"},
      {"stages/18", R"("groundChunkAssetReference": "world/grounds/swamp", )", "", "it needs a groundChunkAssetRef"},
      {"stages/16", R"("damageMultiplier": 1,)", R"("damageMultiplier": 20,)", "times the damage of those on other"},
      {"stages/20", R"("damageMultiplier": 1,)", R"("healthMultiplier": 0.1,)", "times the health of those on other"},
      {"stages/21", R"("20": {)", R"("5": {)", "cast.5 stands there twice"},
      {"stages/22", R"("20": {)", R"("90": {)", "cast: there is no wave 90"},
      {"stages/23", R"("at": [59], )", "", "changes[1]: it must say at which waves"},
      {"stages/24", R"("snake": 4 })", R"("snake": 0 })", "changes[1]: 0 'snake' can't come"},
      {"stages/25", R"("countMultiplier": 1)", R"("countMultiplier": 0.03)", "wave 0: nearly nobody comes"},
      {"stages/26", R"("snake": 2)", R"("bone": 2)", "wave 20: 'enemies/kinds/bone' only lies there"},
      {"stages/28", R"("wave": { "duration": 0 })", R"("wave": { "isHorde": true, "enemyCount": [600] })",
       "wave 8: who comes in the horde has 6.67 times the usual health"},
      {"stages/29", "grounds/swamp", "walls/segment", "its ground 'world/walls/segment' has no island"},
      {"stages/29", R"("duration": 0)", R"("duration": 0, "healthMultiplier": 8)",
       "times the health of the one before"},
      {"stages/27", R"("duration": 0)",
       R"("elites": ["enemies/kinds/elite-bear", "enemies/kinds/elite-bear", "enemies/kinds/elite-bear",
                      "enemies/kinds/elite-bear", "enemies/kinds/elite-bear", "enemies/kinds/elite-bear"])",
       "wave 8: elites only come where"},
      // Who is no elite, horde or boss. A stage may have several slips.
      {"enemies/kinds/boss-kraken", R"("jitter": 0.45, "damage": 0.5)", R"("jitter": 0.45, "damage": 5)",
       "attacks.MINIGUN.damage must be at most 3"},
      {"stages/09", "kinds/elite-clown", "kinds/wolf", "wave 39: 'enemies/kinds/wolf' is no elite"},
      {"stages/13", R"("heavy": 1)", R"("elite-bear": 1)", "wave 20: 'enemies/kinds/elite-bear' is an elite, and no"},
      {"stages/14", R"("snake": 4 })", R"("elite-bear": 14 })", "wave 59: 14 elites can't come at once"},
      {"stages/16", "walls/piece", "walls/segment", "a closed arena is made of pieces"},
      {"stages/20", R"("wallAssetReference": "world/walls/segment")", R"("wallAssetReference": "world/walls/piece")",
       "wallAssetReference: a corridor isn't made of pieces"},
      {"stages/17", R"("snake": 2,)", R"("snake": 0.2,)", "cast: from wave 20 on 'snake' comes 0.12 times as often"},
      {"stages/18", R"("guests": { "snake": 4 })", R"("wave": { "healthMultiplier": 8 })",
       "wave 59: a boss's healthMultiplier must be"},
      {"stages/19", "boss-mammoth", "boss-t-rex", "wave 89: its boss is that of wave 29"},
      {"stages/19", R"("duration": 0)", R"("duration": 0, "horde": "wall")", "wave 8: only a horde can come as 'wall'"},
      {"stages/20", "[8, 18, 28]", "[8, 12]", "wave 12: only one that announces somebody"},
      {"stages/23", "kinds/horde", "kinds/crab", "wave 19: its horde runs away"},
      {"stages/24", R"("t1Alt)", R"("hordes": ["flood", "mixed"], "t1Alt)", "hordes: 3 of them come, not 2"},
      {"stages/25", R"("t1Alt)", R"("hordes": ["flood", "flood", "ring"], "t1Alt)", "hordes: 'flood' comes twice"},
      {"stages/26", R"("t2EnemyRef": "enemies/kinds/snake", )", "", "wave 19: its horde needs a star"}};
  CopyAssets();
  // Stages 3 to 30 are overwritten with one plain text that differs only in the number. That gives
  // each slip a known place to change, and stages that are compared with each other start out
  // equal.
  for (int stage = 3; stage <= 30; stage++) {
    // The keys of the cast are the waves from which a row holds, so they begin at 0 and rise. The
    // shares matter for the slip in stages/17: from wave 5 on, 'snake' is 1 of 5, or 0.2. With 0.2
    // snakes in wave 20 it is 0.2 of 8.2, or 0.024, which is 0.12 times as often.
    const std::string text =
        fmt::format(R"({{ "kind": "StageData", "stageNo": {}, "countMultiplier": 1, "damageMultiplier": 1,
      "groundChunkAssetReference": "world/grounds/swamp", "wallAssetReference": "world/walls/segment", "closedWallAssetReference": "world/walls/piece",
      "waveListRef": "stages/waves/usual",
      "cast": {{
        "0": {{ "walker": 1 }},
        "5": {{ "walker": 4, "snake": 1 }},
        "20": {{ "walker": 7, "snake": 2, "heavy": 1 }} }},
      "arena": {{ "StageWallType": "CLOSED", "HalfWidth": 15, "HalfHeight": 22.5, "WallCamOffset": 16 }},
      "changes": [{{ "at": [8, 18, 28], "wave": {{ "duration": 0 }} }}, {{ "at": [59], "guests": {{ "snake": 4 }} }}],
      "t2EnemyRef": "enemies/kinds/snake", "t1AltEnemyRef": "enemies/kinds/horde",
      "elite1Ref": "enemies/kinds/elite-bear", "elite2Ref": "enemies/kinds/elite-clown",
      "boss1Ref": "enemies/kinds/boss-t-rex", "boss2Ref": "enemies/kinds/boss-moai", "boss3Ref": "enemies/kinds/boss-mammoth" }})",
                    stage);
    WriteAsset(fmt::format("stages/{:02}.json", stage), text);
  }
  // Puts the faults of all these checks into one list. It runs once before and once after the
  // slips, so both lists come from the same checks.
  const auto check = [] {
    std::vector<std::string> faults = Assets::Check();
    for (const auto& more : {CheckRuns(), CheckWaves(), CheckSpecials(), CheckBosses(), CheckIslands()})
      faults.insert(faults.end(), more.begin(), more.end());
    return faults;
  };
  // The plain stages must not have a fault themselves, or it would be mixed with those of the
  // slips.
  for (const std::string& each : check()) ADD_FAILURE() << each;
  // The table names files without their ending, so it is added here and again in the comparison
  // below.
  for (const auto& slip : kSlips) ChangeAsset(std::string(slip.file) + ".json", slip.from, slip.to);
  const std::vector<std::string> faults = check();
  for (const auto& slip : kSlips) {
    // File and text have to stand in the same fault. The right words about another file aren't
    // enough.
    EXPECT_TRUE(std::ranges::any_of(faults,
                                    [&](const std::string& fault) {
                                      return fault.find(std::string(slip.file) + ".json: ") != std::string::npos &&
                                             fault.find(slip.told) != std::string::npos;
                                    }))
        << slip.file << ": " << slip.told;
  }
  // No other fault is found. Numbers are left out, since designers change the waves every day.
  static const std::regex kNumber(R"(\d+(\.\d+)?)");
  // Faults that differ only in a masked number, such as the same one in several waves, become a
  // single line here, and the lines are sorted.
  std::set<std::string> all;
  for (const std::string& each : faults) {
    // The path ends at the first ": " and is kept as it is, with the number of its stage.
    const size_t file = Folder().size() + 8, fault = each.find(": ");
    // Splits a fault so that its limits stay readable: numbers between "must be" and ", not" are
    // kept, those before and after become "#". "its stageNo must be 13, not 14" turns into "its
    // stageNo must be 13, not #". Without "must be" both positions are the end of the text, so all
    // numbers behind the path are masked, and "wave 12" becomes "wave #".
    const size_t limit = std::min(each.find("must be"), each.size()),
                 found = std::min(each.find(", not", limit), each.size());
    all.insert(each.substr(file, fault - file) + std::regex_replace(each.substr(fault, limit - fault), kNumber, "#") +
               each.substr(limit, found - limit) + std::regex_replace(each.substr(found), kNumber, "#"));
  }
  std::string told;
  for (const std::string& each : all) told += each + "\n";
  ExpectGolden("slips", told);
}
