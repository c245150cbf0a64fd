#pragma once

// What the component PowerupType holds; stored runs keep these numbers.
enum class PowerupKind : int { Gold = 1, Health, Magnet, Freeze, Berserk, DoubleDamage, DoubleXP };
