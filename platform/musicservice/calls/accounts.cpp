// Logging in and out, signing up, and users.

#include "session.h"

#include <sstream>
#include <utility>

using namespace velmo::music;

namespace {

using Callbacks = sp_session_callbacks;

// What a login is checked by. An empty token means that the password's digest counts instead.
struct Login {
    std::string name;
    std::string token;
};

/// Stands in for the password until that changes.
std::string tokenOf(const sp_user &user)
{
    // Tokens aren't listed anywhere: decide computes this again and compares.
    return hexOf(digestOf("token:" + user.id + ":" + user.passwordDigest));
}

// Reads back the two lines that admit writes, first the name and then the token. Lines that are
// missing leave their fields empty, and callers take an empty token to mean that nobody is
// remembered.
Login rememberedLogin(const sp_session *session)
{
    std::istringstream lines(readFile(session->loginFile));
    Login login;
    std::getline(std::getline(lines, login.name), login.token);
    return login;
}

// Completes a login. The user is set before the first callback, so a callback that asks for the
// session's user gets the new one. Failing to write the login file is logged and doesn't stop the
// login; without remember, the file stays as it was.
void admit(sp_session *session, sp_user *user, bool remember)
{
    const std::string token = tokenOf(*user);
    session->user = user;
    if (remember && !writeFile(session->loginFile, user->id + "\n" + token + "\n"))
        session->call(&Callbacks::log_message, "The login can't be remembered");
    session->call(&Callbacks::logged_in, SP_ERROR_OK);
    session->call(&Callbacks::credentials_blob_updated, token.c_str());
    if (!user->message.empty())
        session->call(&Callbacks::message_to_user, user->message.c_str());
    if (user->trialDays > 0)
        session->call(&Callbacks::show_trial_welcome, unsigned(user->trialDays));
}

void showSignup(sp_session *session, sp_signup_page page)
{
    const sp_user *user = session->applicant;
    session->call(&Callbacks::show_signup_page, page, false, user ? SP_SIGNUP_FEATURE_SHOW_LICENSES : 0,
                  user ? user->id.c_str() : "");
}

// Settles a login in a fixed order. An unreachable catalogue is reported before any doubt about
// name or password. A user without a password digest is refused even with a token. If licenses are
// still open, logged_in isn't called yet: the user becomes the applicant, and the wish to be
// remembered is kept until acceptLicenses logs in again.
void decide(sp_session *session, const Login &login, const std::string &digest, bool remember)
{
    sp_user *user = session->catalogue.users.find(login.name);
    if (!session->catalogue.isReachable()) {
        session->call(&Callbacks::logged_in, SP_ERROR_UNABLE_TO_CONTACT_SERVER);
    } else if (!user || user->passwordDigest.empty() ||
               (login.token.empty() ? digest != user->passwordDigest : login.token != tokenOf(*user))) {
        session->call(&Callbacks::logged_in, SP_ERROR_BAD_USERNAME_OR_PASSWORD);
    } else if (!user->unacceptedLicenses.empty()) {
        session->applicant = user;
        session->remembersApplicant = remember;
        showSignup(session, SP_SIGNUP_PAGE_SPOTIFY_LOGIN);
    } else {
        admit(session, user, remember);
    }
}

// The caller has to accept every open license; additional ids do no harm. With "a" and "b" open,
// accepting just "a" changes nothing and returns an error.
sp_error acceptLicenses(sp_session *session, const sp_signup_licenses &licenses)
{
    sp_user *user = session->applicant;
    if (!user)
        return SP_ERROR_PERMISSION_DENIED;
    const std::vector<std::string> accepted(licenses.ids, licenses.ids + licenses.count);
    for (const std::string &id : user->unacceptedLicenses) {
        if (!contains(accepted, id))
            return SP_ERROR_INVALID_INDATA;
    }
    if (const sp_error error = session->catalogue.edit(*user, "unacceptedLicenses",
                                                       [](Json::Value &ids) { ids = Json::arrayValue; }))
        return error;
    session->post([session] { showSignup(session, SP_SIGNUP_PAGE_DONE); });
    // The password isn't known here, so the token takes its place. This login clears
    // session->applicant, which is why the user is held in a local variable.
    return sp_session_login(session, user->id.c_str(), "", session->remembersApplicant,
                            tokenOf(*user).c_str());
}

} // namespace

