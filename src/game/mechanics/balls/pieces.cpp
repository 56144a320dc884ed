/*
 * Throws short-lived pieces with bodies of their own into the physics world. scatter() makes a
 * handful of random polygons on top of fling(), which builds a single piece and can also be called
 * by itself. After that updateComponent() fades and destroys a piece by its age, and onContact()
 * lets it clink on walls.
 */
#include "game/mechanics/balls/pieces.h"

#include <algorithm>

#include "game/mechanics/balls/base_bubble_process.h"
#include "tarvex/framework/audio/audio.h"

namespace game {

using platform::Point;
using platform::Random;
using platform::Value;
using tarvex::Entity;
using tarvex::PhysicsGroups;
using tarvex::PhysicsProcess;
using tarvex::PhysicsShape;

namespace {

constexpr int clinksAtOnce = 3;
// An impulse of 3 or less is silent, 6 sounds at a volume of 0.4, and from 15 on it is full.
constexpr double softest = 3, loudest = 15;  // impulses

Point drawnPoint(const Value& box) { return {drawn(box.at(0)), drawn(box.at(1))}; }

}  // namespace

void PiecesProcess::start() {
    clinks_ = 0;
    // Reaches the bodies to which fling() gives type_; onContact() itself checks that the other
    // one is a wall.
    game()->physicWorld()->space()->addBeginListener(type_.get(), nullptr, {this, &PiecesProcess::onContact});
}

void PiecesProcess::scatter(const Value& pieces, Point place, std::string_view look, int looks,
                            std::string_view clink) {
    int flying = 0;
    forEach([&](Entity*, const PieceComponent* piece) { flying += piece->look == look; });
    // The limit holds for one look. With a limit of 30, 25 flying and 8 drawn, 5 are added; above
    // the limit the count is negative and the loop does not run.
    const int count =
        std::min(static_cast<int>(drawn(pieces["count"])), pieces.integer("globalLimit") - flying);
    for (int i = 0; i < count; ++i) {
        std::vector<Point> corners;
        for (const Value& corner : pieces["polygon"].items()) corners.push_back(drawnPoint(corner));
        auto* physics = fling(pieces, place, PhysicsShape::polygon(std::move(corners)), look, clink);
        physics->body()->setVelocity(drawnPoint(pieces["impulse"]));  // whatever a piece weighs
        physics->body()->setAngularVelocity(drawn(pieces["angularVel"]));
        game()->painter()->dress(PhysicsProcess::entityOf(*physics->body()),
                                 std::string(look) + std::to_string(1 + Random::below(looks)));
        game()->painter()->addChild(PhysicsProcess::entityOf(*physics->body()));
    }
}

// The piece comes back at rest and, unlike those of scatter(), undressed: speed and look are up to
// the caller.
tarvex::PhysicsComponent* PiecesProcess::fling(const Value& pieces, Point place, PhysicsShape shape,
                                               std::string_view look, std::string_view clink) {
    Entity* entity = game()->spawn();
    game()->transformer()->mutate(entity)->setPoint(place);
    auto* piece = entity->add<PieceComponent>();
    piece->look = look;
    piece->clink = clink;
    piece->birthTime = playTime(game());
    piece->lifeTime = pieces.integer("lifeTime");
    piece->outTime = pieces.integer("outTime");
    handle(piece, entity);
    auto* physics = static_cast<tarvex::PhysicsComponent*>(game()->physicWorld()->mutate(entity));
    shape.material = {pieces.number("elasticity"), pieces.number("friction")};
    shape.filter = {PhysicsGroups::GRID_ITEMS, PhysicsGroups::WALLS | PhysicsGroups::GRID_ITEMS};
    physics->addShape(std::move(shape));
    physics->body()->addCallbackType(type_);
    return physics;
}

void PiecesProcess::updateComponent(Entity* entity, PieceComponent* piece) {
    const int left = piece->birthTime + piece->lifeTime - playTime(game());
    if (left < 0) return entity->destroy();
    // With an outTime of 500, a piece with 400 left has an alpha of 0.8. An outTime of 0 never
    // reaches the division, as left is not negative here.
    if (auto* views = entity->get<tarvex::ViewComponent>(); views && left < piece->outTime) {
        views->alpha = static_cast<double>(left) / piece->outTime;
    }
}

void PiecesProcess::onContact(const tarvex::PhysicsContact& contact) {
    const Entity* entity = PhysicsProcess::entityOf(*contact.first);
    const Entity* wall = PhysicsProcess::entityOf(*contact.second);
    const auto* piece = entity ? entity->get<PieceComponent>() : nullptr;
    if (!piece || piece->clink.empty() || !wall || !wall->has<tarvex::WallComponent>()) return;
    if (clinks_ >= clinksAtOnce || contact.impulse <= softest) return;
    const auto sound = tarvex::Audio::play(piece->clink, false, tarvex::AudioGroup::SOUND);
    // A sound that did not start must not take up one of the places.
    if (!sound->playing()) return;
    ++clinks_;
    sound->setVolume(std::min(1.0, contact.impulse / loudest));
    // A sound begun before start() reset the count may end after it, so the count is kept from
    // going below zero.
    sound->addListener(tarvex::AudioEvent::COMPLETE, {this, [this] { clinks_ = std::max(0, clinks_ - 1); }});
}

}  // namespace game
