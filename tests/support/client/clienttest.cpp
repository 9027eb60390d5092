/*
 * Keeps one Application alive around the whole run of tests, while its managers wait for the first
 * call of client().
 */
#include "clienttest.h"

#include <memory>
#include <utility>

#include <mutex>

namespace velmo::test {

Application &client()
{
    static std::once_flag initialized;
    std::call_once(initialized, [] { Application::instance()->initialize(); });
    return *Application::instance();
}

} // namespace velmo::test

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    // Listing the tests needs no Application, so none is created.
    if (GTEST_FLAG_GET(list_tests))
        return RUN_ALL_TESTS();

    if (!qEnvironmentVariableIsSet("RIZ2_HOME"))
        qputenv("RIZ2_HOME", "/opt/velmo");
    // Qt reads its platform when the application object is made, so this must come before
    // create().
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    char standalone[] = "--standalone";
    char *arguments[] = {argv[0], standalone, nullptr};
    int count = 2;
    const std::unique_ptr<velmo::Application> application(velmo::Application::create(count, arguments));
    return RUN_ALL_TESTS();
}
