/*
 * Plays the same deed twice in one run and compares what the screen shows, frame by frame. Watch
 * resets the player and the random numbers, then runs the deed, whose See, Tap and TouchField add
 * a Look per frame to the shared list. ExpectSameAgain reports places where the second round shows
 * something that the first didn't show at about the same time. Refresh restores values but closes
 * no screen, so a deed has to close what it opens and take back the flags it sets.
 */
#include <fmt/ranges.h>

#include <algorithm>
#include <span>

#include "Finger.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/world/Screen.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "run/RunGame.h"
#include "run/combat/TimedBuffs.h"
#include "run/display/UltiButton.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/ultimates/UltiTrial.h"
#include "ui/Look.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

// What has been seen in a run comes, moves and goes in the same way when it comes again: nothing of the first time
// lingers.
class SecondTimeTest : public RunGame {
 protected:
  // Levels and used skills are set before anything is recorded, so that the first round doesn't
  // differ by being the first time for them.
  SecondTimeTest() {
    Play();
    for (GameEntity* skill : Skills()) {
      skill->ReplaceLevel(1);
      Saved<ConvertedPlayerData>().SetUsedSkill(skill->name().value);
    }
    Disarm();
    StepSeconds(3);
  }
  // Two spells and two passive skills, which he has.
  std::vector<GameEntity*> Skills() {
    std::vector<GameEntity*> skills;
    for (const bool isActive : {true, false}) {
      int count = 0;
      for (GameEntity* each : game.GetGroup(M::Skill).Copy()) {
        // The count rises just for skills of the wanted kind, because && stops at the others. The
        // spells therefore come first and the passive skills after them, an order on which Cards
        // builds its offer.
        if (each->isActive() == isActive && count++ < 2) skills.push_back(each);
      }
    }
    return skills;
  }
  // Gives the player back what was spent.
  void Refresh() {
    for (GameEntity* each : Skills()) each->ReplaceLevel(1);
    Saved<CurrencyData>().gem = 500;
    state.ReplaceGoldCollected(50);
    Screens().UpdateGoldText(false);
    hero().ReplaceAvailableRevives(1), hero().ReplaceExtraLives(0);
    OfferedSkills& offer = **OfferedSkills::instance;
    // Equal levels mean that no cards are due. Without this the offer would still hold the levels
    // of the first round.
    offer.lastPlayerLevel = offer.targetLevel = 0;
    hero().ReplaceXpAmount(0), hero().ReplaceLevel(0);
    // Stepped without being recorded, so that the reset itself isn't compared.
    StepSeconds(1);
  }

  // One second gives about 20 Looks. Seeding with the index of the frame gives frame n the same
  // random numbers in both rounds.
  void See(double seconds) {
    for (double time = 0; time < seconds; time += kFrame) {
      engine::Random::Seed(static_cast<int>(seen.size()));  // seeded anew: one draw more changes only this frame
      Step(1, kFrame);
      seen.push_back(Look::Now());
    }
  }
  void Tap(const char* button, double seconds) {
    Finger::Tap(button);
    See(seconds);
  }
  void TouchField() {  // lets the run go on
    TestGame::Tap({engine::Screen::Size().x / 2, engine::Screen::Size().y * 0.3f});
    See(1);
  }

  std::vector<Look> Watch(const std::function<void()>& deed) {
    // Clearing comes first because the move at the end of the last call leaves the list in an
    // unspecified state. The seed is set after Refresh, so that draws made there have no influence
    // on the deed.
    seen.clear();
    Refresh();
    engine::Random::Seed(1);
    deed();
    return std::move(seen);
  }
  void ExpectSameAgain(const std::function<void()>& deed) {
    const std::vector<Look> first = Watch(deed), second = Watch(deed);
    ASSERT_EQ(first.size(), second.size());
    std::set<std::string> told;
    constexpr size_t kNear = 3;  // frames: particles last longer or shorter, and clocks don't begin with a frame
    // The first and last three frames are left out, since they lack neighbours on one side. Adding
    // to i instead of subtracting from the size keeps the unsigned arithmetic from wrapping when
    // there are very few frames.
    for (size_t i = kNear; i + kNear < first.size(); i++) {
      std::set<std::string> different;
      second[i].Compare(first[i], different);
      for (const std::string& place : different) {
        const Look::Words now = WordsOf(second[i], place);
        // A difference is forgiven if the first round showed the same at this place in one of
        // seven frames, from three before to three after. For frame 40 these are 37 to 43.
        const bool isKnown = std::ranges::any_of(
            std::span(first).subspan(i - kNear, 2 * kNear + 1),
            [&](const Look& each) { return std::ranges::equal(WordsOf(each, place), now, &AreAlike); });
        // Each place is reported once, at the first frame where it differs, so a thing that stays
        // wrong doesn't flood the output.
        if (isKnown || !told.insert(place).second) continue;
        ADD_FAILURE() << fmt::format("after {:.2f} s: {} {}, was {}", static_cast<double>(i) * kFrame, place,
                                     fmt::join(now, " "), fmt::join(WordsOf(first[i], place), " "));
      }
    }
  }
  static Look::Words WordsOf(const Look& look, const std::string& place) {
    const auto found = std::ranges::find(look.things, place, &Look::Thing::first);
    // A missing thing counts as the word "nothing", so things that appear or vanish are compared
    // and printed like others.
    return found == look.things.end() ? Look::Words{"nothing"} : found->second;
  }
  // Ignores differences of shaking things, which move at random.
  static bool AreAlike(const std::string& before, const std::string& now) {
    constexpr int kShake = 40, kPercent = 3;
    int x = 0, y = 0, newX = 0, newY = 0;
    const auto read = [](const std::string& word, int& x, int& y) {
      return word.ends_with('%') ? std::sscanf(word.c_str(), "%d", &x) : std::sscanf(word.c_str(), "%d,%d", &x, &y);
    };
    if (before == now) return true;
    // A pair such as "100,200" may move by 40 on each axis, so "130,180" is alike. A single number
    // may differ by 3: "50%" and "53%" are alike, "50%" and "54%" are not. Words without numbers
    // give a count of 0 and have to be equal.
    const int count = read(before, x, y), allowed = count == 2 ? kShake : kPercent;
    const bool areNumbers = count > 0 && count == read(now, newX, newY) && before.ends_with('%') == now.ends_with('%');
    return areNumbers && std::abs(newX - x) <= allowed && std::abs(newY - y) <= allowed;
  }

