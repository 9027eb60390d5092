#pragma once

/// The renderer's UPnP services as tables, from which both their descriptions and their answers are made.

#include "mediainterface.h"

#include <map>
#include <vector>

namespace velmo::bdlna {

/// By the names of arguments or variables.
using Values = std::map<std::string, std::string>;

struct Fault {
    int code = 0;
    const char *description = "";
};

struct Variable {
    const char *name;
    const char *type = "string";
    std::vector<const char *> allowed = {};
    bool isEvented = false;
};

struct Argument {
    const char *name;
    const char *variable;
};

struct Action {
    const char *name;
    std::vector<Argument> in;
    /// Each is answered with its variable's value.
    std::vector<Argument> out = {};
    /// Null for an action that only tells.
    Fault (*perform)(MediaInterface &, const Values &in) = nullptr;
};

struct Service {
    const char *name;
    const char *type;
    const char *id;
    std::vector<Variable> variables;
    std::vector<Action> actions;
    /// What the event LastChange tells, and its namespace.
    std::vector<const char *> lastChange = {};
    const char *eventNamespace = "";
    /// For an instance or a connection other than 0.
    Fault unknownInstance = {};
};

const std::vector<Service> &rendererServices();
/// Has no actions: DIAL clients only search for it.
const Service &dialService();

/// The present values of the services' variables.
Values readVariables(MediaInterface &interface, const std::string &protocolInfo);

} // namespace velmo::bdlna
