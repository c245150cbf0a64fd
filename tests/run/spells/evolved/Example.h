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
  float due, seen, gone;  // when it was to appear, appeared and ended, in seconds after the first cast
  float damage, size, speed, duration, pierces, critChance;
  float x, y, side, far;        // where it began; its direction and distance from the hero
  float way;                    // angle at which it flies or looks
  float scale, velocity, turn;  // size of its look, speed of its body, angle
};

// Values of one source of an evolved spell, which deals 10 damage.
struct SourceNumbers {
  float count = 1, cooldown = 40, duration = 4, size = 1, speed = 12, pierces = 1, critChance = 0;
};

// The situation of an example. Values that aren't given are the usual ones.
struct Setting {
  SourceNumbers first = {}, second = {};
  std::vector<engine::Vec2> enemies = {{4, 0}};
  Act given = {};                                     // what happens before the fusion
  float seconds = 1;                                  // how long the spell is watched
  float walks = 0;                                    // the hero, to the right: units a second
  std::vector<std::pair<float, Act>> meanwhile = {};  // what happens meanwhile, and at which second
};

struct Example {
  const char* name;
  SkillType spell;
  Setting setting;
  Look look;  // reads the numbers that `values` expects
  Values values;
  float tolerance = 0.01f;
};

inline void PrintTo(const Example& example, std::ostream* out) { *out << example.name; }

// ---- What to look at

Look Each(SkillType kind, float Seen::* value);   // of the objects of a kind, in the order of their creation
Look First(SkillType kind, float Seen::* value);  // a value of the first object alone
Look Damages(std::vector<SkillType> kinds);       // damage of the first object of each kind
Look LookLike(std::string name);                  // how many objects have this look
Look Carriers(SkillType kind, SkillType others);  // index of the object that each one rides on
Look Holds(SkillType lightning);                  // which enemy each lightning holds
Look Points(SkillType lightning);                 // how many points its line has
Look TipOf(SkillType lightning);                  // how far to the right its tip is
Look Lag(SkillType beam);                         // angle between the beam and the object that it rides on, in degrees
Look Scales(SkillType kind, Values ages);         // sizes of the first object at these ages
Look Turned(SkillType beam, float from, float to, int frames);  // how far, as the hero turns from here to there
Look AfterLuck(SkillType kind);  // seconds to the next cast after one that the perk repeats
Look LastCast();                 // time of the last cast
// When an object can hit the same enemy again.
Look Forgets(void (GameEntity::*mark)(bool), GameMatcher::Each immunity, float seconds);
Look Harm();                    // damage that each enemy has taken
Look BrokenAndHarmed(int box);  // 1 if the box is broken, and the damage that it took
Look Counted();                 // by the spell's meter
Look SizesOfHisAura();          // all sizes of the aura within half a second

Look Gaps(Look look);  // from each value to the next one; angles count on
Look Sorted(Look look);
Look Sum(Look look);

// ---- Who is there, and what happens

std::vector<engine::Vec2> Crowd(int count);  // places of that many enemies, the nearest first
Values Fan(float first, int count);          // directions of a cone

Act Both(Act one, Act other);
Act Perk(void (GameContext::*perk)(bool));
Act EvolveDamage(float percent);
Act ExtraRadius(float radius);  // adds to the radius of the hero's spells
Act Closest(int enemy);
Act MakeBox(int enemy);  // turns that enemy into a box

Act Push(SkillType kind, float distance);   // moves each object so far on its way
Act End(SkillType kind, int count = 1000);  // ends the first objects of a kind
Act Meet(SkillType kind);                   // the first one hits the first enemy
Act Come(float x);
Act Leave();  // takes all enemies away
Act Burn();   // the first enemy does, for good
Act Touch();  // a tornado touches each enemy
Act Walk(float x);
Act Hit(double damage);  // hits the hero
Act Fall();              // the hero falls, and his spells rest …
Act GetUp();             // revives the hero

// Watches a spell from when it has just been fused. All evolved ones are there, in the order of a run.
class ExampleTest : public MovingSpellTest, public testing::WithParamInterface<Example> {
 public:
  ExampleTest();

  void Watch(SkillType spell, const Setting& setting);
  void Frame();
  float Now() const;                             // seconds since its first cast
  std::vector<GameEntity*> All(SkillType kind);  // all objects of that kind, including future and ended ones
  Values TargetsOf(SkillType kind, const std::vector<GameEntity*>& among);  // -1: none of them

  // These are used by the functions above.
  using MovingSpellTest::AddClose, MovingSpellTest::ForgetClose, MovingSpellTest::GiveBody, MovingSpellTest::Pass;
  using MovingSpellTest::game, MovingSpellTest::state, MovingSpellTest::hero;

  GameEntity *sources[2] = {}, *evolved = nullptr;
  std::vector<GameEntity*> enemies;
  std::map<const GameEntity*, float> harm;  // damage by enemy
  std::map<const GameEntity*, Seen> seen;   // values by object

 private:
  void Remember();

  SkillType spell = SkillType::count;
  StateCleanupSystems cleanups{Contexts::sharedInstance()};
};
