#pragma once
#include "menu/shell/TopMenu.h"

// Opens the community's page; hidden if there is none.
class CommunityButton final : public LaterEntry {
 public:
  bool IsThere() const override;
};
