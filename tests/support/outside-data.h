#pragma once

#include "platform/kernel/addresses.h"
#include "platform/ole/data.h"
#include "platform/ole/memory.h"

#include <string>
#include <vector>

// Makes a data object with files and text, like those that other programs offer. The caller releases it.
inline IDataObject* MakeDataObject(const std::vector<std::wstring>& files, const std::wstring& text) {
    COleDataSource* const source = new COleDataSource;
    if (!files.empty())
        source->CacheGlobalData(CF_HDROP, TmsOle::BlockFromText(TmsKernel::PathsToLines(files)));
    if (!text.empty()) source->CacheGlobalData(CF_UNICODETEXT, TmsOle::BlockFromText(text));
    return source;
}
