#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/data/Date.h"

// Notes of each deed its whole effect: on all records, on what the publisher and the screens are told, on what quests
// count. Adverts are shown at once, to their end.
class Diary {
 public:
  // With a new player, for whom quests count everything. What is to hold for him is set already.
  void Begin(const engine::DateTime& time);
  void Do(const std::string& name, const std::function<void()>& deed);
  const std::string& Text() const { return *told; }

 private:
  void Listen();
  // Shared, since the program may still tell something after the test's end.
  std::shared_ptr<std::string> told = std::make_shared<std::string>();
  std::shared_ptr<void> counting;
};
