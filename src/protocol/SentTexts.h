#pragma once
#include <array>
#include <string_view>

namespace Vorlane {

/// A text from the server. It sends both: phones translate by the key, older ones by the French sentence.
struct SentText {
    const char *key, *french;
};

/// Phones also use this table for rewards that an older server has put into the inbox, so never change or remove a
/// sentence. What players read is in the text tables.
inline constexpr std::array SentTexts{
    SentText{"Content_CycleWelcome", "Bienvenue"},
    SentText{"Content_CycleProgression", "Progression"},
    SentText{"Content_CycleRecruitment", "Recrutement"},
    SentText{"Content_CycleDiscoveries", "Découvertes"},
    SentText{"Content_StarterTeam", "Ton équipe de départ"},
    SentText{"Content_WelcomePitch", "Bienvenue sur le terrain"},
    SentText{"Content_NdzimaClub", "Ndzima rejoint ton club"},
    SentText{"Content_ThreeWins", "Trois victoires en classé"},
    SentText{"Content_WelcomeGift", "Cadeau de bienvenue"},
    SentText{"Content_EarlySupport", "Merci d'être là depuis le début"},
    SentText{"Content_SevenDays", "Sept jours d'affilée"},
    SentText{"Content_ReturnTomorrow", "Reviens demain pour la suite"},
    SentText{"Content_WheelPrize", "Ton lot de la roue"},
    SentText{"Wheel_Title", "Lucky Wheel"},
    SentText{"Content_ExhibitionTitle", "Coupe des Premiers Champions"},
    SentText{"Content_ExhibitionDescription", "Tournoi d'exhibition · tes premiers pas vers le titre"},
    SentText{"Content_LeagueTitle", "Ligue de la semaine"},
};

/// A key that the table doesn't have fails to compile.
consteval SentText Sent(std::string_view key) {
    for (const SentText& text : SentTexts)
        if (key == text.key) return text;
    throw "no such text";
}

}  // namespace Vorlane
