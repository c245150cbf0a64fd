/*
 * Records how the position system judges creatures by their distance to the hero, and compares the
 * text with golden files. Creatures are put in place by hand, the system is executed once for each
 * arrangement, and the flags and numbers that it leaves become lines of text. One test leads a
 * single creature outwards step by step; the other arranges a crowd of fourteen and lists who is
 * close and who is nearest. No frames of the run pass between the looks, so what changes comes
 * from the system or from the test itself.
 */
#include <cmath>
#include <functional>

#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "run/spells/AllSkills.h"
#include "run/spells/Spell.h"
#include "run/world/SyncPositionSystem.h"

using engine::Vec3;

namespace {

// Somebody walks away from the hero, to his right or up, and golden/sight.txt tells between which distances he counts
// as what: who can be aimed at, who shoots, who is out of sight, and who is brought back, and to where.
class SightTest : public RunGame {
 protected:
  using Flag = void (GameEntity::*)(bool);

  SightTest() {
    engine::Random::Seed(1);  // a text is recorded, whatever luck other tests are given
    Play();
    Disarm();
    // The screen and the spawn radius are fixed, so that the recorded distances do not hang on the
    // window or the stage.
    state.ReplaceScreenBounds(9, 16);
    state.ReplaceSpawnRadius(18, 30);
    // The hero stands away from the origin, so a distance that was measured from there instead of
    // from him would show in the text.
    hero().rigidbody().value->SetPosition({11, -7});
    StepSeconds(1);  // waits until the camera has arrived
    // This is the identity, with which he looks straight up. Return measures its angles from that
    // direction.
    hero().visual().gameObject->SetRotation({1, 0, 0, 0});
  }

  // The marks are set after the two frames, so the run has not acted on them before the first
  // look. With a speed of 0 the creature does not walk off meanwhile.
  GameEntity& Stand(std::initializer_list<Flag> marks) {
    GameEntity& somebody = AddCreature(hero().position().value + Vec3(5, 0, 0));
    somebody.isIgnoreDirection(true);
    somebody.ReplaceSpeed(0);
    Step(2);
    for (const Flag mark : marks) (somebody.*mark)(true);
    return somebody;
  }

  // The second look uses the results of the first one.
  void LookFrom(GameEntity& somebody, Vec3 place) {
    // The body and the component get the same place, so they agree when the system starts. FactsOf
    // can then compare the body with that place to see whether the system has moved it.
    somebody.rigidbody().value->Object().SetPosition(place);
    somebody.ReplacePosition(place);
    system.Execute();
  }

  // Joins what holds in a fixed order, so equal facts give equal texts. The words about a move
  // have to stay last, because Walk recognises them by the end of the text.
  std::string FactsOf(const GameEntity& somebody, Vec3 place) {
    std::string facts;
    const auto tell = [&facts](bool holds, std::string_view what) {
      if (holds) facts += fmt::format("{}{}", facts.empty() ? "" : ", ", what);
    };
    tell(game.closeEnemies().list.Contains(&const_cast<GameEntity&>(somebody)), "aimed at");
    tell(somebody.isCloseToPlayer(), "close");
    tell(somebody.isInRange(), "in range");
    tell(somebody.isOutOfSight(), "out of sight");
    tell(somebody.hasSlowed(), "slowed");
    tell(somebody.isSlowedProjectile(), "slow in the circle");
    tell(somebody.hasDistanceDamageMultiplier(), "hit harder");
    tell(somebody.hasCloseDamageMultiplier(), "hit ever harder");
    tell(somebody.gettingDestroyed(), "gone");
    const Vec3 now = somebody.rigidbody().value->Object().Position();
    // An exact comparison is enough: the body was just set to this place, so a difference means
    // that the system has put it elsewhere.
    if (now != place) tell(true, somebody.isFixedTeleport() ? "moved on" : "brought back");
    return facts.empty() ? "nothing" : facts;
  }

