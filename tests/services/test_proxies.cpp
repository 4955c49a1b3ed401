/*
 * Checks a proxy that makes its object late, then two small services: measuring printed text and a
 * tracking hook. The proxy looks up a factory by key at the first request, keeps the object it
 * gets and reports failures by throwing. The proxy test walks through these states in order, from
 * no factory to a working one that is gone again.
 */
#include "frame/proxies.h"

#include <gtest/gtest.h>

#include <memory>

#include "platform/basekit/factory.h"
#include "platform/eventtally/functions.h"

namespace {

// What a call throws, or "".
template <class Call>
std::string ErrorOf(Call call) {
    try {
        call();
    } catch (std::exception* thrown) {
        // The exceptions are thrown as pointers. The unique_ptr frees this one after its text has
        // been copied into the result.
        return std::unique_ptr<std::exception>(thrown)->what();
    }
    return "";
}

// A library that may be missing.
struct Bell {
    static constexpr const char* interfaceName = "Bell";
    static constexpr char16_t factoryKey[] = u"Bell::CTOR()";
    static constexpr char16_t libraryFile[] = u"bell.dll";
    virtual int Ring() = 0;
};
// The static count tells how many objects are alive, while the other count belongs to one object
// and shows whether calls reach the same bell.
struct CountingBell : Bell {
    CountingBell() { ++made; }
    ~CountingBell() { --made; }
    int Ring() override { return ++rung; }
    int rung = 0;
    static inline int made = 0;
};
using BellProxy = Util::BasicProxyWithDeferredFactory<Bell, Util::BasicDeferredFactory>;

struct EmptyFactory : Util::FactoryRegistrar::BaseFactory {
    std::shared_ptr<void> Create(const Util::ArgumentPacket&) override { return nullptr; }
};

TEST(Proxy, MakesItsObjectOnceWhenItIsFirstNeeded) {
    {
        BellProxy proxy(Util::TString(Bell::factoryKey), new Util::ArgumentPacket0P<void>);
        const auto ring = [&] { proxy.GetImplementation()->Ring(); };
        // No factory is registered under the key yet.
        EXPECT_EQ(ErrorOf(ring), "Bell -- Internal Factory Error");
        {
            EmptyFactory empty;
            Util::FactoryRegistrar::Register(Util::TString(Bell::factoryKey), empty);
            // Asking twice shows that a null result is not kept as if it were an object.
            for (int i = 0; i < 2; ++i)
                EXPECT_EQ(ErrorOf(ring), "Bell -- Invalid output from client Factory method");
            Util::FactoryRegistrar::Unregister(Util::TString(Bell::factoryKey), empty);
        }
        {
            // This factory is registered for as long as it lives, and registering makes no bell.
            const Util::Factory<Bell, CountingBell> factory;
            EXPECT_EQ(CountingBell::made, 0);
            for (int i = 0; i < 100; ++i) EXPECT_EQ(ErrorOf(ring), "");
        }
        EXPECT_EQ(CountingBell::made, 1);
        // The factory is gone, but the proxy still has its bell: 100 rings above and this one make
        // 101.
        EXPECT_EQ(proxy.GetImplementation()->Ring(), 101);
    }
    EXPECT_EQ(CountingBell::made, 0);

    // A missing argument packet is reported when the object is asked for, not when the proxy is
    // made.
    BellProxy bare(Util::TString(Bell::factoryKey), nullptr);
    EXPECT_EQ(ErrorOf([&] { bare.GetImplementation(); }),
              "Bell -- Invalid Initialization Argument Packet");
}

TEST(Proxies, PrintedTextGrowsWithItsCharacters) {
    std::int32_t width = -1;
    // Here a character is one wide: 4 of the 8 give 4, and a count of 100 stops at the end of the
    // text with 8. Null text is refused.
    EXPECT_TRUE(MeasurePrintedText(nullptr, 0, "Call Ada", 4, 0xFFFF, &width));
    EXPECT_EQ(width, 4);
    EXPECT_TRUE(MeasurePrintedText(nullptr, 0, "Call Ada", 100, 0xFFFF, &width));
    EXPECT_EQ(width, 8);
    EXPECT_FALSE(MeasurePrintedText(nullptr, 0, nullptr, 4, 0xFFFF, &width));
}

TEST(Proxies, TrackingServiceIsNullUnlessInstalled) {
    struct Service : TrackingServiceInterface {
        bool IsEventEnabled(int event) override { return event == 205; }
        void LogEvent(int, const char*, int) override {}
        unsigned long GetTrackingId() override { return 42; }
    } service;
    EXPECT_EQ(GetTrackingService(), nullptr);
    SetTrackingService(&service);
    EXPECT_EQ(GetTrackingService(), &service);
    // The service is a local object, so the hook must let go of it before the test ends.
    SetTrackingService(nullptr);
    EXPECT_EQ(GetTrackingService(), nullptr);
}

}  // namespace
