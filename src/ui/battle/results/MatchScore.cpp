/*
 * Puts the result over the battle: a title, the two scores where they mean something, and a line
 * below that tells what decided the match. Each public Show method first tries to show the scores,
 * because the title's height depends on whether they are there. The private Show then writes the
 * title and fills the line below with Decision. Callers with something better to say replace that
 * line afterwards, so their SetSubstring must follow Show. Hide clears it all and raises the event
 * on which MatchResultAnimatedHeader takes over.
 */
#include "ui/battle/results/MatchScore.h"

#include "battle/events/NewYearControl.h"
#include "battle/events/NewYearDeathmatch.h"
#include "battle/rules/TeamDeathmatchGameLogic.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "content/battle/MissionType.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "engine/world/World.h"
#include "ui/framework/UIManager.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(MatchScore::Title, Engine::NoBase, FIELD(root), FIELD(label), FIELD(substring))
REFLECT(MatchScore::MatchScoreElement, Engine::NoBase, FIELD(root), FIELD(allyDigits), FIELD(enemyDigits))
REFLECT(MatchScore, Engine::Component, FIELD(_victoryResult), FIELD(_defeatResult), FIELD(_victoryMatchScore),
        FIELD(_defeatMatchScore), FIELD(_victoryFontSize), FIELD(_tutorialEndFontSize),
        FIELD(_zombieModeLoseWaveFontSize), FIELD(_heightWithoutScore), FIELD(_substringHeight),
        FIELD(_substringHeightBelowScore))

namespace {

const Engine::WorldLocal<Engine::Event<>> matchResultEffectHidden;

// That was reached among the zombies; 0 elsewhere.
int Floor() {
    // The cast also gives null where there are no rules at all, so that counts as 0 too.
    const auto* zombies = dynamic_cast<const ZombieModeGameLogic*>(BattleManager::Instance()->GameLogic());
    return zombies ? zombies->Wave() : 0;
}

// Tells whether zombies won by time or by beating everybody: one member of GANG who is active and
// capable is enough.
bool DoesAnybodyStand(const BattleManager& battle) {
    return std::ranges::any_of(battle.Characters(), [](const Character* character) {
        return character->Team() == TeamId::GANG && character->battleLogic->sync.isActiveAvatar &&
               character->Health()->IsCapable();
    });
}

// For those who were beaten by nobody else.
std::string AfterTime(std::string result) {
    return TextsManager::GetText("gamescreen_time_up") + "\n" + std::move(result);
}

// And not by points.
bool IsEndedByTime(const BattleManager& battle) {
    // With a win score of 50, 48 to 45 at no time left was ended by time, but 50 to 45 was won by
    // points. Rules without team scores need only the time to be over.
    const AbstractGameLogic* rules = battle.GameLogic();
    const auto* teams = dynamic_cast<const TeamScoresGameLogic*>(rules);
    return rules && rules->HasScores() && battle.RemainingTime() <= GameTime() &&
           (!teams || std::max(teams->GangScore(), teams->SwatScore()) < teams->WinScore());
}

// When the time was over, the rules of overtime decided.
const char* DecisionByTime(const BattleManager& battle) {
    // Null for rules without team scores. Then every test below fails and the plain text for time
    // is the answer.
    const auto* rules = dynamic_cast<const TeamScoresGameLogic*>(battle.GameLogic());
    const bool isEven = rules && rules->GangScore() == rules->SwatScore();
    // One second of tolerance: with a duration of 300, a finish at 300.5 is still the regular end,
    // one at 302 means overtime.
    const bool hadOvertime = rules && battle.FinishTime > GameTime::Seconds(rules->GameDuration() + 1);
    const auto* fight = dynamic_cast<const DeathmatchGameLogic*>(rules);
    const bool isWithPresent = dynamic_cast<const DeathmatchNY2022GameLogic*>(fight);
    // Equal scores are checked first, so the later answers for this mode deal with unequal ones
    // only.
    if (fight && isEven)
        return isWithPresent ? "gamescreen_overtime_last_present" : "gamescreen_overtime_last_holder";
    if (fight && !isWithPresent && fight->IsWonWithMoneyCase())
        return "gamescreen_case_held";
    // The limit is on the same clock as FinishTime. With a duration of 300 and a limit of 360, a
    // finish at 300 is time up, at 360 overtime up, and at 340 the case or present was lost before
    // the limit.
    if (fight)
        return !hadOvertime                                                     ? "gamescreen_time_up"
               : battle.FinishTime >= GameTime::Seconds(fight->OvertimeLimit()) ? "gamescreen_overtime_up"
               : isWithPresent                                                  ? "gamescreen_overtime_present_lost"
                                                                                : "gamescreen_overtime_case_lost";
    // Of the remaining modes only team deathmatch has texts of its own for overtime.
    if (!hadOvertime || !dynamic_cast<const TeamDeathmatchGameLogic*>(rules))
        return "gamescreen_time_up";
    return isEven ? "gamescreen_overtime_drawn" : "gamescreen_overtime_elimination";
}

} // namespace

