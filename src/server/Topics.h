/*
 * Lets the code that fills the procedure table reach each topic's handlers through a single
 * function, so the handlers themselves can stay in unnamed namespaces.
 */
#pragma once
// Each function adds the procedures of one file to the table.

namespace Vorlane {

// The declaration is enough for the references below, so this header needs no include.
class Procedures;

void AddSessions(Procedures& procedures);
void AddAccounts(Procedures& procedures);
void AddLogins(Procedures& procedures);
void AddSaves(Procedures& procedures);
void AddBoards(Procedures& procedures);
void AddFriends(Procedures& procedures);
void AddNotices(Procedures& procedures);
void AddRanked(Procedures& procedures);
void AddDraws(Procedures& procedures);
void AddShop(Procedures& procedures);
void AddCollection(Procedures& procedures);
void AddRewards(Procedures& procedures);
void AddWheel(Procedures& procedures);
void AddAds(Procedures& procedures);
void AddDownloads(Procedures& procedures);
void AddTournaments(Procedures& procedures);
void AddMatches(Procedures& procedures);
void AddTelemetry(Procedures& procedures);

}  // namespace Vorlane
