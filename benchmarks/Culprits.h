#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ecs/Contexts.h"

struct EnemyData;

// Who hurts the hero in the run that goes on: enemies, and what they shoot or leave behind as theirs, such as
// "Pumpkin's bomb".
class Culprits {
 public:
  struct Blow {
    float time;
    std::string by;
    double damage;  // before the hero's armour
  };

  Culprits();
  ~Culprits();
  void Look();                 // after each frame, to see who sends what
  std::string Latest() const;  // whose blows were the last ones, the worst first

  // By their names, whom somebody of a stage's cast calls or leaves behind, and who does so.
  static std::map<std::string, std::string> CallersOn(int stage);

  std::map<std::string, double> damage;  // of the whole run

 private:
  // Held: it may go with the last enemy that has it.
  using Kind = std::shared_ptr<const EnemyData>;
  struct Sender {
    Kind kind;
    engine::Vec2 place;
  };
  void Note(const GameEntity& attacker, double amount);

  GameContext& game = Contexts::sharedInstance().game;
  ecs::GroupOf<GameEntity> enemies, sent;
  std::vector<Sender> senders;    // as they stood a frame ago: some send something as they die
  std::map<int, Kind> sendersOf;  // by what was sent
  std::deque<Blow> blows;         // of the last seconds
};
