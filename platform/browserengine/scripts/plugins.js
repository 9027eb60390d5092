// The page's side of script plug-ins: their objects are proxies over numbers that the host gave out.
// The codes are those of jsplugin.h.
(function (host) {
    'use strict';
    const { Map, WeakMap, WeakRef, FinalizationRegistry, Proxy, Reflect, TypeError, eval: evaluate } = window;
    const Type = { undefined: 0, plugin: 1, page: 2, string: 3, number: 4, boolean: 5, null: 6, expression: 7, function: 8 };
    const Get = { none: 0, value: 1, cache: 2, unknown: 3, exception: 5 };
    const Put = { unknown: 4, exception: 5 };
    const Call = { none: 0, exception: 4 };
    const root = 0;
    const traceMs = 3000;

    class Plugin {
        /// The plug-in's objects and functions, which the page may drop.
        #faces = new Map();
        #numbers = new WeakMap();
        #dropped = new FinalizationRegistry(number => {
            // It may have been handed out again since.
            if (!this.#faces.get(number)?.deref() && this.#faces.delete(number))
                this.ask('release', number);
        });
        /// The page's objects, which the plug-in holds: from the number to the object, and back.
        #held = new Map();
        #heldNumbers = new Map();
        #lastHeld = 0;
        #isTracing = false;

        constructor(index, names, types) {
            this.index = index;
            this.types = types;
            names.forEach(name => this.#defineGlobal(name));
        }

        ask(verb, ...values) {
            return host.ask('plugin.' + verb, this.index, ...values);
        }

        #demand(verb, ...values) {
            const reply = this.ask(verb, ...values);
            if (!reply.length)
                throw new TypeError('The plug-in refuses this');
            return reply;
        }

        #defineGlobal(name) {
            const members = this.#makeObject(root);
            Object.defineProperty(window, name, {
                get: () => members[name],
                set: value => { members[name] = value; },
                configurable: true,
            });
        }

        #encode(value) {
            if (value === null)
                return [Type.null, false];
            if (typeof value === 'object' || typeof value === 'function')
                return this.#numbers.has(value) ? [Type.plugin, this.#numbers.get(value)] : [Type.page, this.#hold(value)];
            return [Type[typeof value] ?? Type.undefined, value];
        }

        #decode(type, content) {
            switch (type) {
            case Type.null: return null;
            case Type.page: return this.#held.get(content);
            case Type.expression: return evaluate(content);
            case Type.plugin: return this.face(content);
            case Type.function: return this.face(content, true);
            default: return content;
            }
        }

        #hold(object) {
            if (!this.#heldNumbers.has(object)) {
                this.#held.set(++this.#lastHeld, object);
                this.#heldNumbers.set(object, this.#lastHeld);
            }
            if (!this.#isTracing)
                host.repeat(traceMs, () => this.#trace());
            this.#isTracing = true;
            return this.#heldNumbers.get(object);
        }

        #trace() {
            for (const number of this.ask('trace')) {
                this.#heldNumbers.delete(this.#held.get(number));
                this.#held.delete(number);
            }
            return this.#isTracing = this.#held.size > 0;
        }

        face(number, isFunction = false) {
            let face = this.#faces.get(number)?.deref();
            if (!face) {
                face = isFunction ? this.#makeFunction(number) : this.#makeObject(number);
                this.#faces.set(number, new WeakRef(face));
                this.#numbers.set(face, number);
                this.#dropped.register(face, number);
            }
            return face;
        }

        /// Methods can be called on the element as on the object.
        adopt(element, number) {
            this.#numbers.set(element, number);
        }

        #makeFunction(number) {
            const call = (self, values) => {
                if (!this.#numbers.has(self))
                    throw new TypeError('Illegal invocation');
                const [code, type, content] =
                    this.#demand('call', number, this.#numbers.get(self), ...values.flatMap(value => this.#encode(value)));
                if (code === Call.none)
                    throw new TypeError('The object has no such method');
                if (code === Call.exception)
                    throw this.#decode(type, content);
                return this.#decode(type, content);
            };
            return { method(...values) { return call(this, values); } }.method;
        }

        #makeObject(number) {
            const cache = new Map();
            const read = name => {
                if (cache.has(name))
                    return [true, cache.get(name)];
                if (typeof name === 'symbol')
                    return [false];
                const [code, type, content] = this.#demand('get', number, name);
                const value = this.#decode(type, content);
                if (code === Get.exception)
                    throw value;
                if (code === Get.cache)
                    cache.set(name, value);
                return [code === Get.value || code === Get.cache, value];
            };
            const write = (name, value) => {
                const [code, type, content] = this.#demand('set', number, name, ...this.#encode(value));
                if (code === Put.exception)
                    throw this.#decode(type, content);
                cache.delete(name);
                return code !== Put.unknown;
            };
            // The target keeps what the page has put there and the plug-in doesn't know.
            return new Proxy({}, {
                get(own, name) {
                    const [isKnown, value] = read(name);
                    return isKnown ? value : own[name];
                },
                set: (own, name, value) => (typeof name === 'string' && write(name, value)) || Reflect.set(own, name, value),
                has: (own, name) => name in own || read(name)[0],
            });
        }

        callPage(number, fields) {
            const values = [];
            for (let i = 0; i < fields.length; i += 2)
                values.push(this.#decode(fields[i], fields[i + 1]));
            Reflect.apply(this.#held.get(number), window, values);
        }
    }

    const words = line => line.split(' ').slice(0, -1);
    const plugins = [];
    for (const list = host.ask('plugin.list'); list.length;)
        plugins.push(new Plugin(plugins.length, words(list.shift()), words(list.shift())));

    const { reportError } = window;
    host.on('plugin.call', (index, number, ...fields) => {
        try {
            plugins[index].callPage(number, fields);
        } catch (error) {
            reportError(error);
        }
    });
    host.on('plugin.poll', (index, number, milliseconds) =>
        host.repeat(milliseconds, () => plugins[index].ask('poll', number)[0]));

    if (!plugins.some(plugin => plugin.types.length))
        return;

    // An <object> element gets its plug-in's object when the page first asks for a member that it lacks.
    const embedded = new WeakMap();
    const connected = new Set();
    const elements = document.getElementsByTagName('object');

    function faceOf(element) {
        if (embedded.has(element) || !(element instanceof HTMLObjectElement))
            return embedded.get(element)?.face;
        const plugin = plugins.find(({ types }) => types.includes(element.type));
        const [number] = plugin?.ask('embed', ...[...element.attributes].flatMap(({ name, value }) => [name, value])) ?? [];
        if (!number)
            return undefined;
        plugin.adopt(element, number);
        embedded.set(element, { plugin, number, face: plugin.face(number) });
        followElements();
        return faceOf(element);
    }

    function followElements() {
        for (const element of [...elements, ...connected]) {
            if (!embedded.has(element) || element.isConnected === connected.has(element))
                continue;
            element.isConnected ? connected.add(element) : connected.delete(element);
            const { plugin, number } = embedded.get(element);
            plugin.ask('attach', number, element.isConnected);
        }
    }

    const faceFor = (parent, name, element) =>
        name in parent || typeof name === 'symbol' || Object.hasOwn(element, 'constructor') ? undefined : faceOf(element);
    host.intercept(HTMLObjectElement, {
        get(parent, name, element) {
            const face = faceFor(parent, name, element);
            return face ? face[name] : Reflect.get(parent, name, element);
        },
        set(parent, name, value, element) {
            const face = faceFor(parent, name, element);
            return face ? Reflect.set(face, name, value) : Reflect.set(parent, name, value, element);
        },
    });
    host.watchElements(followElements);
})
