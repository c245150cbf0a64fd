#pragma once

// Ends a run, once: rewards, progress, quests, analytics, saving, and the results. If one of them fails, the others
// still happen, and the player gets home.
namespace RunEnd {

void EndGame(bool success, bool canceled);  // neither won nor given up means lost
void Decline();                             // ends a stored run that the player doesn't want to continue

}  // namespace RunEnd