Engine::Event<>& MatchScore::OnMatchResultEffectHidden() {
    return *matchResultEffectHidden;
}

// Control modes always get an answer, from who won. Other modes get one only if time ended the
// match, and without a battle the result is empty.
std::string MatchScore::Decision() {
    const BattleManager* battle = BattleManager::Instance();
    const auto* rules = battle ? dynamic_cast<const ControlGameLogic*>(battle->GameLogic()) : nullptr;
    if (!rules)
        return battle && IsEndedByTime(*battle) ? TextsManager::GetText(DecisionByTime(*battle)) : std::string();
    // In these modes a win of SWAT is taken to mean that time ran out; any other outcome counts as
    // the point held, or the rockets launched.
    const bool isTimeUp = battle->WinnerTeam == TeamId::SWAT;
    // This is a kind of control mode too, so it has to be asked before the general texts. Both of
    // its texts take the number launched, then the target.
    if (const auto* rockets = dynamic_cast<const ControlNY2022GameLogic*>(rules))
        return TextsManager::GetTextFormat(isTimeUp ? "gamescreen_rockets_time_up" : "gamescreen_rockets_launched",
                                           rockets->CurrentRocketsLaunchAmount(),
                                           rockets->TargetTotalRocketsLaunchAmount());
    return TextsManager::GetText(!isTimeUp              ? "gamescreen_point_held"
                                 : rules->IsContested() ? "gamescreen_time_up" // that of the overtime
                                                        : "gamescreen_points_kept");
}

void MatchScore::Show(const Title& title, std::string text, int fontSize, bool isAboveScore) {
    if (UIManager::HasInstance())
        UIManager::Instance()->DisableNavigationElements();
    // A title with scores below stands at 0, one without them at its own height. The line below
    // the title shifts likewise.
    title.root->GetTransform().SetLocalPosition({0, isAboveScore ? 0 : _heightWithoutScore, 0});
    title.label->SetFontSize(fontSize);
    title.label->SetText(std::move(text));
    // Also written when empty, which removes the line of an earlier result.
    SetSubstring(title, Decision());
    if (title.substring)
        title.substring->GetTransform().SetLocalPosition(
            {0, isAboveScore ? _substringHeightBelowScore : _substringHeight, 0});
    SetObjectActive(true);
    title.root->SetActive(true);
}

void MatchScore::SetSubstring(const Title& title, std::string text) {
    if (title.substring)
        title.substring->SetText(std::move(text));
}

// The colours are swapped, not set, so a repeated call with the same value must do nothing or it
// would swap them back. Both pairs change together, whichever of them is shown later.
void MatchScore::SetOrangeFirst(bool value) {
    if (std::exchange(_isOrangeFirst, value) == value)
        return;
    for (const MatchScoreElement* scores : {&_victoryMatchScore, &_defeatMatchScore}) {
        const Engine::Color first = scores->allyDigits->GetColor();
        scores->allyDigits->SetColor(scores->enemyDigits->GetColor());
        scores->enemyDigits->SetColor(first);
    }
}

void MatchScore::ShowVictory(int allyScore, int enemyScore, bool useScores) {
    // Without useScores the digits are not touched at all.
    const bool hasScore = useScores && ShowMatchScore(_victoryMatchScore, allyScore, enemyScore);
    if (BattleManager::Instance()->MissionType() == MissionType::Tutorial)
        return Show(_victoryResult, TextsManager::GetText("tutorial_ended"), _tutorialEndFontSize, hasScore);
    Show(_victoryResult, TextsManager::GetText("VICTORY"), _victoryFontSize, hasScore);
    // After Show, which has just put the decision into the same line.
    if (const int floor = Floor(); floor > 0)
        SetSubstring(_victoryResult, TextsManager::GetTextFormat("zombie_hud_ingame_popup_floor_passed", floor));
}

