#pragma once
#include <memory>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "ecs/Group.h"

namespace ecs {

// A part of the run's pipeline: it does one thing, in whichever of the four passes it needs.
class System {
 public:
  System() = default;
  virtual ~System() = default;
  System(const System&) = delete;
  System& operator=(const System&) = delete;

  virtual void Initialize() {}  // called once, before the first frame
  virtual void Execute() {}     // every frame
  virtual void Cleanup() {}     // at every frame's end
  virtual void TearDown() {}    // called once, when the player leaves the run
  virtual void Deactivate() {}  // stops collecting
};

// Systems that run in the order in which they were added. When one throws, the others have their turn all the same: a
// run without one spell is better than none.
class Feature : public System {
 public:
  explicit Feature(std::string_view displayName = {}) {}  // the name is for the reader of the code

  template <class S, class... Args>
  S& Add(Args&&... args) {
    auto system = std::make_unique<S>(std::forward<Args>(args)...);
    S& added = *system;
    systems.push_back(std::move(system));
    return added;
  }

  void Initialize() override { ForEach("Initialize", &System::Initialize); }
  void Execute() override { ForEach("Execute", &System::Execute); }
  void Cleanup() override { ForEach("Cleanup", &System::Cleanup); }
  void TearDown() override { ForEach("TearDown", &System::TearDown); }
  void Deactivate() override { ForEach("Deactivate", &System::Deactivate); }

 private:
  void ForEach(const char* name, void (System::*pass)());
  std::vector<std::unique_ptr<System>> systems;
};

// Acts once a frame on the entities that changed in a way since its last turn, if any are left after the filter. What
// changes meanwhile waits for the next frame.
template <class E>
class ReactiveSystem : public System {
 public:
  void Execute() final {
    if (collector.IsEmpty()) return;
    const Collector::Turn turn(collector);
    Changed changed;
    std::vector<E*>& entities = changed.list;
    for (Entity* entity : turn.Entities()) {
      if (Filter(static_cast<E&>(*entity))) entities.push_back(static_cast<E*>(entity));
    }
    if (!entities.empty()) React(entities);
  }
  void Deactivate() override { collector.Deactivate(); }

 protected:
  explicit ReactiveSystem(Collector trigger) : collector(std::move(trigger)) {}
  virtual bool Filter(E& entity) const = 0;  // whether the entity, as it is now, is still of interest
  virtual void React(const std::vector<E*>& entities) = 0;

 private:
  // Shared by all systems: a list for each would allocate memory in the middle of a run.
  struct Changed {
    Changed() : list(std::exchange(spare, {})) { list.reserve(kUsual); }
    ~Changed() {  // empties the list also when the filter throws
      list.clear();
      spare = std::move(list);
    }
    static constexpr size_t kUsual = 4096;
    std::vector<E*> list;
    static inline std::vector<E*> spare;
  };

  Collector collector;
};

// Destroys, at every frame's end, the entities of a group.
template <class E>
class DestroySystem : public System {
 public:
  explicit DestroySystem(GroupOf<E> group) : group(group) {}
  void Cleanup() override {
    for (E* entity : group.All()) entity->Destroy();
  }

 private:
  GroupOf<E> group;
};

}  // namespace ecs
