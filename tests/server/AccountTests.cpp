/*
 * Sends calls from simulated phones to a server in the same process and compares the answers,
 * mostly as a status with an error word. A phone carries its device id, account id and tokens, and
 * adopting new tokens after a login makes its later calls run as the account that was opened. The
 * tests move the shared clock to reach the ends of sessions, locks and codes, change the caller's
 * network address to separate strangers from owners, and read reset codes from the collected
 * mails.
 */
#include "ServerFixture.h"
#include "protocol/PasswordReset.h"
#include "protocol/Storage.h"

using namespace Vorlane;

namespace {

class AccountTest : public ServerTest {
protected:
    void LinkEmail(Phone& phone, const std::string& email, const std::string& password) {
        phone.Ask<Nothing>("email_link", EmailLink{email, password});
    }
    // Returns the error word, empty on success. The phone takes over the tokens only then, so
    // after a refused login it still acts for its former account.
    std::string Login(Phone& phone, const std::string& who, const std::string& password) {
        const auto reply = phone.Ask<LoginReply>("auth_login", LoginRequest{who, password, phone.device});
        if (reply.ok) phone.Adopt(reply.token, reply.refresh_token);
        return reply.error;
    }
};

}  // namespace

TEST_F(AccountTest, ADeviceFindsItsAccountAgain) {
    Phone phone = NewPhone();
    const std::string id = phone.id;
    EXPECT_FALSE(id.empty());
    SignIn(phone);
    EXPECT_EQ(phone.id, id);
    EXPECT_NE(NewPhone().id, id);
    // With false the call only looks for an account and creates none, so a well-formed but unknown
    // device is an error. With true it may create one, but the malformed id on the next line is
    // refused before that.
    EXPECT_EQ(phone.Try("sign_in_device", DeviceSignIn{"vorl-" + Id(), false}), "404 unknown");
    EXPECT_EQ(phone.Try("sign_in_device", DeviceSignIn{"me", true}), "400 invalid");
}

TEST_F(AccountTest, SessionsEndAndAreRenewed) {
    Phone phone = NewPhone();
    const std::string firstRefresh = phone.refresh;
    // One second more than an hour, by which time the access token has ended.
    now += 3601;
    EXPECT_EQ(phone.Try("account_read", Nothing{}), "401 no_session");

    const auto renewed = phone.Ask<SessionTokens>("refresh", RefreshCall{firstRefresh});
    now += 59;  // the answer got lost: the old token still works for a minute
    const auto again = phone.Ask<SessionTokens>("refresh", RefreshCall{firstRefresh});
    // 59 + 2 = 61 seconds after the first renewal, so the minute of grace for the old token is
    // over.
    now += 2;
    EXPECT_EQ(phone.Try("refresh", RefreshCall{firstRefresh}), "401 ended");
    // An access token doesn't pass as a refresh token, even a fresh one.
    EXPECT_EQ(phone.Try("refresh", RefreshCall{renewed.access}), "401 ended");
    phone.Adopt(again.access, again.refresh);
    EXPECT_EQ(phone.Ask<AccountInfo>("account_read").user.id, phone.id);

    phone.Ask<Nothing>("sign_out", SignOutCall{phone.access, phone.refresh});
    EXPECT_EQ(phone.Try("account_read", Nothing{}), "401 no_session");
    EXPECT_EQ(phone.Try("refresh", RefreshCall{phone.refresh}), "401 ended");
    // Signing out with tokens that nobody holds succeeds as well, so a repeated sign-out isn't an
    // error.
    EXPECT_EQ(phone.Try("sign_out", SignOutCall{"x", "y"}), "200");
}

TEST_F(AccountTest, AForgedTokenIsRefused) {
    Phone phone = NewPhone();
    TokenClaims claims = *ReadToken(phone.access);
    claims.uid = NewPhone().id;
    // The claims stand before the first dot. They are exchanged for ones with another player's id,
    // while the rest of the token stays, so it no longer fits them.
    phone.access = ToBase64Url(ToJson(claims)) + phone.access.substr(phone.access.find('.'));
    EXPECT_EQ(phone.Try("account_read", Nothing{}), "401 no_session");
}

