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
  void Look();                 // call it after each frame, to see who sends what
  std::string Latest() const;  // who hit the hero last, the worst first

  // Enemies that others call or leave behind on a stage, and those others, by name.
  static std::map<std::string, std::string> CallersOn(int stage);

  std::map<std::string, double> damage;  // damage by sender, over the whole run

 private:
  // Held, since it may be deleted with its last enemy.
  using Kind = std::shared_ptr<const EnemyData>;
  struct Sender {
    Kind kind;
    engine::Vec2 place;
  };
  void Note(const GameEntity& attacker, double amount);

  GameContext& game = Contexts::sharedInstance().game;
  ecs::GroupOf<GameEntity> enemies, sent;
  std::vector<Sender> senders;    // senders in the last frame: some send something as they die
  std::map<int, Kind> sendersOf;  // the sender's kind by what was sent
  std::deque<Blow> blows;         // blows of the last seconds
};