  static InGameUIManager& Screens() { return **InGameUIManager::instance; }
  static constexpr double kFrame = 0.05;
  std::vector<Look> seen;
};

// First one new level, then two at once.
TEST_F(SecondTimeTest, Cards) {
  OfferedSkills& offer = **OfferedSkills::instance;
  ExpectSameAgain([&] {
    const std::vector<GameEntity*> skills = Skills();
    const auto choose = [&] { offer.lastShownSkills = {skills[0], skills[1], skills[2]}; };  // always the same cards
    const auto rise = [&](float levels) {
      choose();
      hero().ReplaceXpAmount(hero().xpAmount().value + 100 * levels);
      See(3);
    };
    rise(1);
    Tap("card2", 2);
    TouchField();
    rise(2);
    Tap("card2", 0.2);
    // The second level brings its own cards after the first choice, so the offer is set again
    // before they appear.
    choose();
    See(3);
    Tap("card1", 2);
    TouchField();
  });
}
TEST_F(SecondTimeTest, Chests) {
  ExpectSameAgain([&] {
    for (int i = 0; i < 2; i++) {
      GameEntity& chest = *game.CreateEntity();
      chest.isChest(true);
      Step(2);
      chest.gettingDestroyed(true);
    }
    for (int i = 0; i < 2; i++) {
      // For each chest, the first tap hurries the reels and the second one closes the machine.
      See(2);
      Tap("button", 6);
      Tap("button", 2);
    }
    TouchField();
  });
}
TEST_F(SecondTimeTest, Revival) {
  ExpectSameAgain([&] {
    hero().ReplaceHealth(0);
    See(6);
    // Giving up asks first, and "no" leads back to the offer, which can then still be paid.
    Tap("giveUp", 1);
    Tap("no", 1);
    Tap("gemButton", 3);
    TouchField();
    See(5);
  });
}
TEST_F(SecondTimeTest, Pause) {
  ExpectSameAgain([&] {
    Tap("pauseButtonGo", 2);
    Tap("quit", 1);
    Tap("no", 1);
    Tap("continue", 1);
    TouchField();
  });
}
TEST_F(SecondTimeTest, Bosses) {
  const engine::Log::Capture log;  // the boss has no skills, which is logged
  ExpectSameAgain([&] {
    Screens().ShowAlert(Display::Alert::Boss);
    See(6);
    Screens().CloseAlert();
    GameEntity& boss = AddCreature(hero().position().value + Vec3(0, 9, 0), "enemies/boss-moai");
    boss.isBoss(true);
    See(3);
    boss.ReplaceHealth(boss.maxHealth().value / 2);
    See(1);
    boss.isEnemy(false);  // so that the boss leaves nothing behind
    boss.ReplaceHealth(0);
    See(2);
  });
}
TEST_F(SecondTimeTest, Ultimates) {
  UltiTrial::Choose(UltiType::SonicLance, 1);
  // Begins another run, now with the chosen ultimate. He has to be disarmed again, as the
  // constructor did that in the run before.
  Play();
  Disarm();
  StepSeconds(1);
  const engine::Vec2 button(Screens().Object().GetInChildren<UltiButton>()->icon->Object().Position());
  UltiTrial::Charge();
  ExpectSameAgain([&] {
    TestGame::Tap(button);
    See(1);
    TestGame::Tap(button);  // a second tap that comes too early
    See(6);
  });
}
TEST_F(SecondTimeTest, Buffs) {
  ExpectSameAgain([&] {
    for (const TimedBuff each :
         {TimedBuff::DoubleDamage, TimedBuff::DoubleXp, TimedBuff::Berserk, TimedBuff::Overcharged}) {
      StartBuff(each, 3);
    }
    state.isStationary(true), state.isOverwhelmed(true);
    See(1);
    Tap("buffs", 1);
    Tap("close", 1);
    TouchField();
    // The buffs end by their own clocks, but these two flags would stay and be seen from the start
    // of the second round.
    state.isStationary(false), state.isOverwhelmed(false);
    See(4);
  });
}

}  // namespace
