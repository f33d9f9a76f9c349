# Writes the two lists of administrative divisions that the client reads from the compact divisions.txt:
#
#   cmake -D SOURCE=divisions.txt -D FOLDER=<Configs> -P Divisions.cmake

file(STRINGS ${SOURCE} lines REGEX "^[1-3] " ENCODING UTF-8)
set(divisions)
set(streets)
foreach(line IN LISTS lines)
    string(REGEX MATCH "^([1-3]) ([^ ]+) ([0-9]+) ([^ ]+)(.*)$" line "${line}")
    set(level ${CMAKE_MATCH_1})
    string(REPLACE - "" parent ${CMAKE_MATCH_2})
    set(code ${CMAKE_MATCH_3})
    set(name ${CMAKE_MATCH_4})
    set(below "${CMAKE_MATCH_5}")
    string(APPEND divisions
           ",\n{\"jc\":\"${level}\",\"sjdm\":\"${parent}\",\"dm\":\"${code}\",\"mc\":\"${name}\",\"xybz\":\"Y\"}")
    string(REGEX REPLACE " ([0-9][0-9][0-9])([^ ]+)" ",\n{\"xzqhszdm\":\"${code}\",\"dm\":\"${code}\\1\",\"mc\":\"\\2\"}"
           below "${below}")
    string(APPEND streets "${below}")
endforeach()

foreach(list jzdzGz:divisions jdxzGz:streets)
    string(REPLACE : ";" list ${list})
    list(GET list 0 file)
    list(GET list 1 rows)
    string(SUBSTRING "${${rows}}" 1 -1 rows)
    file(WRITE ${FOLDER}/${file}.dat "{\"gzLb\":[${rows}]}\n")
endforeach()
