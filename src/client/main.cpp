#include "application.h"

int main(int argc, char **argv)
{
    velmo::Application *application = velmo::Application::create(argc, argv);
    application->initialize();
    return application->exec();
}
