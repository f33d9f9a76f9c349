#pragma once

#include <QSaveFile>

// A file that takes the place of the old one only when all of it is written. The base class notices a full
// disk while it writes, but not when the last piece goes out with the commit.
class SaveFile final : public QSaveFile {
public:
    using QSaveFile::QSaveFile;

    bool commit() { return flush() && QSaveFile::commit(); }
};
