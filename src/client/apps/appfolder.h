#pragma once

#include <QString>

/// An app's folder comes and goes in one step, whenever the power fails: it is filled and emptied under a
/// hidden name beside its own. Any thread, but one at a time for each folder.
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
bool adoptDraft(const QString &folder);
/// True when nothing is left at the path.
bool remove(const QString &folder);
/// Deletes the drafts that a power cut has left in the folder of all apps.
void sweepDrafts(const QString &appsFolder);

} // namespace velmo::AppFolder
