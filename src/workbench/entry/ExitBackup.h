#pragma once

// Copies all databases as one archive to the desktop, for users of a shared computer whose data will be cleared.
// Says how it ended; false when there is no copy. The database must be closed.
bool BackupAllDatabases();
