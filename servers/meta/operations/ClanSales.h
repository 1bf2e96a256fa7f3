#pragma once

struct ServedPlayer;

// What else they do stands in ServedClan.
namespace ClanSales {

// As many as one clan has sales, whichever he is in.
bool HasGiftLeft(const ServedPlayer& player);

} // namespace ClanSales
