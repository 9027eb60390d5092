// The least that a Qt Quick program can be: the yardstick for the start of `client`.

#include <QGuiApplication>
#include <QQmlApplicationEngine>

int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    QQmlApplicationEngine engine;
    engine.loadData("import QtQuick 2.15; import QtQuick.Window 2.15; Window { visible: true }");
    return application.exec();
}
