#pragma once

// What the hero came back by. Analytics get these numbers.
enum class RevivedBy { Advert, Token, Gems, ExtraLife };

// Lets a fallen hero stand up, with all his health or half of it.
void ReviveHero(bool withAllHealth, RevivedBy by);
