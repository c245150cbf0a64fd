#include "menu/settings/CommunityButton.h"

#include "menu/settings/Links.h"

COMPONENT(CommunityButton);

bool CommunityButton::IsThere() const { return AreOpen() && Links::IsThere(Links::Community()); }
