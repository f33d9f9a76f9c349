#pragma once

#include <array>
#include <string_view>

// The columns of the register as users see them. The lists' layouts and the template are written from this table when
// the program is built; checks, imports and exports read it.

enum class NsrKind { Text, Code, Region, Date, YesNo, Number };

struct NsrSheetColumn {
    const char *name;
    const char *caption; // without blanks and commas: headings are compared as lists of words
    NsrKind kind;
    // 'S' shown at first, 'h' to be chosen, '-' not offered; in the list of who has a resident card and of the others.
    char domestic, foreign;
    int width;
    int limit = 0; // of characters; the decimals of a number
    enum Use { Plain, Must, Told } use = Plain; // Told: comes from the program, a sheet can't set it
};

inline constexpr auto NsrSheetColumns = [] {
    using enum NsrKind;
    using enum NsrSheetColumn::Use;
    return std::to_array<NsrSheetColumn>({
        {"GH", "工号", Text, 'S', 'S', 80},
        {"XM", "姓名", Text, 'S', 'S', 120, 150, Must},
        {"ZZLX", "证件类型", Code, 'S', 'S', 150, 0, Must},
        {"ZZHM", "证件号码", Text, 'S', 'S', 175, 0, Must}, // limited in bytes
        {"SBZT", "报送状态", Code, 'S', 'S', 90, 0, Told},
        {"RZZT", "身份验证状态", Code, 'S', 'S', 110, 0, Told},
        {"GJ", "国籍(地区)", Code, 'h', 'S', 110},
        {"XB", "性别", Code, 'S', 'S', 60},
        {"CSNY", "出生日期", Date, 'S', 'S', 100},
        {"NSRZT", "人员状态", Code, 'S', 'S', 85},
        {"RZSGLX", "任职受雇从业类型", Code, 'S', 'S', 140},
        {"LXDH", "手机号码", Text, 'S', 'S', 115, 11},
        {"RZSGRQ", "任职受雇从业日期", Date, 'S', 'S', 140},
        {"LZRQ", "离职日期", Date, 'S', 'S', 100},
        {"YHZH_YZZT", "银行卡状态", Code, 'h', 'h', 100, 0, Told},
        {"NSRSBH", "纳税人识别号", Text, 'h', 'S', 175, 0, Told},
        {"WJR_XM", "中文名", Text, '-', 'h', 100, 150},
        {"WJR_QTZZLX", "其他证件类型", Code, '-', 'h', 150},
        {"WJR_QTZZHM", "其他证件号码", Text, '-', 'h', 175}, // likewise
        {"WJR_CSGJ", "出生国家(地区)", Code, '-', 'S', 120},
        {"WJR_SSSY", "涉税事由", Code, '-', 'S', 140},
        {"WJR_SCRJSJ", "首次入境时间", Date, '-', 'S', 110},
        {"WJR_YJLJSJ", "预计离境时间", Date, '-', 'S', 110},
        {"SFCJ", "是否残疾", YesNo, 'h', 'h', 80},
        {"CJZH", "残疾证号", Text, 'h', 'h', 150, 22},
        {"SFLS", "是否烈属", YesNo, 'h', 'h', 80},
        {"LSZH", "烈属证号", Text, 'h', 'h', 150, 32},
        {"SFGL", "是否孤老", YesNo, 'h', 'h', 80},
        {"SFKCJCFY", "是否扣除减除费用", YesNo, 'h', 'h', 140},
        {"RZNDJYQK", "入职年度就业情形", Code, 'h', 'h', 180},
        {"XL", "学历", Code, 'h', 'h', 100},
        {"ZW", "职务", Code, 'h', 'h', 100},
        {"DZYX", "电子邮箱", Text, 'h', 'h', 160, 60},
        {"KHYH", "开户银行", Code, 'h', 'h', 150},
        {"KHYH_SHENG", "开户行省份", Region, 'h', 'h', 110},
        {"YHZH", "银行账号", Text, 'h', 'h', 175, 30},
        {"JCJZD_SHENG", "经常居住地(省)", Region, 'h', 'h', 130},
        {"JCJZD_SHI", "经常居住地(市)", Region, 'h', 'h', 130},
        {"JCJZD_QX", "经常居住地(区县)", Region, 'h', 'h', 140},
        {"JCJZD_JD", "经常居住地(街道)", Region, 'h', 'h', 140},
        {"JCJZD_XXDZ", "经常居住地(详细地址)", Text, 'h', 'h', 220, 80},
        {"LXDZ_SHENG", "联系地址(省)", Region, 'h', 'h', 130},
        {"LXDZ_SHI", "联系地址(市)", Region, 'h', 'h', 130},
        {"LXDZ_QX", "联系地址(区县)", Region, 'h', 'h', 140},
        {"LXDZ_JD", "联系地址(街道)", Region, 'h', 'h', 140},
        {"LXDZ_XXDZ", "联系地址(详细地址)", Text, 'h', 'h', 220, 80},
        {"HJSZD_SHENG", "户籍所在地(省)", Region, 'h', '-', 130},
        {"HJSZD_SHI", "户籍所在地(市)", Region, 'h', '-', 130},
        {"HJSZD_QX", "户籍所在地(区县)", Region, 'h', '-', 140},
        {"HJSZD_JD", "户籍所在地(街道)", Region, 'h', '-', 140},
        {"HJSZD_XXDZ", "户籍所在地(详细地址)", Text, 'h', '-', 220, 80},
        {"GRTZE", "个人投资额", Number, 'h', 'h', 110, 2},
        {"GRTZBL", "个人投资比例(%)", Number, 'h', 'h', 130, 4},
        {"BZ", "备注", Text, 'h', 'h', 200, 250},
        {"GXSJ", "更新时间", Date, 'h', 'h', 100, 0, Told},
    });
}();

constexpr const NsrSheetColumn *FindNsrSheetColumn(std::string_view name)
{
    for (const NsrSheetColumn &column : NsrSheetColumns) {
        if (column.name == name)
            return &column;
    }
    return nullptr;
}