  static std::string Numbers(const GameEntity& somebody) {
    // The system keeps the square of the distance, hence the root.
    std::string told = fmt::format("    counts as {:.2f} away", std::sqrt(somebody.distanceToPlayerSqr().value));
    if (somebody.isProjectile()) told += fmt::format(", flies {:.1f}", somebody.speed().value);
    if (somebody.hasDistanceDamageMultiplier())
      told += fmt::format(", hit {:.3f} times as hard", somebody.distanceDamageMultiplier().value);
    if (somebody.hasCloseDamageMultiplier())
      told += fmt::format(", {:.3f} times", somebody.closeDamageMultiplier().value);
    return told + "\n";
  }

  // Where those lie to whom he has run away: how far off, and how far from the way that he looks.
  struct Return {
    // Starts far above the 40 units that a walk covers, so that the first noted distance replaces
    // it.
    float nearest = 1000, farthest = 0, widest = 0;
    int left = 0, all = 0;
    void Note(Vec3 fromHero) {
      // The angle counts from straight up and grows to the left: an offset of -1, 1 gives 45
      // degrees, and 1, 1 gives -45.
      const float distance = glm::length(fromHero), turn = glm::degrees(std::atan2(-fromHero.x, fromHero.y));
      nearest = std::min(nearest, distance), farthest = std::max(farthest, distance);
      widest = std::max(widest, std::abs(turn));
      left += turn > 0, all++;
    }
  };

  // Looks from 0.1 to 40 units in 400 steps and writes a line just when the facts change, so the
  // text shows the borders between them. The place is computed anew from the hero each time, so
  // being brought back does not disturb the walk.
  std::string Walk(GameEntity& somebody, Vec3 way) {
    std::string told, last;
    Return back;
    for (int i = 1; i <= 400; i++) {
      const float distance = 0.1f * static_cast<float>(i);
      // Destruction and slowing are cleared before each look, so that the text tells what holds at
      // this distance and not what a nearer one has left behind.
      somebody.gettingDestroyed(false);
      if (somebody.hasSlowed()) somebody.RemoveSlowed();
      const Vec3 place = hero().position().value + way * distance;
      LookFrom(somebody, place);
      const std::string facts = FactsOf(somebody, place);
      if (facts != last) told += fmt::format("  {:.1f}: {}\n", distance, facts);
      last = facts;
      const Vec3 now = somebody.rigidbody().value->Object().Position() - hero().position().value;
      if (facts.ends_with("brought back")) back.Note(now);
      if (facts.ends_with("moved on") && i % 50 == 0) told += fmt::format("    to {:.1f}, {:.1f}\n", now.x, now.y);
      // Holds for i of 10, 30, 50, 70 and 90, thus at 1, 3, 5, 7 and 9 units.
      if (i % 20 == 10 && i < 100) told += Numbers(somebody);
    }
    if (back.all > 0)
      told += fmt::format("    lies {:.1f} to {:.1f} away, within {:.0f} degrees, {} of {} to the left\n", back.nearest,
                          back.farthest, back.widest, back.left, back.all);
    return told;
  }