TEST_F(AccountTest, NamesAreUniqueWhateverTheirCase) {
    Phone one = NewPhone(), two = NewPhone();
    // The apostrophe is what fails here, because accented letters pass below. "ab" fails by its
    // length.
    EXPECT_EQ(one.Try("account_rename", RenameCall{"Éto'o"}), "400 invalid");
    EXPECT_EQ(one.Try("account_rename", RenameCall{"ab"}), "400 invalid");
    EXPECT_EQ(one.Try("account_rename", RenameCall{"Étoile_9"}), "200");
    EXPECT_EQ(one.Try("account_rename", RenameCall{"ÉTOILE_9"}), "200");  // the player's own name
    EXPECT_EQ(two.Try("account_rename", RenameCall{"étoile_9"}), "409 taken");
    // Comparison ignores case, but the name is kept as it was last typed.
    EXPECT_EQ(one.Ask<AccountInfo>("account_read").user.username, "ÉTOILE_9");
}

TEST_F(AccountTest, NobodyPosesAsTheGamesPeople) {
    Phone phone = NewPhone();
    for (const char* name :
         {"Support.Vorlane", "V0r1ane", "VorIane_FC", "Adm1n", "LeModérateur", "S-u-p-p-o-r-t", "Vоrlane", "Аdmin",
          "Ѕupport", "ᴠorlane", "Ｖorlane", "Admins", "Moderation", "teamvorlane", "Tel.0612345678", "06-12-34-56-78"})
        EXPECT_EQ(phone.Try("account_rename", RenameCall{name}), "409 taken") << name;
    // Near misses that must stay free: "Badminton" contains "admin", "Staffan" contains "staff",
    // and some names are really written in Cyrillic or Greek. Eight digits still pass here.
    for (const char* name : {"Supporter92", "Badminton", "Modou", "Staffan", "Floriane", "Модест", "Саппорт", "Δήμος",
                             "Ορφέας", "Leo2014", "joueur12345678", "TrevorLane", "SupportPSG"})
        EXPECT_EQ(phone.Try("account_rename", RenameCall{name}), "200") << name;
}

TEST_F(AccountTest, APasswordOpensTheAccountOnAnotherPhone) {
    Phone owner = NewPhone(), phone = NewPhone();
    EXPECT_EQ(owner.Try("email_link", EmailLink{"a@b", "long enough"}), "400 invalid_email");
    EXPECT_EQ(owner.Try("email_link", EmailLink{"a@b.cm", "short"}), "400 weak_password");
    // Spaces around the address and its case don't count: the differently written forms below all
    // mean this one.
    LinkEmail(owner, " Awa@Mail.cm ", "mot de passe");
    EXPECT_EQ(phone.Try("email_link", EmailLink{"awa@mail.CM", "mot de passe"}), "409 taken");
    // This account already has an address, so the password given must be its current one.
    // Otherwise anyone holding the phone could move the account to their own mail.
    EXPECT_EQ(owner.Try("email_link", EmailLink{"thief@mail.cm", "my own password"}), "400 invalid_credentials");

    EXPECT_EQ(Login(phone, "awa@mail.cm", "mot de passe!"), "invalid_credentials");
    // An unknown name gets the same answer as a wrong password, so the answer doesn't tell who is
    // registered.
    EXPECT_EQ(Login(phone, "nobody", "mot de passe"), "invalid_credentials");
    EXPECT_EQ(Login(phone, "AWA@mail.cm", "mot de passe"), "");
    EXPECT_EQ(phone.id, owner.id);
    SignIn(phone);  // the next start finds the account by its device id
    EXPECT_EQ(phone.id, owner.id);
    Phone guest = NewPhone();
    const std::string before = guest.device, guestId = guest.id;
    guest.device = "vorl-" + Id();  // a new one: until the answer arrives, the old one still opens the guest's account
    EXPECT_EQ(Login(guest, "awa@mail.cm", "mot de passe"), "");
    SignIn(guest);
    EXPECT_EQ(guest.id, owner.id);
    // The login tied only the new device id to the owner's account. The old id still leads back to
    // the guest's, so the guest's account isn't lost.
    guest.device = before;
    SignIn(guest);
    EXPECT_EQ(guest.id, guestId);

    Phone stranger = NewPhone();  // may not take over another account's device
    stranger.device = owner.device;
    LinkEmail(stranger, "x@y.cm", "mot de passe");
    EXPECT_EQ(Login(stranger, "x@y.cm", "mot de passe"), "");
    // The stranger logged in with the owner's device id. If that login had moved the device, the
    // owner would now land in the stranger's account.
    SignIn(owner);
    EXPECT_EQ(owner.id, phone.id);
}

