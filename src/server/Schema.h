/*
 * Builds the server's SQLite database from a list of SQL scripts, one array element per step. Most
 * tables hang on `accounts` with ON DELETE CASCADE, so deleting an account row clears a player's
 * data, provided that the connection has foreign keys switched on. Three tables differ: `calls`
 * keeps its rows, `matches` gets NULL, and a trigger removes the notices an account sent. Further
 * triggers mirror `boards` into `board_counts` and `league_entries` into `leagues.players`, so
 * code that writes the source tables needn't update these counts itself.
 */
#pragma once
// The server's tables. Each step is applied once, in order. Never change the statements of a published step: add a new
// one.

namespace Vorlane {

// A score of 300 at second 90000 is counted at place 1 (300 >> 8) in step 1, 300 in step 2,
// 314572801 (300 << 20, plus day 1) in step 3 and 5033164825 (300 << 24, plus hour 25) in step 4.
// To leave, a row inserts counts of 0, whose conflicts subtract 1. `boards_move` adds before it
// subtracts, so a place that stays the same never reaches 0 and gets deleted in between. Adding
// 3600 before dividing by 86400 starts a game day at 23:00 UTC. SQLite uses a partial index only
// for queries whose conditions imply its WHERE.
inline constexpr const char* SchemaSteps[] = {R"sql(
CREATE TABLE settings (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID;

CREATE TABLE accounts (
    id TEXT PRIMARY KEY, name TEXT NOT NULL, name_folded TEXT NOT NULL UNIQUE,
    email TEXT UNIQUE, password TEXT, google_id TEXT UNIQUE, avatar_url TEXT NOT NULL DEFAULT '',
    team_id INTEGER NOT NULL DEFAULT 0, created INTEGER NOT NULL, seen INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX accounts_by_seen ON accounts (seen);
CREATE TABLE devices (
    id TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE) WITHOUT ROWID;
CREATE INDEX devices_by_account ON devices (account);
CREATE TABLE sessions (
    sid TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, refresh_hash TEXT NOT NULL,
    previous_hash TEXT NOT NULL DEFAULT '', rotated INTEGER NOT NULL, expires INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX sessions_by_account ON sessions (account);
CREATE INDEX sessions_by_expiry ON sessions (expires);
CREATE TABLE reset_codes (
    email TEXT PRIMARY KEY, code_hash TEXT NOT NULL, expires INTEGER NOT NULL, tries INTEGER NOT NULL) WITHOUT ROWID;

CREATE TABLE objects (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, collection TEXT NOT NULL, key TEXT NOT NULL,
    value TEXT NOT NULL, version TEXT NOT NULL, PRIMARY KEY (account, collection, key));
-- Has no foreign key: the answer to "account_delete" must still be there when the phone repeats the call.
CREATE TABLE calls (
    account TEXT NOT NULL, call_id TEXT NOT NULL, status INTEGER NOT NULL, answer TEXT NOT NULL, at INTEGER NOT NULL,
    PRIMARY KEY (account, call_id)) WITHOUT ROWID;
CREATE INDEX calls_by_age ON calls (at);
CREATE TABLE requests (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, kind TEXT NOT NULL, request_id TEXT NOT NULL,
    question TEXT NOT NULL, answer TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (account, kind, request_id))
    WITHOUT ROWID;
CREATE INDEX requests_by_age ON requests (at);

CREATE TABLE wallets (
    account TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    pieces INTEGER NOT NULL DEFAULT 0 CHECK (pieces >= 0), billets INTEGER NOT NULL DEFAULT 0 CHECK (billets >= 0),
    jetons INTEGER NOT NULL DEFAULT 0 CHECK (jetons >= 0), pity INTEGER NOT NULL DEFAULT 0,
    pieces_day INTEGER NOT NULL DEFAULT 0, pieces_today INTEGER NOT NULL DEFAULT 0,
    wins_today INTEGER NOT NULL DEFAULT 0, card_credits INTEGER NOT NULL DEFAULT 0 CHECK (card_credits >= 0),
    wheel_credits INTEGER NOT NULL DEFAULT 0 CHECK (wheel_credits >= 0)) WITHOUT ROWID;
CREATE TABLE ledger (
    id INTEGER PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, at INTEGER NOT NULL,
    why TEXT NOT NULL, ref TEXT NOT NULL, pieces INTEGER NOT NULL, billets INTEGER NOT NULL, jetons INTEGER NOT NULL);
CREATE INDEX ledger_by_account ON ledger (account);
CREATE TABLE items (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, item TEXT NOT NULL,
    qty INTEGER NOT NULL CHECK (qty > 0), PRIMARY KEY (account, item)) WITHOUT ROWID;
CREATE TABLE cards (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, card TEXT NOT NULL, xp INTEGER NOT NULL,
    talents TEXT NOT NULL, training TEXT NOT NULL, PRIMARY KEY (account, card)) WITHOUT ROWID;
CREATE TABLE loadouts (
    account TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, squad TEXT NOT NULL, formation TEXT NOT NULL,
    stadium TEXT NOT NULL DEFAULT '', mascot TEXT NOT NULL DEFAULT '', goal TEXT NOT NULL DEFAULT '',
    ball TEXT NOT NULL DEFAULT '', pion TEXT NOT NULL DEFAULT '') WITHOUT ROWID;

CREATE TABLE inbox (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, id TEXT NOT NULL, title TEXT NOT NULL,
    reason TEXT NOT NULL, content TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (account, id));
CREATE TABLE daily (
    account TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, cycle INTEGER NOT NULL, day INTEGER NOT NULL,
    streak INTEGER NOT NULL, last_day INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE wheel (
    account TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, day INTEGER NOT NULL, free_used INTEGER NOT NULL,
    paid_used INTEGER NOT NULL, pending TEXT NOT NULL, segment INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE ad_tickets (
    id TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, platform TEXT NOT NULL,
    placement TEXT NOT NULL, unit TEXT NOT NULL, status TEXT NOT NULL, issued INTEGER NOT NULL,
    expires INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX ad_tickets_by_account ON ad_tickets (account, issued);

CREATE TABLE friends (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, other TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    state INTEGER NOT NULL, PRIMARY KEY (account, other)) WITHOUT ROWID;
CREATE INDEX friends_by_other ON friends (other);
CREATE TABLE notices (
    id TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, code INTEGER NOT NULL,
    subject TEXT NOT NULL, content TEXT NOT NULL, sender TEXT NOT NULL, at INTEGER NOT NULL, expires INTEGER NOT NULL);
CREATE INDEX notices_by_account ON notices (account, at);
CREATE INDEX notices_by_expiry ON notices (expires);
CREATE TABLE ratings (
    account TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, rating INTEGER NOT NULL, games INTEGER NOT NULL,
    wins INTEGER NOT NULL, draws INTEGER NOT NULL, losses INTEGER NOT NULL) WITHOUT ROWID;
CREATE TABLE boards (
    board TEXT NOT NULL, account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, score INTEGER NOT NULL,
    metadata TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (board, account));
CREATE INDEX boards_by_score ON boards (board, score DESC, at);
CREATE INDEX boards_by_account ON boards (account);
)sql",
                                              R"sql(
-- A deleted account leaves NULL in its past matches.
CREATE TABLE matches (
    id TEXT PRIMARY KEY, mode TEXT NOT NULL, first TEXT REFERENCES accounts ON DELETE SET NULL,
    second TEXT REFERENCES accounts ON DELETE SET NULL, state TEXT NOT NULL, result TEXT NOT NULL DEFAULT '',
    at INTEGER NOT NULL, ended INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
CREATE INDEX matches_by_first ON matches (first);
CREATE INDEX matches_by_second ON matches (second);
CREATE INDEX matches_by_age ON matches (at);
CREATE INDEX matches_open ON matches (id) WHERE state = 'open';
)sql",
                                              R"sql(
-- Devices that were unlinked because their account was deleted or its password reset.
CREATE TABLE dismissed_devices (id TEXT PRIMARY KEY) WITHOUT ROWID;

CREATE INDEX notices_by_sender ON notices (sender, code);
CREATE TRIGGER notices_end_with_sender AFTER DELETE ON accounts BEGIN
    DELETE FROM notices WHERE sender = old.id;
END;

CREATE INDEX accounts_unused ON accounts (seen, id) WHERE team_id = 0 AND email IS NULL AND google_id IS NULL;

-- Number of rows on each board, by ranges of 256 scores (step 1), by score (2), and by score and day (3). A rank is the
-- sum of a few of these counts.
CREATE TABLE board_counts (
    board TEXT NOT NULL, step INTEGER NOT NULL, place INTEGER NOT NULL, count INTEGER NOT NULL,
    PRIMARY KEY (board, step, place)) WITHOUT ROWID;
INSERT INTO board_counts
    SELECT board, 1, score >> 8 AS place, count(*) FROM boards GROUP BY board, place
    UNION ALL SELECT board, 2, score, count(*) FROM boards GROUP BY board, score
    UNION ALL SELECT board, 3, (score << 20) + at / 86400 AS place, count(*) FROM boards GROUP BY board, place;
CREATE TRIGGER boards_enter AFTER INSERT ON boards BEGIN
    INSERT INTO board_counts VALUES (new.board, 1, new.score >> 8, 1), (new.board, 2, new.score, 1),
        (new.board, 3, (new.score << 20) + new.at / 86400, 1) ON CONFLICT DO UPDATE SET count = count + 1;
END;
CREATE TRIGGER boards_leave AFTER DELETE ON boards BEGIN
    UPDATE board_counts SET count = count - 1 WHERE board = old.board AND (step, place) IN
        (VALUES (1, old.score >> 8), (2, old.score), (3, (old.score << 20) + old.at / 86400));
END;
CREATE TRIGGER boards_move AFTER UPDATE OF score, at ON boards BEGIN
    UPDATE board_counts SET count = count - 1 WHERE board = old.board AND (step, place) IN
        (VALUES (1, old.score >> 8), (2, old.score), (3, (old.score << 20) + old.at / 86400));
    INSERT INTO board_counts VALUES (new.board, 1, new.score >> 8, 1), (new.board, 2, new.score, 1),
        (new.board, 3, (new.score << 20) + new.at / 86400, 1) ON CONFLICT DO UPDATE SET count = count + 1;
END;
)sql",
                                              R"sql(
-- Leagues between players. `settings` are those that applied when the league began.
CREATE TABLE leagues (
    id TEXT PRIMARY KEY, settings TEXT NOT NULL, start INTEGER NOT NULL, finish INTEGER NOT NULL,
    paid INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
CREATE TABLE league_entries (
    league TEXT NOT NULL REFERENCES leagues ON DELETE CASCADE,
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, matches INTEGER NOT NULL DEFAULT 0,
    points INTEGER NOT NULL DEFAULT 0, at INTEGER NOT NULL, PRIMARY KEY (league, account)) WITHOUT ROWID;
CREATE INDEX league_entries_by_points ON league_entries (league, points DESC, at);
CREATE INDEX league_entries_by_account ON league_entries (account);
-- Cups against computer teams: each player's current run, and all stages that the player has ever won.
CREATE TABLE cups (
    account TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE, cup TEXT NOT NULL, run TEXT NOT NULL,
    won TEXT NOT NULL DEFAULT '[]', PRIMARY KEY (account, cup)) WITHOUT ROWID;
)sql",
                                              R"sql(
-- Step 4 counts by score and hour, since many players share a score. Counts of 0 are deleted. The triggers are replaced,
-- because the old ones read all counts of a board.
DROP TRIGGER boards_enter;
DROP TRIGGER boards_leave;
DROP TRIGGER boards_move;
DELETE FROM board_counts WHERE count = 0;
INSERT INTO board_counts
    SELECT board, 4, (score << 24) + at / 3600 AS place, count(*) FROM boards GROUP BY board, place;
CREATE TRIGGER board_counts_end AFTER UPDATE ON board_counts WHEN new.count = 0 BEGIN
    DELETE FROM board_counts WHERE board = new.board AND step = new.step AND place = new.place;
END;
CREATE TRIGGER boards_enter AFTER INSERT ON boards BEGIN
    INSERT INTO board_counts VALUES (new.board, 1, new.score >> 8, 1), (new.board, 2, new.score, 1),
        (new.board, 3, (new.score << 20) + new.at / 86400, 1), (new.board, 4, (new.score << 24) + new.at / 3600, 1)
        ON CONFLICT DO UPDATE SET count = count + 1;
END;
CREATE TRIGGER boards_leave AFTER DELETE ON boards BEGIN
    INSERT INTO board_counts VALUES (old.board, 1, old.score >> 8, 0), (old.board, 2, old.score, 0),
        (old.board, 3, (old.score << 20) + old.at / 86400, 0), (old.board, 4, (old.score << 24) + old.at / 3600, 0)
        ON CONFLICT DO UPDATE SET count = count - 1;
END;
CREATE TRIGGER boards_move AFTER UPDATE OF score, at ON boards WHEN old.score <> new.score OR old.at <> new.at BEGIN
    INSERT INTO board_counts VALUES (new.board, 1, new.score >> 8, 1), (new.board, 2, new.score, 1),
        (new.board, 3, (new.score << 20) + new.at / 86400, 1), (new.board, 4, (new.score << 24) + new.at / 3600, 1)
        ON CONFLICT DO UPDATE SET count = count + 1;
    INSERT INTO board_counts VALUES (old.board, 1, old.score >> 8, 0), (old.board, 2, old.score, 0),
        (old.board, 3, (old.score << 20) + old.at / 86400, 0), (old.board, 4, (old.score << 24) + old.at / 3600, 0)
        ON CONFLICT DO UPDATE SET count = count - 1;
END;

-- Each league has a board with its id. A player is removed from it once the prize is paid, best first.
ALTER TABLE leagues ADD COLUMN players INTEGER NOT NULL DEFAULT 0;
ALTER TABLE leagues ADD COLUMN rewarded INTEGER NOT NULL DEFAULT 0;
UPDATE leagues SET players = (SELECT count(*) FROM league_entries WHERE league = leagues.id);
CREATE TRIGGER league_entries_enter AFTER INSERT ON league_entries BEGIN
    UPDATE leagues SET players = players + 1 WHERE id = new.league;
END;
CREATE TRIGGER league_entries_leave AFTER DELETE ON league_entries BEGIN
    UPDATE leagues SET players = players - 1 WHERE id = old.league;
END;
INSERT INTO boards (board, account, score, metadata, at)
    SELECT league, account, points, '{}', at FROM league_entries JOIN leagues ON leagues.id = league
    WHERE matches > 0 AND paid = 0 ORDER BY at, account;
DROP INDEX league_entries_by_points;

DROP INDEX accounts_by_seen;
)sql",
                                              R"sql(
-- NULL: the device's account was deleted. Otherwise the device was only signed out.
ALTER TABLE dismissed_devices ADD COLUMN account TEXT REFERENCES accounts ON DELETE SET NULL;
CREATE INDEX dismissed_devices_by_account ON dismissed_devices (account);
)sql",
                                              R"sql(
-- 1 once the account has finished an online match. Until then it may store less, and is deleted when it isn't used.
ALTER TABLE accounts ADD COLUMN played INTEGER NOT NULL DEFAULT 0;
UPDATE accounts SET played = 1 WHERE id IN
    (SELECT first FROM matches WHERE state = 'ended' UNION SELECT second FROM matches WHERE state = 'ended'
     UNION SELECT account FROM ratings WHERE games > 0 UNION SELECT account FROM boards);
DROP INDEX accounts_unused;
CREATE INDEX accounts_unused ON accounts (seen, id) WHERE played = 0 AND email IS NULL AND google_id IS NULL;

CREATE INDEX ad_tickets_by_age ON ad_tickets (issued);
)sql",
                                              R"sql(
-- `played` now counts the matches that the account has played to the end since it last gave one up early.
UPDATE accounts SET played = max(1, (SELECT games FROM ratings WHERE account = accounts.id))
    WHERE played = 1 AND id IN (SELECT account FROM ratings);

-- Accounts that were used on one game day only are deleted soon, all others after years.
DROP INDEX accounts_unused;
CREATE INDEX accounts_used_once ON accounts (seen, id)
    WHERE (seen + 3600) / 86400 = (created + 3600) / 86400 AND email IS NULL AND google_id IS NULL;
CREATE INDEX accounts_by_seen ON accounts (seen);
)sql",
                                              R"sql(
-- Ranked wins of that game day against players who had left early.
ALTER TABLE accounts ADD COLUMN early_wins INTEGER NOT NULL DEFAULT 0;
ALTER TABLE accounts ADD COLUMN early_wins_day INTEGER NOT NULL DEFAULT 0;

-- `played` is now above 0 for every account that has ever finished an online match: these are kept for years, too.
UPDATE accounts SET played = 1 WHERE played = 0 AND id IN (SELECT account FROM boards);
DROP INDEX accounts_used_once;
CREATE INDEX accounts_used_once ON accounts (seen, id)
    WHERE played = 0 AND (seen + 3600) / 86400 = (created + 3600) / 86400 AND email IS NULL AND google_id IS NULL;
)sql",
                                              R"sql(
-- 1 if the Google identity was linked before there was an e-mail address. A later one proves nothing: anybody who holds
-- the unlocked phone can link theirs.
ALTER TABLE accounts ADD COLUMN google_proves INTEGER NOT NULL DEFAULT 0;
UPDATE accounts SET google_proves = 1 WHERE google_id IS NOT NULL AND email IS NULL;

-- When a refusal ends. NULL: it doesn't, as after removing a friend.
ALTER TABLE friends ADD COLUMN until INTEGER;
)sql",
                                              R"sql(
CREATE INDEX ledger_by_age ON ledger (at);

-- See DeletedAccounts. It used to store only how much of its file the database had seen.
CREATE TABLE deleted_accounts (id TEXT PRIMARY KEY) WITHOUT ROWID;
DELETE FROM settings WHERE key = 'deletions';
)sql"};

}  // namespace Vorlane
