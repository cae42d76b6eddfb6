#pragma once
// What runs inside of pages on our behalf.

namespace TmsBrowser {

// In a world of its own, where pages cannot reach it: tells what happens in a page, and does what the engine
// lacks.
inline constexpr const char* watcherScript = R"js(
globalThis.tms = {};
(() => {
    const say = (...parts) => webkit.messageHandlers.watcher.postMessage(parts.join('\n'));
    const isTop = window === top;

    const pathOf = element => {
        const steps = [];
        for (; element.parentElement; element = element.parentElement)
            steps.unshift([...element.parentElement.children].indexOf(element));
        return steps.join('.');
    };
    for (const kind of ['click', 'dblclick'])
        addEventListener(kind, event => {
            const element = event.target;
            if (!isTop || !(element instanceof Element)) return;
            const isWhole = element === document.body || element === document.documentElement;
            say(kind, pathOf(element), isWhole ? '' : element.outerHTML);
        }, true);

    const isField = element => element.matches('textarea, input:not([type=checkbox], [type=radio], [type=button], ' +
        '[type=submit], [type=reset], [type=range], [type=color], [type=file], [type=image])');
    const isEditable = element => isField(element) || element.isContentEditable || document.designMode === 'on';
    const hasText = element => [...element.childNodes].some(node => node.nodeType === 3 && node.data.trim());
    addEventListener('mouseover', event => {
        const element = event.target;
        if (!(element instanceof Element)) return;
        const {cursor, webkitUserSelect} = getComputedStyle(element);
        const isText = isEditable(element) || (hasText(element) && webkitUserSelect !== 'none' &&
                                               !element.closest('button, select, label'));
        say('cursor', cursor !== 'auto' ? cursor : isText ? 'text' : 'default');
    }, true);

    // Where the frame stands that has the focus.
    let depth = 0;
    for (let frame = window; frame !== top; frame = frame.parent) ++depth;
    const tellFrame = () => {
        const element = document.activeElement;
        if (!element || !element.matches('iframe, frame')) return say('frame', depth);
        const {left, top} = element.getBoundingClientRect();
        say('frame', [depth, left + element.clientLeft, top + element.clientTop].join(' '));
    };
    for (const kind of ['focusin', 'blur', 'scroll']) addEventListener(kind, () => setTimeout(tellFrame));

    // Text is selected by further presses while the button is held, which the page does not see.
    let isDown = false, isDragged = false;
    const hide = event => event.stopImmediatePropagation();
    addEventListener('mousedown', event => {
        if (event.button) return;
        if (isDown && event.shiftKey) return isDragged = true, hide(event);
        isDown = true;
        isDragged = false;
    }, true);
    addEventListener('mousedown', event => {
        const element = event.target;
        const selects = !event.button && !event.defaultPrevented && element instanceof Element &&
            getComputedStyle(element).webkitUserSelect !== 'none' &&
            (isEditable(element) || !element.closest('button, select, input, a, summary, [draggable=true]'));
        say('selects', selects ? 1 : 0);
    });
    addEventListener('mouseup', () => { isDown = false; }, true);
    addEventListener('click', event => {
        if (!isDragged) return;
        isDragged = false;
        event.preventDefault();
        hide(event);
    }, true);

    for (const kind of ['copy', 'cut']) addEventListener(kind, event => event.isTrusted && say('copied'), true);

    // Keys that neither the page nor a field has used copy and scroll.
    addEventListener('keydown', event => {
        const command = event.ctrlKey && {a: 'selectAll', c: 'copy'}[event.key];
        if (command && !event.defaultPrevented && !isEditable(event.target)) {
            event.preventDefault();
            return document.execCommand(command);
        }
        const page = innerHeight - 40, end = document.documentElement.scrollHeight;
        const steps = {ArrowDown: 40, ArrowUp: -40, PageDown: page, PageUp: -page, ' ': page, Home: -end, End: end};
        const isHeld = event.ctrlKey || event.altKey || event.shiftKey;
        if (!steps[event.key] || isHeld || event.defaultPrevented || isEditable(event.target) ||
            event.target.closest('button, select, input, summary, video, audio')) return;
        event.preventDefault();
        scrollBy(0, steps[event.key]);
    });

    const at = (x, y) => document.elementFromPoint(x, y) || document.documentElement;
    const send = (element, kind, x, y, more) => element.dispatchEvent(new MouseEvent(kind, {
        bubbles: true, cancelable: true, composed: true, clientX: x, clientY: y, ...more}));
    let hasOwnDouble = false;
    addEventListener('dblclick', event => { hasOwnDouble = event.isTrusted; }, true);

    // The second click has been made.
    tms.double = (x, y) => {
        if (hasOwnDouble) return hasOwnDouble = false;
        const element = at(x, y), selection = getSelection();
        if (isEditable(element) || hasText(element)) {
            selection.modify('move', 'forward', 'character');
            selection.modify('move', 'backward', 'word');
            selection.modify('extend', 'forward', 'word');
        }
        send(element, 'dblclick', x, y, {detail: 2});
    };
    // What a menu may offer there; nothing when the page has one of its own.
    tms.menu = (x, y) => {
        const element = at(x, y);
        if (!send(element, 'contextmenu', x, y, {button: 2, buttons: 2})) return '';
        return (isEditable(element) ? 'edit ' : 'show ') + (String(getSelection()) ? 'selected' : 'nothing');
    };
    // What was written before, each with its caret. Letters typed in one go are taken back in one.
    const past = [], future = [];
    let typed = 0;
    const hostOf = element => isField(element) ? element
        : document.designMode === 'on' || document.body.isContentEditable ? document.body
        : element.closest('[contenteditable]');
    const stepsTo = (host, node) => {
        const steps = [];
        for (; node && node !== host; node = node.parentNode) steps.unshift([...node.parentNode.childNodes].indexOf(node));
        return steps;
    };
    const remember = host => {
        if (isField(host)) return {host, text: host.value, caret: host.selectionStart};
        const {focusNode, focusOffset} = getSelection();
        return {host, text: host.innerHTML, caret: focusOffset, steps: stepsTo(host, focusNode)};
    };
    const restore = ({host, text, caret, steps}) => {
        if (isField(host)) return host.value = text, host.setSelectionRange(caret, caret);
        host.innerHTML = text;
        const node = steps.reduce((node, step) => node && node.childNodes[step], host);
        if (node) getSelection().collapse(node, caret);
    };
    document.addEventListener('beforeinput', event => {
        const host = event.target instanceof Element && hostOf(event.target), now = Date.now();
        const goesOn = event.inputType === 'insertText' && now - typed < 1000 && past.length &&
            past[past.length - 1].host === host;
        typed = event.inputType === 'insertText' ? now : 0;
        if (!host || goesOn) return;
        past.push(remember(host));
        if (past.length > 100) past.shift();
        future.length = 0;
    }, true);
    const goBack = (from, to) => {
        const state = from.pop();
        typed = 0;
        if (!state || !state.host.isConnected) return;
        to.push(remember(state.host));
        restore(state);
        state.host.dispatchEvent(new InputEvent('input', {bubbles: true, inputType: 'historyUndo'}));
    };
    tms.undo = () => goBack(past, future);
    tms.redo = () => goBack(future, past);

    // A text that was dropped there; 0: it is wanted nowhere.
    tms.drop = (x, y, text) => {
        const element = at(x, y), range = document.caretRangeFromPoint(x, y);
        if (!isEditable(element) || !range) return 0;
        if (isField(element)) element.focus();
        else getSelection().collapse(range.startContainer, range.startOffset);
        return document.execCommand('insertText', false, text) ? 1 : 0;
    };
    // The page as it stands, with what was filled in.
    tms.html = () => {
        const copy = document.documentElement.cloneNode(true), kinds = 'input, textarea, option';
        const fields = copy.querySelectorAll(kinds);
        document.querySelectorAll(kinds).forEach((field, i) => {
            const {type, value, checked, selected} = field;
            if (field.matches('textarea')) fields[i].textContent = value;
            else if (field.matches('option')) fields[i].toggleAttribute('selected', selected);
            else if (type === 'checkbox' || type === 'radio') fields[i].toggleAttribute('checked', checked);
            else fields[i].setAttribute('value', value);
        });
        const drawings = document.querySelectorAll('canvas');
        copy.querySelectorAll('canvas').forEach((canvas, i) => {
            const picture = document.createElement('img');
            for (const {name, value} of canvas.attributes) picture.setAttribute(name, value);
            try { picture.src = drawings[i].toDataURL(); } catch { return; }  // it shows what others may not read
            canvas.replaceWith(picture);
        });
        return '<!DOCTYPE html>' + copy.outerHTML;
    };
    // What is printed: the title, the address and the copy. A page that asks for it waits for the person.
    tms.paper = ask => {
        dispatchEvent(new Event('beforeprint'));
        const paper = [document.title || location.href, location.href, tms.html()].join('\n');
        if (ask) ask(paper);
        dispatchEvent(new Event('afterprint'));
        return paper;
    };
    addEventListener('tms-print', event => {
        hide(event);
        const print = () => tms.paper(paper => prompt('tms-print', paper));
        if (document.readyState === 'complete') print();
        else addEventListener('load', () => setTimeout(print), {once: true});
    }, true);
    tms.hasFocus = () => {
        const element = document.activeElement;
        return element && element !== document.body && element !== document.documentElement ? 1 : 0;
    };
    tms.painted = async () => {
        for (let i = 0; i < 3; ++i) await new Promise(done => requestAnimationFrame(done));
    };
})();
)js";

