#pragma once

#include <string>

namespace Game {

// Asks the player to rate the game, when his moment has come (RateMeConfig), and thanks him for it.
class StoreReviewManager {
public:
    static void ShowRateMe();
    // As soon as nothing else is open, unless he leaves this screen first.
    static void AskHere();
    // Where the store has the game; a web page where there is none.
    static std::string RateMeUrl();

private:
    static void OnConfirmRatingClick(int rating, bool isUserWantedToGiveBadRating);
    static void OnFeedbackClick(int rating, const std::string& userInput);
    static void OnExitClick(int rating, bool isFromFeedback, const std::string& userInput);
};

} // namespace Game
