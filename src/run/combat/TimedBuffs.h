#pragma once

// Buffs that the hero has for some seconds. `StateBonuses` says what each is worth; the game state's clock ends them.
enum class TimedBuff { DoubleDamage, DoubleXp, Berserk, Overcharged, OverchargedCooldown };

// Starts a buff. One that is running already ends that many seconds from now, and gets no stronger.
void StartBuff(TimedBuff buff, float seconds);

constexpr float kPhoenixSeconds = 8;  // how long the talent speeds the hero up, as a run begins and as he gets up again
