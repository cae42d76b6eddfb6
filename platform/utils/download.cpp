/*
 * Fetches an https address into a file by running `curl` as a child process and waiting for it, so
 * the calling thread blocks meanwhile.
 */
#include <spawn.h>
#include <sys/wait.h>

#include <filesystem>

#include "platform/kernel/files.h"
#include "platform/utils/services.h"

extern char** environ;

// Uses the system's `curl`, so that this process needs no code for downloads. The address is passed directly,
// never through a shell.
void TmsWeb::DownloadManager::GetFile(const TmsStringT<wchar_t>& url, const TmsStringT<wchar_t>& path) {
    // Without https or the user's permission, the function returns silently and leaves the target
    // as it was.
    if (!EqualsNoCase(url.Left(8), L"https://") || !TmsUtl::IsUserAllowedToUseInternet()) return;
    std::string address = TmsPlatform::ToUtf8(url.AsView());
    const std::string target = TmsKernel::NativePath(path.AsView());
    if (target.empty()) return;
    std::string partial = target + ".part";
    // `=https` also rules out other protocols after a redirect, and `--fail` turns HTTP errors
    // into a non-zero exit status.
    std::string arguments[] = {"curl",    "--silent", "--fail",     "--globoff", "--location",
                               "--proto", "=https",   "--max-time", "60",        "--output",
                               partial,   "--",       address};
    std::vector<char*> list;
    for (std::string& argument : arguments) list.push_back(argument.data());
    list.push_back(nullptr);

    pid_t process = 0;
    // Stays -1 if `curl` cannot be started, which leads to the cleanup below.
    int status = -1;
    if (posix_spawnp(&process, "curl", nullptr, nullptr, list.data(), environ) == 0)
        waitpid(process, &status, 0);
    std::error_code ignored;
    if (status == 0)
        std::filesystem::rename(partial, target, ignored);
    else
        std::filesystem::remove(partial, ignored);
}
