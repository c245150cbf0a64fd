#pragma once

// Runs of a fresh player, without a window. Throws when one doesn't begin.
namespace Runs {

void Prepare();  // the player, at home
void Begin(int stage = 0);
void BeginAlone(int stage = 0);  // nobody comes but whom we send
void AwaitScene();
void Play();  // once more

}  // namespace Runs
