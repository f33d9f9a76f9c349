#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"

// One appeal for which the tax authority wants proofs.
struct IXsxzMxItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{A1C58CC8-4B4B-44B7-9AC8-CBD5BAD9038E}";

    virtual QString bz() const = 0;
    virtual QString fxmxxh() const = 0; // the key
    virtual QString fxsfxc() const = 0; // 1 needs an answer; see IXSXZFXXCLXCodeDict
    virtual QString sslxDm() const = 0;
    virtual QString sslxMc() const = 0;
    virtual QString ssrq() const = 0;
    virtual QString ssrSfzjhm() const = 0;
    virtual QString ssrSfzjlxMc() const = 0;
    virtual QString ssrXm() const = 0;
    virtual QString sssxDm() const = 0;
    virtual QString sssxMc() const = 0;
    virtual QString xsczmcl() const = 0; // the proofs asked for, a JSON array of names
    virtual QString ysczmcl() const = 0; // those sent already, a JSON array of archive numbers
    virtual QString zmclList() const = 0; // the proofs, a JSON array with fileName and fileBytes
    virtual QString zrrdah() const = 0;
    virtual QString zyssxh() const = 0;
    virtual void Setbz(const QString &value) = 0;
    virtual void Setfxmxxh(const QString &value) = 0;
    virtual void Setfxsfxc(const QString &value) = 0;
    virtual void SetsslxDm(const QString &value) = 0;
    virtual void SetsslxMc(const QString &value) = 0;
    virtual void Setssrq(const QString &value) = 0;
    virtual void SetssrSfzjhm(const QString &value) = 0;
    virtual void SetssrSfzjlxMc(const QString &value) = 0;
    virtual void SetssrXm(const QString &value) = 0;
    virtual void SetsssxDm(const QString &value) = 0;
    virtual void SetsssxMc(const QString &value) = 0;
    virtual void Setxsczmcl(const QString &value) = 0;
    virtual void Setysczmcl(const QString &value) = 0;
    virtual void SetzmclList(const QString &value) = 0;
    virtual void Setzrrdah(const QString &value) = 0;
    virtual void Setzyssxh(const QString &value) = 0;
    virtual QString nsrdah() const = 0;
    virtual QString rwxh() const = 0;
    virtual void Setnsrdah(const QString &value) = 0;
    virtual void Setrwxh(const QString &value) = 0;
    virtual QString pcxh() const = 0;
    virtual void Setpcxh(const QString &value) = 0;
};

struct IXsxzMxItems : virtual IItems {
    static constexpr char Guid[] = "{F56B79D5-1EC1-43DB-859E-4366FE903A20}";

    virtual IXsxzMxItem *GetItem(int index) const = 0; // null outside the list
    virtual void SetItem(int index, IXsxzMxItem *item) = 0;
};

// An online inquiry: a task for the company with the appeals that it is about.
struct IXsxzItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{7B8D06EC-7D71-4F8D-AF8B-A7F17B05BEF7}";

    virtual QString fxzt() const = 0; // what it is about
    virtual QString nsrdah() const = 0;
    virtual QString rwbjqx() const = 0; // until when
    virtual QString rwdh() const = 0; // shown to the user
    virtual QString rwxh() const = 0; // the key
    virtual QString zgswry() const = 0; // who is in charge
    virtual void Setfxzt(const QString &value) = 0;
    virtual void Setnsrdah(const QString &value) = 0;
    virtual void Setrwbjqx(const QString &value) = 0;
    virtual void Setrwdh(const QString &value) = 0;
    virtual void Setrwxh(const QString &value) = 0;
    virtual void Setzgswry(const QString &value) = 0;
    virtual IXsxzMxItems *xsxzmxList() const = 0; // null until it is set
    virtual void SetxsxzmxList(IXsxzMxItems *value) = 0;
    virtual QString rwzt() const = 0; // 15 open, 32 finished
    virtual void Setrwzt(const QString &value) = 0;
};
