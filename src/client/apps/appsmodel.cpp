/*
 * Fills the list from the AppManager's merged apps whenever a catalogue arrives without an error
 * or QML calls obtainData(). Each time the rows are rebuilt as a whole, filtered by the featured
 * flag and sorted.
 */
#include "appsmodel.h"

#include "application.h"
#include "appmanager.h"
#include "appsservercomm.h"

#include <basekit/qobjecthelper.h>

namespace velmo {

AppsModel::AppsModel(QObject *parent) : QAbstractListModel(parent)
{
    connect(Application::instance()->appsServerComm(), &AppsServerComm::finishLoad, this,
            &AppsModel::onAppsListObtained);
}

QVariant AppsModel::data(const QModelIndex &index, int role) const
{
    // A row out of range, such as the -1 of an invalid index, gives a null pointer and so an
    // invalid value.
    const AppPointer app = m_apps.value(index.row());
    return app ? app->data(role) : QVariant();
}

void AppsModel::setFeatured(bool featured)
{
    m_featured = featured;
    emit featuredChanged();
}

QVariant AppsModel::get(int index) const
{
    // Without rows the upper bound below would be -1, under the lower one. With three rows, index
    // 7 gives row 2 and index -1 gives row 0.
    if (m_apps.isEmpty())
        return {};
    return QObjectHelper::qobject2qvariant(m_apps[qBound(0, index, count() - 1)].data());
}

void AppsModel::obtainData()
{
    beginResetModel();
    m_apps.clear();
    for (const AppPointer &app : Application::instance()->appManager()->getServerAndLocalApps()) {
        if (app->featured() == m_featured)
            m_apps.append(app);
    }
    std::stable_sort(m_apps.begin(), m_apps.end(), [](const AppPointer &a, const AppPointer &b) {
        return std::pair(a->sortOrder(), a->name()) < std::pair(b->sortOrder(), b->name());
    });
    endResetModel();
    emit countChanged();
}

void AppsModel::onAppsListObtained(QNetworkReply::NetworkError err)
{
    if (err == QNetworkReply::NoError)
        obtainData();
}

} // namespace velmo

#include "moc_appsmodel.cpp"
