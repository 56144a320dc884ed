/*
 * Pins down how the linked list, the two-key map and the path tree behave at their edges: changes
 * during a walk, positions out of range, lines that run empty, branches that do not exist yet. The
 * list tests turn a walk into a string of digits, so that order and content are checked in one
 * comparison. The tree test records names in the same way, both while visiting and while the nodes
 * are being disconnected.
 */
#include <doctest/doctest.h>

#include "tarvex/utils/lists/linked_list.h"
#include "tarvex/utils/lists/linked_tree.h"
#include "tarvex/utils/lists/map.h"

using namespace tarvex;

namespace {

// The item is written down before the callback runs, so an edit made there can change only what is
// visited afterwards. Items of one digit keep the result readable.
std::string walked(LinkedList<int>& list, std::function<void(int)> meanwhile = {}) {
    std::string text;
    list.forEach([&](int item) {
        text += std::to_string(item);
        if (meanwhile) meanwhile(item);
    });
    return text;
}

class Group final : public platform::Object {
public:
    LinkedTree<Group>& treeController() { return tree_; }
    void disconnected() { heard += name + " "; }
    std::string name;
    // Shared by all groups, so the order in which nodes are disconnected can be read after they
    // are gone. A test has to clear it first.
    static inline std::string heard;

private:
    LinkedTree<Group> tree_{this};
};

}  // namespace

TEST_CASE("a linked list may change while it is walked") {
    struct Case {
        const char* what;
        // Called at each visit of the first walk; the lambdas pick the item at which they act.
        std::function<void(LinkedList<int>&, int)> edit;
        // The digits seen while the edits happen; the field below holds those of a second,
        // undisturbed walk.
        const char* walk;
        const char* after;
    };
    const Case cases[] = {
        {"the current item goes",
         [](auto& list, int item) {
             // The item has been visited by now, so it still shows in the walk, which must find
             // its way on to 3 from a node that has left the list.
             if (item == 2) list.remove(2);
         },
         "1234", "134"},
        {"the next item goes",
         [](auto& list, int item) {
             // The walk must not hold on to a next node chosen before the callback, or 3 would be
             // visited after its removal.
             if (item == 2) list.remove(3);
         },
         "124", "124"},
        {"pushed items are visited",
         [](auto& list, int item) {
             // 4 is the last item when 5 arrives, so the walk has to look for a successor after
             // the callback and not before it.
             if (item == 4) list.push(5);
         },
         "12345", "12345"},
        {"unshifted ones are not",
         [](auto& list, int item) {
             if (item == 1) list.unshift(0);
         },
         "1234", "01234"},
        {"nor are those that take the place of the first",
         [](auto& list, int item) {
             // Keeps the case finite if the new items were visited after all. As it is, the list
             // goes 1234, 5234, 6534, 7654, 8765, while the walk sees only the old items.
             if (item > 4) return;
             list.remove(item);
             list.unshift(item + 4);
         },
         "1234", "8765"},
    };
    for (const Case& one : cases) {
        CAPTURE(one.what);
        LinkedList<int> list{1, 2, 3, 4};
        CHECK(walked(list, [&](int item) { one.edit(list, item); }) == one.walk);
        CHECK(walked(list) == one.after);
    }
}

TEST_CASE("walks of one list may be nested, and a broken one leaves no trace") {
    LinkedList<int> list{1, 2, 3};
    std::string inner;
    CHECK(walked(list, [&](int item) {
              // A whole walk runs inside the second visit of the outer one, which then still has
              // to go on to 3; the two may not share a cursor.
              if (item == 2) inner = walked(list);
          }) == "123");
    CHECK(inner == "123");
    // The exception passes through forEach to the caller, and the list answers as usual
    // afterwards.
    CHECK_THROWS(walked(list, [](int) { throw std::runtime_error("visitor"); }));
    CHECK(list.indexOf(3) == 2);
}

TEST_CASE("positions in a linked list") {
    LinkedList<int> list{7, 8, 9, 6};
    // The item comes first and the position second: 1 lands at index 2, between 8 and 9.
    list.addAt(1, 2);
    CHECK(walked(list) == "78196");
    // The five items have the positions 0 to 4, so 5 is past the end: the answer is the default
    // value 0 and nothing is removed.
    CHECK(list.removeAt(5) == 0);
    CHECK(list.removeAt(3) == 9);
    CHECK(list.removeAt(0) == 7);
    CHECK(list.removeAt(2) == 6);
    CHECK(walked(list) == "81");
    LinkedList<int> empty;
    // In an empty list a position too far is no error; the item becomes the only one.
    empty.addAt(1, 5);
    CHECK(walked(empty) == "1");
}

