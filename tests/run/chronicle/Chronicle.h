#pragma once
#include <bitset>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/core/SceneObject.h"
#include "run/chronicle/Book.h"

// Watches a run and writes down what came, where it went and what it did, what was heard, shown and counted. It tells
// what has become different since somebody last read it. Numbers are coarse: what no player could notice changes none.
class Chronicle {
 public:
  explicit Chronicle(const std::string& name);  // of its file in tests/golden/run

  // With `like` only what is different there, in a subject that has been.
  void Begin(const std::string& subject, const std::string& like = "");
  void Look();                                                       // after each frame
  void Describe(const std::string& name, const GameEntity& entity);  // as it is now
  void End();                                                        // of the subject

  void ExpectAsBefore();

 private:
  using Marks = std::bitset<GameComponentsLookup::TotalComponents>;
  using Sums = std::map<std::string, double>;

  struct Course {  // of a value
    bool isNew = true;
    double first = 0, peak = 0, last = 0;
    void Note(double value);
  };
  using Courses = std::map<std::string, Course>;
  // From when it was first seen.
  struct Thing {
    std::string kind;
    bool wasThere = false;  // before the subject began
    Marks first, ever, last;
    engine::Vec3 start{0}, place{0}, fromHero{0};
    double way = 0;
    int frames = 0, hits = 0;
    double health = 0, lost = 0;
    std::string movement;                 // of its animator
    Book::Tally movements, looks, gains;  // the last: how often it became something
    Courses values;
    engine::Ref<engine::SceneObject> view, visual;
    int lastLook = 0;
    float scale = 0;     // of all its parts, when they were last looked at
    double remains = 0;  // seconds that it was seen after its end
    engine::Quat turn{1, 0, 0, 0};
    bool isTurnKnown = false;
    double turned = 0;  // degrees, to and fro
    double filled = 0;  // the warning, times seconds

    void CountGains(const Marks& came);
  };
  using Things = std::vector<const Thing*>;

  static void Watch(Thing& thing, const GameEntity& entity);
  static void WatchLook(Thing& thing, const GameEntity& entity);
  static void WatchPlace(Thing& thing);
  void LookAround();
  void ListenToAlert();
  void Tell(const std::string& kind, const Things& things);
  void TellNew(const std::string& kind, const Things& things);
  void TellChanges(const std::string& about, const Courses& courses);
  void TellChanges(const std::string& about, const Sums& before, const Sums& now);

  std::string name;
  Book book;
  ecs::GroupOf<GameEntity> all;
  std::map<uint64_t, Thing> things;
  int looks = 0, entities = 0;  // there were so many when the last subject began
  std::string last;
  std::vector<std::pair<std::string, std::string>> left;  // how many more there were after which
  Courses world;
  Sums heard, counted, state;                        // before the subject
  std::map<std::string, std::vector<double>> shown;  // what belongs to none of the things, each as far from the hero
  Book::Tally said, felt;                            // words, and how the phone knocked
  std::string alert;
  std::set<const engine::SceneObject*> seen;  // of that, in the last frame
};
