#include "StringCiphers.h"

#include "Des.h"
#include "Digests.h"
#include "Texts.h"

#include "frame/Gbk.h"

#include <QRandomGenerator>

namespace Base {

namespace {

// Ninety symbols. The digits lie behind the first and before the 27th, so that four of them, read in base
// 30, always make three symbols in base 90 and come back as they were.
constexpr char Alphabet[] =
    R"(j07A`#y13456b2qMw~H>9sx8/RP?.&z(knT<),oWu-v[XIcG{p]CeVDS$Q@YhdtJ|O%K+flB:_Fri*mU}NLZ^!gaE=)";
constexpr int DigitBase = 30;
constexpr int SymbolBase = 90;
static_assert(sizeof Alphabet == SymbolBase + 1);

constexpr qsizetype PieceBytes = 400;
constexpr qsizetype PieceSymbols = 900;

// Empty when a symbol lies outside the base it is read in.
QByteArray ConvertBase(const QByteArray &group, int from, int to)
{
    const QByteArrayView symbols(Alphabet, from);
    int number = 0;
    for (const char symbol : group) {
        const qsizetype value = symbols.indexOf(symbol);
        if (value < 0)
            return {};
        number = number * from + static_cast<int>(value);
    }
    QByteArray result;
    do {
        result.prepend(Alphabet[number % to]);
        number /= to;
    } while (number > 0);
    return result;
}

// The keyed stream of both directions; each scrambled byte steps the key.
QByteArray Scramble(const QByteArray &bytes, int offset, bool reading)
{
    constexpr int start = 27183;
    constexpr uint multiplier = 40693;
    constexpr uint addend = 13849;
    auto key = static_cast<quint16>(start + offset);
    QByteArray result = bytes;
    for (char &byte : result) {
        const char before = byte;
        byte = static_cast<char>(byte ^ (key >> 8));
        const auto scrambled = static_cast<uchar>(reading ? before : byte);
        key = static_cast<quint16>((scrambled + key) * multiplier + addend);
    }
    return result;
}

QByteArray Encode(const QByteArray &piece)
{
    QByteArray digits;
    for (const char byte : piece)
        digits += QByteArray::number(static_cast<uchar>(byte)).rightJustified(3, '0');
    QByteArray symbols;
    for (bool front = true; !digits.isEmpty(); front = !front) {
        const qsizetype size = std::min<qsizetype>(4, digits.size());
        const qsizetype from = front ? 0 : digits.size() - size;
        symbols += ConvertBase(digits.sliced(from, size), DigitBase, SymbolBase);
        digits.remove(from, size);
    }
    return symbols;
}

QByteArray Decode(const QByteArray &piece)
{
    QByteArray front;
    QByteArray back;
    for (qsizetype i = 0; i < piece.size(); i += 3) {
        const QByteArray digits = ConvertBase(piece.mid(i, 3), SymbolBase, DigitBase);
        if (i % 2 == 0)
            front += digits;
        else
            back.prepend(digits);
    }
    const QByteArray digits = front + back;
    QByteArray bytes;
    for (qsizetype i = 0; i < digits.size(); i += 3)
        bytes += static_cast<char>(digits.mid(i, 3).toInt());
    return bytes;
}

template <class Step>
QByteArray ByPieces(const QByteArray &bytes, qsizetype size, Step step)
{
    QByteArray result;
    for (qsizetype i = 0; i < bytes.size(); i += size)
        result += step(bytes.mid(i, size));
    return result;
}

} // namespace

QString EncryptString(const QString &text)
{
    int offset = 0;
    while (offset <= 10)
        offset = QRandomGenerator::global()->bounded(9) * 10 + QRandomGenerator::global()->bounded(9);
    const QByteArray bytes = QByteArray::number(offset) + Scramble(ToGbk(text), offset, false);
    return QString::fromLatin1(ByPieces(bytes, PieceBytes, Encode));
}

QString DecryptString(const QString &text)
{
    const QByteArray bytes = ByPieces(text.toLatin1(), PieceSymbols, Decode);
    const int offset = bytes.left(2).toInt();
    return bytes.size() <= 2 || offset < 10 ? QString() : FromGbk(Scramble(bytes.sliced(2), offset, true));
}

QString EncryptStrDES(const QString &text, const QString &key)
{
    return text.isEmpty() ? QString() : QString::fromLatin1(WithDigest(TDes(key).Encipher(ToGbk(text))).toBase64());
}

QString DecryptStrDES(const QString &text, const QString &key)
{
    const std::optional<QByteArray> bytes = DecodeBase64(text.toLatin1());
    const std::optional<QByteArray> cipherText = bytes ? CheckDigest(*bytes) : std::nullopt;
    return cipherText ? FromGbk(TDes(key).Decipher(*cipherText)) : QString();
}

} // namespace Base
