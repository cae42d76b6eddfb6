#pragma once
// Helpers for the tests that generate pages of docs/.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "platform/bindery/runtime-type.h"

inline std::string ReadFile(const std::filesystem::path& path) {
    std::stringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// Descriptions from a text file with lines like "name: text" or "owner.name: text". A line like
// "contentListBox -> listBox: rows with their own buttons" means: new documents should use listBox, and
// contentListBox only for rows with their own buttons.
class Meanings {
public:
    explicit Meanings(const char* path) {
        std::ifstream file(path);
        for (std::string line; std::getline(file, line);)
            if (const size_t colon = line.find(": "); colon != line.npos && line[0] != '#')
                texts[line.substr(0, colon)] = line.substr(colon + 2);
    }
    std::string Find(const std::string& owner, const std::string& name) {
        for (const std::string& key : {owner + "." + name, name})
            if (const auto found = texts.find(key); found != texts.end()) {
                used.insert(key);
                return found->second;
            }
        return {};
    }
    struct Choice {
        std::string former, better, purpose;
    };
    std::vector<Choice> GetChoices() {
        std::vector<Choice> choices;
        for (const auto& [name, text] : texts)
            if (const size_t arrow = name.find(" -> "); arrow != name.npos) {
                used.insert(name);
                choices.push_back({name.substr(0, arrow), name.substr(arrow + 4), text});
            }
        return choices;
    }
    std::string ListUnused() const {
        std::string all;
        for (const auto& [name, text] : texts)
            if (!used.contains(name)) all += " " + name;
        return all;
    }

private:
    std::map<std::string, std::string> texts;
    std::set<std::string> used;
};

// Returns the name of a type as the documentation writes it.
inline std::string NameOf(const runtime_type_base& type) {
    std::string text(type.GetName());
    constexpr std::pair<const char*, const char*> names[] = {
        {"TmsStringT<wchar_t>", "text"},
        {"WCmnUI_Guid", "guid"},
        {"WXmlNode", "node"},
        {"WXmlDoc", "document"},
        {"long unsigned int", "unsigned long"},
        {"double", "number"},
        {"CSize", "size"},
        {"CPoint", "point"},
        {"CRect", "rectangle"},
        {"WUnitValuePair", "number with unit"},
        {"TmsUtils::Any", "any"},
        {"IDataContext\\*", "data context"},
        {"WBindCollection\\*", "binds"},
        {"WCmnUI_ListItem", "list item"},
        {"WCmnUI_List", "list"},
        {"Framework::ImageList", "image list"},
        {"TmsUtils::comlike_ptr<IDispatch>", "script object"},
        {"std::shared_ptr<Framework::DropData>", "drop"},
        {"\\b(\\w+::)+", ""},
        {" +$", ""},
    };
    for (const auto& [from, to] : names) text = std::regex_replace(text, std::regex(from), to);
    return text;
}

// Expects the file to contain this page. If TMS_WRITE_PAGES is set, as by scripts/list-elements, writes the
// page into the file first.
inline void ExpectPage(const char* path, const std::string& page) {
    if (std::getenv("TMS_WRITE_PAGES")) std::ofstream(path) << page;
    EXPECT_TRUE(ReadFile(path) == page) << path << " is out of date: run ./scripts/list-elements";
}
