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

class LongSheet : public Error {
public:
    static constexpr int MostRows = 200'000;
    LongSheet()
        : Error(QStringLiteral("工作表超过%1行，无法读取，请删除多余的行或拆分成几个文件后重试。").arg(MostRows))
    { }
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
