/*
 * Checks that skills appear in the order in which they were learned, both in the bars of the
 * display and in the pause. Tests learn or fuse skills by name and hand ExpectOrder the expected
 * pictures as one string. That string is compared twice, the second time after the game was closed
 * and started again, so the order has to survive in the save.
 */
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/display/SkillBars.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/PausePopup.h"
#include "run/spells/SkillDraw.h"
#include "run/spells/Spell.h"
#include "ui/Popups.h"

using namespace engine;
using M = GameMatcher;

namespace {

// The order of skills in the display and in the pause, in a run with all spells.
class SkillOrderTest : public RunGame {
 protected:
  static void PlayWithAllSpells() {
    // Spells and stages are unlocked before Play, so that the run begins with them.
    KnowEverySpell();
    Saved<StageProgressData>().UnlockAllStages();
    Play();
    StepSeconds(1);
  }
  GameEntity& Find(const std::string& name) {
    for (GameEntity* each : game.GetGroup(M::AnyOf({M::Skill, M::EvolveSkill})).All()) {
      if (each->name().value == name) return *each;
    }
    // A misspelt name ends the test with that name instead of a null pointer.
    throw Error("no " + name);
  }
  void Learn(GameEntity& skill, int level = 0) {
    // Levels count from 0. A skill without one gets it added, and a known one has it replaced, as
    // happens to Fireball when it is fused.
    skill.hasLevel() ? skill.ReplaceLevel(level) : skill.AddLevel(level);
    StepSeconds(0.1);
  }
  void Fuse(const char* name) {
    const Spell pair(Find(name));
    // Both sources are raised to level 5 before the fused spell is learned.
    for (const int i : {0, 1}) Learn(pair.Source(i), 5);
    SkillDraw::Learn(pair.Caster());
    StepSeconds(0.8);
  }
  // The order is the same when the run is continued.
  void ExpectOrder(const std::string& names) {
    ExpectShown(names);
    CloseAndStartAgain();
    PlayWithAllSpells();
    ExpectShown(names);
  }

 private:
  static void ExpectShown(const std::string& names) {
    EXPECT_EQ(OnDisplay(), names);
    EXPECT_EQ(InPause(), names);
  }
  static std::string OnDisplay() {
    const auto* bars = (*InGameUIManager::instance)->Object().GetInChildren<SkillBars>(true);
    std::string names;
    for (SkillBarUI* bar : bars->activeSkillBarUis) {
      if (bar->Object().IsActive()) names += Sign(*bar->icon);
    }
    return names;
  }
  static std::string InPause() {
    // Opens the pause itself and waits until it has closed, so that the caller finds the run as
    // before.
    auto* popup = Popups::Open<PausePopup>("popups/pause");
    std::string names;
    for (const auto* each : popup->spells->Object().GetAllInChildren<PauseSkillBarItem>()) {
      if (each->skill->IsActive()) names += Sign(*each->tile->icon);
    }
    popup->Close();
    StepSeconds(0.5);
    return names;
  }
  static std::string Sign(const Image& icon) {  // the picture's name without its colour
    const std::string path = icon.picture.Path();
    // Drops the first five characters and all from the first space on. Without a space the length
    // becomes huge and substr takes the rest. The blank added here is why expected strings end
    // with one.
    return path.substr(5, path.find(' ') - 5) + " ";
  }
};

TEST_F(SkillOrderTest, IsThatInWhichHeLearnedThemAlsoWhenHeGoesOnWithTheRun) {
  PlayWithAllSpells();
  for (const char* name : {"Tornado", "Fireball", "FrostOrbs"}) Learn(Find(name));
  // The ice-spear leads although the test doesn't teach it: he has it from the start.
  ExpectOrder("ice-spear tornado fire-tail frozen-orb ");
}

TEST_F(SkillOrderTest, HoldsForSpellsThatBecameOne) {
  PlayWithAllSpells();
  Learn(Find("Fireball"));
  Fuse("FrostfireBolt");
  Learn(Find("Tornado"));
  Fuse("Thunderstorm");
  Learn(Find("FrostOrbs"));
  // The fused spells replace their sources, so the signs of Fireball and Tornado are gone and
  // three remain.
  ExpectOrder("flaming-arrow lightning-storm frozen-orb ");
}

}  // namespace
