#pragma once

// How he came back; the numbers are told to analytics.
enum class RevivedBy { Advert, Token, Gems, ExtraLife };

// Puts a fallen hero back on his feet, with all his health or half of it.
void ReviveHero(bool withAllHealth, RevivedBy by);
