import QtQuick 2.15

/// A few lines of explanation.
Label {
    color: Theme.note
    wrapMode: Text.Wrap
    maximumLineCount: 5
    lineHeight: 1.15
}