// Logs out whoever is there and queues the check. SP_ERROR_OK therefore says nothing about the
// outcome, which comes through callbacks. The name and the password must not be null, even when a
// blob makes the password irrelevant; a null or empty blob means that the password is checked.
sp_error sp_session_login(sp_session *session, const char *name, const char *password, bool remember,
                          const char *blob)
{
    sp_session_logout(session);
    const Login login = {name, blob ? blob : ""};
    const std::string digest = hexOf(digestOf(login.name + ":" + password));
    // The number is taken after the logout has raised it. If this login is attempt 5 and another
    // login or a logout makes it 6 before the check runs, the check does nothing and calls no
    // callback.
    session->post([=, attempt = session->attempt] {
        if (attempt == session->attempt)
            decide(session, login, digest, remember);
    });
    return SP_ERROR_OK;
}

// Without a remembered token this returns before the login, so a user who is logged in stays so.
sp_error sp_session_relogin(sp_session *session)
{
    const Login login = rememberedLogin(session);
    return login.token.empty() ? SP_ERROR_NO_CREDENTIALS
                               : sp_session_login(session, login.name.c_str(), "", true, login.token.c_str());
}

// Can be called at any time, as sp_session_login does. Raising the attempt cancels a login that is
// still queued, and a signup under way loses its applicant. The logged_out callback is posted just
// when there was a user, whom the session has let go by then.
sp_error sp_session_logout(sp_session *session)
{
    ++session->attempt;
    session->applicant = nullptr;
    sp_session_player_unload(session);
    if (sp_user *user = std::exchange(session->user, nullptr)) {
        user->container->isLoaded = false;
        session->post([session] { session->call(&Callbacks::logged_out); });
    }
    return SP_ERROR_OK;
}

sp_error sp_session_forget_me(sp_session *session)
{
    // A file that isn't there counts as success, since there is nothing left to forget. The
    // current login isn't touched.
    return remove(session->loginFile.c_str()) == 0 || errno == ENOENT ? SP_ERROR_OK
                                                                      : SP_ERROR_OTHER_PERMANENT;
}

// Returns the full length of the name, or -1 if nobody is remembered. A result of at least size
// means that the name was cut: "abcdef" with size 4 leaves "abc" and returns 6.
int sp_session_remembered_user(sp_session *session, char *buffer, size_t size)
{
    const Login login = rememberedLogin(session);
    return login.token.empty() ? -1 : snprintf(buffer, size, "%s", login.name.c_str());
}

// Returns the number of all open licenses, however many fit: with three open and room for two, it
// fills two and returns 3. Null ids just ask for the number. The pointers lead into the
// applicant's own strings, so they must be used before that list changes.
int sp_session_signup_get_unaccepted_licenses(sp_session *session, const char **ids, int room)
{
    const int count = session->applicant ? int(session->applicant->unacceptedLicenses.size()) : 0;
    for (int i = 0; ids && i < std::min(count, room); ++i)
        ids[i] = session->applicant->unacceptedLicenses[i].c_str();
    return count;
}

