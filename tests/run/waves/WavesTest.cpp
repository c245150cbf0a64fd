/*
 * Runs real stages with made-up lists of waves and checks when enemies come, how many, from where
 * and how strong. A fixture loads a stage, swaps a changed copy of its data into the game state
 * and releases the waves; setting the wave number then sets them off. After that a test advances
 * frames or seconds and counts entities through matcher groups, or compares text with golden
 * files. Both contexts, the frame clock and the flag that holds the waves are shared, so the stage
 * must be loaded before its data is replaced, and the data replaced before the first wave starts.
 * Many loops over stages go back to the main menu in between.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/physics/Body.h"
#include "engine/ui/Group.h"
#include "engine/world/Camera.h"
#include "player/config/StageData.h"
#include "run/RunGame.h"
#include "run/screens/InGameUIManager.h"
#include "run/state/EnemyData.h"
#include "run/waves/BossCage.h"
#include "run/waves/Hordes.h"
#include "run/waves/Waves.h"
#include "run/world/Walls.h"

using engine::AssetRef;
using engine::List;
using M = GameMatcher;

namespace {

const AssetRef kWalker = "enemies/kinds/walker", kHeavy = "enemies/kinds/heavy", kBoss = "enemies/kinds/mega-boss";

// Enemies and counts are parallel lists: the count at an index belongs to the kind at the same
// index, so whoever adds to one must add to the other. With the default duration of 0 time alone
// does not end the wave; the tests bring the next one by killing.
ChapterWaveData WaveOf(List<AssetRef> enemies, List<int> counts, float duration = 0) {
  ChapterWaveData wave;
  wave.enemies = std::move(enemies), wave.enemyCount = std::move(counts), wave.duration = duration;
  return wave;
}
ChapterWaveData HordeOf(int kills, float duration) {
  ChapterWaveData wave = WaveOf({kWalker}, {kills}, duration);
  wave.isHorde = true;
  return wave;
}
ChapterWaveData BossWave() {
  ChapterWaveData wave = WaveOf({kBoss}, {1}, 8);
  wave.isBoss = wave.isFirstMilestone = true;
  return wave;
}

class WavesTest : public RunGame {
 protected:
  // The order matters: playing the stage puts its own data into the state, which Start then copies
  // and changes.
  void Begin(List<ChapterWaveData> waves, float countMultiplier = 1, int stage = 1) {
    PlayStage(stage);
    Disarm();
    Start(std::move(waves), countMultiplier);
  }
  // Changes a copy, since the stage data in the state is held by a shared pointer and others may
  // read the same object. What it does not set, such as the walls or the star, stays as the stage
  // has it. The hero is made invulnerable from the current time on, so that a long test does not
  // end with his death.
  void Start(List<ChapterWaveData> waves, float countMultiplier = 1) {
    auto data = std::make_shared<StageData>(*state.stageData().value);
    data->stageWaveData = std::move(waves);
    data->countMultiplier = countMultiplier;
    state.ReplaceStageData(data);
    Waves::areHeld = false;
    hero().ReplaceInvulnerable(state.time().value, 1e9f);
  }
  void StartFirst() { state.ReplaceWave(0); }
  // Only flags the enemies; they are cleared away in the frames that follow, so a test has to step
  // before it counts again. A count above the number of living enemies kills them all, which is
  // what Kill(99) is for, and one of zero or less kills nobody.
  void Kill(int count) {
    for (GameEntity* enemy : game.GetGroup(M::Enemy.NoneOf({M::Destroyed})).All()) {
      if (count-- > 0) enemy->gettingDestroyed(true);
    }
  }
  // Adds an event that brings flocks by itself: one is due each time the cooldown has passed since
  // the last active time, until the count is used up. With the defaults one is due at once.
  void AddFlocks(int count, float cooldown = 0, float last = 0) {
    GameStateEntity& swarm = *state.CreateEntity();
    swarm.isSwarm(true);
    swarm.isEvent(true);
    swarm.AddLastActiveTime(last);
    swarm.AddCooldown(cooldown);
    swarm.AddCount(count);
  }
  int Wave() { return state.wave().value; }
  int Alive() { return game.GetGroup(M::Enemy).Count(); }
  // Those who are made but have not come yet, among them the next wave, which is prepared while
  // the current one is still fought.
  int Pooled() { return game.GetGroup(M::SpawnPool).Count(); }
  int Count() { return state.waveEntity()->count().value; }
};

TEST_F(WavesTest, ARunBeginsWithADozenAroundTheHeroAlsoBetweenWalls) {
  for (const int stage : {1, 14}) {  // on open ground, and in a canyon
    Begin({WaveOf({kWalker}, {30}, 8), WaveOf({kWalker}, {30}, 8)}, 1, stage);
    StartFirst();
    // At three a frame the thirty need ten frames; fifteen leave some room and are still far from
    // the eight seconds of the wave.
    Step(15);
    EXPECT_EQ(Alive(), 30);
    int near = 0;
    // Sums the ways from the hero to those near him. Ways in opposite directions cancel out, so a
    // mean close to zero shows that they stand all around him and not on one side.
    engine::Vec3 middle(0);
    for (const GameEntity* each : game.GetGroup(M::Enemy).All()) {
      const engine::Vec3 way = each->position().value - hero().position().value;
      if (glm::length(way) > 11) continue;
      near++, middle += way;
    }
    EXPECT_EQ(near, 12) << stage;
    EXPECT_LT(glm::length(middle) / 12, 1) << stage << ": they come from all sides";
  }
}

TEST_F(WavesTest, GuestsComeInTheirNumberWhateverTheStageMultiplies) {
  for (const float factor : {0.33f, 1.78f}) {
    Begin({WaveOf({kHeavy, kWalker}, {4, 12})}, factor);
    // A second copy on top of the one from Begin. It must be in place before StartFirst, as the
    // wave is made up from the stage data when it starts.
    auto stage = std::make_shared<StageData>(*state.stageData().value);
    stage->changes = {{.at = {0}, .guests = {{"heavy", 4}}}};
    state.ReplaceStageData(stage);
    StartFirst();
    Step(15);
    const auto heavy = std::ranges::count_if(game.GetGroup(M::Enemy).All(), [](const GameEntity* enemy) {
      return enemy->enemyData().value->nameStr == "Heavy";
    });
    EXPECT_EQ(heavy, 4) << factor;
    // Only the walkers are multiplied, and rounded up: 12 * 0.33 = 3.96 gives 4, so 8 in all; 12 *
    // 1.78 = 21.36 gives 22, so 26 in all.
    EXPECT_EQ(Alive(), 4 + std::ceil(12 * factor)) << factor;
  }
}

TEST_F(WavesTest, InAUsualWaveTheStarAloneHurries) {
  // Plays the same wave anew with the given speed and returns the pace of each kind by its name.
  // The star is the kind that the stage names as its second enemy; the walkers beside it serve as
  // the control.
  const auto paces = [this](float speed, const AssetRef& star = kHeavy) {
    ChapterWaveData wave = WaveOf({kWalker, star}, {4, 4});
    wave.hordeData.speed = speed;
    Begin({wave});
    auto stage = std::make_shared<StageData>(*state.stageData().value);
    stage->t2EnemyRef = star;
    state.ReplaceStageData(stage);
    StartFirst();
    Step(15);
    std::map<std::string, float> found;
    // The last one of a kind overwrites the others, which is enough as long as a kind has one pace
    // within a wave.
    for (const GameEntity* each : game.GetGroup(M::Enemy).All())
      found[each->enemyData().value->nameStr] = each->speed().value;
    return found;
  };
  auto usual = paces(1), late = paces(1.5f);
  EXPECT_EQ(late["Walker"], usual["Walker"]);
  EXPECT_NEAR(late["Heavy"] / usual["Heavy"], 1.5, 1e-3);
  const AssetRef wolf = "enemies/kinds/wolf";
  // The same factor of 1.5 is asked for, yet a wolf gains less than a fifth.
  EXPECT_LT(paces(1.5f, wolf)["Wolf"] / paces(1, wolf)["Wolf"], 1.2) << "nobody could get out of its way";
}

// The look of a gem tells how far the run is, and whether it is worth much.
TEST_F(WavesTest, GemsLookLikeThePartOfTheRunThatTheyComeFrom) {
  ChapterWaveData crowd = WaveOf({kWalker}, {8}, 100);
  List<ChapterWaveData> waves = List<ChapterWaveData>::New();
  for (int i = 0; i < 75; i++) waves.Add(crowd);
  Begin(waves);
  // Out of 75 waves one is taken from the beginning, one from the middle and one from the end.
  for (const auto& [wave, part] : {std::pair(5, 0), {40, 1}, {70, 2}}) {
    // Clears what the wave before has left, waiting ones included, or their gems would mix into
    // the map below. It walks over a copy because destroying an entity changes the group.
    for (GameEntity* each : game.GetGroup(M::EnemyData).Copy()) each->Destroy();
    state.ReplaceWave(wave);
    Step(3);
    std::map<int, float> xp;  // a gem's worth by its look
    for (const GameEntity* each : game.GetGroup(M::AllOf({M::Enemy, M::EnemyChapterIndex})).All())
      xp[each->enemyChapterIndex().value] = each->xpAmount().value;
    ASSERT_EQ(xp.size(), 2u) << wave;
    // Each part of the run has two looks, an even one and the odd one after it for gems worth
    // more: part 1 has 2 and 3.
    EXPECT_GT(xp[2 * part + 1], xp[2 * part]) << wave;
  }
}

TEST_F(WavesTest, TheFirstComesAtOnceTheNextOneWaits) {
  Begin({WaveOf({kWalker, kHeavy}, {4, 3}), WaveOf({kWalker}, {9})}, 1.1f);
  StartFirst();
  Step();
  EXPECT_EQ(Alive(), 3);  // at most three come in a frame
  // The next wave is in the pool already: 9 * 1.1 = 9.9, rounded up to 10. Each kind is rounded by
  // itself.
  EXPECT_EQ(Pooled(), 10);
  EXPECT_EQ(Count(), 10);
  Step(3);
  EXPECT_EQ(Alive(), 9);  // 4.4 and 3.3 are 5 and 4
  // Half of the experience lies in the first three gems, half in the others.
  std::multiset<float> xp;
  for (const GameEntity* enemy : game.GetGroup(M::Enemy).All()) xp.insert(enemy->xpAmount().value);
  EXPECT_EQ(xp.count(20), 3u);
  EXPECT_EQ(xp.count(15), 6u);
  // A second passes without a new wave, since the duration is 0 and the nine are still alive.
  StepSeconds(1);
  EXPECT_EQ(Wave(), 0);
  Kill(9);
  Step();
  EXPECT_EQ(Wave(), 1);
  Step(5);
  EXPECT_EQ(Alive(), 10);
  EXPECT_EQ(Pooled(), 0);
}

TEST_F(WavesTest, TheNextComeInAsTheCrowdThinsOut) {
  Begin({WaveOf({}, {}), WaveOf({kWalker}, {1}), WaveOf({kWalker}, {30}), WaveOf({kWalker}, {20}),
         WaveOf({kWalker}, {4})});
  // The empty wave 0 is passed over. Starting at 1 and killing its only walker leads in the
  // ordinary way to wave 2, the first on this stage that lets the next one in early.
  state.ReplaceWave(1);
  Step(2);
  Kill(1);
  Step(40);
  ASSERT_EQ(Wave(), 2);
  const int waiting = Pooled();
  EXPECT_GE(Alive(), 30);
  EXPECT_GT(waiting, 10);
  Kill(Alive() - 15);  // leaves fewer than the next wave keeps alive
  Step(20);
  // The field is filled up to 20 again: 15 were left, and five come out of the pool.
  EXPECT_EQ(Alive(), 20);
  EXPECT_EQ(Pooled(), waiting - 5);
  // Thins them out by four at a time. The limit of 20 rounds ends the loop even if the wave never
  // changes, and the check after it then fails.
  for (int i = 0; i < 20 && Wave() == 2; i++) {
    Kill(4);
    Step(4);
    EXPECT_GE(Alive(), 10) << "he is never left alone";
  }
  EXPECT_EQ(Wave(), 3);  // the wave began when the last of them had come
}

// The first ones leave a player time.
TEST_F(WavesTest, NobodyComesBeforeHisTimeAtFirst) {
  const struct {
    int stage, wave;
    // The first stage keeps the next wave back until wave 4, the second only until wave 2. Each
    // has one case just before that point and one at it.
    bool isEarly;
  } cases[] = {{0, 3, false}, {0, 4, true}, {1, 1, false}, {1, 2, true}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << "stage " << each.stage << ", wave " << each.wave);
    List<ChapterWaveData> waves = List<ChapterWaveData>::New(7);
    std::fill(waves.begin(), waves.end(), WaveOf({kWalker}, {20}));
    Begin(std::move(waves), 1, each.stage);
    // Begins one wave earlier, so that the wave in question is reached by playing and not by
    // setting its number.
    state.ReplaceWave(each.wave - 1);
    Step(15);
    if (Wave() < each.wave) Kill(99), Step(15);  // kills who is left: only the first wave brings anybody here
    ASSERT_EQ(Wave(), each.wave);
    // Twelve are left. Where the next wave may come early they are filled up to 20, otherwise they
    // stay twelve.
    Kill(Alive() - 12);
    Step(12);
    EXPECT_EQ(Alive(), each.isEarly ? 20 : 12);
    run().LoadMainMenu();
    // Waits until the change of scene is over, as the next round loads a stage again. The limit
    // keeps a change that hangs from blocking the test for ever.
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

TEST_F(WavesTest, NoneIsSkipped) {
  // Two waves without enemies followed by three of half a second: both could tempt the code to
  // advance twice in one frame.
  Begin({WaveOf({}, {}), WaveOf({}, {}), WaveOf({kWalker}, {2}, 0.5f), WaveOf({kWalker}, {2}, 0.5f),
         WaveOf({kWalker}, {2}, 0.5f), WaveOf({kWalker}, {2})});
  StartFirst();
  int last = 0;
  for (int i = 0; i < 200; i++) {
    Step();
    // Compares with the number of the frame before, so a jump by two is caught in the very frame
    // in which it happens.
    EXPECT_LE(Wave(), last + 1);
    last = Wave();
  }
  EXPECT_EQ(last, 5);
  // The last wave has begun, but the run is not won while its enemies live.
  EXPECT_FALSE(state.hasGameOver());
  Kill(99);
  Step(3);
  EXPECT_TRUE(state.hasGameOver() && state.gameOver().success && !state.gameOver().canceled);
}

TEST_F(WavesTest, AHordeStreamsIn) {
  Begin({HordeOf(600, 20), WaveOf({kWalker}, {5})});
  const float before = engine::Camera::Main()->Object().LocalPosition().z;
  StartFirst();
  Step(100);
  // Three a frame for a hundred frames. The count on the wave is what the horde still has to send,
  // here 2700 of 3000, while the pool holds only the five of the next wave.
  EXPECT_EQ(Alive(), 300);
  EXPECT_EQ(Count(), 3000 - 300);
  EXPECT_EQ(Pooled(), 5);
  EXPECT_FLOAT_EQ(game.GetGroup(M::Horde).At(0)->xpAmount().value, 0.2f);
  StepSeconds(10);
  // The stream stops at 600 alive although many more are left to send.
  EXPECT_EQ(Alive(), 600);
  // The camera looks from negative z, so a smaller z means that it has drawn back to show more of
  // the field.
  EXPECT_LT(engine::Camera::Main()->Object().LocalPosition().z, before);
  // Together with the time above this passes the twenty seconds of the horde. The next wave comes
  // though nobody was killed.
  StepSeconds(9);
  EXPECT_EQ(Wave(), 1);
}

// Of a horde more are hit by than of any other wave: each of it hits less.
TEST_F(WavesTest, AHordeIsAsLargeAsItIsSetAndHitsLess) {
  // The setting wins over the 600 of the wave, and has to be made before the horde is drawn up.
  orvell::OrvellFramework::Settings().hordeSize = 40;
  Begin({WaveOf({kWalker}, {1}), HordeOf(600, 1)});
  StartFirst();
  StepSeconds(0.5);
  const double usual = state.waveEntity()->damageMultiplier().value;
  Kill(1);
  while (Wave() == 0) Step();
  // Asks for the multipliers of a wave at this point of the run before any horde is taken into
  // account, to compare the horde with.
  const double stronger =
      EntityUtils::GetWaveMultipliers(game, *state.stageData().value, state.stageData().value->stageWaveData[1], 1, 1)
          .damage;
  EXPECT_GE(stronger, usual);
  StepSeconds(0.5);
  EXPECT_EQ(game.GetGroup(M::Horde).Count(), 40);
  for (const GameEntity* each : game.GetGroup(M::Horde).All()) {
    // The cast of 0.6f is needed: as a float it differs from the double 0.6 by more than the few
    // last digits that this comparison allows.
    EXPECT_DOUBLE_EQ(each->damageMultiplier().value, static_cast<double>(0.6f) * stronger);
  }
}

// Shooters whom the hero has left behind pile up by the hundred.
TEST_F(WavesTest, WhoIsLeftBehindKeepsNoHordeAway) {
  ChapterWaveData horde = HordeOf(600, 20);
  // At most 30 at once, fewer than the 40 walkers that outlive their half second. If the limit
  // counted every enemy and not only those of the horde, nobody of it would come.
  horde.hordeData.most = 30;
  Begin({WaveOf({kWalker}, {40}, 0.5f), horde, WaveOf({kWalker}, {5})});
  StartFirst();
  while (Wave() == 0) Step();
  StepSeconds(2);
  EXPECT_EQ(game.GetGroup(M::Horde).Count(), 30);
}

TEST_F(WavesTest, OfAHordeEachKindComesWithItsShare) {
  ChapterWaveData horde = HordeOf(570, 20);
  horde.enemies.Add(kHeavy);
  horde.enemyCount.Add(30);
  horde.crowdHealth = 0.5f, horde.crowdDamage = 0.25f;  // for the first kind only: others are as strong as everywhere
  Begin({horde, WaveOf({kWalker}, {5})});
  StartFirst();
  Step(100);
  std::map<std::string, std::vector<const GameEntity*>> kinds;
  for (const GameEntity* each : game.GetGroup(M::Horde).All()) kinds[each->enemyData().value->nameStr].push_back(each);
  // 30 of 600 is one in twenty. After a hundred frames 300 have come, so 15 of them are heavy and
  // 285 walkers.
  ASSERT_EQ(kinds["Heavy"].size(), 15u);
  ASSERT_EQ(kinds["Walker"].size(), 285u);
  const GameEntity &heavy = *kinds["Heavy"][0], &walker = *kinds["Walker"][0];
  // The walkers alone are weakened, so the ratios are the inverse of the factors: 1 / 0.5 = 2 for
  // health and 1 / 0.25 = 4 for damage.
  EXPECT_DOUBLE_EQ(heavy.healthMultiplier().value, 2 * walker.healthMultiplier().value);
  EXPECT_DOUBLE_EQ(heavy.damageMultiplier().value, 4 * walker.damageMultiplier().value);
  EXPECT_FLOAT_EQ(heavy.xpAmount().value, 0.2f);
}

// A way out must exist wherever the hero stands, also in a continued run.
TEST_F(WavesTest, ARingHasOneGap) {
  for (const int stage : {1, 4, 9}) {  // on open ground, in a corridor, in a closed arena
    SCOPED_TRACE(stage);
    ChapterWaveData horde = HordeOf(600, 20);
    horde.hordeData = {.from = HordeWay::RING, .gap = 60};
    Begin({horde, WaveOf({kWalker}, {5})}, 1, stage);
    // Moves the body and not only the position, then steps, so that the position read below has
    // followed it. The hero stands off the middle, since a ring laid around the middle of the map
    // would otherwise pass too.
    this->hero().rigidbody().value->SetPosition(stage == 1 ? engine::Vec2(60, -50) : engine::Vec2(5, -3));
    Step(2);
    StartFirst();
    const engine::Vec3 hero = this->hero().position().value;
    std::vector<float> ways;
    float nearest = 99;
    Step(150);
    for (const GameEntity* each : game.GetGroup(M::Horde).All()) {
      // Measures from where each one began, as the first have walked for many frames by now.
      const engine::Vec3 way = each->initialPosition().value - hero;
      ways.push_back(glm::degrees(std::atan2(way.y, way.x)));
      nearest = std::min(nearest, glm::length(way));
    }
    ASSERT_GT(ways.size(), 300u);
    std::ranges::sort(ways);
    // The angles run from -180 to 180, so the space between the last and the first has to be taken
    // across that seam: from 100 to -170 it is -170 + 360 - 100 = 90 degrees.
    float widest = ways.front() + 360 - ways.back();
    for (size_t i = 1; i < ways.size(); i++) widest = std::max(widest, ways[i] - ways[i - 1]);
    EXPECT_GE(widest, 60);
    EXPECT_GT(nearest, 12);
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

// The free end is drawn at random, so that the player has to look.
TEST_F(WavesTest, OfACorridorAnyEndMayStayFree) {
  ChapterWaveData horde = HordeOf(600, 20);
  horde.hordeData = {.from = HordeWay::RING, .gap = 60};
  for (const int stage : {4, 14}) {
    Begin({horde, WaveOf({kWalker}, {5})}, 1, stage);
    ASSERT_FALSE(game.isClosedWall());
    StartFirst();
    Step();
    std::set<std::pair<int, int>> sides;
    for (int seconds = 0; seconds < 20; seconds++) {
      state.ReplaceTime(static_cast<float>(seconds));
      // Moves the start of the horde along with the clock. Each round is then a horde that has
      // just begun, but at another moment.
      state.stateEntity()->ReplaceLastActiveTime(static_cast<float>(seconds));
      GameEntity& enemy = *game.CreateEntity();
      Hordes::Place(Contexts::sharedInstance(), enemy, 0);
      const engine::Vec3 way = enemy.initialPosition().value - hero().position().value;
      // Without a width the walls bound only the height, so the corridor runs along x and its ends
      // are told apart by x, otherwise by y.
      const bool liesAcross = !game.hasWallWidth();
      sides.insert({liesAcross, (liesAcross ? way.x : way.y) > 0});
      enemy.Destroy();
    }
    // The first value of the pair is the same throughout a stage, so two entries mean that both
    // ends turned up.
    EXPECT_EQ(sides.size(), 2u) << stage;
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

TEST_F(WavesTest, NoRowComesOutOfTheWallBesideHim) {
  ChapterWaveData horde = HordeOf(600, 20);
  horde.hordeData = {.from = HordeWay::ROWS, .gap = 3.4f, .width = 32, .burst = 48, .every = 4};
  Begin({horde, WaveOf({kWalker}, {5})}, 1, 9);
  ASSERT_TRUE(game.isClosedWall());
  StartFirst();
  Step();
  for (const float side : {-1.0f, 1.0f}) {
    // Three units from the upper or lower wall. The wall height is measured from the middle, so it
    // is half of the whole.
    const engine::Vec3 place(0, side * (game.wallHeight().value - 3), 0);
    hero().ReplacePosition(place);
    for (const int row : {0, 1}) {
      GameEntity& enemy = *game.CreateEntity();
      // With 48 in a burst, number 0 is the first of the first row and number 48 the first of the
      // second.
      Hordes::Place(Contexts::sharedInstance(), enemy, 48 * row);
      EXPECT_GT(std::abs(enemy.initialPosition().value.y - place.y), 10);
      enemy.Destroy();
    }
  }
}

// Where some of each horde begin: golden/hordes.txt.
TEST_F(WavesTest, EachHordeComesFromWhereItDid) {
  std::string text;
  for (const int stage : {1, 4, 9, 14}) {  // on open ground, in both kinds of corridors, in a closed arena
    for (const HordeWay from : {HordeWay::RING, HordeWay::FRONTS, HordeWay::ROWS}) {
      ChapterWaveData horde = HordeOf(600, 20);
      // The gap is an angle in degrees for a ring but a distance for rows, hence the two values.
      horde.hordeData = {.from = from, .gap = from == HordeWay::RING ? 70 : 3.4f, .width = 24, .burst = 48, .every = 4};
      // A run is started only for the ring, which therefore has to stay first in the list. The
      // other two forms are exchanged in the same run, as placing an enemy needs only the data in
      // the state.
      if (from == HordeWay::RING) Begin({horde, WaveOf({kWalker}, {5})}, 1, stage);
      auto data = std::make_shared<StageData>(*state.stageData().value);
      data->stageWaveData = {horde};
      state.ReplaceStageData(data);
      if (from == HordeWay::RING) StartFirst(), Step();
      hero().ReplacePosition({3, -5, 0});
      for (const float begun : {0.0f, 3.0f}) {
        text += fmt::format("{} in stage {} after {} s:", engine::EnumName(from), stage + 1, begun);
        // Start and clock are set together, so that exactly 0 or 3 seconds have passed, whatever
        // the frames before took.
        state.stateEntity()->ReplaceLastActiveTime(7);
        state.ReplaceTime(7 + begun);
        // Seeded anew for each line, so that a line does not depend on how many numbers the one
        // before has drawn.
        engine::Random::Seed(1);
        // Picked around the edges of the bursts: 47 is the last of the first, 48 the first of the
        // second, and 97 already belongs to the third.
        for (const int number : {0, 1, 5, 20, 47, 48, 70, 97}) {
          GameEntity& enemy = *game.CreateEntity();
          Hordes::Place(Contexts::sharedInstance(), enemy, number);
          const engine::Vec3 place = enemy.initialPosition().value;
          text += fmt::format(" {:.1f},{:.1f}", place.x, place.y);
          if (!enemy.hasLoadDirection()) continue;
          text += fmt::format(" to {:g},{:g}", enemy.loadDirection().value.x, enemy.loadDirection().value.y);
        }
        text += "\n";
      }
    }
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
  ExpectGolden("hordes", text, 0.11);
}

// The rows march on whatever the hero does; enemies that have passed him turn around.
TEST_F(WavesTest, WallsMarchPastWithThreeGaps) {
  for (const int stage : {1, 4, 9, 14}) {  // on open ground, in both kinds of corridors, in a closed arena
    SCOPED_TRACE(stage);
    ChapterWaveData horde = HordeOf(600, 20);
    horde.hordeData = {.from = HordeWay::ROWS, .gap = 3.4f, .width = 32, .burst = 48, .every = 4};
    Begin({horde, WaveOf({kWalker}, {5})}, 1, stage);
    StartFirst();
    StepSeconds(3);
    const auto marching = game.GetGroup(M::AllOf({M::Horde, M::IgnoreDirection}));
    ASSERT_EQ(marching.Count(), 48) << "the next row comes later";
    // Between walls that bound only the height a row stands along y and marches along x;
    // everywhere else it stands along x and marches along y.
    const bool liesAcross = game.isWallSpawn() && !game.hasWallWidth();
    std::set<float> places;
    for (const GameEntity* each : marching.All()) {
      const engine::Vec3 place = each->initialPosition().value;
      // Rounded to a tenth, so that those who stand behind each other count as one place and tiny
      // differences don't make two.
      places.insert(std::round(10 * (liesAcross ? place.y : place.x)) / 10);
      EXPECT_NEAR(std::abs(liesAcross ? each->direction().value.x : each->direction().value.y), 1, 1e-4);
    }
    int gaps = 0;
    // The set is sorted, so neighbours in it are neighbours in the row. Each distance above 3.4 is
    // a gap and adds one.
    for (auto each = std::next(places.begin()); each != places.end(); ++each) gaps += *each - *std::prev(each) > 3.4f;
    EXPECT_EQ(gaps, 3);
    // On open ground the row is as wide as it is set; between walls it can only fill the room from
    // one wall to the other, twice the half that is stored.
    const float room = !game.isWallSpawn() ? 32 : 2 * (liesAcross ? game.wallHeight().value : game.wallWidth().value);
    EXPECT_GT(*places.rbegin() - *places.begin(), std::min(32.0f, room) - 4) << "nobody can walk around it";
    StepSeconds(11);
    for (const GameEntity* each : marching.All()) {
      const engine::Vec3 past = each->position().value - hero().position().value;
      // The product is how far an enemy has got beyond the hero along its own way. The group is
      // live, so this looks at those who still march after 14 seconds; nobody among them may be
      // more than 3.5 past him.
      EXPECT_LT(glm::dot(past, each->direction().value), 3.5f);
    }
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

TEST_F(WavesTest, AHordeGoesOnWhenABurstIsDead) {
  // Exactly two bursts of 48. With four seconds between them, the first is looked at after 2
  // seconds and the second after 6.
  orvell::OrvellFramework::Settings().hordeSize = 96;
  ChapterWaveData horde = HordeOf(600, 20);
  horde.hordeData = {.from = HordeWay::ROWS, .gap = 3.4f, .width = 32, .burst = 48, .every = 4};
  Begin({horde, WaveOf({kWalker}, {5})});
  StartFirst();
  for (const float end : {2.0f, 6.0f}) {
    while (state.time().value < state.stateEntity()->lastActiveTime().value + end) Step();
    // The first burst is dead by the second round, yet an empty field must not end the horde while
    // another burst is due.
    ASSERT_EQ(Wave(), 0);
    EXPECT_EQ(Alive(), 48) << end;
    Kill(48);
    Step(2);
  }
  // Both bursts are dead after some six seconds, so the horde ends long before its twenty are
  // over.
  EXPECT_EQ(Wave(), 1) << "nobody is to come any more";
}

TEST_F(WavesTest, FrontsLeaveTheFieldBetweenThemFree) {
  for (ChapterWaveData wave : {HordeOf(600, 20), WaveOf({kWalker}, {180}, 20)}) {  // a usual crowd may come like that
    wave.hordeData = {.from = HordeWay::FRONTS, .width = 16};
    Begin({wave, WaveOf({kWalker}, {5})});
    StartFirst();
    Step(60);
    const auto fronts = game.GetGroup(M::AllOf({M::Enemy, M::InitialPosition}));
    ASSERT_GT(fronts.Count(), 100);
    // The first enemy gives the axis. The others must lie within about 53 degrees of it, ahead or
    // behind, as the cosine of 53 degrees is 0.6; that leaves the sides free.
    const engine::Vec3 first = engine::Normalized(fronts.At(0)->initialPosition().value - hero().position().value);
    int behind = 0;
    for (const GameEntity* each : fronts.All()) {
      const float cosine = glm::dot(engine::Normalized(each->initialPosition().value - hero().position().value), first);
      EXPECT_GT(std::abs(cosine), 0.6f);
      behind += cosine < 0;
    }
    // Sixty frames bring 180 at three a frame. An even split would be 90, and 50 to 130 allows for
    // chance but not for a single front.
    EXPECT_GT(behind, 50);
    EXPECT_LT(behind, 130);
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

TEST_F(WavesTest, WeakOnesComeIntoABossesCageAllAlongTheFight) {
  ChapterWaveData fight = BossWave();
  fight.enemies.Add(kWalker);
  fight.enemyCount.Add(24);
  fight.company = {.count = 24, .health = 0.1f, .speed = 0.25f, .seconds = 24};
  Begin({WaveOf({kWalker}, {1}), fight, WaveOf({kWalker}, {1})}, 1.5f);
  StartFirst();
  Step(2);
  // An ordinary walker of the wave before is the measure for the health and the pace of the weak
  // ones.
  const double usual = game.GetGroup(M::Enemy).At(0)->maxHealth().value;
  const float pace = game.GetGroup(M::Enemy).At(0)->speed().value;
  Kill(99);
  StepSeconds(0.2);
  ASSERT_EQ(Wave(), 1);
  float xp = 0;
  // Takes in those who still wait, since the experience is shared out before they come.
  for (const GameEntity* each : game.GetGroup(M::EnemyData.NoneOf({M::Destroyed})).All()) {
    if (each->isMinion() || each->enemyData().value->type == EnemyType::BOSS) xp += each->xpAmount().value;
  }
  EXPECT_NEAR(xp, 70 - 20 / 30.0 + 24 * 4, 0.5) << "the wave's, and a card now and then";
  const auto company = game.GetGroup(M::AllOf({M::Enemy, M::Minion}));
  for (const int seconds : {6, 12, 18}) {
    while (state.time().value < state.stateEntity()->lastActiveTime().value + static_cast<float>(seconds)) Step();
    // 24 in 24 seconds is one a second. The count multiplier of 1.5 does not apply: it would give
    // about 27 after 18 seconds, which is out of range.
    EXPECT_NEAR(company.Count(), seconds, 4);
    const Wall cage = WallUtils::Cage(game).value();
    for (const GameEntity* each : company.All()) {
      EXPECT_TRUE(cage.Contains(engine::Vec2(each->position().value))) << "nobody is left behind";
      EXPECT_NEAR(each->maxHealth().value / usual, 0.1, 0.02);
      EXPECT_NEAR(each->speed().value / pace, 0.25, 0.01);
    }
  }
  Kill(99);
  StepSeconds(4);
  ASSERT_EQ(Wave(), 2);
  // Matches by the enemy data and not by being on the field, to find those who never came as well.
  EXPECT_EQ(game.GetGroup(M::AllOf({M::EnemyData, M::Minion})).Count(), 0) << "who still waited stays away";
}

// The cage rises anew around the hero when he is back.
TEST_F(WavesTest, WhoeverStoodBeyondABossesNewCageComesInAgain) {
  Begin({});
  // Stage index 1 is the second stage, so this puts the data of the stage that is being played
  // back in place of the empty list.
  state.ReplaceStageData(engine::Assets::Load<StageData>("stages/02"));
  state.ReplaceWave(29);
  StepSeconds(8);
  const auto company = game.GetGroup(M::AllOf({M::Enemy, M::Minion}).NoneOf({M::Destroyed}));
  ASSERT_GT(company.Count(), 3);
  // Puts them far outside before the run is closed, so that they are saved beyond the cage that is
  // built on return.
  for (GameEntity* each : company.All()) each->ReplacePosition(hero().position().value + engine::Vec3(60, 0, 0));
  CloseAndStartAgain();
  Play();
  Step(3);
  // Checked again, because the loop below would pass if the company were lost on the way.
  ASSERT_GT(company.Count(), 3);
  const Wall cage = WallUtils::Cage(game).value();
  for (const GameEntity* each : company.All()) {
    EXPECT_TRUE(cage.Contains(engine::Vec2(each->position().value))) << each->position().value.x;
  }
}

// An encounter of each type: its text, the distance at which it can be seen, and its later effect.
TEST_F(WavesTest, EachIsAnnouncedAndSeenFromItsDistance) {
  enum Role { Usual, BeforeHorde, Horde, SeenAnew, BeforeElite, Elite, BeforeBoss, Boss, count };
  List<ChapterWaveData> waves = List<ChapterWaveData>::New();
  // Goes through all eight roles twice, since a role may be told differently when it comes again.
  // The second elite is number 8 + 5 = 13.
  for (int i = 0; i < 2 * count; i++) {
    ChapterWaveData wave = WaveOf({kWalker}, {4});
    const int role = i % count;
    wave.preHorde = role == BeforeHorde, wave.isHorde = role == Horde, wave.resetCam = role == SeenAnew;
    wave.preElite = role == BeforeElite, wave.isElite = role == Elite, wave.preBoss = role == BeforeBoss;
    wave.isBoss = wave.isFirstMilestone = role == Boss;
    wave.isSecondMilestone = i == count + Elite;
    if (i == Horde) wave.hordeData.text = "ui_run_mapLeads";  // the second one has no name of its own
    if (i == count + Elite) wave.elites = {"enemies/kinds/elite-thief"};
    waves.Add(wave);
  }
  Begin(waves);
  // Has to come after Begin, which releases the waves.
  Waves::areHeld = true;  // so that no enemies come
  std::string told;
  for (int i = 0; i < waves.Count(); i++) {
    state.ReplaceWave(i);
    // Reads the text while it is shown, then waits longer, so that the camera has settled before
    // its distance is noted.
    StepSeconds(3.8);
    const GameAlert& alert = *(*InGameUIManager::instance)->gameAlert;
    std::string words = "nothing";
    for (const auto& text : alert.texts) {
      if (text->Object().IsActiveInTree() && alert.Get<engine::Group>()->alpha > 0.5f) words = text->GetKey();
    }
    StepSeconds(8);
    const GameStateEntity& wave = *state.waveEntity();
    told += fmt::format("{}: he reads {}, sees it from {:.0f}", i, words, -game.cameraEntity()->offset().value.z);
    for (const auto& [is, name] : {std::pair(wave.isHorde(), "a horde"),
                                   {wave.isBoss(), "a boss's"},
                                   {wave.isPreSpecial(), "before somebody special"},
                                   {wave.isFirstMilestone(), "behind the first boss"},
                                   {wave.isSecondMilestone(), "behind the second"},
                                   {wave.isFinalMilestone(), "behind the last"}}) {
      if (is) told += std::string(", ") + name;
    }
    told += "\n";
  }
  ExpectGolden("wave-roles", told);
}

// An author may write any that the data check allows.
TEST_F(WavesTest, WhoComesWithABossFindsAPlaceInTheSmallestArena) {
  PlayStage(9);
  for (const float half : {5.0f, 10.0f}) {
    game.ReplaceWallWidth(half);
    game.ReplaceWallHeight(half);
    for (int i = 0; i < 20; i++) {
      const engine::Vec3 place = BossCage::FindPlace(game);
      // The larger of the two coordinates decides, as the arena is a square around the middle.
      EXPECT_LT(std::max(std::abs(place.x), std::abs(place.y)), half);
      EXPECT_GT(glm::distance(place, hero().position().value), half / 10) << "not on him";
    }
  }
}

TEST_F(WavesTest, AnEliteIsAsStrongAsItsWave) {
  ChapterWaveData wave = WaveOf({kWalker}, {1});
  wave.isElite = true;
  wave.elites = {kHeavy};
  // Two different factors, so that health and damage taken for each other would show.
  wave.healthMultiplier = 3, wave.damageMultiplier = 5;
  Begin({wave});
  StartFirst();
  Step(2);
  const auto elite = game.GetGroup(M::Elite).Single();
  ASSERT_TRUE(elite);
  const EntityUtils::WaveMultipliers strength =
      EntityUtils::GetWaveMultipliers(game, *state.stageData().value, wave, 1, 0);
  EXPECT_DOUBLE_EQ(elite->healthMultiplier().value, strength.health);
  EXPECT_DOUBLE_EQ(elite->damageMultiplier().value, strength.damage);
}

TEST_F(WavesTest, ABossIsWaitedFor) {
  Begin({WaveOf({kWalker}, {1}), BossWave(), WaveOf({kWalker}, {1})}, 1.5f);
  StartFirst();
  Step(2);
  // The boss is not in the pool ahead of its wave, unlike the enemies of a usual next wave.
  EXPECT_EQ(Pooled(), 0);
  state.ReplaceWave(1);
  Step(2);
  const auto boss = game.GetGroup(M::Boss).Single();  // a single boss, however many others the stage has
  ASSERT_TRUE(boss);
  EXPECT_TRUE(state.waveEntity()->isFirstMilestone());
  StepSeconds(12);
  // The eight seconds of the wave are over, but it lasts as long as the boss lives.
  EXPECT_EQ(Wave(), 1);
  boss->gettingDestroyed(true);
  state.ReplaceBossKillTime(state.time().value);
  // The next wave comes four seconds after the kill: not yet after 3.8, but after 4.2.
  StepSeconds(3.8);
  EXPECT_EQ(Wave(), 1);
  StepSeconds(0.4);
  EXPECT_EQ(Wave(), 2);
}

TEST_F(WavesTest, FlocksThatAreLateComeOneInAFrame) {
  Begin({WaveOf({kWalker}, {1}), WaveOf({kWalker}, {1})});
  StartFirst();
  StepSeconds(0.2);
  // In 6.5 seconds with a cooldown of 2 three flocks have become due. They come one in a frame, 30
  // strong each, and the fourth has to wait, so the count stays at 90.
  AddFlocks(4, 2, state.time().value - 6.5f);
  const auto flocks = game.GetGroup(M::AllOf({M::Swarm, M::Enemy}));
  for (const int count : {30, 60, 90, 90}) {
    Step();
    EXPECT_EQ(flocks.Count(), count);
  }
}

// In a cast of shooters, in one of the weak and in a horde.
TEST_F(WavesTest, AFlockHitsAsAUsualCrowdDoes) {
  const struct {
    bool isHorde;
    float crowdDamage;
    // A flock takes over a crowd's weakness but not its strength: 0.25 stays 0.25, 3 is cut to 1,
    // and in a horde the factor is left out.
    double part;
  } cases[] = {{false, 0.25f, 0.25}, {false, 3, 1}, {true, 0.25f, 1}};
  for (const auto& each : cases) {
    ChapterWaveData wave = WaveOf({kWalker}, {1});
    wave.crowdDamage = each.crowdDamage;
    Begin({wave, wave});
    StartFirst();
    StepSeconds(0.2);
    auto stage = std::make_shared<StageData>(*state.stageData().value);
    // Set only once the wave is running, so that the wave itself still comes as a usual one and
    // just the flock meets a horde.
    stage->stageWaveData[0].isHorde = each.isHorde;
    state.ReplaceStageData(stage);
    AddFlocks(1);
    Step();
    const double whole = state.waveEntity()->damageMultiplier().value;
    const auto flock = game.GetGroup(M::AllOf({M::Swarm, M::Enemy, M::DamageMultiplier}));
    ASSERT_EQ(flock.Count(), 30);
    EXPECT_FLOAT_EQ(flock.At(0)->damageMultiplier().value / whole, each.part);
  }
}

TEST_F(WavesTest, AFlockCrossesTheScreenInItsWave) {
  for (const int stage : {1, 4}) {
    SCOPED_TRACE(stage);
    Begin({WaveOf({kWalker}, {1}), WaveOf({kWalker}, {1})}, 1, stage);
    // Removes the flocks that the stage has planned itself, so that the one added for wave 1 is
    // the only one.
    for (GameStateEntity* each : state.GetGroup(GameStateMatcher::SwarmSpawnWave).All()) each->Destroy();
    state.CreateEntity()->AddSwarmSpawnWave(1);
    StartFirst();
    StepSeconds(0.2);
    state.ReplaceWave(1);
    StepSeconds(3.1);
    const auto flock = game.GetGroup(M::AllOf({M::Swarm, M::Enemy}));
    EXPECT_GE(flock.Count(), 30);
    EXPECT_EQ(flock.Count() % 30, 0);
    // Flocks are thirty strong and each has one leader, however many of them come.
    EXPECT_EQ(game.GetGroup(M::SwarmLeader).Count(), flock.Count() / 30);
    for (const GameEntity* each : flock.All()) {
      if (game.hasWallWidth()) EXPECT_LT(std::abs(each->position().value.x), game.wallWidth().value + 2);
    }
    // The plan is used up, so the flock does not come a second time.
    EXPECT_EQ(state.GetGroup(GameStateMatcher::SwarmSpawnWave).Count(), 0);
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

// The next wave comes after his return, and the enemies of the last one don't come again.
TEST_F(WavesTest, ARunThatIsClosedBetweenTwoWavesGoesOnWithTheNext) {
  Play();
  Step(2);
  GameStateSaveData& save = Saved<GameStateSaveData>();
  // Stands for a wave whose enemies have come: a run saved now goes on within it and does not
  // begin it again.
  state.waveEntity()->isActive(true);  // the enemies of this wave are there
  save.SaveNew(game, state, true);
  EXPECT_FALSE(save.isWaveToBegin);
  // Moves on to the next wave before anybody of it has come. Saved at this moment, the run has to
  // begin that wave on return, and the saved number is already the new one.
  Waves::GoOn(state);
  save.SaveNew(game, state, true);
  EXPECT_TRUE(save.isWaveToBegin);
  EXPECT_EQ(save.waveCount, 1);
}

}  // namespace
