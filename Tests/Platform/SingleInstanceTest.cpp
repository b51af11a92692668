/*
 * Lets several SingleInstance objects in one process act as separate starts of the program. A
 * later one sends a path with SendFile, the first passes it to the window named in DeliverTo, and
 * the test application notes the document's name, which WhatOpens reads and clears. They find each
 * other through XDG_RUNTIME_DIR, so this must be set before any of them is made. The last test
 * writes to the socket itself to claim different senders.
 */
#include "Platform/SingleInstance.h"
#include "Storage/StorageFixture.h"
#include "TestApplication.h"
#include "WindowFixture.h"
#include <sys/socket.h>
#include <sys/un.h>

using namespace PLOQ;

// A user of the system with files, whose instances meet in a folder of their own.
class SingleInstanceTest : public WindowFixture {
protected:
    // The test already has WindowFixture as its base, so the folder comes in as a member. A
    // fixture can't be created without TestBody, and the using lines open its protected members to
    // the test.
    struct Files : StorageFixture {
        void TestBody() override {}
        using StorageFixture::native;
        using StorageFixture::WriteNative;
    };

    SingleInstanceTest() {
        setenv("XDG_RUNTIME_DIR", files.native.c_str(), 1);
        files.WriteNative("house.qbf", "");
        // The application object is shared by all tests and may still hold the name from an
        // earlier one.
        TestApplication::Get().opened.Clear();
        Open();
    }
    ~SingleInstanceTest() override { unsetenv("XDG_RUNTIME_DIR"); }

    String WhatOpens() {
        // There is nothing to type, but Type keeps events and updates going for a while, in which
        // the message can arrive. Clearing the name makes an empty answer mean that nothing was
        // opened since the last call.
        Type("sleep 0");
        return std::exchange(TestApplication::Get().opened, String());
    }

    Files files;
};

TEST_F(SingleInstanceTest, TheSecondHandsItsFileToTheFirst) {
    const String house((files.native / "house.qbf").c_str());
    {
        SingleInstance first, second;
        ASSERT_TRUE(first.IsFirst());
        ASSERT_FALSE(second.IsFirst());
        // The path has to be kept until DeliverTo names a window.
        EXPECT_TRUE(second.SendFile(house)) << "before the first one has its window";
        first.DeliverTo(*window);
        EXPECT_EQ(WhatOpens(), "house.qbf");

        const String detour((files.native / ".." / files.native.filename() / "house.qbf").c_str());
        // Repeated slashes mean the same as one, so this still names the existing file. Only its
        // length can be the reason for not opening it.
        const String tooLong = String(1020, u'/') + house;
        const struct {
            const char* name;
            String path;
            String opened;
        } cases[] = {
            {"a detour", detour, "house.qbf"},
            {"a missing file", house + "x", ""},
            {"a folder", files.native.c_str(), ""},
            {"too long", tooLong, ""},
            {"nothing", "", ""},
        };
        for (const auto& c : cases) {
            // SendFile is true even for paths that open nothing: it tells that the message went
            // off, and the receiver judges the path.
            EXPECT_TRUE(second.SendFile(c.path)) << c.name;
            EXPECT_EQ(WhatOpens(), c.opened) << c.name;
        }
        window->SetModal(true);
        EXPECT_TRUE(second.SendFile(house));
        EXPECT_EQ(WhatOpens(), "") << "a dialog is open";
        window->SetModal(false);

        // The first one gives up its place here though the object lives on. The temporary object
        // that takes over ends with its statement, so the check after the block finds the place
        // free again.
        first.StandDown();
        EXPECT_TRUE(SingleInstance().IsFirst()) << "while the first one still tidies up";
    }
    EXPECT_TRUE(SingleInstance().IsFirst()) << "when the first one has gone";
}

TEST_F(SingleInstanceTest, ListensToNobodyElse) {
    // The kernel lets only a privileged process state a user number other than its own.
    if (geteuid() != 0)
        GTEST_SKIP() << "only the administrator can pretend to be somebody else";
    SingleInstance first;
    first.DeliverTo(*window);

    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    std::strcpy(address.sun_path, (files.native / "QMZ20.socket").c_str());
    const int sender = socket(AF_UNIX, SOCK_DGRAM, 0);
    // The same message goes out twice and differs only in the claimed user. That the second one
    // opens the file proves that the first was dropped because of its sender and not because of
    // its form.
    for (const uid_t user : {1234u, 0u}) {
        std::string path = files.native / "house.qbf";
        iovec block{path.data(), path.size()};
        // The buffer is read as a cmsghdr, so it needs the alignment of one. CMSG_SPACE includes
        // the padding, while the length in the header, CMSG_LEN, leaves out that at the end.
        alignas(cmsghdr) char control[CMSG_SPACE(sizeof(ucred))] = {};
        msghdr message{&address, sizeof address, &block, 1, control, sizeof control, 0};
        cmsghdr* header = CMSG_FIRSTHDR(&message);
        *header = {.cmsg_len = CMSG_LEN(sizeof(ucred)), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_CREDENTIALS};
        const ucred claimed{getpid(), user, 0};
        std::memcpy(CMSG_DATA(header), &claimed, sizeof claimed);
        ASSERT_GT(sendmsg(sender, &message, 0), 0);
        EXPECT_EQ(WhatOpens(), user == 0 ? "house.qbf" : "");
    }
    close(sender);
}