// The type behind data depends on the action: sp_signup_licenses for accepting, sp_signup_account
// for merging. Both must not be null; the other actions don't read it.
sp_error sp_session_signup_perform_action(sp_session *session, sp_signup_action action, const void *data)
{
    switch (action) {
    case SP_SIGNUP_ACTION_ACCEPT_LICENSES:
        return acceptLicenses(session, *static_cast<const sp_signup_licenses *>(data));
    case SP_SIGNUP_ACTION_MERGE_WITH_ACCOUNT: {
        const auto *account = static_cast<const sp_signup_account *>(data);
        // The login drops the applicant, and the account isn't remembered.
        return sp_session_login(session, account->name, account->password, false, nullptr);
    }
    case SP_SIGNUP_ACTION_CONNECT_TO_FACEBOOK:
        session->post([session] {
            // The array lives as long as this call, so the callback has to copy what it wants to
            // keep.
            const char *permissions[] = {"email", "publish_actions"};
            session->call(&Callbacks::connect_to_facebook, permissions, int(std::size(permissions)));
        });
        return SP_ERROR_OK;
    case SP_SIGNUP_ACTION_CONNECT_TO_FACEBOOK_COMPLETED:
        // Nobody is there to confirm it.
        session->post([session] {
            session->call(&Callbacks::show_signup_error_page, SP_SIGNUP_PAGE_FACEBOOK_LOGIN,
                          SP_ERROR_UNABLE_TO_CONTACT_SERVER);
        });
        return SP_ERROR_OK;
    case SP_SIGNUP_ACTION_LOGIN_WITH_SPOTIFY:
    case SP_SIGNUP_ACTION_ACCEPT:
        session->post([session] { showSignup(session, SP_SIGNUP_PAGE_SPOTIFY_LOGIN); });
        return SP_ERROR_OK;
    case SP_SIGNUP_ACTION_CANCEL_FACEBOOK_CONNECT:
    case SP_SIGNUP_ACTION_GO_BACK:
    case SP_SIGNUP_ACTION_CANCEL_SIGNUP:
        // Dropped at once and not in the posted call, so accepting licenses right after this is
        // already denied.
        session->applicant = nullptr;
        session->post([session] { showSignup(session, SP_SIGNUP_PAGE_NONE); });
        return SP_ERROR_OK;
    }
    return SP_ERROR_INVALID_INDATA;
}

// Seen from the logged-in user: a friend who lists them too is bidirectional, one who doesn't is
// unidirectional. Someone who lists them without being listed in return counts as no relation.
sp_relation_type sp_user_relation_type(sp_session *session, sp_user *user)
{
    if (!session->user)
        return SP_RELATION_TYPE_UNKNOWN;
    if (!contains(session->user->friends, user))
        return SP_RELATION_TYPE_NONE;
    return contains(user->friends, session->user) ? SP_RELATION_TYPE_BIDIRECTIONAL
                                                  : SP_RELATION_TYPE_UNIDIRECTIONAL;
}

int sp_session_user_country(sp_session *session)
{
    const std::string country = session->user ? session->user->country : "";
    // Packs the two letters into one number, the first in the high byte: "SE" is 0x53 and 0x45,
    // giving 0x5345. A code of any other length gives 0, as does having no user.
    return country.size() == 2 ? uint8_t(country[0]) << 8 | uint8_t(country[1]) : 0;
}

// Reports logged out while a login is queued or waits for licenses, since the user is set in
// admit.
sp_connectionstate sp_session_connectionstate(sp_session *session)
{
    return session->user ? SP_CONNECTION_STATE_LOGGED_IN : SP_CONNECTION_STATE_LOGGED_OUT;
}

// clang-format off
sp_user *sp_session_user(sp_session *session) { return session->user; }
int sp_session_num_friends(sp_session *session) { return session->user ? int(session->user->friends.size()) : 0; }
sp_user *sp_session_friend(sp_session *session, int index) { return session->user ? itemAt(session->user->friends, index) : nullptr; }

bool sp_user_is_loaded(sp_user *user) { return user->isListed; }
const char *sp_user_canonical_name(sp_user *user) { return user->id.c_str(); }
// Falls back to the id when there is no name. The pointer leads into the user's own field and
// holds until that changes.
const char *sp_user_display_name(sp_user *user) { return (user->name.empty() ? user->id : user->name).c_str(); }
const char *sp_user_full_name(sp_user *user) { return user->fullName.c_str(); }
const char *sp_user_picture(sp_user *user) { return user->picture.c_str(); }
// clang-format on
