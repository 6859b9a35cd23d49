/*
 * Simulates phones that share one cloud save. Each SavePhone runs a PlayerSave in its own
 * temporary Folder, and Sync passes copies between it and a Cloud. A profile must exist, from
 * Begin or a sync, before Profile or Play is used.
 */
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "base/Hash.h"
#include "save/PlayerSave.h"

namespace Vorlane {

/// A temporary folder, deleted after the test.
struct Folder {
    Folder() : path(std::filesystem::temp_directory_path() / ("vorlane-save-" + NewGuid())) {
        std::filesystem::create_directories(path);
    }
    // A copy's destructor would delete the folder while the original still uses it.
    Folder(const Folder&) = delete;
    ~Folder() { std::filesystem::remove_all(path); }

    const std::filesystem::path path;
};

/// The cloud save of one account.
struct Cloud {
    std::optional<CloudProfile> copy;
};

struct SavePhone {
    SavePhone() {
        Restart();
        save->SwitchToAccount("anna");
    }

    ProfileData& Profile() { return *save->Data().savedProfiles; }
    void Play(int goals, int opponent) {
        ProfileData& profile = Profile();
        ++profile.stats.NbrPlayerGames;
        ++profile.stats.NbrWin;
        profile.stats.NbrGoalsScored += goals;
        profile.squad.AddXp(opponent, 100);
        profile.AddToHistory({profile.idEquipe, goals, opponent, 0});
        save->Write();
    }
    // Continues from what is on disk, as after closing the app.
    void Restart() {
        save = std::make_unique<PlayerSave>(folder.path);
        save->Load();
    }
    enum Answer { Arrives, Lost };
    void Sync(Cloud& cloud, Answer answer = Arrives) {
        if (!save->MergeCloud(cloud.copy)) return;
        // The cloud stores the copy even if the answer is Lost; just the confirmation is left out.
        cloud.copy = save->PrepareUpload();
        if (answer == Arrives) save->ConfirmUpload(*cloud.copy);
    }

    // Declared before save, so it is destroyed after it and outlives the PlayerSave that uses its
    // path.
    Folder folder;
    std::unique_ptr<PlayerSave> save;
};

inline void Begin(SavePhone& phone) {
    phone.save->Data().savedProfiles.emplace().nickname = "Zoé";
    phone.Profile().ChooseTeam(3);
    phone.save->Write();
}

}  // namespace Vorlane
