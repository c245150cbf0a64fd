#pragma once
#include "base/sounds/SfxManager.h"
#include "engine/content/Action.h"
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "player/rewards/Chests.h"

// A chest so near that one could touch it: `popups/chest-large`. It falls and then can't keep still, by its timelines
// "fall" and "idle"; "open" is for who opens it.
class ChestPanelHandler final : public engine::Component {
 public:
  struct Look {
    engine::AssetRef front, lid, inside;
    SoundEvent rattle = SoundEvent::ui_reward_chest_rattle_silver;  // how the chest rattles
    bool isDear = false;  // true: the chest lands heavily and stands in splendour
    RECORD(Look, front, lid, inside, rattle, isDear)
  };
  engine::Map<ChestKind, Look> looks = engine::Map<ChestKind, Look>::New();
  engine::Ref<engine::Image> front, lid, inside;
  engine::Ref<engine::Image> crack, leak, beams;  // light that gets out
  engine::Ref<engine::Group> glimmer;             // the parts of a chest that are visible before it opens
  engine::List<engine::Ref<engine::SceneObject>> splendour;

  void Init(ChestKind shown, const engine::Color& light, bool holdsGreat);
  engine::Task<> Fall();
  void Rattle();
  bool IsDear() const { return looks.Get(kind).isDear; }
  RECORD(ChestPanelHandler, looks, front, lid, inside, crack, leak, beams, glimmer, splendour)
  ACTIONS(ChestPanelHandler, Rattle)

 private:
  ChestKind kind = ChestKind::Silver;
};