TEST_F(AccountTest, WrongPasswordsLockTheSignIn) {
    Phone owner = NewPhone(), phone = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    // Five wrong passwords make the sixth try fail even with the right one. The lock lasts 15
    // minutes.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(Login(phone, "awa@mail.cm", "wrong"), "invalid_credentials");
    EXPECT_EQ(Login(phone, "awa@mail.cm", "mot de passe"), "locked");
    now += 15 * 60;
    EXPECT_EQ(Login(phone, "awa@mail.cm", "mot de passe"), "");

    const double date = now;
    now += 1000 * double(GameDay::Seconds);  // by mistake
    Phone other = NewPhone();
    for (int i = 0; i < 5; ++i) EXPECT_EQ(Login(other, "awa@mail.cm", "wrong"), "invalid_credentials");
    EXPECT_EQ(Login(other, "awa@mail.cm", "mot de passe"), "locked");
    // The lock was set while the clock ran 1000 days ahead. Taken literally it would hold for
    // those 1000 days and 15 minutes more, so a lock from the future must not count once the date
    // is right.
    now = date;
    EXPECT_EQ(Login(other, "awa@mail.cm", "mot de passe"), "");
}

TEST_F(AccountTest, AResetPasswordUnlocksTheSignIn) {
    Phone owner = NewPhone(), phone = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    const std::string name = owner.Ask<AccountInfo>("account_read").user.username;
    // Sign-in takes the e-mail address or the player's name. Both are locked here, and the reset
    // has to open both.
    for (const std::string& identifier : {std::string("Awa@Mail.cm"), name})
        for (int i = 0; i < 6; ++i) Login(phone, identifier, "wrong");
    EXPECT_EQ(Login(phone, name, "mot de passe"), "locked");
    phone.Ask<LoginReply>("auth_reset_request", ResetRequest{"awa@mail.cm"});
    EXPECT_TRUE(
        phone.Ask<LoginReply>("auth_reset_confirm", ResetRequest{"awa@mail.cm", mails.at(0).code, "new password"}).ok);
    Phone second = NewPhone();
    EXPECT_EQ(Login(phone, "awa@mail.cm", "new password"), "");
    EXPECT_EQ(Login(second, name, "new password"), "");
}

/// Wrong passwords count per address, up to 50 from everywhere.
TEST_F(AccountTest, StrangersCantLockTheOwnersSignIn) {
    Phone owner = NewPhone(), stranger = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    // Each network gets five wrong guesses and is then locked itself, so its sixth try isn't
    // another wrong password.
    const auto guessFrom = [&](int network) {
        address = "198.51.100." + std::to_string(network);
        for (int i = 0; i < 5; ++i) Login(stranger, "awa@mail.cm", "wrong");
        EXPECT_EQ(Login(stranger, "awa@mail.cm", "mot de passe"), "locked");
    };
    const auto loginFromHome = [&](const char* password) {
        address = "192.0.2.1";
        return Login(owner, "awa@mail.cm", password);
    };
    // Nine networks make 9 * 5 = 45 wrong passwords and the owner's slip is the 46th, still below
    // 50. The tenth network fills the total, and from then on even the owner's right password is
    // refused for 15 minutes.
    for (int network = 0; network < 9; ++network) guessFrom(network);
    EXPECT_EQ(loginFromHome("a slip"), "invalid_credentials") << "not locked yet";
    guessFrom(9);
    EXPECT_EQ(loginFromHome("mot de passe"), "locked");
    now += 15 * 60;
    EXPECT_EQ(loginFromHome("mot de passe"), "");
}

