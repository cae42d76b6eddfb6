// Measures a user interface with 5,000 commands and 300 toolbars: how much add-ons delay the start, and how
// fast a menu with all commands opens. Also measures how fast the program exits with a large workspace.

#include "bench/own-interface.h"
#include "bench/report.h"
#include "bench/running-demo.h"

#include <algorithm>

#include <stdlib.h>

namespace {

// Writes two copies of an enlarged interface document into a temporary folder, adds stylesheets
// for add-ons to one of them, and runs the demo program with them. The start is compared between
// the two copies, the menu is timed with the plain one, and leaving is timed with a second profile
// whose workspace file is enlarged first. Each measurement takes 7 passes and gives a result based
// on medians to Report. The exit code comes from areLimitsKept.
constexpr int commands = 5000, bars = 300, addOns = 20, times = 7;
// `startLimit`: start time with add-ons, divided by start time without add-ons. The other limits are in
// milliseconds.
constexpr double startLimit = 1.5, menuLimit = 70, leaveLimit = 300;
constexpr size_t workspaceSize = 3'000'000;

// Takes a copy because nth_element reorders it. With 7 values, index 3 is the fourth smallest, so
// up to three slow runs cannot pull the result above the slowest of the others. The list must not
// be empty.
double Median(std::vector<double> all) {
    std::ranges::nth_element(all, all.begin() + static_cast<ptrdiff_t>(all.size() / 2));
    return all[all.size() / 2];
}

std::string Command(int number) { return "large-" + std::to_string(number); }

std::string LargeInterface() {
    std::string text = ReadShippedInterface(), items, lists, all;
    for (int i = 0; i < commands; ++i) {
        items += "<itemData guid='" + Command(i) + "' type='button' userCaption='Command " +
                 std::to_string(i) + "' icon='guid://demo-tool-line'/>\n";
        all += "<item guidRef='" + Command(i) + "'/>";
    }
    items += "<itemData guid='large-menu' type='flyout' flyoutBarRef='large-all'/>\n";
    for (int bar = 0; bar < bars; ++bar) {
        const std::string name = "large-bar-" + std::to_string(bar);
        lists += "<commandBarData guid='" + name + "' type='toolbar' nonLocalizableName='" + name +
                 "'><toolbar dock='top'>";
        // Bar 299 ends at command 299 * 12 + 11 = 3599, so the toolbars use each of the first
        // 3,600 commands once, and the others appear only in the menu. The remainder keeps the
        // numbers valid if there are more bars.
        for (int i = 0; i < 12; ++i) lists += "<item guidRef='" + Command((bar * 12 + i) % commands) + "'/>";
        lists += "</toolbar></commandBarData>\n";
    }
    lists += "<commandBarData guid='large-all' type='menu' nonLocalizableName='All' flyout='true'><menu>" +
             all + "</menu></commandBarData>\n";
    // The generated elements use single quotes, so these double-quoted search texts cannot match
    // anything that an earlier call inserted.
    InsertBefore(text, "<itemData guid=\"demo-tool-line\"", items);
    InsertBefore(text, "<commandBarData guid=\"demo-standard\" type=\"toolbar\"", lists);
    InsertBefore(text, "<item guidRef=\"demo-menu-help\"/>", "<item guidRef='large-menu'/>");
    return text;
}

// Creates the add-ons, each with a command and a toolbar.
void AddAddOns(const std::filesystem::path& ui) {
    for (int i = 0; i < addOns; ++i) {
        const std::string name = "add-on-" + std::to_string(i);
        const std::filesystem::path folder = ui / "Addons" / name;
        std::filesystem::create_directories(folder);
        // The first template copies each node and attribute unchanged. The two others match more
        // specifically and take precedence for items and commandBars, where they copy the content
        // and append one command and one toolbar. The stream is a temporary, so the file is closed
        // at the end of this statement.
        std::ofstream(folder / "App.xslt")
            << "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>\n"
               "<xsl:template match='@*|node()'><xsl:copy><xsl:apply-templates "
               "select='@*|node()'/></xsl:copy>"
               "</xsl:template>\n"
               "<xsl:template match='uiConfig/items'><xsl:copy><xsl:apply-templates select='@*|node()'/>"
               "<itemData guid='"
            << name
            << "' type='button'/></xsl:copy></xsl:template>\n"
               "<xsl:template match='uiConfig/commandBars'><xsl:copy><xsl:apply-templates "
               "select='@*|node()'/><commandBarData guid='"
            << name << "-bar' type='toolbar' nonLocalizableName='" << name
            << "'><toolbar dock='top'><item guidRef='" << name
            << "'/></toolbar></commandBarData></xsl:copy></xsl:template>\n</xsl:stylesheet>\n";
    }
}

double Start(const std::string& profile, const std::string& ui) {
    const auto start = std::chrono::steady_clock::now();
    RunningDemo demo({"--profile", profile, "--ui", ui});
    demo.Time("");
    // The time is taken before demo is destroyed, so the end of the program does not count.
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Alternates between starts with and without add-ons, so that other programs on the machine slow down both
// equally.
void MeasureStart(const std::string& profile, const std::string& plain, const std::string& extended) {
    std::vector<double> without, with;
    for (int i = 0; i < times; ++i) {
        without.push_back(Start(profile, plain));
        with.push_back(Start(profile, extended));
    }
    // Medians of 300 ms with and 200 ms without add-ons give 1.5, which is the limit.
    const double ratio = Median(with) / Median(without);
    Report("start with 20 add-ons, against one without", ratio, "times", AtMost(startLimit));
    std::printf("%-58s %10.3f ms\n", "  without", Median(without));
}

void MeasureMenu(const std::string& profile, const std::string& ui) {
    std::vector<double> all;
    for (int i = 0; i < times; ++i) {
        // A new program in each pass makes each click open the menu for the first time. Waiting
        // and pointing go in a call of their own, whose time is dropped.
        RunningDemo demo({"--profile", profile, "--ui", ui});
        demo.Time("wait 500\npoint large-menu\n");
        all.push_back(demo.Time("click\n"));
    }
    Report("a menu of 5,000 entries opens", Median(all), "ms", AtMost(menuLimit));
}

// Adds `workspaceSize` bytes of commands and toolbars to the workspace, as if the user had created them.
void MakeLargeWorkspace(const std::string& profile) {
    const std::string file = profile + "/Workspaces/Demo/Default/Default.tmws";
    std::string text = ReadFile(file), items, lists;
    for (int i = 0; items.size() + lists.size() < workspaceSize; ++i) {
        const std::string number = std::to_string(i);
        items += "<itemData guid='users-" + number + "' type='button' nonLocalizableName='Mine " + number +
                 "' tooltip='What command " + number + " of mine does'/>\n";
        // Only every 20th pass adds a toolbar: i = 40 adds one that refers to users-40 to
        // users-59.
        if (i % 20) continue;
        lists += "<commandBarData guid='users-bar-" + number + "' type='toolbar' nonLocalizableName='Bar " +
                 number + "'><toolbar dock='top' userCreated='1'>";
        for (int item = 0; item < 20; ++item)
            lists += "<item guidRef='users-" + std::to_string(i + item) + "'/>";
        lists += "</toolbar></commandBarData>\n";
    }
    InsertBefore(text, "</uiConfig>", "<items>" + items + "</items><commandBars>" + lists + "</commandBars>");
    std::ofstream(file) << text;
}

void MeasureLeaving(const std::string& profile) {
    { RunningDemo demo({"--profile", profile}); }
    // The demo object in the block above is already destroyed here, before its workspace file is
    // read and replaced.
    MakeLargeWorkspace(profile);
    std::vector<double> all;
    for (int i = 0; i < times; ++i) {
        RunningDemo demo({"--profile", profile});
        demo.Time("wait 500\n");
        all.push_back(demo.Leave());
    }
    Report("leaving the program with a workspace of 3 MB", Median(all), "ms", AtMost(leaveLimit));
}

}  // namespace

int main() {
    char folder[] = "/tmp/bench-large.XXXXXX";
    if (!mkdtemp(folder)) return 1;
    const std::string root = folder, plain = root + "/plain", extended = root + "/extended";
    MakeInterface(plain, LargeInterface());
    MakeInterface(extended, LargeInterface());
    // Only this copy gets add-ons. Both folders start from the same document, so the ratio shows
    // the cost of the add-ons alone.
    AddAddOns(extended);
    MeasureStart(root + "/profile", plain, extended);
    MeasureMenu(root + "/profile", plain);
    MeasureLeaving(root + "/other-profile");
    std::filesystem::remove_all(folder);
    return !areLimitsKept;
}
