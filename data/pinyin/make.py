#!/usr/bin/env python3
"""Writes initials.txt: which letters a Chinese character is found by when people type pinyin initials.

    make.py Unihan_Readings.txt.bz2 > initials.txt

The readings come from the Unicode Han database, Debian package unicode-data (15.0.0-1), file
/usr/share/unicode/Unihan_Readings.txt.bz2. The first letter is the usual reading's; the readings of the two
modern dictionaries (kXHC1983, kTGHZ2013) add theirs, three letters at most. Antique readings stay out:
they would make 北京 answer to letters that nobody types.
"""
import bz2
import collections
import itertools
import re
import sys
import unicodedata

# Where each letter begins among the 3755 everyday characters, which GB 2312 orders by pinyin.
EVERYDAY = ("a啊 b芭 c擦 d搭 e蛾 f发 g噶 h哈 j击 k喀 l垃 m妈 n拿 o哦 p啪 q期 r然 s撒 t塌 w挖 x昔 y压 z匝").split()


def letter(reading):
    return unicodedata.normalize("NFD", reading)[0].lower()


def everyday_letter(character):
    code = character.encode("gb2312", "ignore")
    if not b"\xb0\xa1" <= code <= b"\xd7\xf9":
        return None
    return [start[0] for start in EVERYDAY if start[1].encode("gb2312") <= code][-1]


def readings(path):
    characters = collections.defaultdict(dict)
    for line in bz2.open(path, "rt", encoding="utf-8"):
        fields = line.rstrip("\n").split("\t")
        if len(fields) == 3 and fields[1] in ("kMandarin", "kHanyuPinlu", "kHanyuPinyin", "kXHC1983", "kTGHZ2013"):
            # "0117.100:chán 0207.100:dān" or "zhǎng(1879) cháng(1179)" become the bare readings
            texts = [re.sub(r".*:|\(.*", "", text).split(",") for text in fields[2].split()]
            characters[chr(int(fields[0][2:], 16))][fields[1]] = [reading for text in texts for reading in text]
    return characters


def initials(character, known):
    modern = known.get("kXHC1983", []) + known.get("kTGHZ2013", [])
    usual = known.get("kHanyuPinlu", [])[:1] + [old for old in known.get("kHanyuPinyin", []) if old in modern] \
        + known.get("kMandarin", []) + modern + known.get("kHanyuPinyin", [])
    if not usual:
        return None
    first = everyday_letter(character) or letter(usual[0])
    others = sorted({letter(reading) for reading in modern + usual[:1]} - {first})
    return first + "".join(others)[:2]


groups = collections.defaultdict(list)
for character, known in sorted(readings(sys.argv[1]).items()):
    if "\u3400" <= character <= "\u9fff":
        letters = initials(character, known)
        if letters:
            groups[letters].append(character)

print("# Pinyin initials of Chinese characters, made by make.py from the Unicode Han database 15.0.")
print("# letters, usual reading first: the characters that have them")
for letters, characters in sorted(groups.items()):
    print(letters, "".join(characters))
