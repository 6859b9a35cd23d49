/*
 * Builds the words of the guide's lessons and chapter names. A lesson's enum value selects an
 * entry in one table, whose short name forms the key given to Texts::Get, together with the French
 * text of that entry. The draw lesson departs from this, since its body depends on what CardVideos
 * offers at the moment of the call. The functions keep no state of their own, so a caller that
 * wants the current text calls them again.
 */
#include "guide/LessonTexts.h"

#include "base/Texts.h"
#include "engine/World.h"
#include "player/CardVideos.h"

namespace Vorlane {
namespace {

// `name` is the middle part of the text keys and isn't shown to the player; `title` and `body` are
// the French texts that go along with these keys. A body may contain {0}, but then Body() must
// pass the value for it, as it does for Draw.
struct Lesson {
    const char *name, *title, *body;
};

// The order must match the values of TutorialLesson, because Find() uses the value as an index. A
// lesson inserted in the middle of the enum needs its entry at the same place here, or the lessons
// after it get their neighbour's text. Renaming an entry changes both of its keys, so texts stored
// under the old keys are no longer found.
constexpr Lesson Lessons[] = {
    {"Welcome", "BIENVENUE SUR LE TERRAIN !",
     "Découvre le jeu au fil des écrans. Chaque conseil apparaît là où il sert. Tu peux passer le guide à tout moment "
     "et le revoir dans les paramètres."},
    {"Home", "TON CLUB, TON ÉQUIPE",
     "La barre du bas ouvre Jouer, Cartes, Classement, Tactique, Collection et Boutique. Explore à ton rythme : chaque "
     "écran a ses propres conseils."},
    {"Rewards", "TES RESSOURCES ET CADEAUX",
     "La cloche signale tes récompenses et invitations. Les cadeaux du jour et la roue ont leur propre icône. Leurs "
     "gains sont séparés des essences du match."},
    {"Collection", "COMPOSE TON ÉQUIPE",
     "Les titulaires sont en haut. Ton équipe compte un gardien et quatre joueurs de champ. Touche une carte pour la "
     "lire ou modifier ton effectif."},
    {"Card", "FAIS PROGRESSER TES CARTES",
     "Lis le poste, les statistiques et le pouvoir avant de choisir ce joueur. Les cartes d’XP améliorent tes joueurs. "
     "Vérifie le coût avant toute amélioration."},
    {"Formation", "CHOISIS TA TACTIQUE",
     "Choisis une formation, puis touche deux joueurs de champ pour échanger leurs places. Le gardien reste à son "
     "poste."},
    {"Draw", "AGRANDIS TA COLLECTION",
     "Consulte les chances avant de tirer. Le ×10 garantit une Rare ou mieux ; la Légendaire arrive au plus tard à la "
     "50e carte. Les pubs donnent seulement des tirages ×1, {0} par jour."},
    {"Shop", "DONNE DU STYLE À TON CLUB",
     "Vérifie le prix et la monnaie avant de confirmer. Les stades, mascottes, cages et ballons équipés changent "
     "l’apparence du match. Aucun achat n’est demandé par ce guide."},
    {"Friends", "JOUE AVEC TES AMIS",
     "Choisis un ami et propose un défi. Les invitations arrivent dans les notifications. Les matchs entre amis ne "
     "changent pas ton classement."},
    {"Modes", "CHOISIS TON DÉFI",
     "Commence en Local contre l’ordinateur ou à deux sur le même téléphone. Le Classé fait évoluer ton rang. Les "
     "tournois ont leurs règles ; l’Aventure arrive bientôt."},
    {"Practice", "À TOI DE JOUER",
     "Choisis l’ordinateur ou deux joueurs, puis lance le match quand tu es prêt. Les gestes seront expliqués sur le "
     "terrain. Ce match ne compte pas au classement."},
    {"Select", "SÉLECTIONNE UN PION", "À ton tour, touche l’un de tes pions pour le sélectionner."},
    {"Shoot", "VISE ET RELÂCHE",
     "Glisse en arrière puis relâche : le pion part dans l’autre sens. Reviens dans son cercle pour annuler."},
    {"Pass", "CHERCHE UN COÉQUIPIER", "Vise un coéquipier, à mi-force ou moins : plus fort, le ballon lui échappe."},
    {"Essence", "GAGNE DES ESSENCES",
     "Les passes, interceptions et arrêts rapportent des essences. Leur réserve est près de la jauge de tour. Elles "
     "servent à activer tes pouvoirs."},
    {"Powers", "ACTIVE TES POUVOIRS",
     "Sélectionne un joueur à pouvoir, puis sa carte de pouvoir. Vérifie son coût en essences et choisis une cible si "
     "nécessaire. Aucun pouvoir n’est obligatoire pour suivre le guide."},
    {"Defence", "PROTÈGE TON BUT",
     "Place un défenseur entre le ballon et ton but. Le gardien tient sa position. Certaines parades et protections "
     "peuvent contrer un tir adverse."},
    {"Rules", "LE RYTHME DU MATCH",
     "Les équipes jouent à tour de rôle. « Passer » termine ton tour sans tirer. Le score et le temps sont en haut ; "
     "le menu permet de régler le jeu ou d’abandonner."},
    {"Finish", "TON AVENTURE DE CLUB COMMENCE !",
     "À toi de jouer : continue ton match. Les conseils des autres écrans apparaîtront quand tu les ouvriras. Tu peux "
     "revoir le guide depuis les paramètres."},
    {"Ranking", "SUIS TON CLASSEMENT",
     "Les matchs classés font évoluer ton Elo et ta division. Les matchs locaux et entre amis ne modifient pas ce "
     "classement."}};

// A plain index without a search: value 6 gives the seventh entry, "Draw". The value must lie
// within the table.
const Lesson& Find(TutorialLesson lesson) {
    return Lessons[size_t(lesson)];
}

}  // namespace

// The key is put together from the entry's name, so the "Draw" entry asks for Tutorial_Draw_Title.
std::string LessonTexts::Title(TutorialLesson lesson) {
    return Texts::Get(std::string("Tutorial_") + Find(lesson).name + "_Title", Find(lesson).title);
}

std::string LessonTexts::Body(TutorialLesson lesson) {
    const std::string key = std::string("Tutorial_") + Find(lesson).name + "_Body";
    // The other lessons have fixed bodies, so they leave here before CardVideos is asked.
    if (lesson != TutorialLesson::Draw) return Texts::Get(key, Find(lesson).body);
    // Asked again at each call, so the number in the text follows the current offer. There may be
    // no offer at all.
    const auto videos = The<CardVideos>().Offered();
    // mostToday replaces {0}: with 5, the French body ends in "5 par jour". A limit of 0 counts as
    // no offer, since the sentence would otherwise promise 0 draws a day.
    if (videos && videos->mostToday > 0) return Texts::Get(key, Find(lesson).body, {videos->mostToday});
    // This text has its own key because it leaves out the sentence about videos. A change to the
    // odds in the Draw entry has to be made here as well.
    return Texts::Get("Tutorial_Draw_NoVideos",
                      "Consulte les chances avant de tirer. Le ×10 garantit une Rare ou mieux ; la Légendaire arrive "
                      "au plus tard à la 50e carte.");
}

// Gives the name shown in the progress pill before the step numbers. Chapters may share a name, so
// it can't serve to identify one.
std::string LessonTexts::ChapterTitle(TutorialChapter chapter) {
    switch (chapter) {
        case TutorialChapter::Collection:
        case TutorialChapter::Card: return Texts::Get("Collection_Title", "COLLECTION");
        case TutorialChapter::Formation: return Texts::Get("Tutorial_ChapterFormation", "TACTIQUE");
        // The key says Cards but belongs to the Draw chapter; Card is handled above with the
        // collection.
        case TutorialChapter::Draw: return Texts::Get("Tutorial_ChapterCards", "CARTES");
        case TutorialChapter::Shop: return Texts::Get("Tutorial_ChapterShop", "BOUTIQUE");
        case TutorialChapter::Friends: return Texts::Get("Tutorial_ChapterFriends", "ENTRE AMIS");
        case TutorialChapter::Local: return Texts::Get("Tutorial_ChapterLocal", "MATCH LOCAL");
        case TutorialChapter::Match: return Texts::Get("Tutorial_ChapterMatch", "SUR LE TERRAIN");
        case TutorialChapter::Ranking: return Texts::Get("Tutorial_ChapterRanking", "CLASSEMENT");
        // Catches Navigation and whatever else has no case, so a new chapter is called ACCUEIL
        // until it gets a case of its own.
        default: return Texts::Get("Tutorial_ChapterHome", "ACCUEIL");
    }
}

}  // namespace Vorlane