// In every frame of a page. The engine does nothing when it is to print.
inline constexpr const char* printScript = "window.print = () => { dispatchEvent(new Event('tms-print')); }";

// In the page itself: `external`. Each use stands still until the program has answered.
inline constexpr const char* externalScript = R"js(
(token => {
    const prompt = window.prompt.bind(window);
    const escape = text => text.replace(/[\\\n\0]/g, c => c === '\\' ? '\\\\' : c === '\n' ? '\\n' : '\\0');
    const unescape = text => text.replace(/\\(.)/g, (all, c) => c === 'n' ? '\n' : c === '0' ? '\0' : c);

    const functions = new Map(), numbers = new Map(), objects = new WeakMap();
    let last = 0, released = [];
    const registry = new FinalizationRegistry(id => released.push(id));

    const encode = value => {
        if (value === undefined) return 'u';
        if (value === null) return 'z';
        if (typeof value === 'boolean') return value ? 'b1' : 'b0';
        if (typeof value === 'number') return 'n' + value;
        if (typeof value === 'function') {
            if (!numbers.has(value)) functions.set(++last, value), numbers.set(value, last);
            return 'f' + numbers.get(value);
        }
        return objects.has(value) ? 'o' + objects.get(value) : 's' + escape(String(value));
    };
    const decode = text => {
        const rest = text.slice(1);
        switch (text[0]) {
            case 'z': return null;
            case 'b': return rest === '1';
            case 'n': return Number(rest);
            case 's': return unescape(rest);
            case 'd': return new Date(Number(rest));
            case 'f': return functions.get(Number(rest));
            case 'o': return wrap(Number(rest));
        }
    };
    const wrap = id => {
        const object = new Proxy({}, {
            get: (target, name) => typeof name === 'symbol' ? undefined : ask('get', id, name),
            set: (target, name, value) => (ask('put', id, name, encode(value)), true)});
        objects.set(object, id);
        registry.register(object, id);
        return object;
    };

    // What the program wants of the page meanwhile: a function called, or code run.
    const serve = text => {
        const [verb, forgotten, what, ...values] = text.split('\n');
        for (const id of forgotten ? forgotten.split(' ') : []) {
            numbers.delete(functions.get(Number(id)));
            functions.delete(Number(id));
        }
        try {
            const run = functions.get(Number(what));
            return 'value\n' + encode(verb === 'call' ? run(...values.map(decode)) : (0, eval)(unescape(what)));
        } catch (error) {
            console.error(error);
            return 'error\n' + escape(String(error));
        }
    };
    const ask = (verb, id, name, ...values) => {
        let answer = prompt(token, [verb, released.splice(0).join(' '), id, escape(name), ...values].join('\n'));
        for (;;) {
            const [kind, value] = (answer || 'error\n').split('\n');
            if (kind === 'value') return decode(value);
            if (kind === 'method') return (...given) => ask('call', id, name, ...given.map(encode));
            if (kind === 'error') throw new Error(unescape(value));
            answer = prompt(token, 'return\n' + serve(answer));
        }
    };
    Object.defineProperty(window, token, {value: serve});
    Object.defineProperty(window, 'external', {configurable: true, value: wrap(0)});
})
)js";

}  // namespace TmsBrowser