/// A whole mobile network or school may share one IP address.
TEST_F(AccountTest, NeighboursAtAnAddressDontLockEachOther) {
    address = "192.0.2.1";
    Phone owner = NewPhone(), phone = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    // One address sees 25 resets, 25 wrong codes and 25 refused links, far more than the five
    // failures that lock a single player. A count by network address alone would shut out the
    // owner's login and reset that follow.
    for (int i = 0; i < 25; ++i) {
        Phone neighbour = NewPhone();
        const std::string email = "player" + std::to_string(i) + "@mail.cm";
        EXPECT_TRUE(neighbour.Ask<LoginReply>("auth_reset_request", ResetRequest{email}).ok);
        EXPECT_EQ(neighbour.Ask<LoginReply>("auth_reset_confirm", ResetRequest{email, "0", "new password"}).error,
                  "invalid_code");
        EXPECT_EQ(neighbour.Try("email_link", EmailLink{"awa@mail.cm", "mot de passe"}), "409 taken");
    }
    EXPECT_EQ(Login(phone, "awa@mail.cm", "mot de passe"), "");
    EXPECT_TRUE(phone.Ask<LoginReply>("auth_reset_request", ResetRequest{"awa@mail.cm"}).ok);
    // The last mail must be the owner's: the neighbours' addresses belong to no account, so asking
    // for a reset sent them nothing.
    const ResetRequest confirmation{"awa@mail.cm", mails.back().code, "new password"};
    EXPECT_TRUE(phone.Ask<LoginReply>("auth_reset_confirm", confirmation).ok);
    Phone another = NewPhone();
    LinkEmail(another, "new@mail.cm", "mot de passe");
}

/// "taken" tells that somebody plays with this address.
TEST_F(AccountTest, APlayerCantAskForManyEmailAddresses) {
    Phone owner = NewPhone(), curious = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    // Five answers are given to one player, and the sixth question is refused without saying
    // whether the address is in use.
    for (const char* answer : {"409 taken", "409 taken", "409 taken", "409 taken", "409 taken", "429 locked"})
        EXPECT_EQ(curious.Try("email_link", EmailLink{"awa@mail.cm", "mot de passe"}), answer);
}

TEST_F(AccountTest, APasswordIsResetByMail) {
    Phone owner = NewPhone(), phone = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    const auto request = [&](const std::string& email) {
        return phone.Ask<LoginReply>("auth_reset_request", ResetRequest{email}).ok;
    };
    const auto confirm = [&](const std::string& code, const std::string& password) {
        return phone.Ask<LoginReply>("auth_reset_confirm", ResetRequest{"awa@mail.cm", code, password}).error;
    };
    // An unregistered address gets the same success, but no mail is sent. That also keeps the
    // owner's mail at index 0 and the next one at index 1.
    EXPECT_TRUE(request("nobody@mail.cm"));
    EXPECT_TRUE(mails.empty());
    EXPECT_TRUE(request("awa@mail.cm"));
    ASSERT_EQ(mails.size(), 1u);

    // A weak password or a wrong code doesn't use up the code: it still works two lines later.
    EXPECT_EQ(confirm(mails[0].code, "short"), "weak_password");
    EXPECT_EQ(confirm("0", "nouveau mot"), "invalid_code");
    EXPECT_EQ(confirm(mails[0].code, "nouveau mot"), "");
    // The reset ended the sessions that were open before it, the owner's included.
    EXPECT_EQ(owner.Try("account_read", Nothing{}), "401 no_session");
    EXPECT_EQ(confirm(mails[0].code, "encore un mot"), "invalid_code");  // a code works once
    EXPECT_EQ(Login(phone, "awa@mail.cm", "nouveau mot"), "");

    now += 60 * 60;
    SignIn(phone);
    request("awa@mail.cm");
    for (int i = 0; i < 5; ++i) EXPECT_EQ(confirm("0", "nouveau mot"), "invalid_code");
    // After five wrong codes even the right one is refused, or a short code could be found by
    // trying.
    EXPECT_EQ(confirm(mails[1].code, "nouveau mot"), "locked");
    EXPECT_FALSE(request("awa@mail.cm")) << "while codes are locked";
    now += 15 * 60;
    // The lock and the code both last no longer than 15 minutes, so once trying is allowed again
    // this code is too old and a new mail is needed.
    EXPECT_EQ(confirm(mails[1].code, "nouveau mot"), "expired_code");
}

