#include <doctest/doctest.h>

#include "tarvex/utils/lists/linked_tree.h"
#include "tarvex/utils/lists/map.h"

using namespace tarvex;

namespace {

class Group final : public platform::Object {
public:
    LinkedTree<Group>& treeController() { return tree_; }
    void disconnected() { heard += name + " "; }
    std::string name;
    static inline std::string heard;

private:
    LinkedTree<Group> tree_{this};
};

}  // namespace

TEST_CASE("a map finds free keys and counts its lines") {
    Map<int> map;
    for (const int item : {10, 11, 12}) map.put(item);
    map.put(13, 0);
    CHECK(map.get(2, 2) == 12);
    CHECK(map.get(2) == 12);
    CHECK(map.get(0, 3) == 13);
    map.put(14, 0, 3);
    CHECK(map.length() == 4);
    CHECK(map.getItemsCount(0) == 2);
    CHECK(map.linesCount() == 3);
    CHECK(map.remove(1, 1) == 11);
    CHECK(map.linesCount() == 2);
    map.remove(0);
    CHECK(map.length() == 1);
    CHECK(map.getRandomItem() == 12);
    CHECK(map.getRandomItem(5) == 0);
}

TEST_CASE("every item of a map is equally likely") {
    platform::Random::seed(1);
    Map<int> map;
    for (int column = 0; column < 5; ++column) map.put(1, 0, column);
    map.put(2, 1, 0);
    int lone = 0;
    for (int i = 0; i < 6000; ++i) lone += map.getRandomItem() == 2;
    CHECK(lone > 850);
    CHECK(lone < 1150);
}

TEST_CASE("a tree grows along a path and tells every node above") {
    const auto root = platform::make<Group>();
    std::string created;
    using Listener = LinkedTree<Group>::CreationListener;
    root->treeController().addBranchAutoCreationListener(
        Listener::unowned([&](platform::Ref<Group>, const std::string& path) { created += path + " "; }));
    root->treeController().get("a.b.c", true);
    CHECK(created == "a a.b a.b.c ");
    CHECK(root->treeController().get("a.q") == nullptr);

    const auto other = platform::make<Group>();
    root->treeController().add(other, "a.b", false);
    CHECK(other->treeController().parent() == nullptr);

    std::string visited;
    const auto visit = [&](const platform::Ref<Group>& node) {
        node->name = node->treeController().name();
        visited += node->name + " ";
    };
    root->treeController().forEach(visit, true);
    CHECK(visited == "c b a ");

    Group::heard.clear();
    root->treeController().destroy(true);
    CHECK(Group::heard == "c b a ");
}
