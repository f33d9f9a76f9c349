#include "frame/Error.h"
#include "interfaces/ICodeDictService.h"

// Dictionaries that are still to be written; a line goes when its class comes.
#define PENDING(name)                                                                                                  \
    Ref<I##name##CodeDict> New##name##CodeDict()                                                                       \
    {                                                                                                                  \
        throw Error(QStringLiteral(#name "CodeDict is not there yet"));                                                \
    }
PENDING(XELI)
PENDING(FollowHelp)
PENDING(JMXX)
PENDING(FQBALX)
PENDING(YXLZJZE)
PENDING(DYBASBLB)
PENDING(DYBASJLB)
PENDING(DYBAJSCG)
PENDING(TaxDeduct)
PENDING(JZDZ)
PENDING(Banks)
PENDING(EduPhase)
PENDING(RelationShip)
PENDING(XTCS)
PENDING(JMXXYH)
PENDING(FWZSLX)
PENDING(DKFS)
PENDING(JXJYLX)
PENDING(CZFLX)
PENDING(SYLRFTFS)
PENDING(NSRSF)
PENDING(ZFZJDKJE)
PENDING(ZXFJKC)
PENDING(JNRYZYZG)
PENDING(ZYJSRYZYZG)
PENDING(RZSGCYLX)
PENDING(HZSBKTXX)
PENDING(SSSY)
PENDING(PelliskoDownLoadUrl)
PENDING(SBFS)
PENDING(KCBL)
PENDING(YQQRZT)
PENDING(SKZL)
PENDING(XSXZFXXCLX)
PENDING(NJLQFS)
PENDING(NJLQYY)
