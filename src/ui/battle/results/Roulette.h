#pragma once

#include "ui/battle/results/RouletteCircle.h"

#include <vector>

namespace Engine {
class Animator;
class Button;
class Graphic;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game {

class RouletteData;

namespace UI {

class CustomCanvasGroup;

// The wheels that turn one after the other once a match is over. The server has decided them all. Whoever shows them
// hands out the reward of each success and then lets them go on.
class Roulette : public Engine::Component {
    REFLECTED(Roulette)

public:
    // What stands around a wheel.
    struct CircleInfo {
        REFLECTED_RECORD(CircleInfo)

        void SetRarity(Meta::ItemRarity rarity) const;
        // Of this spin, or of the one that follows it.
        void SetValue(float chance, bool isOfNext) const;
        void ShowResult(bool isSuccess) const;
        // By the share of its time: a light runs round the wheel while its crate swells.
        void ShowWin(float share) const;
        void Reset() const;

        Engine::UIText* _title = nullptr;
        Engine::UIText* _chanceValue = nullptr;
        Engine::SceneObject* _ofNext = nullptr;
        std::vector<Engine::Graphic*> _backImages; // in the colour of the rarity
        Engine::SceneObject* _success = nullptr;
        Engine::SceneObject* _failure = nullptr;
        Engine::Graphic* _light = nullptr;
        Engine::RectTransform* _crate = nullptr;
        CustomCanvasGroup* _wheel = nullptr; // fainter while it is hidden
    };

    void ManadatoryInit();
    // The results of this run, one for each wheel. A second run follows an advertisement.
    void Init(const RouletteData& roulette, std::vector<Meta::RouletteResult> elements, bool isSecondRun);
    void StartRoullete();
    void Continue();
    void ResetRoulette();
    // A spin has come back.
    void AddBatteryCeil(int energy);
    void SetActive(bool isShown, bool immediately);
    // Where nothing is to be said of the club pass, the wheels have the whole width.
    void SetPosition(bool toCenter) const;
    // The club pass can be looked at from here on. A page that goes on by itself only tells of it.
    void OpenOffer() const;
    float FadeTime() const;
    bool IsBusy() const { return _isBusy; }

    void Awake() override;

    Engine::Event<int> onCircleDone; // with success
    Engine::Event<> onRouletteDone;

private:
    void Turn(std::size_t circle, float delay);
    void OnCircleDone(int index);
    void OnCircleIgnoreDone(int index);
    void OnBonusChance(const RouletteCircle& circle);
    void DimFrom(std::size_t circle) const; // that one and all behind it won't turn any more
    void OnAccountChanged();
    void OnClubPassButtonClick();
    void OnSkipButtonClick();
    void SetSkipShown(bool isShown) const;
    void ResetBattery(int energy) const;
    void ReportAttempt(const RouletteData& roulette, bool isSecondRun) const;
    Engine::Routine WinRoutine(std::size_t circle);
    Engine::Routine BatteryCeilRoutine(int energy, bool decrease);
    Engine::Routine RouletteDoneRoutine(float delay, int clubPassCircle);
    Engine::Routine ShowClubPassRoutine(int circle);
    Engine::Routine ShowClubPassImage();

    Engine::RectTransform* _root = nullptr;
    CustomCanvasGroup* _canvasGroup = nullptr;
    Engine::Animator* _animator = nullptr; // "Idle", and "Shift0" and so on once a wheel has won and the next one turns
    std::vector<RouletteCircle*> _circles;
    std::vector<CircleInfo> _circlesInfo;
    std::vector<Engine::UIImage*> _batteryCeils; // a spin each
    float _winTime = 1.5f, _doneDelay = 0;       // seconds
    Utils::AudioClipPlayer* _rouletteWinPlayer = nullptr;
    Utils::AudioClipPlayer* _rouletteLoosePlayer = nullptr;
    CustomCanvasGroup* _clubPassGroup = nullptr;
    Engine::SceneObject* _clubPassActiveGroup = nullptr;
    Engine::SceneObject* _clubPassInactiveGroup = nullptr;
    Engine::Button* _clubPassButton = nullptr;
    Engine::UIText* _clubPassBonusChanceValueLabel = nullptr;
    std::vector<Engine::Graphic*> _clubPassColorizedTextRarityGraphics;
    // Bursts over the wheel to which the club pass adds its bonus.
    Engine::RectTransform* _clubPassImageRoot = nullptr;
    CustomCanvasGroup* _clubPassImageGroup = nullptr;
    float _clubPassImageMoveTime = 0.8f;                // seconds
    Engine::AnimationCurve _clubPassImageSizeCurve;     // by the share of the time
    Engine::AnimationCurve _clubPassImageRotationCurve; // degrees, by the share of the time
    Utils::AudioClipPlayer* _clubPassImageAudioPlayer = nullptr;
    Engine::Button* _skipButton = nullptr;

    Engine::RoutineHandle _clubPassRoutine;
    std::vector<Meta::RouletteResult> _elements;
    int _lastDoneCircleIndex = -1;
    bool _isBusy = false;
    float _defaultPosition = 0;
};

} // namespace UI
} // namespace Game
