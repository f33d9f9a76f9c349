#pragma once

#include <QString>

#include <stdexcept>

// What goes wrong inside an operation. It never leaves one: see Guarded.
class Error : public std::runtime_error {
public:
    explicit Error(const QString &message) : std::runtime_error(message.toStdString()) { }
    QString Message() const { return QString::fromUtf8(what()); }
};

class ConvertError : public Error {
    using Error::Error;
};

class RangeError : public Error {
    using Error::Error;
};
