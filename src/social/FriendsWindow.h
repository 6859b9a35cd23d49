#pragma once
#include <string>
#include <vector>

#include "player/FriendsService.h"
#include "ui/List.h"
#include "ui/Window.h"

namespace Vorlane {

/// "friends": the friends list with challenges, friend requests, and a field to add somebody by name.
class FriendsWindow : public Window {
public:
    /// Requests first, then friends who are online, then the others. Blocked players are left out.
    static std::vector<FriendEntry> Sorted(std::vector<FriendEntry> friends);

private:
    Frame GetFrame() const override { return {.form = Form::Page}; }
    void OnStarted() override;
    void OnFrame() override { RebuildOnResize(); }
    void Build(Rect& page) override;
    void AddNameForm(Rect& page, bool tall);
    void AddRow(Rect& cell, const FriendEntry& entry);
    void AddPicture(Component& row, const FriendEntry& entry);
    void AddButtons(Rect& row, const FriendEntry& entry);

    void HandleFriendsChanged();
    void ShowEmptyNote();
    Task<Reply<std::vector<FriendEntry>>> Load();
    Task<> RefreshRegularly();

    Task<> Add();
    Task<> Accept(std::string id, Ref<Button> button);
    Task<> Challenge(std::string id, std::string name, Ref<Button> button);
    void PressSecond(const FriendEntry& entry, Button& button);
    Task<> Remove(std::string id, Ref<Button> button);
    Task<> EndConfirmation(int number);
    void RefreshRow(const std::string& id);

    Ref<List<FriendEntry>> list;
    Ref<Rect> emptyNote;
    Ref<InputField> name;
    Ref<Button> add;
    std::string typed;        // kept when the window is rebuilt
    std::string shown;        // the displayed list, as JSON
    std::string highlighted;  // id of the user whose main button is golden
    std::string confirming;   // id of the friend whom the next tap removes
    int confirmations = 0;    // asked for so far, so that an old timeout can't end a newer one
};

}  // namespace Vorlane
