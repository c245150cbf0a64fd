#include <utility>

#include "engine/content/Template.h"
#include "engine/ui/Filling.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/heroes/HeroBonus.h"
#include "menu/heroes/HeroCard.h"
#include "menu/inbox/MailGame.h"
#include "menu/inbox/MessageViewHandler.h"
#include "menu/quests/QuestMenuItem.h"
#include "player/heroes/HeroesData.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"
#include "ui/items/RewardTile.h"
#include "ui/items/UIItem.h"

using namespace engine;

namespace {

// Lists reuse a few tiles, here for a read letter and then for a new one.
class UsedAgainTest : public MailGame {
 protected:
  UsedAgainTest() { GoHome(); }

  // What is seen of a tile, and how.
  static std::string Look(const SceneObject& tile, const std::string& place = "") {
    if (!tile.IsActive()) return "";
    std::string look = place + "/" + tile.Name();
    if (const auto* group = tile.Get<Group>()) look += fmt::format(" alpha {} grey {}", group->alpha, group->grey);
    if (const auto* graphic = tile.Get<Graphic>()) {
      if (!graphic->IsEnabled()) look += " hidden";
      const Color& color = graphic->color;
      look += fmt::format(" {:.2f} {:.2f} {:.2f} {:.2f}", color.r, color.g, color.b, color.a);
    }
    if (const auto* image = tile.Get<Image>()) look += " " + image->picture.Path();
    if (const auto* live = tile.Get<LivePicture>())
      look += fmt::format(" {}", static_cast<const void*>(live->sprite.get()));
    if (const auto* text = tile.Get<Text>()) look += " '" + text->Shown() + "'";
    look += "\n";
    for (int i = 0; i < tile.ChildCount(); i++) look += Look(*tile.Child(i), place + "/" + tile.Name());
    return look;
  }
  static Message Letter(bool isRead, bool hasReward, bool isClaimed) {
    auto letter = std::make_shared<brennet::Message>();
    letter->IsMessageRead = isRead;
    letter->Texts = {{"title", "News"}, {"content", "All is well"}};
    if (hasReward) letter->Rewards = {{.IsClaimable = !isClaimed, .IsClaimed = isClaimed}};
    return Message(letter);
  }
  static ItemPtr Piece(ItemRarity rarity, int subRarity, int archetype, bool isWorn = false) {
    const GearPtr piece = Gear::GetBaseSetItem(ItemSlot::Weapon, archetype);
    piece->rarity = rarity, piece->subRarity = subRarity, piece->equipped = isWorn;
    return piece;
  }
};

TEST_F(UsedAgainTest, ATileLooksLikeANewOne) {
  const auto& heroes = Saved<HeroesData>();
  heroes.GetHero(HeroType::Zada)->GainShards(ContextCategory::Null, 10);
  heroes.GetHero(HeroType::Zada)->TryStarUp();
  const Hero &own = *heroes.GetHero(HeroType::Zada), &other = *heroes.GetHero(HeroType::Zoz);
  const std::vector<Message> letters{Letter(false, true, false), Letter(true, true, false), Letter(true, true, true),
                                     Letter(true, false, false), Letter(false, false, false)};
  const std::vector<ItemPtr> items{Piece(ItemRarity::Common, 0, 0),
                                   Piece(ItemRarity::Epic, 2, 0, true),
                                   Piece(ItemRarity::Epic, 0, Gear::kEnchantedArchetype),
                                   std::make_shared<HeroShard>(HeroType::Zoz, HeroRarity::Master, 3),
                                   std::make_shared<Currency>(ItemType::Gold, 5),
                                   std::make_shared<Currency>(ItemType::Gold, 100'000),
                                   std::make_shared<Currency>(ItemType::Gem, 1)};
  const ItemPtr points = std::make_shared<EventProgressXp>(15, ProgressXpType::weeklyXp);
  const struct {
    const char* tile;
    int ways;
    std::function<void(SceneObject& tile, int way)> fill;
  } kinds[] = {
      {"popups/inbox-row", 5,
       [&](SceneObject& tile, int way) {
         tile.Need<MessageViewHandler>()->Init(letters[static_cast<size_t>(way)], &Inbox());
       }},
      {"kit/gear", 3,
       [&](SceneObject& tile, int way) {
         tile.Need<UIItem>()->InitializeItem(items[static_cast<size_t>(way)], true, true);
       }},
      {"kit/reward-item", 2 * 7,
       [&](SceneObject& tile, int way) {
         tile.Need<RewardTile>()->Show(items[static_cast<size_t>(way / 2)], way % 2 > 0);
       }},
      {"popups/quest-row", 5,
       [&](SceneObject& tile, int way) {
         const QuestLook looks[] = {
             {.kind = QuestType::KillEnemies, .rewards = {items[6]}, .state = QuestState::Ready},
             {.kind = CustomEventType::WalkXKm, .progress = 3, .target = 20'000, .rewards = {points, items[4]}},
             {.kind = CustomEventType::WatchXRewarded, .rewards = {items[6]}, .isAdvert = true},
             {.kind = CustomEventType::EarnXTierItem, .rewards = {points}, .state = QuestState::Claimed},
             {.kind = QuestType::Revive, .rewards = {items[4]}, .state = QuestState::Locked, .lock = "12"}};
         QuestLook look = looks[way];
         look.title = [way] { return "Quest " + std::to_string(way); };
         tile.Need<QuestMenuItem>()->Show(look, &items[static_cast<size_t>(way)]);
         tile.FindDescendant("invite")->SetActive(false);  // it breathes, and never looks the same
       }},
      {"popups/hero-bonus", 8,
       [&](SceneObject& tile, int way) {
         auto& bonus = *tile.Need<HeroBonus>();
         const Hero& hero = way < 4 ? own : other;
         way % 2 ? bonus.ShowLevels(hero, way % 4) : bonus.ShowStar(hero, way % 4, true);
       }},
      {"screens/hero-card", 3,
       [&](SceneObject& tile, int way) {
         auto& card = *tile.Need<HeroCard>();
         card.Initialize(heroes.AvailableHeroTypes()[way]);
         card.UpdateVisuals();
       }},
  };
  SceneObject* const canvas = SceneObject::Find("canvas");
  for (const auto& [path, ways, fill] : kinds) {
    const auto look = Assets::Load<Template>(path);
    const auto fillWith = [&](SceneObject& tile, int way) {
      FillAnew(tile, [&] { fill(tile, way); });
      StepSeconds(0.5);
    };
    for (int way = 0; way < ways; way++) {
      SceneObject& fresh = *look->Copy(canvas);
      fillWith(fresh, way);
      const std::string expected = Look(fresh);
      fresh.Destroy();
      for (int before = 0; before < ways; before++) {
        SceneObject& again = *look->Copy(canvas);
        fillWith(again, before);
        fillWith(again, way);
        EXPECT_EQ(Look(again), expected) << path << ", first " << before << ", then " << way;
        again.Destroy();
      }
    }
  }
}

}  // namespace
