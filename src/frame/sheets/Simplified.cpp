/*
 * Replaces traditional characters by simplified ones through two parallel strings: the place of a
 * character in the first gives its counterpart in the second.
 */
#include "Simplified.h"

// Those that headings are made of.
QString Simplified(QString text)
{
    static constexpr QStringView traditional = u"證號碼應發資養療險積實職稱際帳賬戶銀類別個稅額員編電話機護國學歷"
                                           u"崗離時間備註總計獎貼補勞務報費單價數減項繳納醫業傷轉開贍貸償遷領"
                                           u"門標準種紅潤財產權讓許關係聯絡處審製復覆經負責會歲嬰兒監環車運維"
                                           u"講課評譯設圖東擔萬幣異夥贈協議績與無後兩這從長級層隊場廠廣區縣鎮"
                                           u"鄉歸滿達過還遲華僱淨";
    static constexpr QStringView simplified = u"证号码应发资养疗险积实职称际账账户银类别个税额员编电话机护国学历"
                                           u"岗离时间备注总计奖贴补劳务报费单价数减项缴纳医业伤转开赡贷偿迁领"
                                           u"门标准种红润财产权让许关系联络处审制复复经负责会岁婴儿监环车运维"
                                           u"讲课评译设图东担万币异伙赠协议绩与无后两这从长级层队场厂广区县镇"
                                           u"乡归满达过还迟华雇净";
    // A missing character would shift all pairs after it, or let the index run past the end.
    static_assert(traditional.size() == simplified.size());
    for (QChar &letter : text) {
        if (letter.unicode() < 0x4e00) // most are no Chinese characters at all
            continue;
        // Characters outside the table stay as they are; two may share one result, as 復 and 覆 both
        // give 复.
        if (const qsizetype place = traditional.indexOf(letter); place >= 0)
            letter = simplified[place];
    }
    return text;
}
