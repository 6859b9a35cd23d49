#pragma once
#include "save/Profile.h"
#include "ui/Window.h"

namespace Vorlane {

/// "profile": the player's name, club, rank, statistics and last matches, with the account's buttons below.
class ProfileWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;

    void Show();
    void ShowChanges();
    void AddIdentity(Rect& column, const ProfileData& profile);
    void AddStatistics(Rect& column, const StatRencontreData& statistics);
    void AddHistory(Rect& column, const std::vector<MatchData>& matches);
    void ShowPortrait();
    Task<> ShowPhoto(std::string url);
    void HandleAccountChanged();
    void ShowActions();
    void SignOut();
    Task<> ChangePhoto();
    void ShowDivision();
    void Refresh();
    Task<> RefreshDivision();

    Ref<Rect> content, division, actions;
    Ref<Image> portrait;
    Ref<ShapeMask> clip;  // of the portrait
    Ref<Button> photo;
    std::string shownProfile;  // as JSON
    bool unreachable = false;
    bool shownSecured = false;  // whether the buttons were built for a secured account
};

}  // namespace Vorlane
