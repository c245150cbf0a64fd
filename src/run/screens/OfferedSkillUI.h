#pragma once
#include "ecs/Contexts.h"
#include "engine/content/Action.h"
#include "engine/core/Tween.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "player/items/ItemKinds.h"
#include "run/screens/EvolveHint.h"
#include "run/screens/SkillTile.h"
#include "ui/CustomButton.h"
#include "ui/items/RewardTile.h"

// A card with a skill: what the skill is, what its next level brings, and how many levels the hero has then. Its
// movements are the template's: "appear", "choose", "dim" while another card is chosen, "star", "leave".
class OfferedSkillUI final : public engine::Component {
 public:
  engine::Ref<CustomButton> button;
  engine::Ref<engine::Group> contentGroup;  // everything that shows on the card
  engine::Ref<engine::Image> cardBg;
  engine::Ref<SkillTile> skillTile;
  engine::Ref<engine::Image> cardIcon;  // tells spells, passive skills and evolutions apart
  engine::Ref<engine::Image> holoBg;    // shimmers behind evolutions
  engine::Ref<engine::Text> skillName, skillDesc;
  engine::List<engine::Ref<engine::Image>> stars;
  engine::Ref<engine::Image> glowingStar;
  engine::Ref<engine::SceneObject> newBadge;  // no run of the player has had this skill yet
  engine::Ref<engine::SceneObject> evolveBadge, evolveLight;

  // The skills with which this one can fuse, and the button that explains how.
  engine::List<engine::Ref<EvolveHint>> evolveHints;
  engine::Ref<CustomButton> infoButton;
  engine::Ref<engine::SceneObject> evolveSkillInfo;  // the two spells of an evolution
  engine::Ref<engine::Image> firstEvolveSkillInfo, secondEvolveSkillInfo;

  engine::Ref<engine::SceneObject> skillHolder, goldHolder;  // a card from a chest may hold gold instead of a skill
  engine::Ref<RewardTile> goldReward;
  engine::Ref<engine::Text> goldText;

  engine::AssetRef starEmpty, starFilled;
  engine::AssetRef activeSkillCard, activeSkillIcon, passiveSkillCard, passiveSkillIcon, evolveSkillCard,
      evolveSkillIcon;

  ecs::EntityRef<GameEntity> gameEntity;  // the skill on the card

  // Levels count from 0. `bonus`: the card comes from a chest, and the hero has the level already.
  void SetSkillInfo(GameEntity& entity, int targetLevel, bool bonus);
  void SetGold(const std::shared_ptr<Currency>& gold);
  void SkillSelect();
  void OpenTooltip();
  engine::Sequence Movement(const char* name) const { return Need<engine::Timelines>()->Make(name); }
  engine::Sequence PlayStarAnimation();  // for the highest star that the hero gains

  RECORD(OfferedSkillUI, button, contentGroup, cardBg, skillTile, cardIcon, holoBg, skillName, skillDesc, stars,
         glowingStar, newBadge, evolveBadge, evolveLight, evolveHints, infoButton, evolveSkillInfo,
         firstEvolveSkillInfo, secondEvolveSkillInfo, skillHolder, goldHolder, goldReward, goldText, starEmpty,
         starFilled, activeSkillCard, activeSkillIcon, passiveSkillCard, passiveSkillIcon, evolveSkillCard,
         evolveSkillIcon)
  ACTIONS(OfferedSkillUI, SkillSelect, OpenTooltip)

 private:
  void SetStars(const GameEntity& skill, int targetLevel, int maxLevel, bool bonus);
  void ShowPartners(bool isShown);
  void ShowSources(bool isShown);
  engine::Ref<engine::Image> activeStar;  // the highest star that the hero gains
};
