#pragma once
#include "engine/core/List.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/CustomButton.h"

// A way into a feature at home's sides: its picture, a ribbon with a short text, a sign for news. Whichever of them are
// shown, they keep their order. The feature derives from it, or sets it from outside.
class MainMenuButton : public engine::Component {
 public:
  using Needs = engine::Rect;
  engine::Ref<engine::Text> ribbonText;
  engine::Ref<engine::SceneObject> holder, ribbonGo, notifGo;
  engine::Ref<engine::Image> iconImage;
  engine::Ref<CustomButton> button;
  bool hasSiblingIndex = false;
  int siblingIndex = 0;  // its place among its siblings; below 0: the last

  void UpdateSprite(const engine::AssetRef& picture);
  void UpdateSize();  // both as large as the picture is
  void UpdateSiblingIndex();

  void OnEnable() override;
  void OnDisable() override;
  RECORD(MainMenuButton, ribbonText, (holder, Optional()), ribbonGo, notifGo, iconImage, button, hasSiblingIndex,
         siblingIndex)
};

// All that are shown take their places anew whenever one joins them.
class SiblingUpdater {
 public:
  static inline engine::Static<engine::List<engine::Ref<MainMenuButton>>> List{
      [] { return engine::List<engine::Ref<MainMenuButton>>::New(); }};

  static void Subscribe(MainMenuButton* button);
  static void Unsubscribe(MainMenuButton* button);
};
