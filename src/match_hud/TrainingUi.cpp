/*
 * Keeps the drills' French texts in one table and looks each of them up through Texts under a key
 * built from the drill's name.
 */
#include "match_hud/TrainingUi.h"

#include "base/Texts.h"

namespace Vorlane::Match::Runtime {

namespace {

struct Lesson {
    // `name` isn't shown to the player: it is the end of the text keys, so changing it breaks the
    // link to their entries.
    const char *name, *title, *overview, *hint;
};

// Rows must follow the values of TrainingDrill, which serve as the index. A missing row would
// still compile and leave null pointers.
constexpr Lesson Lessons[TrainingUi::Drills] = {
    {"PassAndScore", "PASSE ET BUT", "Une passe, un bonus, un but.",
     "Fais une passe dosée à un partenaire, puis marque grâce au bonus de précision."},
    {"BankShot", "LE BON REBOND", "Une bordure, puis la cible dorée.",
     "Fais rebondir le ballon sur la bordure, puis atteins la cible dorée dans le même tir."},
    {"Intercept", "L’INTERCEPTION", "Ferme le couloir de l’attaque.",
     "Place ton défenseur dans le couloir du ballon. Passe ton tour pour déclencher l’attaque."},
    {"Parry", "LA PARADE", "Protège ton gardien avec Jengi.",
     "Active le sanctuaire de Jengi sur ton gardien, puis passe pour arrêter le tir adverse."},
    {"BypassShield", "TROUVE L’OUVERTURE", "Marque autour du bouclier adverse.",
     "Le défenseur adverse est protégé. Trouve un angle pour marquer sans toucher son bouclier."}};

const Lesson& Of(TrainingDrill drill) {
    return Lessons[int(drill)];
}

}  // namespace

std::string TrainingUi::Title(TrainingDrill drill) {
    // BankShot, for example, gives the key "Training_Title_BankShot".
    return Texts::Get(std::string("Training_Title_") + Of(drill).name, Of(drill).title);
}

std::string TrainingUi::Overview(TrainingDrill drill) {
    return Texts::Get(std::string("Training_Overview_") + Of(drill).name, Of(drill).overview);
}

std::string TrainingUi::Hint(TrainingDrill drill) {
    return Texts::Get(std::string("Training_Hint_") + Of(drill).name, Of(drill).hint);
}

}  // namespace Vorlane::Match::Runtime
