#pragma once
#include "engine/core/Static.h"
#include "engine/ui/Timelines.h"
#include "menu/hall/Hall.h"
#include "menu/hall/RecordChanges.h"
#include "menu/heroes/HeroBonus.h"
#include "menu/heroes/HeroStars.h"
#include "menu/heroes/HeroValue.h"
#include "ui/CustomPanel.h"
#include "ui/KitPart.h"
#include "ui/PriceButton.h"
#include "ui/items/RewardTile.h"

// The menu's fourth panel: the roster, and the one of it who stands in the hall.
class HeroPanel final : public CustomPanel {
 public:
  static inline engine::Static<engine::Ref<HeroPanel>> instance;  // of the present menu

  engine::Ref<RecordChanges> changes;
  engine::Ref<Hall> hall;
  engine::Ref<engine::Text> heroName, rarity, level;
  engine::Ref<engine::Graphic> rarityBg;
  engine::Map<HeroRarity, engine::Color> rarityColors = engine::Map<HeroRarity, engine::Color>::New();
  engine::Ref<HeroStars> stars;
  engine::Ref<HeroValue> attack, health;
  engine::Ref<RewardTile> ulti;
  engine::Ref<engine::Text> ultiName;
  engine::Ref<engine::SceneObject> salvage;
  engine::Ref<KitPart> stronger;  // who would raise the player's attack, and how much: HeroAdvice

  // Tells what one of the hero's stars gives.
  engine::Ref<HeroBonus> starInfo;
  engine::Ref<engine::SceneObject> leftArrow, rightArrow;

  engine::Ref<engine::SceneObject> unlockedButtons, lockedButtons, evolveButton;
  engine::Ref<engine::SceneObject> select, selected;  // the button to choose him; the sign that he is chosen
  engine::Ref<engine::SceneObject> starReady, levelReady;
  engine::Ref<PriceButton> unlock;  // costs shards
  engine::Ref<CustomButton> buy;    // costs money: who lacks shards sees it

  engine::Ref<engine::Rect> heroCards;
  engine::Ref<engine::Timelines> celebration;  // "unlock"

  HeroType GetActiveHeroType() const { return activeHeroType; }  // the hero who is shown; not always the one who plays
  void ActivateHero(HeroType type);
  void OnArrowPressed(int side);
  void OnSelectPressed();
  void OnSalvagePressed();
  void OnEvolvePressed() { OpenHeroPopup(true); }
  void OnUpgradePressed() { OpenHeroPopup(false); }
  void OnShardsPressed();
  void OnIapPressed();
  void OnStrongerPressed();

  void OnHeroUnlocked();  // he leaps out of a white light
  void Leap();
  void Land();
  void Shake(float duration, float strength = 40, int vibrato = 40);  // shakes the whole panel, while it is shown

  void Awake() override;
  void Activate() override;
  void Deactivate() override;
  RECORD_OF(HeroPanel, CustomPanel, changes, hall, heroName, rarity, level, rarityBg, rarityColors, stars, attack,
            health, ulti, ultiName, salvage, stronger, starInfo, leftArrow, rightArrow, unlockedButtons, lockedButtons,
            evolveButton, select, selected, starReady, levelReady, unlock, buy, heroCards, celebration)
  ACTIONS(HeroPanel, OnArrowPressed, OnSelectPressed, OnSalvagePressed, OnEvolvePressed, OnUpgradePressed,
          OnShardsPressed, OnIapPressed, OnStrongerPressed, Leap, Land)

 private:
  Hero& ActiveHero() const;
  void SortCards();
  void UpdateVisuals();  // shows everything as the records have it
  void ShowWho(const Hero& hero);
  void ShowStronger(const Hero& hero);
  void UpdateStarInfoVisuals(const Hero& hero);
  void ToggleAvailabilityVisuals(const Hero& hero);
  engine::Task<> OpenHeroPopup(bool isEvolve);

  HeroType activeHeroType = HeroType::Dived, shown = HeroType::Placeholder;
  engine::List<HeroType> cards;  // the roster as it is listed
  int currentStarPage = 0;
  engine::Tween shakeTween;
  bool isCovered = false;  // by a popup in which he grows: changed values run here afterwards
};