/// Limits on reset mails and wrong codes count per address, so a stranger can't lock out the owner.
TEST_F(AccountTest, StrangersCantBlockTheOwnersPasswordReset) {
    Phone owner = NewPhone(), stranger = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    const auto request = [&](Phone& phone, const char* from) {
        address = from;
        return phone.Ask<LoginReply>("auth_reset_request", ResetRequest{"awa@mail.cm"}).error;
    };
    const auto confirm = [&](Phone& phone, const char* from, const std::string& code) {
        address = from;
        return phone.Ask<LoginReply>("auth_reset_confirm", ResetRequest{"awa@mail.cm", code, "new password"}).error;
    };
    constexpr const char *home = "192.0.2.1", *elsewhere = "198.51.100.1";
    // One network gets three mails for an address, and the fourth request is refused. The owner's
    // own network has its own count and still gets one.
    for (const char* error : {"", "", "", "locked"}) EXPECT_EQ(request(stranger, elsewhere), error);
    EXPECT_EQ(request(owner, home), "");
    for (const char* error : {"invalid_code", "invalid_code", "invalid_code", "invalid_code", "invalid_code", "locked"})
        EXPECT_EQ(confirm(stranger, elsewhere, "0"), error);
    EXPECT_EQ(confirm(owner, home, mails.back().code), "");

    for (const char* line : {"203.0.113.1", "203.0.113.2", "203.0.113.3"}) {
        Phone another = NewPhone();
        for (int mail = 0; mail < 3; ++mail) request(another, line);
    }
    // The stranger got 3 mails and the owner 1. Three more networks ask 3 times each, which would
    // make 13, but the limit for the address stops at 10.
    EXPECT_EQ(mails.size(), 10u) << "an hour for one e-mail address";
}

/// Calls without a session are also repeated after a lost answer.
TEST_F(AccountTest, ALostAnswerToAPasswordResetIsRepeated) {
    Phone owner = NewPhone(), guest{this, "vorl-" + Id(), "", "", ""};
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    guest.Ask<LoginReply>("auth_reset_request", ResetRequest{"awa@mail.cm"});
    // Both rounds send the same call id, by which the server knows a repeat. Without it the second
    // round would fail, because a code works only once.
    const std::string call = Id();
    for (int time = 0; time < 2; ++time) {
        const ResetRequest confirmation{"awa@mail.cm", mails.at(0).code, "new password"};
        EXPECT_TRUE(guest.Ask<LoginReply>("auth_reset_confirm", confirmation, call).ok);
    }
}

TEST_F(AccountTest, PasswordResetsDontRevealWhoIsRegistered) {
    Phone owner = NewPhone(), phone = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    // Records every error for one address: 1 wrong code, then 4 rounds of a mail request with 6
    // wrong codes, then 1 more after the lock, 1 + 4 * 7 + 1 = 30 in all. Registered or not, the
    // two lists must be equal at each step.
    const auto answers = [&](const std::string& email) {
        std::vector<std::string> errors;
        const auto ask = [&](const char* procedure) {
            errors.push_back(phone.Ask<LoginReply>(procedure, ResetRequest{email, "0", "nouveau mot"}).error);
        };
        ask("auth_reset_confirm");
        for (int mail = 0; mail < 4; ++mail) {  // after five wrong codes, no mail is sent and the tries aren't reset
            ask("auth_reset_request");
            for (int i = 0; i < 6; ++i) ask("auth_reset_confirm");
        }
        now += 15 * 60;
        ask("auth_reset_confirm");
        return errors;
    };
    const auto known = answers("awa@mail.cm");
    EXPECT_EQ(known.back(), "expired_code");
    EXPECT_EQ(answers("nobody@mail.cm"), known);
    // Only the first request for the known address sent a mail. The later rounds came while its
    // codes were locked, and the unknown address gets none.
    EXPECT_EQ(mails.size(), 1u);
}

