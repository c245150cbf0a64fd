#pragma once
#include <memory>

#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/List.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"
#include "player/items/Item.h"

struct DistortedMovementSettings;

// Lets rewards fly to where they are kept. They belong to the player before that: counters show his balance less what
// is still in the air, and are told whenever that changes.
class OrvellFlowHandler final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<OrvellFlowHandler>> instance;  // of the scene
  static inline engine::Static<engine::Event<ProgressXpType, double>> OnProgressXp;
  static inline engine::Static<engine::Event<>> OnAmountChanged;

  struct Place {  // what isn't listed arrives at once
    ItemType type = ItemType::Gold;
    engine::Ref<engine::SceneObject> target;
    RECORD(Place, type, target)
  };
  engine::List<Place> places = engine::List<Place>::New();
  engine::AssetRef piece = "kit/flight";

  static double AmountInAir(ItemType type);
  static bool IsFlowing() { return *instance && (*instance)->flowCount > 0; }

  void SpawnOrvellFlow(float totalValue, engine::SceneObject* start, ItemPtr item);

  void Awake() override;
  RECORD(OrvellFlowHandler, places, piece)

 private:
  struct Flight {
    ItemPtr item;
    engine::Ref<engine::SceneObject> target;
    engine::Vec3 scale{1};  // of the target, before
    int left = 0;           // pieces on their way
  };
  void Launch(const std::shared_ptr<Flight>& flight, float totalValue, engine::SceneObject* start);
  void Arrive(Flight& flight, double value);
  void Pulse(const Flight& flight) const;

  engine::Map<ItemType, double> inAir = engine::Map<ItemType, double>::New();
  int flowCount = 0;
  double lastAudioTime = 0;
};
