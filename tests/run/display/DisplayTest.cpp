/*
 * Plays real runs and checks what is drawn over the field: skill slots, level and gold texts, the
 * boss bar, the ultimate's button, alerts and markers. A test changes entities or state, lets game
 * time pass with Step or StepSeconds, and then reads the UI objects that it finds under the
 * in-game UI manager. The waits matter: the display follows the game as time runs, and many checks
 * bracket a fade or countdown between two moments. Tests that restart the run look their objects
 * up again afterwards. Markers are also recorded as text and compared with a golden file, and the
 * geometry of the screen's edge is tested without a run.
 */
#include <set>

#include "Golden.h"
#include "base/texts/LanguageManager.h"
#include "engine/content/Template.h"
#include "engine/world/Picture.h"
#include "engine/world/Screen.h"
#include "run/RunGame.h"
#include "run/display/GameAlert.h"
#include "run/display/HeroBars.h"
#include "run/display/HeroPortrait.h"
#include "run/display/Markers.h"
#include "run/display/SkillBars.h"
#include "run/display/StageBars.h"
#include "run/display/UltiButton.h"
#include "run/screens/InGameUIManager.h"
#include "run/state/GameConfigData.h"
#include "run/ultimates/UltiTrial.h"

using namespace engine;

namespace {

class DisplayTest : public RunGame {
 protected:
  // Half a second passes before the body of a test, so that it meets a run already under way and
  // not its first frames.
  DisplayTest() {
    Play();
    StepSeconds(0.5);
  }
  // Fetched anew at each call, because some tests close the run and start another.
  static InGameUIManager& screen() { return **InGameUIManager::instance; }
  template <class T>
  static T& Find() {
    // The true includes inactive objects: the ultimate's button is found this way while it is
    // switched off. The result is dereferenced unchecked, so a T must exist under the screen.
    return *screen().Object().GetInChildren<T>(true);
  }
  template <class T>
  static int Count() {
    // Without the true, objects that are switched off don't count, so a hidden slot lowers the
    // number.
    return static_cast<int>(screen().Object().GetAllInChildren<T>().size());
  }
  static bool Shows(SkillBarUI& bar, const GameEntity& skill) {
    return bar.Object().IsActive() && bar.icon->picture == GameConfigData::Of(skill).iconRef;
  }
  // Active and passive slots are of the same type, so both rows are in this number.
  static int CountShown() { return Count<SkillBarUI>(); }
  GameEntity& Learn(bool isActive, int level) {  // gives the hero a skill that he didn't have
    for (GameEntity* skill : game.GetGroup(GameMatcher::Skill).All()) {
      // A skill without a level is one that the hero doesn't have yet. The first that fits is
      // taken, so a test can't choose which spell it gets.
      if (skill->isActive() != isActive || skill->hasLevel()) continue;
      skill->AddLevel(level);
      // Steps pass before the next skill can be learned, which keeps the order of several calls
      // distinct.
      Step(2);
      return *skill;
    }
    throw Error("he has all");
  }
  // Puts an entity at an offset from the hero and has it tracked. After the 0.6 seconds its marker
  // has faded in, so callers can check it at once.
  GameEntity& Track(Vec3 away) {
    GameEntity& place = *game.CreateEntity();
    place.AddPosition(hero().position().value + away);
    place.gettingTracked(true);
    StepSeconds(0.6);
    return place;
  }
};

TEST_F(DisplayTest, SkillsTakePlacesInTheOrderInWhichTheyCome) {
  const SkillBars& bars = Find<SkillBars>();
  int first = 0;  // index of the first free place
  while (bars.activeSkillBarUis[first]->Object().IsActive()) first++;
  // Declarators are initialized from left to right, so the passive skill comes between the two
  // spells.
  GameEntity &spell = Learn(true, 0), &passive = Learn(false, 2), &other = Learn(true, 0);
  spell.ReplaceLevel(1);
  StepSeconds(0.4);
  SkillBarUI& bar = *bars.activeSkillBarUis[first];
  EXPECT_TRUE(Shows(bar, spell));
  // The passive skill has a row of its own and leaves no gap here: the second spell stands right
  // after the first.
  EXPECT_TRUE(Shows(*bars.activeSkillBarUis[first + 1], other));
  EXPECT_TRUE(Shows(*bars.passiveSkillBarUis[0], passive));
  EXPECT_FALSE(bars.passiveSkillBarUis[1]->Object().IsActive());
  // Levels count from zero: level 1 colours the mark at index 1 and leaves the one at index 2
  // empty.
  EXPECT_EQ(bar.levelFills[1]->color, bar.filled);
  EXPECT_EQ(bar.levelFills[2]->color, bar.empty);
}

TEST_F(DisplayTest, OfTwoSpellsThatBecomeOneTheFirstShowsIt) {
  const SkillBars& bars = Find<SkillBars>();
  GameEntity &a = Learn(true, 5), &b = Learn(true, 5), &other = Learn(true, 0);
  const int before = CountShown();
  GameEntity& both = *game.CreateEntity();
  both.isEvolveSkill(true);
  // The links below refer to skills by id, so the new entity gets one too, from its own creation
  // index.
  both.AddId(both.creationIndex());
  both.AddName("FrostfireBolt");
  // The two spells are whichever Learn came upon, so these ids tell which pair has merged.
  both.AddEvolveLinks({a.id().value, b.id().value});
  both.isEvolved(true);
  StepSeconds(0.6);
  EXPECT_EQ(CountShown(), before - 1);
  // With no passive skill shown, the count also gives places in the active row. If the hero began
  // with one spell, before is 4 and last is 3: the two that merge stood at 1 and 2, the other at
  // 3.
  const int last = before - 1;
  EXPECT_TRUE(bars.activeSkillBarUis[last - 2]->evolvedGO->IsActive());
  EXPECT_TRUE(Shows(*bars.activeSkillBarUis[last - 2], both));
  EXPECT_FALSE(bars.activeSkillBarUis[last - 1]->Object().IsActive());
  // The slot freed by the merger stays empty and the later spell keeps its place, even when its
  // level changes.
  other.ReplaceLevel(1);
  Step(2);
  EXPECT_TRUE(bars.activeSkillBarUis[last]->Object().IsActive());
}

TEST_F(DisplayTest, ARunThatIsGoneOnWithShowsWhatHeHad) {
  const int before = CountShown();
  Learn(true, 2);
  Learn(false, 0);
  Track({60, 0, 0}).isChest(true);
  hero().ReplaceXpAmount(130);
  StepSeconds(0.5);
  // Kept as a string of its own, because the bar it is read from belongs to the run that is closed
  // next.
  const std::string level = Find<XPBar>().text->Shown();
  CloseAndStartAgain();
  Play();
  StepSeconds(1);
  // One active and one passive skill were added.
  EXPECT_EQ(CountShown(), before + 2);
  EXPECT_EQ(Find<XPBar>().text->Shown(), level);
  EXPECT_EQ(Count<Tracker>(), 1);
}

TEST_F(DisplayTest, GoldCountsUpFromTheFirstCoin) {
  EXPECT_FALSE(screen().goldText->Object().IsActive());
  state.ReplaceGoldCollected(90);
  screen().UpdateGoldText(true);
  // Twenty samples over 0.4 seconds, while the text climbs to 90. Below a thousand a dot could
  // only mean a fraction, whereas "1.5K" further down has one by right.
  for (int i = 0; i < 20; i++) {
    StepSeconds(0.02);
    EXPECT_EQ(screen().goldText->Get<Text>()->Shown().find('.'), std::string::npos) << "half a coin";
  }
  state.ReplaceGoldCollected(1500);
  screen().UpdateGoldText(true);
  StepSeconds(0.1);
  // The amount must not jump: after 0.1 seconds it is still on its way, after 0.4 it has arrived.
  EXPECT_NE(screen().goldText->Get<Text>()->Shown(), "1.5K");
  StepSeconds(0.3);
  const Text& text = *screen().goldText->Get<Text>();
  EXPECT_EQ(text.Shown(), "1.5K");
  EXPECT_LE(text.SizeOf("44.4M").x, text.GetRect().Size().x) << "the widest amount has no room";
  EXPECT_TRUE(screen().goldText->Object().IsActive());
}

TEST_F(DisplayTest, ABossTakesThePlaceOfTheProgress) {
  const auto* fight = screen().Object().FindDescendant("fight");
  const auto* waves = screen().Object().FindDescendant("waves")->Get<Group>();
  GameEntity& boss = AddCreature(hero().position().value + Vec3(0, 9, 0), "enemies/boss-moai");
  boss.isBoss(true);
  StepSeconds(0.6);
  EXPECT_TRUE(fight->IsActive());
  EXPECT_EQ(Find<BossBar>().icon->picture.Path(), "people/boss-moai") << "his own face";
  // The progress is faded out rather than switched off, hence the check of its alpha.
  EXPECT_EQ(waves->alpha, 0);
  boss.ReplaceHealth(boss.maxHealth().value / 2);
  StepSeconds(0.4);
  EXPECT_FLOAT_EQ(Find<BossBar>().fillImage->FillAmount(), 0.5f);
  const auto corners = [](const engine::SceneObject& object) { return object.Get<engine::Rect>()->WorldCorners(); };
  const auto bar = corners(Find<BossBar>().fillImage->Object());
  // Corners 0 and 1 are the left and right ends of the lower side. For a bar from 100 to 500, one
  // percent lies at 104, and the portrait must end left of that.
  EXPECT_GT(glm::mix(bar.points[0].x, bar.points[1].x, 0.01f), corners(Find<BossBar>().icon->Object()).points[1].x)
      << "his portrait hides the last percent";
  boss.ReplaceHealth(0);
  StepSeconds(1);
  EXPECT_FALSE(fight->IsActive());
  EXPECT_EQ(waves->alpha, 1);
}

TEST_F(DisplayTest, TheUltimatesButtonTellsWhetherItIsReady) {
  EXPECT_FALSE(Find<UltiButton>().Object().IsActive());  // a hero without stars has none
  UltiTrial::Choose(UltiType::SonicLance, 5);
  CloseAndStartAgain();
  // Drops the saved run, since Play would otherwise go on with it instead of beginning a new one
  // with the chosen ultimate.
  Saved<GameStateSaveData>().Abort();
  Play();
  GameEntity& ulti = *game.ultiEntity();
  ulti.ReplaceCooldown(4);
  ulti.ReplaceLastActiveTime(state.time().value);
  UltiButton& button = Find<UltiButton>();
  StepSeconds(1);
  // One of four seconds has passed, so a quarter is filled.
  EXPECT_NEAR(button.cdFill->FillAmount(), 0.25f, 0.02f);
  // Presses the button and slides 80 to the left before letting go, a movement that would
  // otherwise steer the hero.
  const auto tap = [&] {
    const Vec2 place(button.icon->Object().Position());
    Press(place);
    Move(place - Vec2(80, 0));
    Step(2);
    EXPECT_FALSE(hero().hasDirection());  // the stick leaves this finger alone
    Release(place);
  };
  const auto* flash = button.Object().FindDescendant("effectImage");
  // Still cooling down: this tap fires nothing and is answered by a short flash, gone within 0.8
  // seconds.
  tap();
  StepSeconds(0.3);
  EXPECT_TRUE(flash->IsActive());
  StepSeconds(0.5);
  EXPECT_FALSE(flash->IsActive());
  // 1 + 0.3 + 0.5 + 2.8 seconds make 4.6, which is past the cooldown of 4.
  StepSeconds(2.8);
  EXPECT_TRUE(button.Object().FindDescendant("glowGo")->IsActive());
  EXPECT_EQ(button.charge->Shown(), "1");
  EXPECT_TRUE(button.chargeGO->IsActiveInTree()) << "it can hold several";
  EXPECT_TRUE(button.hand->IsActiveInTree()) << "who has never fired one may not know that he can";
  // The step after each value lets the button see the count fall from 2 to 1, which is how it
  // learns that one was fired.
  for (const int left : {2, 1}) {
    ulti.ReplaceCount(left);
    Step();
  }
  EXPECT_FALSE(button.hand->IsActive()) << "he has fired one of two";
  tap();
  StepSeconds(0.1);
  EXPECT_EQ(button.charge->Shown(), "0");
  // Longer than the cooldown of 4, so the spent charge is back. The hand must stay away although
  // the button is ready again.
  StepSeconds(4.2);
  EXPECT_EQ(button.charge->Shown(), "1");
  EXPECT_FALSE(button.hand->IsActive()) << "he knows by now";
}

// In portraits the hero holds each weapon by its grip.
TEST_F(DisplayTest, InPortraitsHisHandIsAtTheGrip) {
  SceneObject& clock = *Assets::Load<Template>("popups/revive-clock")->Copy(&screen().Object());
  const auto& portrait = *clock.GetInChildren<HeroPortrait>(true);
  const auto& weapons = (*GameController::instance)->mainHeroObject->GetInChildren<HeroController>(true)->weapons;
  std::optional<Vec2> hand;
  int seen = 0;
  for (const auto& weapon : weapons) {
    if (!weapon) continue;
    // Leaves exactly this weapon active on the hero, as if he had just taken it up.
    for (const auto& each : weapons) {
      if (each) each->ToggleActive(each == weapon);
    }
    // Switching the popup off and on makes the portrait take up the weapon that is active now.
    clock.SetActive(false);
    clock.SetActive(true);
    const auto* held = weapon->Get<Picture>();
    // A weapon without a picture has nothing to show, so the portrait's weapon must be off as
    // well.
    ASSERT_EQ(portrait.weapon->Object().IsActive(), held != nullptr);
    if (!held) continue;
    const Rect::Corners corners = portrait.weapon->GetRect().WorldCorners();
    const Vec2 low(corners.points[0]), right = Vec2(corners.points[1]) - low, up = Vec2(corners.points[3]) - low;
    // The pivot is a fraction of the picture's sides, measured along its own edges, so this holds
    // for a turned weapon too. With low (10, 20), right (40, 0), up (0, 80) and pivot (0.5, 0.25)
    // the grip is at (30, 40).
    const Vec2 grip = low + right * held->pivot.x + up * held->pivot.y;
    // The first weapon is compared with itself and passes; each later one is compared with the one
    // before it.
    EXPECT_LT(glm::distance(grip, hand.value_or(grip)), 1) << held->picture.Path();
    hand = grip;
    seen++;
  }
  // Guards against a loop that skipped its weapons and so checked nothing.
  EXPECT_GE(seen, 5);
}

TEST_F(DisplayTest, AnAlertWaitsAMomentAndAClosedOneIsNeverSeen) {
  const Group& alert = *screen().gameAlert->Get<Group>();
  screen().ShowAlert(Display::Alert::Boss);
  // A warning stays invisible for at least 2.8 seconds and is fully there by 3.5.
  StepSeconds(2.8);
  EXPECT_EQ(alert.alpha, 0);
  StepSeconds(0.7);
  EXPECT_EQ(alert.alpha, 1);
  // A tutorial text takes over the band at once, without that delay.
  screen().ShowTutorial("Walk!");
  StepSeconds(0.8);
  EXPECT_EQ(alert.alpha, 1);
  EXPECT_EQ(screen().gameAlert->texts[0]->Shown(), "Walk!");
  screen().CloseAlert();
  StepSeconds(0.5);
  EXPECT_FALSE(alert.Object().IsActive());
  screen().ShowAlert(Display::Alert::Horde);
  StepSeconds(1);
  // Closed while it was still waiting. The six seconds that follow reach well past the moment when
  // it would have appeared, so a delayed start that wasn't cancelled would be caught.
  screen().CloseAlert();
  for (int i = 0; i < 60; i++) {
    StepSeconds(0.1);
    ASSERT_EQ(alert.alpha, 0);
  }
  screen().ShowAlert(Display::Alert::Horde);
  Step(2);
  EXPECT_EQ(screen().gameAlert->texts[0]->Shown(), "A HORDE IS COMING!");
}

// The hint shows also when a run was just continued.
TEST_F(DisplayTest, ARunThatWaitsForATouchSaysSo) {
  const Group& hint = *screen().tutorialMovementCg;
  // Reopens the hint at different moments after closing, early enough to meet a fade that is still
  // running and late enough for it to be over. The end of an old fade must not switch off the hint
  // that was opened since.
  for (const double since : {0.1, 0.3, 1.0}) {
    screen().OpenTutorialMovementVisual();
    StepSeconds(1);
    screen().CloseTutorialMovementVisual();
    StepSeconds(since);
    screen().OpenTutorialMovementVisual();
    StepSeconds(1);
    EXPECT_TRUE(hint.Object().IsActive()) << since;
    EXPECT_EQ(hint.alpha, 1) << since;
    screen().CloseTutorialMovementVisual();
    StepSeconds(1);
    EXPECT_FALSE(hint.Object().IsActive()) << since;
  }
}

TEST_F(DisplayTest, NothingHappensUnderAnAdvert) {
  orvell::OrvellFramework::OnApplicationPaused->RaiseSafely("test", true);
  StepSeconds(0.5);
  EXPECT_TRUE(run().GetPaused());
  orvell::OrvellFramework::OnApplicationPaused->RaiseSafely("test", false);
  // The return to the game doesn't set it going again; it waits for a touch first.
  EXPECT_TRUE(run().pausedUntilTouch);
}

TEST_F(DisplayTest, NobodyIsWarnedOverAFallenHero) {
  screen().ShowAlert(Display::Alert::Elite);
  // Past the alert's delay, so that it is in full view when the hero dies.
  StepSeconds(3.5);
  EXPECT_EQ(screen().gameAlert->Get<Group>()->alpha, 1);
  hero().isDead(true);
  StepSeconds(0.5);
  EXPECT_FALSE(screen().gameAlert->Object().IsActive());
}

TEST_F(DisplayTest, AMarkerPointsToWhatIsOutOfSight) {
  GameEntity& place = Track({60, 0, 0});
  ASSERT_EQ(Count<Tracker>(), 1);
  const Tracker& marker = Find<Tracker>();
  EXPECT_EQ(marker.distanceText->Shown(), "60m");
  EXPECT_EQ(marker.cg->alpha, 1);
  EXPECT_GT(marker.Object().Position().x, Screen::Size().x * 0.8f);
  // Zero degrees points to the right; the flock's arrow further down shows 90 for up.
  EXPECT_NEAR(marker.arrow->LocalEuler().z, 0, 1);
  place.ReplacePosition(hero().position().value + Vec3(80, 0, 0));  // the place may move, like a thief
  Step(2);
  EXPECT_EQ(marker.distanceText->Shown(), "80m");
  // The hero and the camera are put at the place itself. Being there doesn't remove its marker, so
  // two are counted next.
  hero().ReplacePosition(place.position().value);
  (*GameController::instance)->cam->Object().Parent()->SetPosition(place.position().value);
  Track({0, -70, 0});
  EXPECT_EQ(Count<Tracker>(), 2);
  for (GameEntity* each : game.GetGroup(GameMatcher::Tracked).All()) each->isStopTracking(true);
  StepSeconds(0.5);
  EXPECT_EQ(Count<Tracker>(), 0);
  Track({0, -70, 0}).gettingDestroyed(true);  // this entity ended without a StopTracking mark
  StepSeconds(0.5);
  EXPECT_EQ(Count<Tracker>(), 0);
}

TEST_F(DisplayTest, AMarkerShowsWhatIsToBeHadThere) {
  struct {
    const char* name;
    bool isChest, isElite, showsChest;
  } const kCases[] = {{"a chest", true, false, true},
                      {"a thief, who runs off with one", false, true, true},
                      {"something else", false, false, false}};
  for (const auto& each : kCases) {
    GameEntity& place = *game.CreateEntity();
    place.AddPosition(hero().position().value + Vec3(60, 0, 0));
    place.isChest(each.isChest);
    place.isElite(each.isElite);
    place.gettingTracked(true);
    StepSeconds(0.6);
    // Find returns one marker from the tree, so this must be the sole one. That is why each round
    // ends its tracking and waits before the next begins.
    ASSERT_EQ(Count<Tracker>(), 1) << each.name;
    const Tracker& marker = Find<Tracker>();
    EXPECT_EQ(marker.image->picture, each.showsChest ? marker.chestSprite : marker.eventSprite) << each.name;
    place.isStopTracking(true);
    StepSeconds(0.5);
  }
}

// All around the hero, while more and more lies over the field: markers keep clear of it.
TEST_F(DisplayTest, MarkersStandBesideWhatElseIsShown) {
  // Without a chosen ultimate its button is switched off, and the markers would have one thing
  // less to keep clear of.
  UltiTrial::Choose(UltiType::SonicLance, 5);
  CloseAndStartAgain();
  Saved<GameStateSaveData>().Abort();
  Play();
  StepSeconds(0.5);
  GameEntity& place = Track({60, 0, 0});
  const Tracker& marker = Find<Tracker>();
  std::string told;
  // Leads the place once around the hero in 36 steps and notes where the marker stands for each.
  // What is noted accumulates under the given headings.
  const auto tell = [&](const char* when) {
    told += fmt::format("{}\n", when);
    for (int angle = 0; angle < 360; angle += 10) {
      // The distance grows with the angle, 60.5 at 0° and 150.5 at 90°, so each direction also has
      // a distance of its own to show.
      const Vec3 way = RotateAround({60.5f + static_cast<float>(angle), 0, 0}, Vec3(0), static_cast<float>(angle));
      place.ReplacePosition(hero().position().value + way);
      Step(2);
      const Vec2 at = marker.rectTransform->AnchoredPosition();
      told += fmt::format("  {}° away: at {:.0f}, {:.0f}, its arrow at {:.0f}°, {}\n", angle, at.x, at.y,
                          marker.arrow->LocalEuler().z, marker.distanceText->Shown());
    }
  };
  tell("one spell");
  for (int i = 0; i < 5; i++) Learn(true, 0), Learn(false, 0);
  StepSeconds(1);
  tell("all places taken");
  hero().isSpeedBlessing(true);
  screen().ShowTutorial("Walk!");
  StepSeconds(1);
  tell("what he has, and a word");
  // Set by hand, to hold the band in the middle of a fade while the markers go round.
  screen().gameAlert->Get<Group>()->alpha = 0.5f;
  tell("which is half gone");
  ExpectGolden("markers", told, 2);
}

// A reused marker starts at the hero, not at its last place.
TEST_F(DisplayTest, AMarkerThatIsUsedAgainComesLikeANewOne) {
  // Records position and alpha of the markers over the first 25 steps of a tracking. Track isn't
  // used here, because its wait would swallow just these steps.
  const auto watch = [this](Vec3 away) {
    GameEntity& place = *game.CreateEntity();
    place.AddPosition(hero().position().value + away);
    place.gettingTracked(true);
    std::string seen;
    for (int i = 0; i < 25; i++) {
      Step();
      for (const Tracker* each : screen().Object().GetAllInChildren<Tracker>()) {
        const Vec3 at = each->Object().Position();
        seen += fmt::format("{:.0f},{:.0f} {:.2f}", at.x, at.y, each->cg->alpha);
        // The distance is noted only once the marker can be seen.
        seen += (each->cg->alpha > 0 ? " " + each->distanceText->Shown() : "") + "\n";
      }
    }
    place.gettingDestroyed(true);
    // Lets the marker go before the next watch, so that it is free to be used again.
    StepSeconds(0.6);
    return seen;
  };
  const std::string before = watch({0, -70, 0});
  // The way to the right differs from the first and leaves the marker in another place, so the
  // third watch would show any trace of it.
  EXPECT_NE(watch({60, 0, 0}), before);
  EXPECT_EQ(watch({0, -70, 0}), before);
}

TEST_F(DisplayTest, NoMarkerHidesTheDistanceOfAnother) {
  const auto shown = [] {
    // A multiset, so that two markers with the same distance would both be noticed.
    std::multiset<std::string> all;
    for (const Tracker* each : screen().Object().GetAllInChildren<Tracker>()) {
      if (each->cg->alpha > 0) all.insert(each->distanceText->Shown());
    }
    return all;
  };
  // Three chests lie almost in the same direction and would crowd one spot, so the one at 60
  // stands for them. The one below has its side to itself.
  for (const Vec3 away : {Vec3(90, 0, 0), Vec3(60, 1, 0), Vec3(75, 2, 0), Vec3(0, -70, 0)}) Track(away).isChest(true);
  EXPECT_EQ(shown(), (std::multiset<std::string>{"60m", "70m"})) << "of chests the nearest";
  Track({100, 0, 0});
  Track({80, 0, 0});
  // What isn't a chest goes first even when farther, 80 before 60, and among such places the
  // nearest wins, 80 before 100.
  EXPECT_EQ(shown(), (std::multiset<std::string>{"70m", "80m"})) << "a map or place before any chest";
}

TEST_F(DisplayTest, NoMarkerLeadsThroughTheWallsOfACage) {
  Track({60, 0, 0});
  const Tracker& marker = Find<Tracker>();
  GameEntity& cage = *game.CreateEntity();
  cage.AddPosition(hero().position().value);
  cage.AddSize(1.4f);
  cage.isBossCage(true);
  StepSeconds(0.5);
  // The marker is made invisible but not removed, so the same reference serves when the cage is
  // gone.
  EXPECT_EQ(marker.cg->alpha, 0);
  cage.Destroy();
  StepSeconds(0.5);
  EXPECT_EQ(marker.cg->alpha, 1);
}

TEST_F(DisplayTest, TheBadgeOfAMapIsExplainedOnce) {
  const auto drop = [this] {
    GameEntity& map = *game.CreateEntity();
    map.isEventMap(true);
    map.AddPosition(hero().position().value + Vec3(60, 0, 0));
    map.gettingTracked(true);
    StepSeconds(1);
  };
  const Text& band = *screen().gameAlert->texts[0];
  GameStateEntity& wave = *Contexts::sharedInstance().gameState.waveEntity();
  wave.isBoss(true);
  drop();
  // The explanation is held back during the fight, but not used up: it comes for this same map
  // once the wave is no longer a boss's.
  EXPECT_NE(band.Shown(), "You left a map behind!") << "in the midst of a boss fight";
  wave.isBoss(false);
  StepSeconds(1);
  EXPECT_EQ(band.Shown(), "You left a map behind!");
  screen().ShowTutorial("Walk!");
  StepSeconds(0.5);
  // A second map must leave the band alone, as the text has been told once.
  drop();
  EXPECT_EQ(band.Shown(), "Walk!");
}

TEST_F(DisplayTest, AnArrowPointsToAFlockUntilItIsSeen) {
  GameEntity& leader = AddCreature(hero().position().value + Vec3(0, 50, 0), "enemies/bat");
  leader.isSwarmLeader(true);
  leader.isSwarm(true);  // without this mark it would be moved near the hero
  leader.AddLastActiveTime(state.time().value);
  StepSeconds(0.5);
  ASSERT_EQ(Count<SwarmAlert>(), 1);
  EXPECT_NEAR(Find<SwarmAlert>().arrow->LocalEuler().z, 90, 15);
  EXPECT_EQ(Find<SwarmAlert>().image->picture.Path(), "people/bat") << "it shows who comes";
  leader.gettingDestroyed(true);
  StepSeconds(0.5);
  EXPECT_EQ(Count<SwarmAlert>(), 0);
}

TEST_F(DisplayTest, WhatIsOnTheScreenNeedsNoMarker) {
  const auto& edge = Find<ScreenEdge>();
  // Walks outward in tenths and returns the first step out of sight, so 57 means 5.7 units. It
  // gives 0 if nothing within 99.9 units is out of sight.
  const auto end = [&](Vec3 way) {  // of the screen, in tenths of a unit
    for (int i = 1; i < 1000; i++) {
      if (!edge.To(hero().position().value + way * (0.1f * static_cast<float>(i))).isInSight) return i;
    }
    return 0;
  };
  const int right = end({1, 0, 0}), up = end({0, 1, 0});
  const Vec2 screen = engine::Screen::Size();
  // A unit is as long upwards as sideways, so the two ways relate like the screen's sides: on 1080
  // by 1920, 50 to the right would go with about 89 up.
  EXPECT_NEAR(static_cast<float>(up) / static_cast<float>(right), screen.y / screen.x, 0.1f);
  EXPECT_NEAR(end({-1, 0, 0}), right, 2);
  EXPECT_NEAR(end({0, -1, 0}), up, 2);
}

TEST(ScreenEdgeTest, IsWhereTheWayOutCrossesIt) {
  constexpr struct {
    Vec2 point, edge;
  } kCases[] = {{{0, 2000}, {0, 960}},
                {{0, -2000}, {0, -960}},
                {{1080, 0}, {540, 0}},
                {{-1080, 960}, {-540, 480}},
                {{1080, -3840}, {270, -960}}};
  for (const auto& [point, edge] : kCases) {
    // The point is drawn towards the centre until it lies on the border of a screen with half
    // sides 540 and 960. For (1080, -3840) the sides allow factors of 0.5 and 0.25; the smaller
    // one gives (270, -960).
    EXPECT_LT(glm::distance(ScreenEdge::AtEdge(point, {540, 960}), edge), 0.01f) << point.x << " " << point.y;
  }
}

}  // namespace
