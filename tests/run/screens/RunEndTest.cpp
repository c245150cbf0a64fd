#include <set>

#include "../../engine/Changes.h"
#include "base/texts/CalcUtils.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Text.h"
#include "menu/shell/MenuWallet.h"
#include "player/economy/CurrencyData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "run/RunGame.h"
#include "run/screens/DpsBar.h"
#include "run/screens/EndGameUI.h"
#include "run/waves/BossRush.h"
#include "ui/Pages.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"
#include "ui/items/RewardTile.h"

using namespace engine;

namespace {

class RunEndTest : public RunGame {
 protected:
  struct Quests : std::enable_shared_from_this<Quests> {
    std::map<CustomEventType, int> heard;
    void Hear(CustomEventType type, int amount, bool) { heard[type] += amount; }
    int Of(CustomEventType type) { return heard.contains(type) ? heard[type] : -1; }
  };

  static EndGameUI& Results() { return *Popups::Get<EndGameUI>("popups/results"); }
  static StageProgressData& Stages() { return Saved<StageProgressData>(); }
  void End(int wave, bool success, bool canceled = false) {
    Play();
    Step();
    state.ReplaceWave(wave);
    state.SetGameOver(success, canceled);
    Step();
  }
  static void GoHome() {
    StepSeconds(4);
    Results().Continue();
    Results().Continue();
    StepSeconds(3);
  }
};

TEST_F(RunEndTest, AVictoryOpensTheNextStageAndPays) {
  const auto quests = std::make_shared<Quests>();
  for (const auto type : {CustomEventType::BeatStageNoRevive, CustomEventType::PlayXGames}) {
    CustomEventTracker::Subscribe(type, quests.get(), &Quests::Hear);
  }
  const double before = Saved<CurrencyData>().gold;
  End(89, true);
  EXPECT_GT(Saved<CurrencyData>().gold, before);
  EXPECT_EQ(Stages().GetCurrentStageIndex(), 1);
  EXPECT_TRUE(Saved<TrackingEventData>().lastLevelSucceed);
  EXPECT_FALSE(Saved<GameStateSaveData>().IsBegun());
  EXPECT_EQ(quests->Of(CustomEventType::BeatStageNoRevive), 1);
  EXPECT_TRUE(run().GetPaused());
  EXPECT_FALSE(Results().continueButton->IsActive());
  StepSeconds(4);
  EXPECT_TRUE(Results().continueButton->IsActive());
  EXPECT_TRUE(Results().newStage->IsActive());
  EXPECT_EQ(Results().progressText->value, 100);
  EXPECT_EQ(Results().uiItems->Object().ChildCount(), Stages().endGameFlowItems.Count());
  for (const RewardTile* each : Results().uiItems->Object().GetAllInChildren<RewardTile>()) {
    EXPECT_GE(each->amountText->FontSize(), 36);
  }
  GoHome();
  EXPECT_FALSE(*GameController::instance);

  Stages().TryChangeCurrentStage(0);  // plays the first stage once more
  End(89, true);
  StepSeconds(4);
  EXPECT_FALSE(Results().newStage->IsActive());
  EXPECT_EQ(quests->Of(CustomEventType::BeatStageNoRevive), 1);
  EXPECT_EQ(quests->Of(CustomEventType::PlayXGames), 2);
}

// The first one comes with the 30th wave. Who gives up before him hasn't played for it.
TEST_F(RunEndTest, ABattleThatReachesABossCountsForQuests) {
  const auto quests = std::make_shared<Quests>();
  CustomEventTracker::Subscribe(CustomEventType::ReachBossXTimes, quests.get(), &Quests::Hear);
  End(28, false, true);
  EXPECT_EQ(quests->Of(CustomEventType::ReachBossXTimes), -1);
  GoHome();
  End(29, false, true);
  EXPECT_EQ(quests->Of(CustomEventType::ReachBossXTimes), 1);
}

// Stages that are won in different ways.
TEST_F(RunEndTest, QuestsAskHowAStageWasWon) {
  using enum CustomEventType;
  const auto fuse = [this](size_t count) {
    const auto spells = game.GetGroup(GameMatcher::AllOf({GameMatcher::Skill, GameMatcher::Active})).Copy();
    const char* const names[] = {"FrostfireBolt", "Burnado", "Meteorage"};
    for (size_t i = 0; i < count; i++) {
      GameEntity& both = *game.CreateEntity();
      both.isEvolveSkill(true);
      both.AddName(names[i]);
      both.AddEvolveLinks({spells.at(2 * i)->id().value, spells.at(2 * i + 1)->id().value});
      both.isEvolved(true);
    }
  };
  const struct {
    const char* name;
    std::function<void()> play;
    std::set<CustomEventType> fulfilled;
  } cases[] = {{"untouched", [] {}, {BeatStageNoDamage, BeatStageNoRevive, BeatStageNoEvolve}},
               {"hurt", [&] { state.ReplaceTotalDamageTaken(1); }, {BeatStageNoRevive, BeatStageNoEvolve}},
               {"revived", [&] { game.isRevived(true); }, {BeatStageNoDamage, BeatStageNoEvolve}},
               {"two fusions", [&] { fuse(2); }, {BeatStageNoDamage, BeatStageNoRevive}},
               {"three", [&] { fuse(3); }, {BeatStageNoDamage, BeatStageNoRevive, Get3EvolveNoReroll}},
               {"three, with a token's cards",
                [&] { fuse(3), Saved<GameStateSaveData>().rerollToken = 1; },
                {BeatStageNoDamage, BeatStageNoRevive}},
               {"three, with an advert's cards",
                [&] { fuse(3), Saved<GameStateSaveData>().rerollRewarded = 1; },
                {BeatStageNoDamage, BeatStageNoRevive}}};
  KnowEverySpell();
  const auto quests = std::make_shared<Quests>();
  for (const auto type : {BeatStageNoDamage, BeatStageNoRevive, BeatStageNoEvolve, Get3EvolveNoReroll}) {
    CustomEventTracker::Subscribe(type, quests.get(), &Quests::Hear);
  }
  for (const auto& each : cases) {
    quests->heard.clear();
    Play();
    Step();
    each.play();
    state.ReplaceWave(89);
    state.SetGameOver(true, false);
    Step();
    std::set<CustomEventType> fulfilled;
    for (const auto& [type, amount] : quests->heard) fulfilled.insert(type);
    EXPECT_EQ(fulfilled, each.fulfilled) << each.name;
    GoHome();
  }
}

// The button first shows all results at once, and only then leads home.
TEST_F(RunEndTest, ContinueShowsWhatStillComesFirst) {
  End(89, true);
  StepSeconds(1.08);  // bars and numbers are still running
  EXPECT_LT(Results().progressFill->FillAmount(), 1);
  const auto tap = [] { Tap(Vec2(Results().continueButton->Position())); };
  tap();
  Step(2);
  EXPECT_EQ(Results().progressFill->FillAmount(), 1);
  EXPECT_EQ(Results().progressText->Get<Text>()->Shown(), "100%");
  EXPECT_TRUE(Results().newStage->IsActive());
  tap();  // taps before he has looked at the screen
  StepSeconds(0.4);
  EXPECT_FALSE(*SceneTransitionManager::Loading);
  tap();
  StepSeconds(3);
  EXPECT_FALSE(*GameController::instance);
}

// A reward that a tap has skipped to doesn't come again.
TEST_F(RunEndTest, ContinueLeavesNothingHalfShown) {
  End(40, false);
  StepSeconds(1.1);
  Results().Continue();
  Step(2);
  Changes changes(Results().Object());
  StepSeconds(3);
  std::string moved;
  const std::string all = changes.Since();
  for (const std::string_view line : Split(all, '\n')) {
    const auto has = [line](const char* word) { return line.find(word) != std::string_view::npos; };
    const bool goesOn = has("/dizzy") || has("/continueButton");  // stars circle, and the finger has just left
    if (!goesOn && (has("alpha") || has(": at"))) moved += std::string(line) + "\n";
  }
  EXPECT_EQ(moved, "");
}

TEST_F(RunEndTest, ATouchOnARewardTellsWhatItIs) {
  End(40, false);
  StepSeconds(4);
  const auto tiles = Results().uiItems->Object().GetAllInChildren<RewardTile>();
  ASSERT_GE(tiles.size(), 2u);
  for (size_t i = 0; i < tiles.size(); i++) {
    Tap(Vec2(tiles[i]->Object().Position()));
    StepSeconds(0.5);
    EXPECT_NE(tiles[i]->details->Shown().find(Stages().endGameFlowItems[static_cast<int>(i)]->GetName()),
              std::string::npos);
    EXPECT_TRUE(tiles[i]->details->Object().IsActiveInTree());
    if (i > 0) EXPECT_FALSE(tiles[i - 1]->details->Object().IsActiveInTree());
  }
}

TEST_F(RunEndTest, ADefeatTellsHowFarHeCame) {
  Saved<TrackingEventData>().lastLevelSucceed = true;
  for (const auto& [wave, percent, isBest] :
       {std::tuple{20, 23, false}, {44, 50, true}, {44, 50, false}, {30, 34, false}}) {
    End(wave, false, wave == 20);
    EXPECT_EQ(static_cast<int>(Results().progressText->value), percent);
    EXPECT_EQ(Results().newBest->IsActive(), isBest);
    GoHome();
  }
  EXPECT_EQ(Stages().GetStageProgress(0), 44);
  EXPECT_FALSE(Saved<TrackingEventData>().lastLevelSucceed);
}

// The last boss falls in the pass in which the hero reaches a level, or opens a chest.
TEST_F(RunEndTest, LiesAboveWhateverIsOpen) {
  Play();
  StepSeconds(1);
  hero().ReplaceLevel(hero().level().value + 1);
  GameEntity& chest = *game.CreateEntity();
  chest.isChest(true);
  Step(2);
  chest.gettingDestroyed(true);
  StepSeconds(1);
  EXPECT_TRUE(run().GetPaused());
  state.SetGameOver(true, false);
  StepSeconds(5);
  EXPECT_TRUE(run().GetPaused());
  Tap(Vec2(Results().continueButton->Position()));
  StepSeconds(3);
  EXPECT_FALSE(*GameController::instance);
}

// Touched in the frame in which the run ends, it is taken when the next run's record stands already.
TEST_F(RunEndTest, AMapThatIsTakenAsTheRunEndsIsNotTheNextRuns) {
  Play();
  Step();
  state.ReplaceEncounterType(EncounterType::BLESSING);
  GameEntity& map = *game.CreateEntity();
  map.isEventMap(true);
  map.AddPosition(hero().position().value + Vec3(60, 0, 0));
  state.SetGameOver(false, false);
  Step();
  map.gettingDestroyed(true);
  Step();
  GoHome();
  Play();
  EXPECT_FALSE(Saved<GameStateSaveData>().mapTaken);
}

// Wherever the experience came from.
TEST_F(RunEndTest, AllExperienceIsAddedUp) {
  Play();
  Step();
  auto& items = Stages().endGameFlowItems;
  items = ItemList::New();
  for (const int amount : {40, 25}) items.Add(std::make_shared<Currency>(ItemType::Xp, amount));
  Results().Open(true, *Saved<GameStateSaveData>().Abort(), EndGameUI::News::None);
  EXPECT_EQ(Results().xpText->value, 65);
}

// Rewards that can't be saved at first are saved later.
TEST_F(RunEndTest, AFullDiskKeepsNobodyFromHisRewards) {
  const std::string inTheWay[] = {Folder() + "/tvSave_v1.es3.new", Folder() + "/preferences.json.new"};
  SaveLoadManager::SaveAllDirty();
  for (const std::string& each : inTheWay) std::filesystem::create_directory(each);
  const double before = Saved<CurrencyData>().gold;
  End(40, false);
  EXPECT_ANY_THROW(SaveLoadManager::SaveAllDirty());
  EXPECT_TRUE(Results().isOpen);
  const double after = Saved<CurrencyData>().gold;
  EXPECT_GT(after, before);
  GoHome();
  EXPECT_FALSE(*GameController::instance);
  for (const std::string& each : inTheWay) std::filesystem::remove(each);
  CloseAndStartAgain();
  EXPECT_EQ(Saved<CurrencyData>().gold, after);
  EXPECT_EQ(Stages().GetStageProgress(0), 40);
  EXPECT_FALSE(Saved<GameStateSaveData>().IsBegun());
}

TEST_F(RunEndTest, GivingUpAtOncePaysLittle) {
  const auto goldAt = [](int wave) {
    GameStateSaveData run;
    run.waveCount = wave;
    const RewardData rewards = Stages().GetEndGameRewards(run, false);
    for (const ItemPtr& each : rewards.GetItemsToGain()) {
      if (each->type == ItemType::Gold) return each->GetAmount();
    }
    return 0;
  };
  EXPECT_NEAR(goldAt(0), goldAt(89) / 10, 1);
  EXPECT_NEAR(goldAt(4), goldAt(89) / 2, 1);
  EXPECT_EQ(goldAt(9), goldAt(89));
}

TEST_F(RunEndTest, HoursAddUpOverRuns) {
  const auto quests = std::make_shared<Quests>();
  CustomEventTracker::Subscribe(CustomEventType::PlayXHours, quests.get(), &Quests::Hear);
  for (const int hours : {0, 0, 1, 1, 1, 2}) {
    Play();
    Step();
    state.ReplaceTime(1300);
    state.SetGameOver(false, true);
    Step();
    EXPECT_EQ(quests->Of(CustomEventType::PlayXHours), hours);
    GoHome();
  }
}

TEST_F(RunEndTest, WhoFallsToTheLastBossHasNotDoneItAll) {
  End(89, false);
  StepSeconds(4);
  EXPECT_EQ(static_cast<int>(Results().progressText->value), 98);
}

// What a new level gives is seen to arrive at home.
TEST_F(RunEndTest, HomeBeginsWithTheGemsThatTheResultsShow) {
  Saved<CurrencyData>().gem = 100;
  End(89, true);
  EXPECT_GT(Saved<CurrencyData>().gem, 100);
  EXPECT_EQ(Results().gemFlowText->Shown(), "100");
  GoHome();
  EXPECT_EQ(SceneObject::Find("wallet")->Get<MenuWallet>()->gems->Shown(), "100");
}

TEST_F(RunEndTest, WhatItBroughtFliesInAtHome) {
  const auto gold = [] { return SceneObject::Find("wallet")->Get<MenuWallet>()->gold->text; };
  Saved<ConvertedPlayerData>().level = Saved<ConvertedPlayerData>().unflowedLevel = 3;  // the run brings no new level
  Go(SceneEnum::UI);
  const std::string before = gold();
  End(40, false);
  StepSeconds(4);
  Results().Continue();
  for (int i = 0; i < 300 && !OrvellFlowHandler::IsFlowing(); i++) Step();
  EXPECT_EQ(gold(), before);
  StepSeconds(5);
  EXPECT_FALSE(OrvellFlowHandler::IsFlowing());
  EXPECT_EQ(gold(), CalcUtils::FormatNumber(static_cast<double>(Saved<CurrencyData>().gold)));
  EXPECT_NE(gold(), before);
}

// The strongest spell comes first. Damage of fused spells counts for the fusion.
TEST_F(RunEndTest, DamageIsToldBySpell) {
  Play();
  Step();
  GameStateSaveData& save = Saved<GameStateSaveData>();
  save.SaveNew(game, state, true);
  std::vector<GameEntity*> spells;
  for (GameEntity* each : game.GetGroup(GameMatcher::AllOf({GameMatcher::Skill, GameMatcher::Active})).All()) {
    if (spells.size() < 4) spells.push_back(each);
  }
  const double damages[] = {10, 30, 20, 5};
  for (size_t i = 0; i < 4; i++) {
    if (!spells[i]->hasLevel()) spells[i]->AddLevel(0);
    save.skillTotalDamages[spells[i]->name().value] = damages[i];
  }
  GameEntity* evolved = game.CreateEntity();
  evolved->isEvolveSkill(true);
  evolved->AddName("FrostfireBolt");
  evolved->AddEvolveLinks({spells[0]->id().value, spells[3]->id().value});
  evolved->isEvolved(true);
  spells[0]->isEvolved(true);
  spells[3]->isEvolved(true);
  save.skillTotalDamages[evolved->name().value] = 40;

  Results().Open(false, save, EndGameUI::News::None);
  EXPECT_EQ(Results().damageDealtAmount->value, 105);
  StepSeconds(3);
  Results().Need<Pages>()->Show(1);
  StepSeconds(0.3);
  const auto bars = Results().defDpsBars->Object().GetAllInChildren<DpsBar>();
  EXPECT_NE(bars.at(0)->amountText->Shown(), "0");
  EXPECT_EQ(bars.at(1)->amountText->Shown(), "0") << "one after the other";
  StepSeconds(4);
  std::vector<std::string> shown, shares;
  std::set<std::string> tiles;
  for (DpsBar* each : Results().defDpsBars->Object().GetAllInChildren<DpsBar>()) {
    if (!each->IsSkillInitialized()) continue;
    shown.push_back(each->amountText->Shown());
    shares.push_back(each->percentageText->Shown());
    tiles.insert(each->tile->Need<Image>()->picture.Path());
  }
  ASSERT_GE(shown.size(), 3u);
  shown.resize(3);
  EXPECT_EQ(shown, (std::vector<std::string>{"55", "30", "20"}));
  shares.resize(3);
  EXPECT_EQ(shares, (std::vector<std::string>{"52%", "29%", "19%"})) << "together all of it";
  EXPECT_GE(tiles.size(), 2u);  // in the colours of their elements
  for (const int page : {0, 1}) Results().Need<Pages>()->Show(page);
  StepSeconds(0.2);
  EXPECT_EQ(bars[0]->amountText->Shown(), "55") << "they grow once";
}

TEST_F(RunEndTest, ABossRushPaysNothingItself) {
  BossRush::Begin(0);
  StepSeconds(5);
  const auto gold = Saved<CurrencyData>().gold;
  state.SetGameOver(false, true);
  Step();
  EXPECT_EQ(Saved<CurrencyData>().gold, gold);
  EXPECT_TRUE(Results().dailyGo->IsActive());
  EXPECT_FALSE(Results().defGo->IsActive());
  StepSeconds(2);
  EXPECT_EQ(Results().dailyTimeText->Need<Text>()->Shown(),
            LanguageManager::GetRemainingTimeString(static_cast<int>(state.time().value)));
  EXPECT_EQ(Stages().GetStageProgress(Stages().currentStageIndex), 0);
  EXPECT_TRUE(Stages().showEndGameFlow) << "home would open no new part of the menu";
  GoHome();
  EXPECT_FALSE(*GameController::instance);
}

}  // namespace