  SyncPositionSystem system{Contexts::sharedInstance()};
};

TEST_F(SightTest, EachIsSeenAsFarAsItShould) {
  struct Kind {
    const char* name;
    std::initializer_list<Flag> marks;
  };
  const Kind kinds[] = {{"a walker", {}},
                        {"a boss", {&GameEntity::isBoss}},
                        {"an elite that keeps its way", {&GameEntity::isElite, &GameEntity::isFixedTeleport}},
                        {"a shooter", {&GameEntity::isRanged}},
                        {"a runner", {&GameEntity::isRunner1}},
                        {"one that swings", {&GameEntity::isRunner2}},
                        {"one of a flock", {&GameEntity::isSwarm}},
                        {"a guardian", {&GameEntity::isGuardian}},
                        {"a shot", {&GameEntity::isProjectile, &GameEntity::isRanged}},
                        {"a boss's shot", {&GameEntity::isProjectile, &GameEntity::isBossBasicAttack}},
                        {"what a boss's skill sends", {&GameEntity::isProjectile, &GameEntity::isBossSkill}},
                        {"a tornado", {&GameEntity::isProjectile, &GameEntity::isTornado}}};
  std::string told;
  const auto look = [&](const Kind& kind, const std::string& when) {
    for (const auto& [name, way] : {std::pair("to the right", Vec3(1, 0, 0)), {"up", Vec3(0, 1, 0)}}) {
      // Each way gets a new creature, so that nothing from the first walk carries over into the
      // second.
      GameEntity& somebody = Stand(kind.marks);
      somebody.isEnemy(!somebody.isProjectile());
      Spell::Describe(somebody, AllSkills::ObjectOf(EntityUtils::GetSkillTypeFromEntity(somebody)));
      // The speed is raised from Stand's 0 to 6 because Numbers reports it for shots. Nobody moves
      // by it, as no frame follows.
      somebody.AddRadius(1), somebody.AddRange(7), somebody.AddXpAmount(1), somebody.ReplaceSpeed(6);
      somebody.ReplaceLastActiveTime(state.time().value - 5.5f);
      told += fmt::format("{}{}, {}\n{}", kind.name, when, name, Walk(somebody, way));
      somebody.Destroy();
    }
  };
  for (const Kind& kind : kinds) look(kind, "");
  // The circle and the perks stay on once they are set, so they come after the plain kinds.
  game.isProjectileAura(true);
  game.projectileAuraEntity()->AddSize(1);
  // Index 8 is the shot, and 0 below is the walker. A new kind therefore belongs at the end of the
  // list.
  look(kinds[8], " in the hero's circle");
  game.hasVaverov_1(true), game.hasRuzazo_1(true), game.hasDovu_1(true);
  look(kinds[0], " near heroes who have perks for it");
  ExpectGolden("sight", told, 0.1);
}

// Which enemies spells can choose, and which two are the nearest.
TEST_F(SightTest, TheNearestAreKnownByTheirOrder) {
  std::vector<GameEntity*> crowd;
  for (int i = 0; i < 14; i++) crowd.push_back(&Stand({}));
  std::string told;
  const auto look = [&](const char* when, const std::function<float(int)>& distance) {
    for (int i = 0; i < std::ssize(crowd); i++) {
      // Steps of 0.45 radians take the fourteen from 0 to 5.85, just short of a full turn, so no
      // two stand in the same direction. The circle is squeezed to 0.3 of its width: with a
      // distance of 5 and a turn of 0 somebody stands 1.5 to the right.
      const float turn = 0.45f * static_cast<float>(i), far = distance(i);
      const Vec3 place = hero().position().value + far * Vec3(0.3f * std::cos(turn), std::sin(turn), 0);
      crowd[static_cast<size_t>(i)]->rigidbody().value->Object().SetPosition(place);
      crowd[static_cast<size_t>(i)]->ReplacePosition(place);
    }
    // Runs once after the whole crowd is in place, so the order is judged by the new places and
    // not by a mixture with the old ones.
    system.Execute();
    const auto nameOf = [&](const GameEntity* who) { return std::ranges::find(crowd, who) - crowd.begin() + 1; };
    told += fmt::format("{}:", when);
    for (const GameEntity* each : game.closeEnemies().list)
      told += fmt::format(" {} ({:.1f})", nameOf(each), std::sqrt(each->distanceToPlayerSqr().value));
    told += fmt::format(", the nearest {}, next {}\n", nameOf(game.closestEnemyEntity()),
                        nameOf(game.secondClosestEnemyEntity()));
  };
  look("each farther than the one before", [](int i) { return 2 + 0.5f * static_cast<float>(i); });
  look("each nearer", [](int i) { return 9 - 0.5f * static_cast<float>(i); });
  // As 5 and 14 have no common factor, i * 5 % 14 gives each number from 0 to 13 once, in the
  // order 0, 5, 10, 1, 6 and so on. The near and the far are thus mixed.
  look("in turn", [](int i) { return 3 + static_cast<float>(i * 5 % 14) * 0.45f; });
  look("all about as far", [](int i) { return 5 + 0.01f * static_cast<float>(i); });
  ExpectGolden("nearest", told, 0.1);
}

}  // namespace
