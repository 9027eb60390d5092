#include "files.h"

#include <json/reader.h>
#include <json/writer.h>

extern "C" {
#include <libavutil/hash.h>
}

#include <fcntl.h>
#include <fstream>
#include <sstream>
#include <sys/stat.h>
#include <unistd.h>

namespace velmo::music {

namespace {

constexpr char builtFolder[] = "/opt/velmo/music/";
constexpr char ownFolder[] = "/data/music/";

Json::Value parse(const std::string &path)
{
    std::ifstream file(path);
    Json::Value value;
    try {
        return Json::parseFromStream(Json::CharReaderBuilder(), file, &value, nullptr) ? value
                                                                                       : Json::Value();
    } catch (const Json::Exception &) {
        return {};
    }
}

} // namespace

std::string pathOf(const std::string &name)
{
    if (name.empty() || name.find("..") != std::string::npos)
        return {};
    const std::string own = ownFolder + name;
    return access(own.c_str(), F_OK) == 0 ? own : builtFolder + name;
}

std::string readFile(const std::string &path)
{
    std::ostringstream content;
    content << std::ifstream(path, std::ios::binary).rdbuf();
    return content.str();
}

bool writeFile(const std::string &path, const std::string &content)
{
    const std::string draft = path + ".new";
    const int file = open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (file < 0)
        return false;
    const bool isWhole = write(file, content.data(), content.size()) == ssize_t(content.size());
    return close(file) == 0 && isWhole && rename(draft.c_str(), path.c_str()) == 0;
}

std::string digestOf(const std::string &text)
{
    AVHashContext *hash = nullptr;
    if (av_hash_alloc(&hash, "SHA256") < 0)
        throw std::bad_alloc();
    std::string digest(av_hash_get_size(hash), '\0');
    av_hash_init(hash);
    av_hash_update(hash, reinterpret_cast<const uint8_t *>(text.data()), text.size());
    av_hash_final(hash, reinterpret_cast<uint8_t *>(digest.data()));
    av_hash_freep(&hash);
    return digest;
}

std::string hexOf(const std::string &bytes)
{
    constexpr char digits[] = "0123456789abcdef";
    std::string hex;
    for (const unsigned char byte : bytes)
        hex += {digits[byte >> 4], digits[byte & 15]};
    return hex;
}

std::string WatchedFile::stamp() const
{
    struct stat file = {};
    stat(pathOf(m_name).c_str(), &file);
    std::ostringstream stamp;
    stamp << file.st_ino << ' ' << file.st_size << ' ' << file.st_mtim.tv_sec << ' ' << file.st_mtim.tv_nsec;
    return stamp.str();
}

bool WatchedFile::refresh()
{
    if (const std::string now = stamp(); now != m_stamp)
        m_stamp = now;
    else
        return false;

    Json::Value content = parse(pathOf(m_name));
    m_isBroken = !content.isObject();
    if (m_isBroken)
        fprintf(stderr, "musicservice: %s holds no JSON object\n", pathOf(m_name).c_str());
    else
        m_content = std::move(content);
    return !m_isBroken;
}

bool WatchedFile::save(const Json::Value &content)
{
    mkdir(ownFolder, 0700);
    if (m_isBroken || !writeFile(ownFolder + m_name, content.toStyledString()))
        return false;
    m_content = content;
    m_stamp = stamp();
    return true;
}

const Json::Value &member(const Json::Value &object, const char *key)
{
    return object.isObject() ? object[key] : Json::Value::nullSingleton();
}

std::string text(const Json::Value &object, const char *key)
{
    const Json::Value &value = member(object, key);
    return value.isString() ? value.asString() : "";
}

int number(const Json::Value &object, const char *key)
{
    const Json::Value &value = member(object, key);
    return value.isInt() ? value.asInt() : 0;
}

bool flag(const Json::Value &object, const char *key)
{
    return member(object, key) == true;
}

std::vector<std::string> texts(const Json::Value &object, const char *key)
{
    std::vector<std::string> list;
    for (const Json::Value &value : member(object, key)) {
        if (value.isString())
            list.push_back(value.asString());
    }
    return list;
}

} // namespace velmo::music
