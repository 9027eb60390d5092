#pragma once

#include <support/webserver.h>
#include <television.h>

#include <QDir>

#include <optional>

namespace velmo::test {

/// One of the browser programs with the real engine, on a television without an interface.
class BrowserTest : public testing::Test {
protected:
    BrowserTest()
    {
        QDir::setCurrent("/opt/velmo/browser");
        qputenv("OPERA_FONTS", "/usr/share/fonts");
    }

    /// A local page; answers its path.
    static QString page(const QByteArray &html, const QString &name = "index")
    {
        const QString path = "/tmp/pages/" + name + ".html";
        writeFile(path, "<!DOCTYPE html><meta charset=utf-8>" + html);
        return path;
    }

    /// The pages of these tests answer with their colour.
    static testing::AssertionResult turns(const QColor &colour)
    {
        return tv::waitForPixel(1000, 600, colour);
    }

    const Server server;
    WebServer web;
    std::optional<Program> browser;
};

} // namespace velmo::test