TEST_F(AccountTest, MailsAndGoogleDontBlockOtherCalls) {
    ServerOptions options = Options();
    Phone other;
    int finished = 0;
    // Runs inside the server's own call for a mail or a Google check, and calls the same server
    // again as another player.
    const auto callMeanwhile = [&] {  // would block forever if the server held its lock meanwhile
        other.Ask<AccountInfo>("account_read");
        return ++finished > 0;
    };
    options.services.sendMail = [&](const Mail&) { return callMeanwhile(); };
    options.services.checkGoogleToken = [&](const std::string&) {
        callMeanwhile();
        return GoogleIdentity{"awa", ""};
    };
    server = std::make_unique<Server>(std::move(options));
    // Phones are made after the exchange because accounts belong to the server that created them.
    // The callbacks hold this phone by reference, so they see it filled in.
    other = NewPhone();
    Phone owner = NewPhone();
    LinkEmail(owner, "awa@mail.cm", "mot de passe");
    EXPECT_TRUE(owner.Ask<LoginReply>("auth_reset_request", ResetRequest{"awa@mail.cm"}).ok);
    EXPECT_EQ(owner.Try("google_link", GoogleToken{"any"}), "200");
    EXPECT_EQ(finished, 2);
}

TEST_F(AccountTest, APasswordChangesTheEmailAddress) {
    Phone owner = NewPhone(), phone = NewPhone();
    LinkEmail(owner, "awa@gmial.cm", "mot de passe");
    EXPECT_EQ(owner.Ask<AccountInfo>("email_link", EmailLink{"awa@gmail.cm", "mot de passe"}).email, "awa@gmail.cm");
    // The address is moved, not added: the mistyped one no longer opens the account.
    EXPECT_EQ(Login(phone, "awa@gmial.cm", "mot de passe"), "invalid_credentials");
    EXPECT_EQ(Login(phone, "awa@gmail.cm", "mot de passe"), "");
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(owner.Try("email_link", EmailLink{"thief@mail.cm", "some guess"}), "400 invalid_credentials");
    // The right password comes too late here, after five wrong ones. Otherwise somebody with the
    // unlocked phone could go on guessing through this call.
    EXPECT_EQ(owner.Try("email_link", EmailLink{"thief@mail.cm", "mot de passe"}), "429 locked");
}

/// Somebody else may hold the unlocked phone.
TEST_F(AccountTest, OnlyTheGoogleOwnerAddsAnEmailAddress) {
    Phone owner = NewPhone();
    EXPECT_EQ(owner.Try("google_link", GoogleToken{"google:awa"}), "200");
    // A missing or forged token is invalid, while a genuine one of another identity is refused as
    // not the owner's.
    for (const auto& [token, answer] :
         {std::pair("", "401 invalid_token"), {"forged", "401 invalid_token"}, {"google:thief", "400 other_google"}})
        EXPECT_EQ(owner.Try("email_link", EmailLink{"thief@mail.cm", "mot de passe", token}), answer);
    // Nobody uses this identity yet. The answer is "taken" because the account already has one,
    // which a second may not replace.
    EXPECT_EQ(owner.Try("google_link", GoogleToken{"google:thief"}), "409 taken");
    EXPECT_EQ(owner.Try("email_link", EmailLink{"awa@mail.cm", "mot de passe", "google:awa"}), "200");
}

