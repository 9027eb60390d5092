#pragma once

#include "appdescriptor.h"

#include <QAbstractListModel>
#include <QNetworkReply>

namespace velmo {

/// The apps that a viewer can open, either the featured ones or the others, in the order of display.
/// Created by QML; empty until obtainData() is called or a catalogue arrives.
class AppsModel : public QAbstractListModel {
    Q_OBJECT
    Q_PROPERTY(bool featured READ featured WRITE setFeatured NOTIFY featuredChanged)
    Q_PROPERTY(QString listId MEMBER m_listId)
    Q_PROPERTY(int count READ count NOTIFY countChanged)

public:
    explicit AppsModel(QObject *parent = nullptr);

    int rowCount(const QModelIndex & = {}) const override { return count(); }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return AppDesc::roleNames(); }

    int count() const { return m_apps.size(); }
    bool featured() const { return m_featured; }
    /// Takes effect with the next obtainData().
    void setFeatured(bool featured);

    /// The row nearest to the index, as a map by role name; invalid without rows.
    Q_INVOKABLE QVariant get(int index) const;
    Q_INVOKABLE void obtainData();

signals:
    void featuredChanged();
    void countChanged();

private:
    void onAppsListObtained(QNetworkReply::NetworkError err);

    QList<AppPointer> m_apps;
    bool m_featured = false;
    QString m_listId;
};

} // namespace velmo
