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
  engine::Ref<engine::Rect> scaler;                        // all that is seen of it
  engine::Ref<engine::Graphic> outerGlow;                  // lights up when it appears
  engine::Ref<engine::SceneObject> glow;                   // shines on a worn piece
  engine::Ref<engine::SceneObject> enchanted;              // of the enchanted set
  engine::Ref<engine::Graphic> sGradeImage;                // the frame of that set, in a colour of its rarity
  engine::Ref<engine::SceneObject> equipableNotif;         // better than what is worn
  engine::Ref<engine::SceneObject> salvageNotif;           // it has levels that help nobody
  engine::Ref<engine::SceneObject> lock, checkmark, fits;  // where pieces are fused: can't be, picked, can be
  engine::Ref<engine::Image> gradeRarityImage;             // with how many grades above the first of its rarity
  engine::Map<ItemRarity, engine::AssetRef> gradeRaritySprites = engine::Map<ItemRarity, engine::AssetRef>::New();
  engine::Ref<engine::Text> gradeText;

  bool isFuse = false;  // it belongs to the forge

  // `buttonEnabled`: it can be tapped. `ignoreEffect`: without the frame of the enchanted set. No item hides it.
  void InitializeItem(const ItemPtr& itm, bool updateVisuals, bool buttonEnabled, bool ignoreEffect = false);
  // `fusing`: as in the forge, small and without advice. `popUp`: without advice, its size stays.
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

  void ResetValues();                                             // at rest
  engine::Sequence Appear(float duration, bool setFirstSibling);  // slams in and glows; to be put into another one
  void OnClick();

  // Lets a tile of that piece fly there within 0.3 s and calls back when it lands. Places are those of the world.
  static constexpr float kFlight = 0.3f;
  static UIItem* CreateUIItemFromGear(const GearPtr& gear, engine::Vec3 initialPosition, engine::Vec3 position,
                                      engine::SceneObject* parent, const engine::TweenCall& callback, bool fade);
  UIItem* MoveAnimation(engine::Vec3 position, bool fade);  // the same for this very piece; the copy that flies

  void OnDisable() override { Forget(); }
  RECORD(UIItem, tile, cg, scaler, outerGlow, glow, enchanted, sGradeImage, equipableNotif, salvageNotif, lock,
         checkmark, fits, gradeRarityImage, gradeRaritySprites, gradeText, isFuse)
  ACTIONS(UIItem, OnClick)

 private:
  static UIItem* Fly(const GearPtr& gear, engine::Vec3 from, engine::Vec3 to, engine::SceneObject* parent, bool fade,
                     const engine::TweenCall& landed);
  void Forget();  // its item is shown elsewhere, or nowhere
  void StopAppearing();

  ItemPtr item;
  bool ignoreEffect = false;
  engine::Sequence appearing;
  engine::Vec3 restingSize{1};  // of `scaler`, while it appears
};
