#pragma once

#include <QDateTime>
#include <QMap>
#include <QObject>
#include <QSharedPointer>
#include <QVariant>

namespace velmo {

namespace json {
class Value;
}

struct AppCategoryType {
    int id = 0;
    QString name;
};

/// What the catalogue, or the program for a built-in app, says of an app.
struct AppFacts {
    /// Takes what the app's author says of it, in the language, such as "fr", where the listing has that.
    void readListing(const json::Value &listing, const QString &language);
    /// The viewer's, for the above.
    static QString language();

    QString id;
    QString name;
    QString description;
    QString shortDescription;
    QString version;
    /// "html", "qml" or "static"; the launcher refuses any other.
    QString type;
    QString author;
    QList<AppCategoryType> categories;
    QString thumb;
    QString splash;
    bool hasSplash = false;
    bool featured = false;
    int sortOrder = 0;

    QString downloadUrl;
    qint64 compressedSize = 0;
    /// The signatures are in base64, the key is PEM text.
    QByteArray appSig;
    QString publicKey;
    QString publicKeySig;

    QString qmlWindow;
    bool networkApp = false;
    bool stopMedia = false;
    /// What a web app asks of the browser; docs/apps.md lists them.
    QVariantMap options;
};

/// One app: of the catalogue, of a folder, or built in. Shared by whoever lists, installs or runs it; fixed
/// but for its options, its last run and its size. GUI thread only.
class AppDesc : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString appId READ id CONSTANT)
    Q_PROPERTY(QString description READ description CONSTANT)
    Q_PROPERTY(QString shortDescription READ shortDescription CONSTANT)
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString thumb READ thumbUrl CONSTANT)
    Q_PROPERTY(QString version READ version CONSTANT)
    Q_PROPERTY(bool networkApp READ isNetworkApp CONSTANT)

public:
    enum AppsRoles { AppId, Description, ShortDescription, Name, Thumb, Version, NetworkApp };
    Q_ENUM(AppsRoles)

    static constexpr char fileName[] = "descriptor.xml";

    /// These two give null, and log why, for what is no valid descriptor. Id and version become parts of
    /// paths that are written and deleted, so no descriptor exists whose paths lead anywhere else.
    static QSharedPointer<AppDesc> fromCatalogue(AppFacts facts);
    static QSharedPointer<AppDesc> fromFile(const QString &descriptorPath, bool networkApp, bool localMode);
    static QSharedPointer<AppDesc> builtIn(AppFacts facts);

    /// Empty when the file names none.
    static QString appIdFromDesc(const QString &descriptorPath);
    /// Whether an app's folder may have this name.
    static bool isValidId(const QString &id);

    static QHash<int, QByteArray> roleNames();
    QVariant data(int role) const;

    const QString &id() const { return m_facts.id; }
    const QString &name() const { return m_facts.name; }
    const QString &description() const { return m_facts.description; }
    const QString &shortDescription() const { return m_facts.shortDescription; }
    const QString &version() const { return m_facts.version; }
    const QString &type() const { return m_facts.type; }
    const QString &author() const { return m_facts.author; }
    const QString &thumbUrl() const { return m_facts.thumb; }
    const QString &splashUrl() const { return m_facts.splash; }
    bool hasSplash() const { return m_facts.hasSplash; }
    bool featured() const { return m_facts.featured; }
    int sortOrder() const { return m_facts.sortOrder; }
    const QString &downloadUrl() const { return m_facts.downloadUrl; }
    qint64 compressedSize() const { return m_facts.compressedSize; }
    const QByteArray &appSig() const { return m_facts.appSig; }
    const QString &publicKey() const { return m_facts.publicKey; }
    const QString &publicKeySig() const { return m_facts.publicKeySig; }
    const QString &qmlWindow() const { return m_facts.qmlWindow; }
    bool isNetworkApp() const { return m_facts.networkApp; }
    bool stopMedia() const { return m_facts.stopMedia; }
    const QVariantMap &options() const { return m_facts.options; }
    void setOptions(const QVariantMap &options) { m_facts.options = options; }
    int pauseKey() const { return options()["pause_key"].toInt(); }

    /// Built in, or put into its folder by a developer: no server can bring it back.
    bool isLocal() const { return m_localMode; }
    const QString &repository() const { return m_repository; }
    /// Without a trailing slash; empty for a built-in app.
    const QString &localPath() const { return m_localPath; }
    QString targetPath() const;
    QString localDescPath() const { return m_localPath + '/' + fileName; }
    QString sigFilePath() const { return targetPath() + "/signature.xml"; }
    QString sigUrl(const QString &version) const;
    QString zipFileName() const { return id() + '-' + version() + ".zip"; }

    QDateTime lastRunTime() const { return m_lastRunTime; }
    void setLastRunTime(const QDateTime &time) { m_lastRunTime = time; }
    qint64 extractedSize() const { return m_extractedSize; }
    void setExtractedSize(qint64 bytes) { m_extractedSize = bytes; }

private:
    AppDesc(AppFacts facts, bool localMode);
    static QSharedPointer<AppDesc> withFolder(AppFacts facts, bool localMode);
    void initStaticMembersLast();

    AppFacts m_facts;
    const bool m_localMode;
    QString m_repository;
    QString m_localPath;
    QDateTime m_lastRunTime;
    qint64 m_extractedSize = 0;
};

using AppPointer = QSharedPointer<AppDesc>;
/// By id.
using AppMap = QMap<QString, AppPointer>;

} // namespace velmo
