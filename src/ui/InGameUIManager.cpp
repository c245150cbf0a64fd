#include "ui/InGameUIManager.h"

engine::Static<engine::Ref<InGameUIManager>> InGameUIManager::instance;
