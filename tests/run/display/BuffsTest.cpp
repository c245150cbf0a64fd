/*
 * Plays the game with its screen and checks the row of buff signs and the popup that lists them.
 * Tests set a cause on the hero, the state or the game, step some frames so that the row can
 * follow, and compare the visible signs. A tap on the row opens the list, whose rows tell what
 * each buff does and where it comes from. Several tests first need an empty row, which they get by
 * moderate health and a cleared high health flag.
 */
#include <fmt/format.h>

#include "Golden.h"
#include "base/texts/LanguageManager.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "run/RunGame.h"
#include "run/combat/TimedBuffs.h"
#include "run/display/BuffInfoPopup.h"
#include "run/flow/Perks.h"
#include "run/screens/InGameUIManager.h"
#include "ui/Popups.h"

namespace {

// The row of what helps the hero, and the list behind it.
class BuffsTest : public RunGame {
 protected:
  void Begin() {
    Play();
    StepSeconds(1);
  }
  // Looked up anew on each call, since a test can start the game again and a kept reference may
  // not outlive that.
  static BuffManager& row() { return *(*InGameUIManager::instance)->hud->Object().GetInChildren<BuffManager>(); }
  // Names come in the order of the row's buffs and each is followed by a space, which the expected
  // strings need as well.
  static std::string Shown() {
    std::string all;
    for (const Buff* each : row().buffs) {
      if (each->IsActive()) all += std::string(engine::EnumName(each->buffType)) + " ";
    }
    return all;
  }
  static void Touch() { Tap(engine::Vec2(row().button->Object().Position())); }
  static auto Rows() { return Popups::Layer().Object().GetAllInChildren<BuffInfo>(); }
  void Double(float seconds) {
    game.isDoubleDamageBuff(true);
    // The flag has to be set first, because the entity that carries the end time comes with it.
    game.doubleDamageBuffEntity()->ReplaceEndTime(state.time().value + seconds);
  }
};

TEST_F(BuffsTest, ShowsWhatLastsAsLongAsItDoes) {
  Begin();
  const std::string before = Shown();
  state.isOverwhelmed(true);
  hero().isSpeedBlessing(true);
  Double(2);
  Step(2);
  // The order is the row's own: the speed blessing was set after overwhelmed but stands before it.
  EXPECT_EQ(Shown(), "permaSpeed " + before + "overwhelmed doubleDamage ");
  StepSeconds(1);
  // Moves the end from 2 to about 4 seconds after the start. The check at about 3 lies past the
  // old end and still finds the sign; the one at about 4.2 finds it gone.
  game.doubleDamageBuffEntity()->ReplaceEndTime(state.time().value + 3);
  state.isOverwhelmed(false);
  StepSeconds(2);
  EXPECT_EQ(Shown(), "permaSpeed " + before + "doubleDamage ");
  StepSeconds(1.2);
  EXPECT_EQ(Shown(), "permaSpeed " + before);
}

// The potion comes in the moment in which the last bonus ends.
TEST_F(BuffsTest, ShowsOneThatBeginsAgain) {
  Begin();
  StartBuff(TimedBuff::DoubleDamage, 1);
  Step();
  // Goes frame by frame to the moment the sign disappears, for at most 100 frames. The buff itself
  // must still exist then, as the assertion demands, so that the second start falls into the gap
  // between the two.
  for (int i = 0; i < 100 && Shown().ends_with("doubleDamage "); i++) Step();
  ASSERT_TRUE(game.isDoubleDamageBuff());
  StartBuff(TimedBuff::DoubleDamage, 1);
  Step(2);
  EXPECT_TRUE(Shown().ends_with("doubleDamage "));
}

TEST_F(BuffsTest, TellsWhatEachDoesWhileTheRunWaits) {
  Begin();
  hero().isSpeedBlessing(true);
  state.isStationary(true);
  game.hasArmor3_1(true);
  game.hasAmulet2_1(true);
  game.ReplaceGameplayDebuff(GameplayDebuff::Doomed);
  Step(3);
  Touch();
  StepSeconds(0.5);
  ASSERT_TRUE(run().GetPaused());
  const auto rows = Rows();
  ASSERT_GE(rows.size(), 3u);
  EXPECT_EQ(rows[0]->nameText->Shown(), "Doomed");
  EXPECT_EQ(rows[0]->descText->Shown(), "Nothing heals you. From the boss rush.");
  EXPECT_EQ(rows[1]->descText->Shown(), "You walk 30% faster. From a shrine.");
  const auto isOfTwo = [](const BuffInfo* each) {
    return each->descText->Shown().ends_with("From your amulet and your armor.");
  };
  // Armor and amulet help in the same state, so they share one row.
  EXPECT_EQ(std::ranges::count_if(rows, isOfTwo), 1);
  Popups::Get("popups/buff-info")->Close();
  StepSeconds(0.5);
  // Closing the list doesn't set the run going at once; it waits for a touch.
  EXPECT_TRUE(run().pausedUntilTouch);
}

// Each piece that helps in a state alone, then two of them together.
TEST_F(BuffsTest, TellsWhichPieceHelps) {
  using Perk = void (GameContext::*)(bool);
  using Flag = void (GameStateContext::*)(bool);
  const struct {
    Flag state;
    Perk perk;
    const char* piece;
  } cases[] = {{&GameStateContext::hasLowHp, &GameContext::hasArmor1_1, "your armor"},
               {&GameStateContext::hasLowHp, &GameContext::hasBoot2_1, "your boots"},
               {&GameStateContext::hasHighHp, &GameContext::hasAmulet1_1, "your amulet"},
               {&GameStateContext::hasHighHp, &GameContext::hasBoot3_1, "your boots"},
               {&GameStateContext::isStationary, &GameContext::hasAmulet2_1, "your amulet"},
               {&GameStateContext::isStationary, &GameContext::hasArmor3_1, "your armor"},
               {&GameStateContext::isAvoidance, &GameContext::hasAmulet4_1, "your amulet"},
               {&GameStateContext::isOverwhelmed, &GameContext::hasGlove1_1, "your gloves"}};
  Begin();
  const auto words = [] {
    std::string all;
    for (const Buff* each : row().buffs) {
      if (!each->IsActive()) continue;
      for (const std::string& key : each->GetSources()) all += LanguageManager::GetString(key) + " ";
    }
    return all;
  };
  // Low health begins below 40% and high health above 80%, so at 60% neither comes by itself and
  // only the flag set in the loop counts.
  hero().ReplaceHealth(hero().maxHealth().value * 0.6);
  for (const auto& each : cases) {
    state.hasHighHp(false);
    Step(2);
    (state.*each.state)(true);
    (game.*each.perk)(true);
    Step();
    // The words of the whole row are compared, so a second sign that names a source would fail as
    // well.
    EXPECT_EQ(words(), each.piece + std::string(" "));
    (state.*each.state)(false);
    (game.*each.perk)(false);
    Step();
  }
}

TEST_F(BuffsTest, AllThatHelpsHasItsOwnSign) {
  Begin();
  hero().ReplaceHealth(hero().maxHealth().value * 0.6);
  state.hasHighHp(false);
  Step(3);
  ASSERT_EQ(Shown(), "");
  for (const auto& [buff, name] : {std::pair(TimedBuff::Berserk, "haste "),
                                   {TimedBuff::DoubleDamage, "doubleDamage "},
                                   {TimedBuff::DoubleXp, "doubleXp "},
                                   {TimedBuff::Overcharged, "overcharged "}}) {
    StartBuff(buff, 0.3f);
    Step(2);
    EXPECT_EQ(Shown(), name);
    // The buff of 0.3 seconds has to be gone before the next one starts, since the comparison
    // above allows just one sign.
    StepSeconds(0.5);
  }
  hero().isHealthBlessing(true);
  Step(2);
  EXPECT_EQ(Shown(), "permaHp ");
  hero().isDamageBlessing(true);
  Step(2);
  EXPECT_NE(Shown().find("permaDamage "), std::string::npos);
}

TEST_F(BuffsTest, EachSignOpensTheListAlone) {
  const std::pair<const char*, std::function<void()>> signs[] = {
      {"shrine", [this] { hero().isSpeedBlessing(true); }},
      {"potion", [this] { Double(9); }},
      {"challenge's help", [this] { game.ReplaceGameplayBuff(GameplayBuff{1}); }},
      {"challenge's burden", [this] { game.ReplaceGameplayDebuff(GameplayDebuff::Doomed); }}};
  for (const auto& [name, show] : signs) {
    Begin();
    hero().ReplaceHealth(hero().maxHealth().value * 0.6);
    state.hasHighHp(false);
    Step(3);
    ASSERT_EQ(Shown(), "");
    show();
    Step(3);
    Touch();
    StepSeconds(0.5);
    EXPECT_TRUE(run().GetPaused()) << name;
    EXPECT_EQ(Rows().size(), 1u) << name;
    // The next round needs an empty row again, so the game is started anew and the saved state of
    // the run is dropped before Begin plays.
    CloseAndStartAgain();
    Saved<GameStateSaveData>().Abort();
  }
}

// A row for each bonus and handicap, with all pieces that add to it.
TEST_F(BuffsTest, TellsOfEachInItsOwnWordsAndColours) {
  Begin();
  for (const char* piece :
       {"Armor1_1", "Armor3_1", "Amulet1_1", "Amulet2_1", "Amulet4_1", "Boot2_1", "Boot3_1", "Glove1_1"}) {
    Perks::Find(piece)(game, 1);
  }
  hero().isSpeedBlessing(true);
  Step(3);
  Touch();
  StepSeconds(0.5);
  // One row of the open list is filled again and again with each type, instead of bringing about
  // every buff in play. For this the list must be open and not empty, which the speed blessing
  // sees to.
  BuffInfo& info = *Rows().at(0);
  std::string text;
  const auto tell = [&](auto type, const std::vector<std::string>& sources) {
    info.Initialize(type, sources);
    text +=
        fmt::format("{}\n  {}: {}\n  {} on {}, {}, {:.2f} {:.2f} {:.2f}\n", engine::EnumName(type),
                    info.nameText->Shown(), info.descText->Shown(), info.icon->picture.Path(), info.bg->picture.Path(),
                    info.textIcon->Object().IsActive() ? info.textIcon->picture.Path() : "no sign",
                    info.nameText->color.r, info.nameText->color.g, info.nameText->color.b);
  };
  // Signs that aren't active are told of too, so the golden text doesn't depend on which states
  // hold now.
  for (const Buff* each : row().buffs) tell(each->buffType, each->GetSources());
  // Buffs and debuffs share the index, which runs up to the count of GameplayBuff.
  for (int i = 0; i < static_cast<int>(GameplayBuff::count); i++) {
    tell(GameplayBuff(i), row().gameplayBuff->GetSources());
    tell(GameplayDebuff(i), row().gameplayDebuff->GetSources());
  }
  ExpectGolden("buffs", text);
}

// The thumb that steers may begin anywhere.
TEST_F(BuffsTest, AnEmptyRowTakesNoTouch) {
  Begin();
  hero().ReplaceHealth(hero().maxHealth().value * 0.6);
  state.hasHighHp(false);
  Step(3);
  ASSERT_EQ(Shown(), "");
  Touch();
  StepSeconds(0.5);
  EXPECT_FALSE(run().GetPaused());
}

}  // namespace
