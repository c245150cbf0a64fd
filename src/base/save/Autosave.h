#pragma once

// Called in each frame of the menu: whatever the player changes there is stored with the next one, so that neither a
// crash nor a killed process takes back what was fused, bought or given. A run stores itself at its pauses.
namespace Autosave {

void Look();  // written in SaveLoadManager.cpp

}  // namespace Autosave