TEST_CASE("a node leaves its list once, and knows when it has") {
    LinkedList<int> list{1};
    const auto node = list.push(2);
    node->addPrev(3);
    CHECK(walked(list) == "132");
    CHECK(node->remove() == 2);
    // A second removal gives the default value and must not lower the length again, hence the 2
    // below.
    CHECK(node->remove() == 0);
    CHECK(node->list() == nullptr);
    CHECK(list.length() == 2);
}

TEST_CASE("strict lists refuse what they cannot do") {
    LinkedList<int> list{1, 2};
    list.forEach([&](int) {
        // Inserting at a position is refused during a walk, unlike push, unshift and remove in the
        // cases above.
        CHECK_THROWS_WITH(list.addAt(1, 0), "Нельзя add object at position! Потому что list sorting now.");
        return true;
    });
    std::string received;
    // The items are handed over in order as the list gives them up. After that the list is
    // finished and takes no new ones.
    list.dispose([&](int item) { received += std::to_string(item); });
    CHECK(received == "12");
    CHECK_THROWS_WITH(list.push(1),
                      "Нельзя add object to end of list! Потому что node was disposed and cached.");
}

TEST_CASE("a map finds free keys, counts its lines and swaps them") {
    Map<int> map;
    // Without keys an item gets a free line and a free column of the whole map, so 11 lands at (1,
    // 1) and 12 at (2, 2).
    for (const int item : {10, 11, 12}) map.put(item);
    // With only the line given, the column is still free across the map: 13 goes to (0, 3) and not
    // to (0, 1).
    map.put(13, 0);
    CHECK(map.get(2, 2) == 12);
    CHECK(map.get(2) == 12);
    CHECK(map.getInColumn(3) == 13);
    CHECK(map.get(0, 3) == 13);
    // The place is taken by 13, which is replaced, so the length stays 4.
    map.put(14, 0, 3);
    CHECK(map.length() == 4);
    CHECK(map.getItemsCount(0) == 2);
    map.swapLines(0, 7);
    CHECK_FALSE(map.exist(0));
    CHECK(map.getItemsCount(7) == 2);
    CHECK(map.linesCount() == 3);
    // 11 was alone in its line, and a line that runs empty no longer counts.
    CHECK(map.remove(1, 1) == 11);
    CHECK(map.linesCount() == 2);
    map.remove(7);
    CHECK(map.length() == 1);
    CHECK(map.getRandomItem() == 12);
    CHECK(map.getRandomItem(5) == 0);
}

TEST_CASE("every item of a map is equally likely") {
    // A fixed seed makes the draws the same in each run, so the limits below cannot fail by
    // chance.
    platform::Random::seed(1);
    Map<int> map;
    for (int column = 0; column < 5; ++column) map.put(1, 0, column);
    map.put(2, 1, 0);
    int lone = 0;
    // One item in six is a 2, so about 1000 hits are expected. Choosing a line first and an item
    // in it afterwards would give about 3000.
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
    // With true the missing nodes are made from the top down, and the listener on the root hears
    // of the deep ones too, with their full paths.
    root->treeController().get("a.b.c", true);
    CHECK(created == "a a.b a.b.c ");
    CHECK(root->treeController().get("a.q") == nullptr);

    const auto other = platform::make<Group>();
    // The path is occupied and false forbids replacing, so the newcomer stays outside the tree.
    root->treeController().add(other, "a.b", false);
    CHECK(other->treeController().parent() == nullptr);

    std::string visited;
    const auto visit = [&](const platform::Ref<Group>& node) {
        // The name is copied into the group because disconnected() writes it down later.
        node->name = node->treeController().name();
        visited += node->name + " ";
    };
    // True puts children before their parents; the root itself is not visited.
    root->treeController().forEach(visit, true);
    CHECK(visited == "c b a ");

    Group::heard.clear();
    root->treeController().destroy(true);
    CHECK(Group::heard == "c b a ");
}
