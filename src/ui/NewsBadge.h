#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

class CustomPanel;

// A kit/badge: something waits there. Of all that call the player where he is, the one whose turn comes first leads on
// in red; of equal ones the uppermost. The others are quiet dots.
class NewsBadge final : public engine::Component {
 public:
  using Needs = engine::Image;
  static constexpr int kNever = 1000;  // a panel just visited: always a quiet dot, even if nothing else calls

  engine::AssetRef leading, quiet;
  engine::Ref<engine::SceneObject> count;
  int turn = 0;  // order among badges, of which the first is red; 0: always red

  void Awake() override;
  void OnEnable() override;
  void LateUpdate() override;
  void OnDisable() override;
  RECORD(NewsBadge, leading, quiet, count, turn)

 private:
  bool IsBefore(const NewsBadge& other) const;
  engine::Ref<CustomPanel> panel;  // when empty, all panels show it
};