/// For players whose code would go to a mistyped address. Whoever holds the unlocked phone can link a Google identity
/// too, so one that came after the e-mail address proves nothing.
TEST_F(AccountTest, AnEarlierGoogleIdentityReplacesAForgottenPassword) {
    Phone first = NewPhone(), later = NewPhone(), elsewhere = NewPhone();
    // The order matters: this account had Google before its e-mail address, the other one gets it
    // afterwards. Only the first may set a new password by Google.
    EXPECT_EQ(first.Try("google_link", GoogleToken{"google:awa"}), "200");
    EXPECT_EQ(first.Try("email_link", EmailLink{"awa@gmial.cm", "forgotten", "google:awa"}), "200");
    LinkEmail(later, "eto@mail.cm", "mot de passe");
    EXPECT_EQ(later.Try("google_link", GoogleToken{"google:thief"}), "200");
    const auto change = [](Phone& phone, const char* google) {
        return phone.Try("password_google", GooglePassword{google, "nouveau mot", phone.device});
    };
    EXPECT_EQ(change(later, "google:thief"), "400 late_google");
    EXPECT_EQ(change(first, "google:thief"), "400 other_google");
    EXPECT_EQ(change(first, "forged"), "401 invalid_token");

    // These guesses would lock the change of address. The new password has to lift that lock, or
    // the right password would be refused three lines later.
    for (int i = 0; i < 5; ++i) first.Try("email_link", EmailLink{"awa@gmail.cm", "some guess"});
    EXPECT_EQ(change(first, "google:awa"), "200");
    SignIn(first);
    EXPECT_EQ(first.Try("email_link", EmailLink{"awa@gmail.cm", "nouveau mot"}), "200");
    EXPECT_EQ(Login(elsewhere, "awa@gmail.cm", "nouveau mot"), "");
}

TEST_F(AccountTest, GoogleLinksAnAccountOrSignsIn) {
    Phone owner = NewPhone(), phone = NewPhone();
    const auto login = [&](Phone& who, bool link = false) {
        return who.Ask<LoginReply>("auth_login_google", GoogleLoginRequest{"google:awa", who.device, link});
    };
    // Without the link flag an unknown identity only gives an error, so that the app can ask the
    // player first.
    EXPECT_EQ(login(owner).error, "unknown_identity");
    EXPECT_TRUE(login(owner, true).linked);
    // Repeated after a lost answer: already linked, so it signs in.
    EXPECT_EQ(ReadToken(login(owner, true).token).value_or(TokenClaims{}).uid, owner.id);
    const LoginReply opened = login(phone);
    EXPECT_FALSE(opened.linked);
    EXPECT_EQ(ReadToken(opened.token)->uid, owner.id);

    Phone other = NewPhone();
    EXPECT_EQ(other.Try("google_link", GoogleToken{"google:awa"}), "409 taken");
    EXPECT_EQ(other.Try("google_link", GoogleToken{"forged"}), "401 invalid_token");
    // A genuine token isn't enough for a picture: the identity must be linked to the account that
    // asks.
    EXPECT_EQ(other.Ask<AvatarReply>("avatar_google", GoogleToken{"google:awa"}).error, "not_linked");
    EXPECT_TRUE(owner.Ask<AvatarReply>("avatar_google", GoogleToken{"google:awa"}).ok);
    EXPECT_EQ(owner.Ask<AccountInfo>("account_read").user.avatar_url, "https://lh3.googleusercontent.com/a=s96-c");
}

TEST_F(AccountTest, ADeletionCanBeRepeated) {
    Phone phone = NewPhone();
    const std::string call = Id();
    EXPECT_EQ(phone.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, "x"}).error, "wrong_account");
    // The first round ends the session, yet the repeat under the same call id must still report
    // the deletion, or a phone that lost the answer would never learn of it.
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE(
            phone.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, phone.id}, call).deleted);
    EXPECT_EQ(phone.Try("account_read", Nothing{}), "401 no_session");
    // Even with permission to create an account, the device is told of the deletion and doesn't
    // get an empty new one.
    EXPECT_EQ(phone.Try("sign_in_device", DeviceSignIn{phone.device, true}), "404 deleted");
}

