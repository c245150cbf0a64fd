#pragma once

// What the hero has for some seconds. `StateBonuses` says what each is worth; the game state's clock ends them.
enum class TimedBuff { DoubleDamage, DoubleXp, Berserk, Overcharged, OverchargedCooldown };

// The one way to begin one, also while it is running: then it ends that many seconds from now, and is worth no more.
void StartBuff(TimedBuff buff, float seconds);

constexpr float kPhoenixSeconds = 8;  // that the talent lets him hurry, as a run begins and when he gets up
