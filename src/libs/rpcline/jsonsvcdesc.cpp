#include "jsonsvcdesc.h"

#include "jsonrpcserver.h"

namespace velmo {
namespace {

constexpr struct {
    const char *name;
    QVariant::Type type;
} kinds[] = {
    {"nil", QVariant::Invalid}, {"bit", QVariant::Bool}, {"num", QVariant::ULongLong},
    {"str", QVariant::String},  {"arr", QVariant::List}, {"obj", QVariant::Map},
    {"any", QVariant::Invalid},
};

QVariantMap withOptional(QVariantMap map, std::initializer_list<std::pair<const char *, QString>> texts)
{
    for (const auto &[key, text] : texts) {
        if (!text.isEmpty())
            map.insert(key, text);
    }
    return map;
}

} // namespace

QVariant::Type JsonParamType::toLocalType() const
{
    return kinds[m_kind].type;
}

QString JsonParamType::toString() const
{
    return kinds[m_kind].name;
}

QVariantMap JsonParamDesc::generateRaw() const
{
    return withOptional({{"type", type.toString()}}, {{"name", name}});
}

QVariantMap JsonProcDesc::generateRaw() const
{
    QVariantMap map{{"name", name}, {"idempotent", idempotent}, {"return", returns.generateRaw()}};
    QVariantList list;
    for (const JsonParamDesc &param : params)
        list.append(param.generateRaw());
    if (!list.isEmpty())
        map.insert("params", list);
    return withOptional(map, {{"summary", summary}, {"help", help}});
}

QVariantMap JsonSvcDesc::generateRaw() const
{
    QVariantMap map{{"sdversion", sdversion}, {"name", name}, {"id", id}};
    QVariantList list;
    for (const JsonProcDesc &proc : procs) {
        if (proc.name != JsonRpcServer::SERVICE_DESCRIPTION_METHOD_NAME)
            list.append(proc.generateRaw());
    }
    if (procs.size() >= 2)
        map.insert("procs", list);
    return withOptional(map,
                        {{"version", version}, {"summary", summary}, {"help", help}, {"address", address}});
}

} // namespace velmo
