#pragma once

#include <QString>

namespace velmo {
class Worker;
}

/// An app's folder, and that of its data, comes and goes in one step, whenever the power fails: it is filled
/// and emptied under a hidden name beside its own. Whatever takes a Worker leaves the deleting to that, and
/// is for the GUI thread.
namespace velmo::AppFolder {

/// In a folder that was installed completely.
constexpr char SUCCESS_INSTALLED_FILE_NAME[] = ".extracted";
/// In a folder that a developer has put there.
constexpr char LOCAL_MODE_FILE_NAME[] = ".local";

bool isComplete(const QString &folder);
bool isLocal(const QString &folder);

QString draftOf(const QString &folder);
/// Extracts the package into the folder's draft and waits for the disk. A failure leaves no draft.
bool fillDraft(const QString &folder, const QString &package);
/// Puts the draft in the place of the folder, and of what was there.
bool adoptDraft(const QString &folder, Worker &disk);
/// True when nothing is left at the path.
bool remove(const QString &folder, Worker &disk);
/// Deletes what a power cut has left under hidden names in the folder that holds those of the apps.
void sweepDrafts(const QString &parent, Worker &disk);

} // namespace velmo::AppFolder
