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
  explicit Chronicle(const std::string& name);  // the name of a file in tests/golden/run

  // With `like` only the differences from that earlier subject are told.
  void Begin(const std::string& subject, const std::string& like = "");
  void Look();                                                       // after each frame
  void Describe(const std::string& name, const GameEntity& entity);  // describes it as it is now
  void End();                                                        // ends the subject

  void ExpectAsBefore();

 private:
  using Marks = std::bitset<GameComponentsLookup::TotalComponents>;
  using Sums = std::map<std::string, double>;

  struct Course {  // the course of a value over time
    bool isNew = true;
    double first = 0, peak = 0, last = 0;
    void Note(double value);
  };
  using Courses = std::map<std::string, Course>;
  // All that is known of a thing since it appeared.
  struct Thing {
    std::string kind;
    bool wasThere = false;  // was there before the subject began
    Marks first, ever, last;
    engine::Vec3 start{0}, place{0}, fromHero{0};
    double way = 0;
    int frames = 0, hits = 0;
    double health = 0, lost = 0;
    std::string movement;                 // the movement that its animator plays
    Book::Tally movements, looks, gains;  // `gains`: how often it got each mark
    Courses values;
    engine::Ref<engine::SceneObject> view, visual;
    int lastLook = 0;
    float scale = 0;     // of all parts together, when they were last looked at
    double remains = 0;  // seconds for which it was seen after its end
    engine::Quat turn{1, 0, 0, 0};
    bool isTurnKnown = false;
    double turned = 0;  // degrees that it has turned, to and fro
    double filled = 0;  // how full its warning was, summed over time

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
  int looks = 0, entities = 0;  // their values when the last subject began
  std::string last;
  std::vector<std::pair<std::string, std::string>> left;  // after which subject how many more entities were there
  Courses world;
  Sums heard, counted, state;                        // the counts at the subject's beginning
  std::map<std::string, std::vector<double>> shown;  // objects that belong to no entity: how far each was from the hero
  Book::Tally said, felt;                            // words on the screen, and vibrations
  std::string alert;
  std::set<const engine::SceneObject*> seen;  // objects of `shown` that were there in the last frame
};
