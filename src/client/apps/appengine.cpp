#include "appengine.h"

#include "application.h"
#include "qmlruntime.h"
#include "view/pictureprovider.h"
#include "view/texturepackimageprovider.h"

#include <QQmlContext>
#include <QQmlPropertyMap>
#include <private/qv4qobjectwrapper_p.h>

namespace velmo {

AppEngine::AppEngine(const QQmlEngine &interface)
{
    setImportPathList(interface.importPathList());
    setNetworkAccessManagerFactory(interface.networkAccessManagerFactory());
    addImageProvider("texture",
                     new TexturePackImageProvider(Application::instance()->texturePackFileReader()));
    addImageProvider("picture", new PictureProvider(*interface.networkAccessManagerFactory()));

    const auto *managers =
        interface.rootContext()->contextProperty(qmlRuntimeName).value<QQmlPropertyMap *>();
    auto *copy = new QQmlPropertyMap(this);
    for (const QString &key : managers->keys())
        copy->insert(key, managers->value(key));
    rootContext()->setContextProperty(qmlRuntimeName, copy);
}

// An engine that ends wipes the QML properties of every object that its scripts have seen, even of another
// engine's, such as the item that had the focus. So it lets go of those first.
AppEngine::~AppEngine()
{
    if (!handle()->m_multiplyWrappedQObjects)
        return;
    for (QV4::WeakValue &foreign : *handle()->m_multiplyWrappedQObjects) {
        if (const auto *wrapper = foreign.as<QV4::QObjectWrapper>()) {
            wrapper->d()->destroy();
            wrapper->d()->init(nullptr);
        }
    }
}

} // namespace velmo
