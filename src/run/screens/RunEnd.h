#pragma once

// What a run comes to, once: rewards, progress, quests, analytics, saving, and the screen that shows it. Whatever of
// that fails, the rest happens, and the player gets home.
namespace RunEnd {

void EndGame(bool success, bool canceled);  // won, given up, or neither: lost
void Decline();                             // one that was interrupted, and that the player doesn't go on with

}  // namespace RunEnd
