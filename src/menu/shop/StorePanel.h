#pragma once
#include "engine/core/Static.h"
#include "menu/shop/ChestShopItem.h"
#include "ui/CustomPanel.h"
#include "ui/NewsBadge.h"
#include "ui/Pages.h"

// The menu's first panel: chests with gear, and on its second page those with shards of heroes.
class StorePanel final : public CustomPanel {
 public:
  static inline engine::Static<engine::Ref<StorePanel>> instance;  // of the present menu

  engine::Ref<Pages> pages;
  engine::List<engine::Ref<engine::Rect>> contents;  // of the pages, which scroll
  engine::Ref<ChestShopItem> silver, enchanted;
  engine::Ref<engine::SceneObject> heroStoreLock;  // lies over their tab until heroes have joined
  engine::Ref<NewsBadge> storeTabNotif, heroTabNotif;
  engine::AssetRef redCard;  // of the enchanted chest, where settings want it

  void GoToChests();  // with gear, wherever the player has scrolled to
  void TellWhenHeroesCome();
  void UpdateTabs(bool hasHeroNews, bool hasStoreNews);

  void ActivateTab(int index) override;  // 0 gear, 1 heroes
  void Awake() override;
  void Activate() override;
  void Deactivate() override;
  RECORD_OF(StorePanel, CustomPanel, pages, contents, silver, enchanted, heroStoreLock, storeTabNotif, heroTabNotif,
            redCard)
  ACTIONS(StorePanel, TellWhenHeroesCome)

 private:
  bool wasSeen = false;
};
