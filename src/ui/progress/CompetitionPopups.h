#pragma once

#include "meta/messages/CompetitionRecords.h"
#include "progression/competitions/CompetitionData.h"
#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class AsynchronousImage;
class CustomText;
class RewardView;

struct CompetitionPopupViewData : ParalaxPopupViewData {
    Data::CompetitionDataId competitionId;
    std::string name;
    const Reward* reward = nullptr; // may be missing
};

// How the player came out of a competition.
struct CompetitionResultPopupViewData : CompetitionPopupViewData {
    explicit CompetitionResultPopupViewData(const Meta::CompetitionFinished& finished);

    int position = 0;
    int points = 0;
    std::string scheduleVersion; // by which the server tells its runs apart
};

// Tells of a competition, and leads to it.
class CompetitionPopup : public ParallaxPopup {
    REFLECTED(CompetitionPopup)

protected:
    void OnDataSet() override;
    void OnButtonClick() override;
    virtual std::string GetButtonLabelString(const CompetitionUISettings& look) const;
    virtual std::string GetSubtitleString(const CompetitionUISettings& look) const;
    virtual std::string GetDescriptionString(const CompetitionUISettings& look) const;

private:
    CustomText* _titleLabel = nullptr;
    CustomText* _subtitleLabel = nullptr;
    CustomText* _descriptionLabel = nullptr;
    CustomText* _buttonLabel = nullptr;
    AsynchronousImage* _iconImage = nullptr;
    AsynchronousImage* _titleImage = nullptr; // in place of the title, where there is a picture of it
    RewardView* _rewardView = nullptr;
};

// The end of a competition. However the player closes it, his reward is claimed first; with another screen it goes as
// it is, and comes again.
template <class Popup>
class CompetitionEnd : public Popup {
public:
    void Close(bool immediately) override;

protected:
    void OnDataSet() override;
    bool IsOver() const override;

private:
    bool _isClaimed = false;
};

class CompetitionResultPopup : public CompetitionEnd<CompetitionPopup> {
    REFLECTED(CompetitionResultPopup)

protected:
    void OnDataSet() override;
    std::string_view TimerFormatString() const override { return "competition_endwindow_next_timer"; }
    void OnButtonClick() override { Close(false); }
    void OnCloseButtonClick() override { Close(false); }
    std::string GetButtonLabelString(const CompetitionUISettings& look) const override;
    std::string GetSubtitleString(const CompetitionUISettings& look) const override;
    std::string GetDescriptionString(const CompetitionUISettings& look) const override;
};

// One that says the same whatever the place, for competitions that want it in place of the usual one.
class CompetitionResultSimplePopupMessage : public CompetitionEnd<SimplePopupMessage> {
    REFLECTED(CompetitionResultSimplePopupMessage)
};

} // namespace Game::UI
