#pragma once
#include "menu/shell/TopMenu.h"

// The way to the community, if there is one.
class CommunityButton final : public LaterEntry {
 public:
  bool IsThere() const override;
};
