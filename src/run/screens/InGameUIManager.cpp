#include "run/screens/InGameUIManager.h"

engine::Static<engine::Ref<InGameUIManager>> InGameUIManager::instance;
