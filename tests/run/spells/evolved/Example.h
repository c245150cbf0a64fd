#pragma once
#include <functional>
#include <map>

#include "run/spells/MovingSpellTest.h"
#include "run/world/Cleanups.h"

class ExampleTest;

using Values = std::vector<float>;
using Look = std::function<Values(ExampleTest&)>;
using Act = std::function<void(ExampleTest&)>;

// What is known of an object of a spell. Angles are in degrees from straight up, counterclockwise.
struct Seen {
  float due, seen, gone;  // seconds after the spell's first cast
  float damage, size, speed, duration, pierces, critChance;
  float x, y, side, far;        // where it began; in which direction from the hero, and how far from him
  float way;                    // to where it flies or looks
  float scale, velocity, turn;  // of its look and its body, now
};

// Of one of the two spells that an evolved one was made of. It does 10 damage.
struct SourceNumbers {
  float count = 1, cooldown = 40, duration = 4, size = 1, speed = 12, pierces = 1, critChance = 0;
};

// What is set up, and what happens then. What isn't said is as usual.
struct Setting {
  SourceNumbers first = {}, second = {};
  std::vector<engine::Vec2> enemies = {{4, 0}};
  Act given = {};                                     // before the two are fused
  float seconds = 1;                                  // how long the spell is watched
  float walks = 0;                                    // the hero, to the right: units a second
  std::vector<std::pair<float, Act>> meanwhile = {};  // and at which second
};

struct Example {
  const char* name;
  SkillType spell;
  Setting setting;
  Look look;  // what must come out is what one sees here
  Values values;
  float tolerance = 0.01f;
};

inline void PrintTo(const Example& example, std::ostream* out) { *out << example.name; }

// ---- What to look at

Look Each(SkillType kind, float Seen::* value);   // of the objects of a kind, in the order of their creation
Look First(SkillType kind, float Seen::* value);  // of the first one alone
Look Damages(std::vector<SkillType> kinds);       // of the first one of each kind
Look LookLike(std::string name);                  // how many do
Look Carriers(SkillType kind, SkillType others);  // on which of the others each one rides: 0 for the first
Look Holds(SkillType lightning);                  // which enemy each one does
Look Points(SkillType lightning);                 // how many its line has
Look TipOf(SkillType lightning);                  // how far to the right it is
Look Lag(SkillType beam);                         // degrees behind what it rides on
Look Scales(SkillType kind, Values ages);         // how large the first one looks then
Look Turned(SkillType beam, float from, float to, int frames);  // how far, as the hero turns from here to there
Look AfterLuck(SkillType kind);  // seconds to the next cast after one that the perk repeats
Look LastCast();                 // when it was
// Until then: when it can hit again whom it has hit.
Look Forgets(void (GameEntity::*mark)(bool), GameMatcher::Each immunity, float seconds);
Look Harm();                    // what each enemy has suffered
Look BrokenAndHarmed(int box);  // 1 if it is broken, and what it has suffered
Look Counted();                 // by the spell's meter
Look SizesOfHisAura();          // all of them within half a second

Look Gaps(Look look);  // from each value to the next one; angles count on
Look Sorted(Look look);
Look Sum(Look look);

// ---- Who is there, and what happens

std::vector<engine::Vec2> Crowd(int count);  // from the nearest on
Values Fan(float first, int count);          // the ways of a cone

Act Both(Act one, Act other);
Act Perk(void (GameContext::*perk)(bool));
Act EvolveDamage(float percent);
Act ExtraRadius(float radius);  // of the hero
Act Closest(int enemy);
Act MakeBox(int enemy);  // of an enemy

Act Push(SkillType kind, float distance);   // each so far on its way
Act End(SkillType kind, int count = 1000);  // the first ones
Act Meet(SkillType kind);                   // the first one hits the first enemy
Act Come(float x);
Act Leave();  // nobody is near from then on
Act Burn();   // the first enemy does, for good
Act Touch();  // each enemy by a tornado
Act Walk(float x);
Act Hit(double damage);  // the hero
Act Fall();              // he does, and his spells rest …
Act GetUp();             // … until then

// Watches a spell from when it has just been fused. All evolved ones are there, in the order of a run.
class ExampleTest : public MovingSpellTest, public testing::WithParamInterface<Example> {
 public:
  ExampleTest();

  void Watch(SkillType spell, const Setting& setting);
  void Frame();
  float Now() const;                             // seconds since its first cast
  std::vector<GameEntity*> All(SkillType kind);  // that it has sent out, also what is still to come or has ended
  Values TargetsOf(SkillType kind, const std::vector<GameEntity*>& among);  // -1: none of them

  // For what is said above.
  using MovingSpellTest::AddClose, MovingSpellTest::ForgetClose, MovingSpellTest::GiveBody, MovingSpellTest::Pass;
  using MovingSpellTest::game, MovingSpellTest::state, MovingSpellTest::hero;

  GameEntity *sources[2] = {}, *evolved = nullptr;
  std::vector<GameEntity*> enemies;
  std::map<const GameEntity*, float> harm;  // of enemies
  std::map<const GameEntity*, Seen> seen;   // of objects

 private:
  void Remember();

  SkillType spell = SkillType::count;
  StateCleanupSystems cleanups{Contexts::sharedInstance()};
};
