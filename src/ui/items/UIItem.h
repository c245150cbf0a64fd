#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/core/Tween.h"
#include "engine/ui/Group.h"
#include "player/items/Gear.h"
#include "ui/CustomButton.h"
#include "ui/items/ItemTile.h"

// A kit/gear: the tile of a piece of gear, with the marks of inventory and forge. Jokers, blueprints, tokens and runes
// have it too. A worn piece is drawn larger than its place by two elevenths.
class UIItem final : public engine::Component {
 public:
  // A piece was tapped. The menu's panels answer, each to its own tiles; elsewhere nobody does.
  static inline engine::Static<engine::Event<GearPtr>> OnTapped, OnFuseTapped;

  engine::Ref<ItemTile> tile;
  engine::Ref<engine::Group> cg;
  engine::Ref<engine::Rect> scaler;                        // the parent of all visible parts
  engine::Ref<engine::Graphic> outerGlow;                  // lights up when it appears
  engine::Ref<engine::SceneObject> glow;                   // shines on a worn piece
  engine::Ref<engine::SceneObject> enchanted;              // mark of the enchanted set
  engine::Ref<engine::Graphic> sGradeImage;                // the frame of that set, in a colour of its rarity
  engine::Ref<engine::SceneObject> equipableNotif;         // better than what is worn
  engine::Ref<engine::SceneObject> salvageNotif;           // marks gear whose levels could be refunded
  engine::Ref<engine::SceneObject> lock, checkmark, fits;  // in the forge: can't be fused, is chosen, can be fused
  engine::Ref<engine::Image> gradeRarityImage;             // shows the number of grades above the rarity's first
  engine::Map<ItemRarity, engine::AssetRef> gradeRaritySprites = engine::Map<ItemRarity, engine::AssetRef>::New();
  engine::Ref<engine::Text> gradeText;

  bool isFuse = false;  // true: a tile of the forge

  // `buttonEnabled`: reacts to taps. `ignoreEffect`: hides the enchanted frame. Without an item the tile is hidden.
  void InitializeItem(const ItemPtr& itm, bool updateVisuals, bool buttonEnabled, bool ignoreEffect = false);
  // `fusing`: small and without marks, for the forge. `popUp`: without marks, at its present size.
  void UpdateVisuals(bool fusing, bool popUp);
  const ItemPtr& GetItem() const { return item; }
  GearPtr GetGear() const { return std::dynamic_pointer_cast<Gear>(item); }

  void UpdateScale(bool equipped);
  void UpdateSubRarity();
  void UpdateLevelText() { tile->UpdateText(); }
  void UpdateUpgradeBadge(bool isFuse);
  void UpdateEquipNotif(bool isFuse);

  void ToggleLock(bool on) { lock->SetActive(on); }
  void ToggleCheckmark(bool on) { checkmark->SetActive(on); }
  void ToggleUpgradeBadge(bool on) { tile->arrow->SetActive(on); }
  void ToggleEquipableNotif(bool on);  // in the forge: whether it can be fused
  void ToggleSalvageNotif(bool on) { salvageNotif->SetActive(on); }
  void ToggleTypeIcon(bool on);
  void ToggleEnchantedEffect(bool on);

  void ResetValues();                                             // returns to the resting state
  engine::Sequence Appear(float duration, bool setFirstSibling);  // slams in and glows; to be put into another one
  void OnClick();

  // A copy of the tile flies to a place of the world in 0.3 s. The callback is called when it lands.
  static constexpr float kFlight = 0.3f;
  static UIItem* CreateUIItemFromGear(const GearPtr& gear, engine::Vec3 initialPosition, engine::Vec3 position,
                                      engine::SceneObject* parent, const engine::TweenCall& callback, bool fade);
  UIItem* MoveAnimation(engine::Vec3 position, bool fade);  // flies a copy of this tile and returns it

  void OnDisable() override { Forget(); }
  RECORD(UIItem, tile, cg, scaler, outerGlow, glow, enchanted, sGradeImage, equipableNotif, salvageNotif, lock,
         checkmark, fits, gradeRarityImage, gradeRaritySprites, gradeText, isFuse)
  ACTIONS(UIItem, OnClick)

 private:
  static UIItem* Fly(const GearPtr& gear, engine::Vec3 from, engine::Vec3 to, engine::SceneObject* parent, bool fade,
                     const engine::TweenCall& landed);
  void Forget();  // call it when its item is shown elsewhere, or nowhere
  void StopAppearing();

  ItemPtr item;
  bool ignoreEffect = false;
  engine::Sequence appearing;
  engine::Vec3 restingSize{1};  // size of `scaler` after the tile has appeared
};
