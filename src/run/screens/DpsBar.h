#pragma once
#include "engine/core/Component.h"
#include "engine/core/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "run/screens/SkillTile.h"

// What a skill did of all damage of a run; or an empty row.
class DpsBar final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> skill;  // all that is seen when there is one
  engine::Ref<engine::Image> barBg, fillBg;
  engine::Ref<SkillTile> tile;
  engine::Ref<engine::Text> skillName, amountText, percentageText;
  engine::Color evolveFill, darkFill, lightFill, darkBg, lightBg;  // dark and light rows take turns

  void Initialize(const GameEntity& spell, bool isDark, double damageOfSkill, double totalDamage);
  void InitializeEmpty(bool isDark);
  bool IsSkillInitialized() const { return skill->IsActive(); }
  engine::Tween AnimateBar();  // from nothing to what it did
  RECORD(DpsBar, skill, barBg, fillBg, tile, skillName, amountText, percentageText, evolveFill, darkFill, lightFill,
         darkBg, lightBg)

 private:
  void Show(float part);
  double damage = 0, share = 0;
};