TEST_F(AccountTest, UnusedAccountsExpire) {
    Phone unused = NewPhone(), player = NewPhone();
    // Saved data makes this account count as used. Eight days later the one without any is gone.
    player.Ask<WrittenObjects>("storage_write", ObjectList{{{"save_data", "SaveData", R"({"idEquipe":7})", "*"}}});
    now += 8 * 24 * 60 * 60;
    EXPECT_EQ(player.Try("sign_in_device", DeviceSignIn{unused.device, false}), "404 unknown");
    EXPECT_EQ(player.Try("sign_in_device", DeviceSignIn{player.device, false}), "200");
}

/// Otherwise the phone would play on under the old name, without the cards.
TEST_F(AccountTest, ALostAccountIsNotReplacedSilently) {
    Phone phone = NewPhone();
    server->Hooks()->Call("lose", "{\"user\":\"" + phone.id + "\"}");
    // The third value is the account that the phone remembers. With it the server reports the loss
    // in spite of the permission to create, and without it a new account is made.
    EXPECT_EQ(phone.Try("sign_in_device", DeviceSignIn{phone.device, true, phone.id}), "404 unknown");
    EXPECT_EQ(phone.Try("sign_in_device", DeviceSignIn{phone.device, true}), "200");
}

TEST_F(AccountTest, ManyAccountsCanBeCreatedFromOneAddress) {
    address = "192.0.2.1";
    // Many phones can share a mobile network's address, so a limit on new accounts per address
    // must not strike at 300.
    for (int i = 0; i < 300; ++i) NewPhone();
}

TEST_F(AccountTest, APasswordResetSignsOutTheOtherPhones) {
    Phone owner = NewPhone(), thief = NewPhone();
    owner.Ask<AccountInfo>("email_link", EmailLink{"awa@example.org", "old password"});
    const auto stolen =
        thief.Ask<LoginReply>("auth_login", LoginRequest{"awa@example.org", "old password", thief.device});
    thief.Adopt(stolen.token, stolen.refresh_token);
    EXPECT_EQ(thief.Try("google_link", GoogleToken{"google:thief"}), "200");
    EXPECT_TRUE(thief.Ask<AvatarReply>("avatar_google", GoogleToken{"google:thief"}).ok);
    owner.Ask<LoginReply>("auth_reset_request", ResetRequest{.email = "awa@example.org"});
    // The device named here stays signed in with the account. The thief's device is cut off
    // although it had logged in with the right password.
    const ResetConfirmation confirmation{{"awa@example.org", mails.back().code, "new password"}, owner.device};
    const auto reset = owner.Ask<ResetReply>("auth_reset_confirm", confirmation);
    // The reset also removes the linked Google identity, which the thief had added, and reports
    // it. Otherwise it would remain a second way in. Its picture goes too, as the empty avatar
    // below shows.
    EXPECT_TRUE(reset.ok && !reset.lost_google.empty());
    EXPECT_EQ(owner.Try("sign_in_device", DeviceSignIn{owner.device, true}), "200");
    EXPECT_EQ(thief.Try("sign_in_device", DeviceSignIn{thief.device, true}), "404 signed_out");
    EXPECT_EQ(thief.Try("sign_in_google", GoogleSignInCall{"google:thief", false}), "404 unknown");

    owner.access = owner.Ask<SessionTokens>("sign_in_device", DeviceSignIn{owner.device, false}).access;
    EXPECT_EQ(owner.Ask<AccountInfo>("account_read").user.avatar_url, "");
    EXPECT_TRUE(owner.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, owner.id}).deleted);
    // The account still remembers the thief's device after the sign-out, so its deletion changes
    // the answer from "signed_out" to "deleted".
    EXPECT_EQ(thief.Try("sign_in_device", DeviceSignIn{thief.device, true}), "404 deleted");
}

TEST_F(AccountTest, UnreadableRequestsAreRefused) {
    Phone phone = NewPhone();
    EXPECT_EQ(phone.Send("account_rename", R"({"username":5})").status, 400);
    EXPECT_EQ(phone.Send("account_rename", "{").status, 400);
    EXPECT_EQ(phone.Send("no_such_thing", "{}").status, 404);
    // An empty body is accepted for a call that needs no input, unlike the broken JSON above.
    EXPECT_EQ(phone.Send("account_read", "").status, 200);
}
