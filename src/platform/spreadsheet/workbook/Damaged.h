#pragma once

#include "frame/Error.h"

namespace Book {

// What the user is told about a file that can't be read.
class DamagedFile : public Error {
public:
    DamagedFile() : Error(QStringLiteral("文件已损坏或不完整，无法读取。")) { }
};

class LargeFile : public Error {
public:
    LargeFile() : Error(QStringLiteral("文件过大，无法读取。")) { }
};

class EncryptedFile : public Error {
public:
    EncryptedFile() : Error(QStringLiteral("文件已加密，请取消密码保护后重试。")) { }
};

class OldFile : public Error {
public:
    OldFile()
        : Error(QStringLiteral("文件格式过旧，请另存为Excel 97-2003工作簿（*.xls）或Excel工作簿（*.xlsx）后重试。"))
    { }
};

} // namespace Book
