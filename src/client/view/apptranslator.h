#pragma once

#include <QLocale>
#include <QTranslator>

namespace velmo {

/// Keeps the skin's translation for the language of the local settings installed, and the running scene in
/// that language. Owned by the Application; lives on the GUI thread.
class AppTranslator : public QObject {
    Q_OBJECT

public:
    explicit AppTranslator(QObject *parent = nullptr);

    /// A language other than English, Spanish and French changes nothing.
    Q_INVOKABLE void selectTranslation(QLocale::Language language);

public slots:
    void setApplicationTranslation();

private:
    QTranslator m_spanish;
    QTranslator m_french;
};

} // namespace velmo
