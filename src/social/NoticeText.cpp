/*
 * Turns a stored notice into the words, picture and button of one row. Of reads the notice's JSON
 * content into Content, works out who it is about, and picks the rest by the notice's code, with
 * Who, Gains and the two sentence builders as helpers. Nothing is kept between calls, so the
 * caller can call it again at any time to get a fresh age or a changed button. The isNew mark is
 * left for the caller to set.
 */
#include "social/NoticeText.h"

#include "base/Texts.h"
#include "player/GameContentText.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

/// The fields of all kinds of notices together.
struct Content {
    // A kind of notice needs only some of these. The empty and zero defaults count as "not given"
    // in Who and Gains.
    std::string from, username, title, title_key;
    int rank = 0, billets = 0, pieces = 0;

    VORLANE_RECORD(from, username, title, title_key, rank, billets, pieces)
};

// "from" wins over "username"; if both are empty, the text speaks of "Un ami", so that no sentence
// starts with a gap.
std::string Who(const Content& content) {
    if (!content.from.empty()) return content.from;
    return content.username.empty() ? Texts::Get("Friends_SomeFriend", "Un ami") : content.username;
}

// With 3 billets and 50 pieces the French text is "3 billets + 50 pièces". Amounts of zero or less
// are left out, and if both are, the result is empty, which the callers use to choose a sentence
// without gains.
std::string Gains(const Content& content) {
    std::string gains;
    if (content.billets > 0) gains = Texts::Get("Content_Bills", "{0} billets", {GameUi::GroupDigits(content.billets)});
    if (content.pieces > 0)
        gains += (gains.empty() ? "" : " + ") +
                 Texts::Get("Content_Coins", "{0} pièces", {GameUi::GroupDigits(content.pieces)});
    return gains;
}

std::string TournamentEnd(const Content& content) {
    const std::string title = GameContentText::Translate(content.title, content.title_key), gains = Gains(content);
    const std::string place = content.rank == 1 ? Texts::Get("Tournament_First", "1er")
                                                : Texts::Get("Tournament_Nth", "{0}e", {content.rank});
    if (gains.empty()) return Texts::Get("Notif_TournamentRank", "Tournoi « {0} » : tu finis {1} !", {title, place});
    return Texts::Get("Notif_TournamentReward", "Tournoi « {0} » : tu finis {1} et gagnes {2} !",
                      {title, place, gains});
}

// The title comes from the notice's subject, not from the content as in TournamentEnd; only its
// translation key is read from the content.
std::string RewardReady(const std::string& subject, const Content& content) {
    const std::string title = GameContentText::Translate(subject, content.title_key), gains = Gains(content);
    if (gains.empty()) return Texts::Get("Notif_RewardReadyPlain", "{0} : ta récompense t'attend.", {title});
    return Texts::Get("Notif_RewardReady", "{0} : {1} pour toi !", {title, gains});
}

}  // namespace

std::string NoticeText::Ago(double seconds) {
    constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
    // Fractions are dropped here and again by the divisions, so ages round down: 59.9 s is still
    // "À l'instant", 7199 s is 1 h and 90000 s is 1 day. A negative age, as when two clocks
    // differ, also falls under the first case.
    const int passed = int(seconds);
    if (passed < minute) return Texts::Get("Notif_Now", "À l'instant");
    if (passed < hour) return Texts::Get("Notif_Minutes", "Il y a {0} min", {passed / minute});
    if (passed < day) return Texts::Get("Notif_Hours", "Il y a {0} h", {passed / hour});
    return Texts::Get("Notif_Days", "Il y a {0} j", {passed / day});
}

NoticeText NoticeText::Of(const Notice& notice, double age, bool isOpen) {
    // Content that can't be parsed becomes an empty record, so the notice still gets a sentence,
    // for example with "Un ami" as the name.
    const auto content = FromJson<Content>(notice.content).value_or(Content());
    const std::string who = Who(content);
    NoticeText text{.ago = Ago(age)};
    const auto show = [&text](std::string message, const char* picture) {
        text.message = std::move(message), text.picture = picture;
    };
    // Action and caption are set together. A notice that never gets here keeps Action::None and an
    // empty caption, and the empty caption is what tells the row to have no button.
    const auto addButton = [&text](Action action, std::string caption) {
        text.action = action, text.button = std::move(caption);
    };
    switch (NoticeCode(notice.code)) {
        case NoticeCode::Challenge:
            // The same notice changes its text and button once the challenge is no longer open.
            // NotificationsWindow calls Of every second, so the change appears while the row is on
            // display.
            if (isOpen) {
                show(Texts::Get("Notif_Challenge", "{0} te défie !", {who}), "Online/challenge");
                addButton(Action::Accept, Texts::Get("Friends_Accept", "ACCEPTER"));
            } else {
                show(Texts::Get("Notif_ChallengeMissed", "Défi manqué de {0}.", {who}), "Online/challenge");
                addButton(Action::OpenFriends, Texts::Get("Friends_Challenge", "DÉFIER"));
            }
            break;
        case NoticeCode::ChallengeDeclined:
            show(Texts::Get("Friends_Declined", "{0} a refusé le défi.", {who}), "Online/challenge");
            break;
        case NoticeCode::TournamentEnded: show(TournamentEnd(content), "Home/mode_tournament"); break;
        case NoticeCode::RewardReady: show(RewardReady(notice.subject, content), "daily_reward"); break;
        case NoticeCode::FriendRequest:
            show(Texts::Get("Notif_FriendRequest", "{0} veut devenir ton ami.", {who}), "Online/friend_request");
            addButton(Action::OpenFriends, Texts::Get("Notif_See", "VOIR"));
            break;
        case NoticeCode::FriendJoined:
        case NoticeCode::FriendAccepted:
            show(Texts::Get("Notif_FriendAccepted", "{0} a accepté ta demande d'ami.", {who}), "Home/mode_friends");
            addButton(Action::OpenFriends, Texts::Get("Friends_Challenge", "DÉFIER"));
            break;
    }
    return text;
}

}  // namespace Vorlane