void MatchScore::ShowDefeat(int allyScore, int enemyScore, bool useScores) {
    const bool hasScore = useScores && ShowMatchScore(_defeatMatchScore, allyScore, enemyScore);
    const int floor = Floor();
    // No floor means no zombies, so the plain defeat is enough.
    if (floor == 0)
        return Show(_defeatResult, TextsManager::GetText("DEFEAT"), _victoryFontSize, hasScore);
    // The current floor is the one they failed on: losing on floor 5 tells of 4 cleared.
    std::string cleared = TextsManager::GetTextFormat("zombie_matchstats_last_floor", floor - 1);
    // Somebody still stands, so time beat them: the title is the usual defeat, and the line below
    // puts the time before the floors. Otherwise the title itself names the floor, in its own font
    // size.
    if (DoesAnybodyStand(*BattleManager::Instance())) {
        Show(_defeatResult, TextsManager::GetText("DEFEAT"), _victoryFontSize, hasScore);
        return SetSubstring(_defeatResult, AfterTime(std::move(cleared)));
    }
    Show(_defeatResult, TextsManager::GetTextFormat("zombie_hud_ingame_popup_gameover", floor),
         _zombieModeLoseWaveFontSize, hasScore);
    SetSubstring(_defeatResult, std::move(cleared));
}

void MatchScore::ShowWinners(std::string names, int score, int othersScore, bool useScores) {
    ShowVictory(score, othersScore, useScores);
    // Asked for again, since the names replace the line in which Show had already put it. The
    // names come first, the decision on a line of its own.
    const std::string decision = Decision();
    SetSubstring(_victoryResult, decision.empty() ? names : names + "\n" + decision);
}

// Scores mean nothing here, so the title stands alone. A loser's line is built from the end: the
// place, the cause before it if there is one, and before both that time is up if he is still
// alive.
void MatchScore::ShowBattleRoyaleResult(bool isWinner, bool isAlive, int position, const std::string& cause) {
    if (isWinner) {
        ShowVictory(0, 0, false);
        SetSubstring(_victoryResult, TextsManager::GetText(isAlive ? "gamescreen_battle_royale_win_survive_desc"
                                                                   : "gamescreen_battle_royale_win_dead"));
    } else {
        ShowDefeat(0, 0, false);
        std::string place = TextsManager::GetTextFormat("gamescreen_battle_royale_lose", position);
        if (!cause.empty())
            place = cause + "\n" + place;
        SetSubstring(_defeatResult, isAlive ? AfterTime(std::move(place)) : std::move(place));
    }
}

void MatchScore::ShowFreeForAllResult(bool isWinner, std::string text) {
    if (isWinner)
        ShowVictory(0, 0, false);
    else
        ShowDefeat(0, 0, false);
    // Replaces the decision even if the text is empty.
    SetSubstring(isWinner ? _victoryResult : _defeatResult, std::move(text));
}

bool MatchScore::ShowMatchScore(const MatchScoreElement& element, int allyScore, int enemyScore) {
    const MissionType mission = BattleManager::Instance()->MissionType();
    // Returning before the digits are touched leaves the scores hidden, and the caller then places
    // the title as one that stands alone.
    if (mission == MissionType::Control || mission == MissionType::PointControlScoring)
        return false;
    element.allyDigits->SetText(std::to_string(allyScore));
    element.enemyDigits->SetText(std::to_string(enemyScore));
    element.root->SetActive(true);
    return true;
}

void MatchScore::Hide() {
    // Raised on every call, even if no result was up; the header ignores it as long as it has no
    // title.
    OnMatchResultEffectHidden().Raise();
    for (Engine::SceneObject* part :
         {_victoryResult.root, _defeatResult.root, _victoryMatchScore.root, _defeatMatchScore.root})
        part->SetActive(false);
    SetObjectActive(false);
}

} // namespace Game::UI
