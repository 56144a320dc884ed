#pragma once

#include <string>
#include <string_view>

namespace game {

/// A profile of the social network: the player's or a friend's. What is not known is empty.
class IUser {
public:
    virtual ~IUser() = default;
    /// The address of the picture.
    virtual const std::string& avatar() const = 0;
    virtual const std::string& id() const = 0;
    virtual const std::string& firstName() const = 0;
    virtual const std::string& lastName() const = 0;
    /// In years.
    virtual double age() const = 0;
    /// "male" or "female".
    virtual const std::string& sex() const = 0;
    virtual const std::string& country() const = 0;
    virtual const std::string& city() const = 0;
    virtual const std::string& profileURL() const = 0;
    /// Whether he plays the game.
    virtual bool installed() const = 0;
};

struct BirthDate {
    int year = 0;
    int month = 0;  // 0 is January
    int day = 0;    // from 1

    bool isFull() const { return year > 0 || month > 0 || day > 0; }
};

/// What the player and his friends have alike. Each fills it from his own block of the client state.
class UserProfile : public IUser {
public:
    const std::string& avatar() const override { return avatar_; }
    const std::string& id() const override { return id_; }
    const std::string& firstName() const override { return firstName_; }
    const std::string& lastName() const override { return lastName_; }
    const std::string& sex() const override { return sex_; }
    const std::string& country() const override { return country_; }
    const std::string& city() const override { return city_; }
    const std::string& profileURL() const override { return profileURL_; }
    double age() const override { return age_; }
    const BirthDate& birthDate() const { return birthDate_; }

protected:
    std::string avatar_;
    std::string id_;
    std::string firstName_;
    std::string lastName_;
    std::string sex_;
    std::string country_;
    std::string city_;
    std::string profileURL_;
    double age_ = 0;
    BirthDate birthDate_;
};

struct PlayerReligionsAlias {
    static constexpr std::string_view BUDDHISM = "buddhism";
    static constexpr std::string_view CHRISTIAN = "christian";
    static constexpr std::string_view ISLAM = "islam";

    /// Which of the three a profile's own words name, in any of several languages; empty when none.
    static std::string_view of(std::string text);
};

}  // namespace game
