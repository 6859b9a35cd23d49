/*
 * Shows one of two legal texts in a scrolling column: how to delete an account if the window's
 * subject is "deletion", otherwise the privacy policy. Build joins the page's text with a closing
 * help paragraph, splits it at the line breaks and makes one label for each line. The page is
 * complete without the server; NameContact then asks for the contact address and, if there is one,
 * rewrites the last line to name it.
 */
#include "social/LegalWindow.h"

#include "backend/Backend.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "protocol/KeptData.h"
#include "ui/FadingListEdge.h"
#include "ui/GameUi.h"

namespace Vorlane {
namespace {

// The layout is part of the text: Build makes a heading of each line that follows an empty one, so
// a translation must keep the empty lines. The placeholders take the periods from KeptData in the
// order listed at the end: years for {0}, days for {1} and {2}.
std::string PrivacyText() {
    return Texts::Get("Legal_PrivacyPage",
                      "Ce que le jeu garde de toi\n"
                      "Ton pseudo, ton club, tes cartes, tes monnaies, tes résultats et tes amis, pour que tu les "
                      "retrouves. Ton adresse email ou ton compte Google, seulement si tu les ajoutes. Ton mot de "
                      "passe n'est jamais gardé en clair.\n"
                      "\n"
                      "Ce que les autres voient\n"
                      "Ton pseudo, ton club, ta photo et ton classement. Tes adversaires voient aussi tes cartes ; "
                      "tes amis voient quand tu es en ligne.\n"
                      "\n"
                      "Où cela se trouve\n"
                      "Sur ce téléphone et sur le serveur du jeu. Ta photo est chez Google. Les téléphones de tes "
                      "adversaires en gardent une copie, et l'effacent s'ils ne l'ont pas montrée pendant 90 jours.\n"
                      "\n"
                      "Combien de temps\n"
                      "Ton compte est supprimé après {0} ans sans visite. S'il n'a servi qu'un seul jour, sans finir "
                      "un match, et n'a ni email ni Google, il l'est au plus tard après {1} jours.\n"
                      "\n"
                      "Statistiques et pannes\n"
                      "Comment le jeu est utilisé et où il s'arrête par erreur, sans ton nom ni ce que tu écris, "
                      "pendant {2} jours. Tu peux le refuser dans les paramètres, sous Confidentialité.\n"
                      "\n"
                      "Tes choix\n"
                      "Tu peux supprimer ton compte à tout moment depuis ton profil.",
                      {KeptData::AccountYears, KeptData::UsedOnceDays, KeptData::StatisticsDays});
}

std::string DeletionText() {
    return Texts::Get("Legal_DeletePage",
                      "Supprimer ton compte\n"
                      "Ouvre ton profil et choisis « Supprimer mon compte ». La suppression est immédiate.\n"
                      "\n"
                      "Ce qui est effacé\n"
                      "Tes cartes, ta progression, tes monnaies, ton classement, tes amis, ton adresse email et le "
                      "lien avec Google. Tes anciens matchs restent chez tes adversaires, sans ton nom. Le serveur "
                      "garde chaque résultat une semaine, avec ton nom.\n"
                      "\n"
                      "Tu as changé de téléphone ?\n"
                      "Connecte-toi d'abord avec ton pseudo ou ton email, puis supprime le compte de la même façon.");
}

/// Whom to write to with a question, or when the deletion in the game fails.
std::string HelpText(bool deletion, const std::string& contact) {
    // Without a contact, the text points to the game's store page instead. Each variant is a
    // heading, a line break and an answer on a single line. NameContact depends on this: it
    // replaces only the last line, so the answer must not be split, and both variants for a
    // subject need the same heading.
    if (!deletion && contact.empty())
        return Texts::Get(
            "Legal_PrivacyByStore",
            "Une question ?\nÉcris-nous : notre adresse est sur la page du jeu, là où tu l'as téléchargé.");
    if (!deletion) return Texts::Get("Legal_PrivacyByMail", "Une question ?\nÉcris à {0}.", {contact});
    if (contact.empty())
        return Texts::Get(
            "Legal_DeleteByStore",
            "Ça ne marche pas ?\nÉcris-nous en donnant ton pseudo : notre adresse est sur la page du jeu, "
            "là où tu l'as téléchargé.");
    return Texts::Get(
        "Legal_DeleteByMail",
        "Ça ne marche pas ?\nÉcris à {0} en donnant ton pseudo, depuis l'adresse email de ton compte. Nous "
        "le supprimerons pour toi. S'il n'a pas d'adresse, il ne peut être supprimé que dans le jeu.",
        {contact});
}

}  // namespace

Window::Frame LegalWindow::GetFrame() const {
    // Any subject other than "deletion" gets the privacy policy. Build and NameContact make the
    // same comparison, so that title, text and last line belong together.
    const std::string title = Subject() == "deletion" ? Texts::Get("Legal_Delete", "Demande de suppression")
                                                      : Texts::Get("Legal_Privacy", "Politique de confidentialité");
    return {.title = ToUpper(title), .size = {1500, 860}};
}

void LegalWindow::Build(Rect& page) {
    ScrollView& view = Ui::Scroll(page, "Défilement");
    FadingListEdge::Add(view);
    auto& lines = view.content->AddSibling<LinearGroup>();
    lines.controlWidth = lines.controlHeight = lines.fitHeight = true;
    const bool deletion = Subject() == "deletion";
    bool heading = true;  // the first line and each line after an empty one are headings
    Ref<Label> last;
    // The two line breaks put exactly one empty line before the help paragraph, which makes its
    // first line a heading. The contact isn't known yet, so the variant without one is used here.
    for (const std::string& line :
         Split((deletion ? DeletionText() : PrivacyText()) + "\n\n" + HelpText(deletion, ""), '\n')) {
        Label& label = GameUi::Text(*view.content, "Ligne",
                                    {.text = line.empty() ? " " : line,
                                     .size = heading ? 44.0f : 38.0f,
                                     .color = heading ? GameUi::LinkColor : Color::White,
                                     .align = Align::Left,
                                     .wrap = true,
                                     .bold = heading,
                                     .ellipsis = true});  // full lines, so that all paragraphs are equally wide
        label.Restyle([](TextStyle& style) { style.smallest = 0; });
        // For "A", "b", "", "C" this gives a heading, plain text, an empty line and a heading
        // again: A clears the flag, and the empty line sets it for C.
        heading = line.empty();
        // Ends up as the label with the help paragraph's answer, the one that NameContact may
        // rewrite.
        last = label;
    }
    NameContact(last);
}

Task<> LegalWindow::NameContact(Ref<Label> line) {
    // The page can be read while this waits. If the call fails or the reply has no contact, the
    // line keeps its reference to the store page.
    const auto reply = co_await Backend::Call<AccountInfo>("account_read");
    if (reply && !reply->contact.empty())
        line->SetText(Split(HelpText(Subject() == "deletion", reply->contact), '\n').back());
}

}  // namespace Vorlane
