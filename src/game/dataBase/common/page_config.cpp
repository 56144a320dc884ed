/*
 * Turns the addresses of a page into name and value pairs, and picks from them and from the page's
 * config what the game keeps. pageVariables decodes the address and then the referrer into one
 * object, so a later pair overwrites an earlier one of the same name. PageConfig::read takes that
 * object, checks the required keys of the config first, and then fills four of the traffic fields
 * from the variables and everything else from the config.
 */
#include "game/dataBase/common/page_config.h"

#include <charconv>
#include <optional>

#include "platform/core/errors.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Value;

namespace {

/// Pages write ids and flags as they please: 7 or "7", true or "true".
std::string textOf(const Value& value, std::string_view fallback = {}) {
    return value.isSet() ? tarvex::toText(value) : std::string(fallback);
}

// Undoes percent encoding and reads "+" as a space: "a%20b+c" becomes "a b c". An escape without
// two hexadecimal digits, as in "50%" or "%zz", gives no result at all instead of a damaged text.
std::optional<std::string> unescaped(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            plain += text[i] == '+' ? ' ' : text[i];
            continue;
        }
        // Holds for a "%" at the very end too: i + 1 then equals the size, and substr gives an
        // empty view.
        const std::string_view digits = text.substr(i + 1, 2);
        unsigned char byte = 0;
        const char* end = std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16).ptr;
        if (end - digits.data() != 2) return {};
        plain += static_cast<char>(byte);
        i += 2;
    }
    return plain;
}

/// False at the first piece that is no "name=value".
bool decode(std::string_view query, Value& variables) {
    while (!query.empty()) {
        const std::string_view pair = query.substr(0, query.find('&'));
        // Drops the "&" along with the pair; the last pair has none, so the cut is limited to what
        // is left.
        query.remove_prefix(std::min(pair.size() + 1, query.size()));
        // Only the first "=" divides, so "a=b=c" gives "a" the value "b=c".
        const std::size_t sign = pair.find('=');
        // Pairs set before the bad piece remain: "a=1&&b=2" keeps a, stops at the empty piece and
        // never reaches b.
        if (sign == pair.npos) return false;
        const auto name = unescaped(pair.substr(0, sign)), value = unescaped(pair.substr(sign + 1));
        if (!name || !value) return false;
        variables.set(*name, *value);
    }
    return true;
}

void addQuery(std::string_view address, Value& variables) {
    // Without a "?" the whole text is tried as a query. An empty text gives no pairs and no
    // warning.
    const std::size_t mark = address.find('?');
    Value found = Value::object();
    // The address itself stays out of the log: it may hold the player's keys.
    if (!decode(mark == address.npos ? address : address.substr(mark + 1), found))
        tarvex::log::warning("An address of the page has no query that can be decoded.");
    for (const auto& [name, value] : found.fields()) variables.set(name, value);
    // Runs after the plain pairs are set, so nested pairs win: "?sm_st1=x&r=sm_st1%3Dy" leaves
    // sm_st1 as "y". The result is ignored because an ordinary value is no query and simply adds
    // nothing. It goes one level deep.
    for (const auto& [name, value] : found.fields()) decode(value.asText(), variables);
}

}  // namespace

PageConfig PageConfig::read(const Value& config, const Value& variables) {
    // The first key that is absent or empty ends the read with an error naming it, before any
    // field is filled.
    for (const char* key : {"applicationUrl", "api", "revision", "host"}) {
        if (textOf(config[key]).empty())
            throw platform::ThrowError(tarvex::StringUtility::format("Значение \"{0}\" не определено.", key));
    }
    const std::string installed = textOf(config["IRESULT"]);
    PageConfig page{.pageTrackerKey = config.text("pageTrackerKey"),
                    .testers = {},
                    .socialUserId = textOf(config["SOCIAL_USER_ID"], "undefined"),
                    .trafficAdID = variables.text("ad_id"),
                    .trafficSmSt1 = variables.text("sm_st1"),
                    .trafficLeadID = variables.text("lead_id"),
                    .trafficRef = variables.text("ad_ref"),
                    .trafficMarketingPix = textOf(config["lmedToken"], "undefined"),
                    .serverInstallData = textOf(config["IDATE"]),
                    .serverInstallResult = installed == "true" || installed == "1"};
    for (const Value& id : config["testers"].items()) page.testers.push_back(textOf(id));
    tarvex::log::warning("ad_ref: ", page.trafficRef, ", ad_id: ", page.trafficAdID,
                         ", sm_st1: ", page.trafficSmSt1, ", IDATE: ", page.serverInstallData,
                         ", IRESULT: ", installed);
    return page;
}

Value pageVariables(std::string_view address, std::string_view referrer) {
    Value variables = Value::object();
    addQuery(address, variables);
    addQuery(referrer, variables);
    return variables;
}

}  // namespace game
