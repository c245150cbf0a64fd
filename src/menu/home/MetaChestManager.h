#pragma once
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/CustomTooltip.h"

// Home's chest that waves fill: a key in a ring. A tap opens as many silver chests as it holds keys.
class MetaChestManager final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<MetaChestManager>> instance;  // of the present menu

  engine::Ref<engine::Image> fill;
  engine::Ref<engine::Text> keyAmount;
  engine::Ref<engine::SceneObject> notifGo;
  engine::Ref<engine::SceneObject> hint;  // points at the first key
  engine::Ref<CustomTooltip> tip;

  void Initialize();  // shows keys that have arrived meanwhile
  void OnClick();

  void Awake() override { instance = this; }
  void Start() override;
  void Update() override;
  RECORD(MetaChestManager, fill, keyAmount, notifGo, hint, tip)
  ACTIONS(MetaChestManager, OnClick)

 private:
  void Flow();
  engine::Task<> Arrive();
  bool isFlying = false;
};
