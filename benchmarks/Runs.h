#pragma once

// Runs of a fresh player, without a window. Throws when one doesn't begin.
namespace Runs {

void Begin();
void AwaitScene();
void Play();  // once more

}  // namespace Runs
