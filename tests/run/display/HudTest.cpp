/*
 * Puts the hero through a long chain of events in one run and records as text what changes on the
 * screen after each. The fixture watches three parts of the canvas; Tell performs a deed, gathers
 * their changes at three moments and appends them to one text, which is compared with the golden
 * file at the end. The deeds build on each other, so inserting or moving one can change what later
 * ones tell.
 */
#include <functional>
#include <set>

#include "../../engine/Changes.h"
#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/data/Text.h"
#include "run/RunGame.h"
#include "run/combat/TimedBuffs.h"
#include "run/display/GameAlert.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/spells/SpellTrial.h"

namespace {

// What lies over play: golden/hud.txt tells all that changes there with each thing that befalls the hero, at once and
// until it rests.
class HudTest : public RunGame {
 protected:
  HudTest() {
    engine::Random::Seed(1);  // a text is recorded, whatever luck other tests are given
    Play();
    (*OfferedSkills::instance)->lastPlayerLevel = 1000;  // so that no cards are offered
    Disarm();
    // The changes that belong to the start of a run are over before the watching begins below.
    StepSeconds(2);
    const engine::SceneObject& canvas = (*InGameUIManager::instance)->Object();
    for (const char* part : {"hud", "healthBar", "danger"}) parts.emplace_back(*canvas.FindDescendant(part));
  }

  void Tell(const std::string& name, const std::function<void()>& deed) {
    told += name + "\n";
    deed();
    // The moments add up to 0.04, 0.24 and 1.74 seconds after the deed.
    for (const auto& [when, seconds] : {std::pair("at once", 0.04), {"soon", 0.2}, {"then", 1.5}}) {
      StepSeconds(seconds);
      std::string all;
      for (Changes& part : parts) all += part.Since();
      std::string changes;
      for (const std::string_view line : engine::Split(all, '\n')) {
        const auto has = [line](const char* word) { return line.find(word) != std::string_view::npos; };
        const std::string name(line.substr(0, line.find(": ")));
        if (line.empty() || has("/timer") || has(" scale")) continue;
        if (has(": at ")) {  // places and courses have tests of their own
          // A position is told only for something that was hidden before, as the sign that it is
          // back. The set outlives a single Tell, so a part may return many deeds later.
          if (hidden.erase(name) > 0) changes += fmt::format("  {}: there again\n", name);
          continue;
        }
        if (has(": hidden")) hidden.insert(name);
        changes += fmt::format("  {}\n", line);
      }
      // A moment without changes leaves no trace, while the name of the deed is always written.
      if (!changes.empty()) told += fmt::format("  {}\n{}", when, changes);
    }
  }
  GameEntity& Send(const char* name) {
    GameEntity& boss = SendBoss(name);
    boss.ReplaceDamageMultiplier(0);  // what a boss does to the hero isn't told here
    return boss;
  }
  void HaveHealth(double part) { hero().ReplaceHealth(hero().maxHealth().value * part); }

  std::vector<Changes> parts;
  std::set<std::string> hidden;
  std::string told;
};

TEST_F(HudTest, TellsWhatBefallsHim) {
  Tell("nothing", [] {});
  Tell("a blow", [&] { HaveHealth(0.6); });
  Tell("a hard one", [&] { HaveHealth(0.2); });
  Tell("a potion", [&] { HaveHealth(0.9); });
  Tell("he can't be hurt", [&] { hero().ReplaceInvulnerable(state.time().value, 1.5f); });
  Tell("a gem", [&] { hero().ReplaceXpAmount(40); });
  // The amounts are totals, not gains: 120 passes the first hundred, and 350 two more.
  Tell("a level", [&] { hero().ReplaceXpAmount(120); });
  Tell("two levels", [&] { hero().ReplaceXpAmount(350); });
  Tell("faster", [&] { hero().isSpeedBlessing(true); });
  Tell("stronger", [&] { hero().isDamageBlessing(true); });
  Tell("tougher", [&] { hero().isHealthBlessing(true); });
  Tell("overwhelmed", [&] { state.isOverwhelmed(true); });
  Tell("no more", [&] { state.isOverwhelmed(false); });
  // Three seconds outlast this Tell, so the buff runs out during the next one.
  Tell("twice as strong for a while", [] { StartBuff(TimedBuff::DoubleDamage, 3); });
  Tell("a spell", [] { SpellTrial::Arm(SkillType::FROSTBOLT, 0); });
  Tell("its third level", [&] {
    // Levels count from zero, so 2 is the third.
    game.GetGroup(GameMatcher::AllOf({GameMatcher::Skill, GameMatcher::Frostbolt})).Single()->ReplaceLevel(2);
  });
  Tell("none", [] { Disarm(); });
  Tell("a wave", [&] { state.ReplaceWave(44); });
  Tell("a word", [] { (*InGameUIManager::instance)->ShowTutorial("Walk!"); });
  Tell("a warning", [] { (*InGameUIManager::instance)->ShowAlert(Display::Alert::Elite); });
  // Nothing is done here: a warning appears only after some seconds, so another 1.74 are needed to
  // see it.
  Tell("which comes", [] {});
  Tell("and is over", [] { (*InGameUIManager::instance)->CloseAlert(); });
  Tell("a coin", [&] {
    state.ReplaceGoldCollected(1);
    Display::ShowGold();
  });
  Tell("a boss whom he called, with a bar of his own", [&] { Send("moai").isBossEncounter(true); });
  Tell("a boss", [&] { Send("demon"); });
  // Takes the last of the group, since the boss sent earlier may still be in it. It is looked up
  // at each use.
  const auto boss = [&]() -> GameEntity& { return *game.GetGroup(GameMatcher::Boss).Copy().back(); };
  Tell("who has landed", [] {});
  Tell("whom he hits", [&] { boss().ReplaceHealth(boss().maxHealth().value * 0.4); });
  Tell("and fells", [&] { boss().ReplaceHealth(0); });
  ExpectGolden("hud", told, 0.02);
}

}  // namespace
