// The Qt platform "nexus": a program's window is plane 0 of the surface compositor.

#include "integration.h"

#include <qpa/qplatformintegrationplugin.h>

namespace velmo::qtplane {

class Plugin : public QPlatformIntegrationPlugin {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QPlatformIntegrationFactoryInterface_iid FILE "qtplane.json")
public:
    QPlatformIntegration *create(const QString &, const QStringList &) override { return new Integration; }
};

} // namespace velmo::qtplane

#include "plugin.moc"
