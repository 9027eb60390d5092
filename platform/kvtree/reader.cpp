/*
 * Parses JSON text with jsoncpp and rebuilds the result as a tree of Value nodes, so that no
 * jsoncpp type gets out. The size is checked first, then the text is parsed under a depth limit,
 * and only a complete tree is converted and assigned to root.
 */
#include <kvtree/json.h>

#include <json/reader.h>

namespace velmo::json {
namespace {

// Builds from the leaves up and moves the children in, so no subtree is copied. The recursion goes
// no deeper than the parser's stack limit let the text go.
Value convert(const Json::Value &node)
{
    switch (node.type()) {
    case Json::nullValue:
        break;
    case Json::intValue:
        return qint64(node.asInt64());
    case Json::uintValue:
        return quint64(node.asUInt64());
    case Json::realValue:
        return node.asDouble();
    case Json::stringValue:
        return QString::fromStdString(node.asString());
    case Json::booleanValue:
        return node.asBool();
    case Json::arrayValue: {
        std::vector<Value> elements;
        for (const Json::Value &element : node)
            elements.push_back(convert(element));
        return Value::array(std::move(elements));
    }
    case Json::objectValue: {
        QMap<QString, Value> members;
        for (auto member = node.begin(); member != node.end(); ++member)
            members.insert(QString::fromStdString(member.name()), convert(*member));
        return Value::object(std::move(members));
    }
    }
    return {};
}

std::unique_ptr<Json::CharReader> makeParser()
{
    Json::CharReaderBuilder builder;
    // Replaces all the settings, so the exceptions below must follow it. They admit a bare value
    // such as 5 as the whole text, and a repeated key, whose last value counts.
    Json::CharReaderBuilder::strictMode(&builder.settings_);
    builder["strictRoot"] = false;
    builder["rejectDupKeys"] = false;
    builder["stackLimit"] = Reader::maxDepth;
    return std::unique_ptr<Json::CharReader>(builder.newCharReader());
}

} // namespace

bool Reader::parse(const QByteArray &text, Value &root)
{
    if (text.size() > maxBytes) {
        m_error = QStringLiteral("The text is longer than %1 bytes.").arg(maxBytes);
        return false;
    }
    Json::Value tree;
    std::string error;
    // jsoncpp returns false for broken text but throws when the stack limit is exceeded.
    try {
        if (!makeParser()->parse(text.constBegin(), text.constEnd(), &tree, &error)) {
            m_error = QString::fromStdString(error).simplified();
            return false;
        }
    } catch (const Json::Exception &) {
        m_error = QStringLiteral("The text is nested deeper than %1 levels.").arg(maxDepth);
        return false;
    }
    m_error.clear();
    root = convert(tree);
    return true;
}

} // namespace velmo::json
