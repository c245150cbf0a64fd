#include "menu/settings/CommunityButton.h"

#include "engine/core/SceneObject.h"
#include "menu/settings/Links.h"

COMPONENT(CommunityButton);

void CommunityButton::Awake() { Object().SetActive(Links::IsThere(Links::Community())); }
