#pragma once
#include "engine/core/Component.h"

// The way to the community, hidden while there is none.
class CommunityButton final : public engine::Component {
 public:
  void Awake() override;
};
