#include "Finger.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "engine/data/Preferences.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "run/combat/TimedBuffs.h"
#include "run/display/UltiButton.h"
#include "run/screens/EndGameUI.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/spells/SpellTrial.h"
#include "run/ultimates/UltiTrial.h"
#include "ui/Popups.h"
#include "ui/Tour.h"

namespace {

// The screens of a run without enemies.
class RunTourTest : public Tour {
 protected:
  RunTourTest() {
    engine::Random::Seed(1);  // a text is recorded, whatever luck other tests are given
    tellsWays = true;
    Saved<CurrencyData>().gem = 500;
    Saved<ConvertedPlayerData>().SetUsedSkill("Frostbolt");
    Saved<SecondaryCurrencyData>().GainToken(TokenType::REROLL, 1);
  }
  // With some spells and passive skills at all levels.
  void Begin() {
    Wear(ItemSlot::Weapon, 1, ItemRarity::Rare);
    Play();
    See("run");
    for (const bool isActive : {true, false}) {
      int level = 0;
      for (GameEntity* skill : game.GetGroup(GameMatcher::Skill).Copy()) {
        if (skill->isActive() == isActive && !skill->hasLevel() && level < 2) skill->AddLevel(level++);
      }
    }
    Disarm();
    See("skills");
  }
  void Fall() {
    hero().ReplaceHealth(0);
    StepSeconds(4);
    See("fallen");
  }
  void GoHome() {
    Finger::Tap("continueButton");
    StepSeconds(10);  // waits until all effects are over
    See("home");
  }
  static InGameUIManager& Screens() { return **InGameUIManager::instance; }
};

TEST_F(RunTourTest, Display) {
  Begin();
  hero().isSpeedBlessing(true);
  state.isOverwhelmed(true);
  game.ReplaceGameplayDebuff(GameplayDebuff::NoEscape);
  hero().ReplaceHealth(hero().maxHealth().value / 4);
  state.ReplaceWave(44);
  state.ReplaceGoldCollected(50);
  Screens().UpdateGoldText(false);
  See("weak");
  Walk({"buffs", "close", kAnywhere});
  for (const Display::Alert kind :
       {Display::Alert::Horde, Display::Alert::Elite, Display::Alert::Boss, Display::Alert::Thief}) {
    Screens().ShowAlert(kind);
    StepSeconds(3.2);
    See("alert");
  }
}
// All that can help or hinder the hero comes, and goes again.
TEST_F(RunTourTest, Buffs) {
  Play();
  See("run");
  Forget();
  hero().isSpeedBlessing(true), hero().isHealthBlessing(true), hero().isDamageBlessing(true);
  See("blessings");
  const std::pair<const char*, void (*)(GameStateContext&, bool)> states[] = {
      {"healthy", [](GameStateContext& state, bool is) { state.hasHighHp(is); }},
      {"standing", [](GameStateContext& state, bool is) { state.isStationary(is); }},
      {"avoiding", [](GameStateContext& state, bool is) { state.isAvoidance(is); }}};
  for (const auto& [name, set] : states) {
    set(state, true);
    See(name);
    set(state, false);
    See(std::string("no longer ") + name);
  }
  for (const TimedBuff each :
       {TimedBuff::DoubleDamage, TimedBuff::DoubleXp, TimedBuff::Berserk, TimedBuff::Overcharged}) {
    StartBuff(each, 1e6f);
    See("a buff");
  }
  Walk({"buffs", "close"});
}
// Taps and drags, and how the screen answers.
TEST_F(RunTourTest, Thumbs) {
  UltiTrial::Choose(UltiTrial::All()[0], 1);
  Play();
  Disarm();
  See("run");
  Forget();
  constexpr engine::Vec2 kThumb{400, 500};
  const engine::Vec2 ulti(Screens().Object().GetInChildren<UltiButton>()->icon->Object().Position());
  Press(kThumb);
  See("rests");
  Move(kThumb + engine::Vec2(30, 40));
  See("steers");
  Move(kThumb + engine::Vec2(-400, 0));
  See("steers far");
  Press(ulti, 1);
  See("presses");
  Release(ulti, 1);
  Release(kThumb);
  See("lets go");
}
// Markers of things far away, and charges.
TEST_F(RunTourTest, Signs) {
  Play();
  See("run");
  Forget();
  engine::Preferences::SetInt("ui_run_mapLeads", 1);  // as if the map had been explained already
  for (const bool isChest : {true, false}) {
    GameEntity& place = *game.CreateEntity();
    place.AddPosition(hero().position().value + engine::Vec3(isChest ? 40 : -40, 20, 0));
    place.isChest(isChest);
    place.gettingTracked(true);
    See(isChest ? "a chest" : "a place");
  }
  UltiTrial::Choose(UltiTrial::All()[0], 1);
  Play();
  See("an ultimate");
  TestGame::Tap(engine::Vec2(Screens().Object().GetInChildren<UltiButton>()->icon->Object().Position()));
  See("too early");
  UltiTrial::Charge();
  See("charged");
  FireUltimate();
  See("fired");
}
// All explanations for a new player, up to his first card.
TEST_F(RunTourTest, FirstRun) {
  SaveLoadManager::SetTutorialComplete(false);
  Play();
  Disarm();
  constexpr double kSafe = 1e9;
  hero().ReplaceMaxHealth(kSafe), hero().ReplaceHealth(kSafe);
  See("first run");
  Press({400, 500});
  See("tries");
  Release({400, 500});
  See("waits");
  Walk({"pauseButtonGo", "continue", kAnywhere});
  hero().ReplaceTotalDistanceWalked(5);
  See("walked");
  for (GameEntity* enemy : game.GetGroup(GameMatcher::Enemy).Copy()) enemy->ReplaceHealth(0);
  StepSeconds(1);
  See("fought");
  StepSeconds(8);
  See("gathered");
  Walk({"card1", kAnywhere});
}
TEST_F(RunTourTest, Cards) {
  Play();
  See("run");
  Forget();
  hero().ReplaceXpAmount(hero().xpAmount().value + 100);
  See("level");
  Walk({"infoButton", kAnywhere, "card2", kAnywhere});
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;  // its bar shows, though he has no weapon
  Saved<FeatureUnlockData>().SetDirty();
  Walk({"pauseButtonGo"});
}
// Cards of a fusion and of a passive skill.
TEST_F(RunTourTest, RareCards) {
  KnowEverySpell();
  Play();
  See("run");
  Forget();
  hero().ReplaceXpAmount(hero().xpAmount().value + 100);
  StepSeconds(3);
  OfferedSkills& offer = **OfferedSkills::instance;
  const auto any = [this](GameMatcher::Of kind) { return game.GetGroup(kind).Copy()[0]; };
  offer.offeredSkillUis[0]->SetSkillInfo(*any(GameMatcher::ArcaneBarrage), 0, false);
  offer.offeredSkillUis[1]->SetSkillInfo(*any(GameMatcher::EvolveSkill), 0, false);
  See("offer");
  Walk({"infoButton", kAnywhere, "card2"});
}
TEST_F(RunTourTest, Chests) {
  Begin();
  Forget();
  GameEntity& chest = *game.CreateEntity();
  chest.isChest(true);
  chest.isMin2SkillChest(true);
  Step(2);
  chest.gettingDestroyed(true);
  See("chest");
  Walk({kAnywhere, kAnywhere});
}
TEST_F(RunTourTest, Pause) {
  KnowEverySpell();
  Begin();
  SpellTrial::Teach(SkillType::THUNDERSTORM, 0);
  Disarm();
  See("an evolved spell");
  Forget();
  engine::App::OnFocus().Raise("test", false);
  See("another window");
  Walk({"continue", kAnywhere, "pauseButtonGo", "quit", "no", "quit", "yes"});
}
TEST_F(RunTourTest, Revival) {
  Saved<SecondaryCurrencyData>().GainToken(TokenType::REVIVE, 1);
  Begin();
  Forget();
  Fall();
  Walk({"tokenButton", kAnywhere});
}
// Offers that he can't pay say so.
TEST_F(RunTourTest, Poverty) {
  Saved<CurrencyData>().gem = 3;
  Begin();
  Forget();
  Fall();
  Walk({"giveUp", "yes"});
}
TEST_F(RunTourTest, Defeat) {
  Begin();
  Forget();
  Fall();
  Walk({"gemButton", kAnywhere});
  Fall();
  Walk({"details", "summary"});
  GoHome();
}
TEST_F(RunTourTest, Victory) {
  Begin();
  Forget();
  state.ReplaceWave(89);
  state.SetGameOver(true, false);
  See("won");
  GoHome();
}
// Each number of the results differs, so that none is mistaken.
TEST_F(RunTourTest, Results) {
  Begin();
  Forget();
  for (const DailyModeType mode : {DailyModeType::none, DailyModeType::BossRush}) {
    auto& run = Saved<GameStateSaveData>();
    run.SaveNew(game, state, true);
    run.dailyModeType = mode;
    run.gameTime = 600, run.totalKills = 120, run.specialEnemiesKilled = 3;
    run.totalDamageTaken = 450, run.healthRestored = 45;
    int damage = 1000;
    for (GameEntity* skill : game.GetGroup(GameMatcher::AllOf({GameMatcher::Skill, GameMatcher::Level})).Copy()) {
      run.skillTotalDamages[skill->name().value] = damage *= 2;
    }
    run.SetDirty();
    Popups::Get<EndGameUI>("popups/results")->Open(true, run, EndGameUI::News::NewBest);
    See("results");
    if (mode == DailyModeType::none) Tap("details");
  }
}

}  // namespace
