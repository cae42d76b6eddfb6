#pragma once
// Scripts of the library that run inside pages.

namespace TmsBrowser {

// Runs in an isolated world, which the page's own scripts cannot reach. Reports what happens in a page, and
// does what the engine lacks. Needs a global variable `printQuestion`, see EnginePage::IsPrintQuestion.
inline constexpr const char* watcherScript = R"js(
globalThis.tms = {};
(() => {
    const report = (...parts) => webkit.messageHandlers.watcher.postMessage(parts.join('\n'));
    const isTop = window === top, isFrame = element => element.matches('iframe, frame');
    const hideFromPage = event => event.stopImmediatePropagation();

    // Frames of different origins cannot access each other. So each frame sends its parent a port, through
    // which the parent can call the frame's functions.
    const ports = new WeakMap();
    addEventListener('message', event => {
        if (event.data !== 'tms-frame' || !event.ports[0]) return;
        hideFromPage(event);
        ports.set(event.source, event.ports[0]);
    }, true);
    if (!isTop) {
        if (/^http/.test(location.protocol)) report('web frame');
        const {port1, port2} = new MessageChannel();
        port1.onmessage = async ({data: [name, ...values], ports: [answer]}) =>
            answer.postMessage(await tms[name](...values));
        parent.postMessage('tms-frame', '*', [port2]);
    }
    const askFrame = (frame, name, ...values) => new Promise(done => {
        const port = ports.get(frame.contentWindow), {port1, port2} = new MessageChannel();
        if (!port) return done('');
        port1.onmessage = event => done(event.data);
        port.postMessage([name, ...values], [port2]);
    });
    const askFrameAt = (frame, name, x, y, ...values) => {
        const {left, top} = frame.getBoundingClientRect();
        return askFrame(frame, name, x - left - frame.clientLeft, y - top - frame.clientTop, ...values);
    };
    // Defines the function `tms[name]`, which calls `own(x, y, ...)`. If there is a frame at (x, y), the same
    // function of that frame is called instead.
    const defineAt = (name, own) => {
        tms[name] = (x, y, ...values) =>
            isFrame(at(x, y)) ? askFrameAt(at(x, y), name, x, y, ...values) : own(x, y, ...values);
    };

    // Hides some clicks from the page: those that only place the caret, or come from a drag or a long touch.
    // `hiddenClicks` is the number of those still to come.
    let hiddenClicks = 0, hidesClick = false;
    for (const kind of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'])
        addEventListener(kind, event => {
            if (!hiddenClicks && !(kind === 'click' && hidesClick)) return;
            hideFromPage(event);
            if (kind === 'click') event.preventDefault();
            if (kind !== 'mouseup') return;
            --hiddenClicks;
            hidesClick = true;
            setTimeout(() => { hidesClick = false; });
        }, true);

    // Lets a POST form that asks for a new window use this window: pages get no new windows, and the data of
    // the form would get lost.
    addEventListener('submit', ({target: form, submitter}) => {
        const ask = name => (submitter && submitter.getAttribute('form' + name)) || form.getAttribute(name);
        if (!/^post$/i.test(ask('method')) || !/^_blank$/i.test(ask('target'))) return;
        if (submitter) submitter.removeAttribute('formtarget');
        form.setAttribute('target', '_self');
    }, true);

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
            const isRoot = element === document.body || element === document.documentElement;
            report(kind, pathOf(element), isRoot ? '' : element.outerHTML);
        }, true);

    const isField = element => element.matches('textarea, input:not([type=checkbox], [type=radio], [type=button], ' +
        '[type=submit], [type=reset], [type=range], [type=color], [type=file], [type=image])');
    const isEditable = element => isField(element) || element.isContentEditable || document.designMode === 'on';
    const hasText = element => [...element.childNodes].some(node => node.nodeType === 3 && node.data.trim());
    let reportedCursor = '';
    const reportCursor = event => {
        const element = event.target;
        if (!(element instanceof Element)) return;
        const {cursor, webkitUserSelect} = getComputedStyle(element);
        const isText = isEditable(element) || (hasText(element) && webkitUserSelect !== 'none' &&
                                               !element.closest('button, select, label'));
        const isLink = element.closest('a[href], area[href]') && !isEditable(element);
        // The style may list pictures, followed by the name of a standard cursor. Takes only this name.
        const shown = cursor !== 'auto' ? cursor.split(',').pop().trim()
            : isLink ? 'pointer' : isText ? 'text' : 'default';
        if (event.type === 'mouseover' || shown !== reportedCursor) report('cursor', shown);
        reportedCursor = shown;
    };
    for (const kind of ['mouseover', 'mousemove', 'mousedown', 'mouseup']) addEventListener(kind, reportCursor, true);
    // Reports the title of the element under the pointer, for a tooltip. The pointer's position is reported
    // in pixels of the window, the sides of the element in CSS pixels, relative to the pointer.
    addEventListener('mouseover', ({target, clientX, clientY, screenX, screenY}) => {
        const titled = target instanceof Element && target.closest('[title]');
        if (!titled || !titled.title) return report('tip', '');
        const {left, top, right, bottom} = titled.getBoundingClientRect();
        const sides = [left - clientX, top - clientY, right - clientX, bottom - clientY];
        report('tip', [screenX, screenY, ...sides].join(' '), titled.title);
    }, true);

    // The following functions help `isReadable` to find out whether texts contrast with their backgrounds.
    const parseColor = color => {
        const [red, green, blue, opacity = 1] = (color.match(/[\d.]+/g) || []).map(Number);
        const [r, g, b] = [red, green, blue].map(part => (part / 255) ** 2.2);
        return {opacity, lightness: 0.2126 * r + 0.7152 * g + 0.0722 * b};
    };
    const findBackground = element => {
        for (; element; element = element.parentElement) {
            const {backgroundColor, backgroundImage} = getComputedStyle(element), color = parseColor(backgroundColor);
            if (backgroundImage !== 'none') return null;
            if (color.opacity > 0.5) return color;
        }
        return null;
    };
    // Whether an element is a control in its standard colors. The engine paints such a control in other
    // colors than the computed style says. So the contrast of the control cannot be checked, and the control
    // is assumed to be readable.
    const hasStandardColors = element => {
        if (!element.matches('button, input, select, textarea')) return false;
        const holder = document.createElement('div'), sample = document.createElement(element.localName);
        if (element.type && element.localName === 'input') sample.type = element.type;
        holder.attachShadow({mode: 'closed'}).append(sample);  // the page's style rules do not apply there
        document.documentElement.append(holder);
        const [own, engines] = [element, sample].map(each => getComputedStyle(each));
        const isSame = own.color === engines.color && own.backgroundColor === engines.backgroundColor;
        holder.remove();
        return isSame;
    };
    tms.isReadable = () => {
        if (document.querySelector('.svgdark, .svglight')) return 1;  // made for dark schemes, too
        const isShown = element => (hasText(element) || isField(element)) && element.getClientRects().length &&
            !element.matches('script, style, option, :disabled');
        const elements = [...document.querySelectorAll('body, body *')].slice(0, 5000).filter(isShown);
        return elements.slice(0, 1000).some(element => {
            const background = findBackground(element), text = parseColor(getComputedStyle(element).color);
            if (!background || text.opacity < 0.5) return false;
            const [dark, light] = [background.lightness, text.lightness].sort((a, b) => a - b);
            return (light + 0.05) / (dark + 0.05) < 2 && !hasStandardColors(element);
        }) ? 0 : 1;
    };
    if (isTop) addEventListener('DOMContentLoaded', () => report('written'));

    // Reports how deeply this frame is nested and, if a frame in it has the focus, where that frame is.
    let depth = 0;
    for (let frame = window; frame !== top; frame = frame.parent) ++depth;
    let reportedFrame = '';
    const reportFrame = () => {
        const element = document.activeElement, place = [depth];
        if (element && isFrame(element)) {
            const {left, top} = element.getBoundingClientRect();
            place.push(left + element.clientLeft, top + element.clientTop);
        }
        if (reportedFrame !== String(place)) report('frame', place.join(' '));
        reportedFrame = String(place);
    };
    for (const kind of ['focusin', 'blur', 'scroll']) addEventListener(kind, () => setTimeout(reportFrame));

    // When the user selects text by dragging, the program sends the engine a press with Shift for each move,
    // to extend the selection. Hides these presses from the page.
    let isDown = false, isDragged = false;
    addEventListener('mousedown', event => {
        if (event.button) return;
        if (isDown && event.shiftKey) return isDragged = true, hideFromPage(event);
        isDown = true;
        isDragged = false;
    }, true);
    // A press may also begin a drag: of the selection there, or of an element that can be dragged.
    let dragSource = null;
    const findDragSource = (element, x, y) => {
        if (isField(element))
            return element.type !== 'password' && element.selectionStart < element.selectionEnd ?
                {element, start: element.selectionStart, end: element.selectionEnd} : null;
        const selection = getSelection(), range = selection.rangeCount && selection.getRangeAt(0);
        const containsPointer = ({left, top, right, bottom}) => x >= left && x < right && y >= top && y < bottom;
        if (range && String(selection) && [...range.getClientRects()].some(containsPointer))
            return {element, range: range.cloneRange()};
        while (element && !element.draggable) element = element.parentElement;
        return element && !(element.isContentEditable && element.matches('a')) ? {element} : null;
    };
    addEventListener('mousedown', event => {
        const element = event.target, {clientX: x, clientY: y} = event;
        dragSource = null;
        if (event.button || event.defaultPrevented || !(element instanceof Element)) return report('press', 'plain');
        const selects = getComputedStyle(element).webkitUserSelect !== 'none' &&
            (isEditable(element) || !element.closest('button, select, input, a, summary, [draggable=true]'));
        setTimeout(() => {  // after the engine has updated the selection
            dragSource = event.shiftKey ? null : findDragSource(element, x, y);
            if (dragSource) Object.assign(dragSource, {x, y});
            report('press', dragSource ? 'drags' : selects ? 'selects' : 'plain');
        });
    });
    addEventListener('mouseup', event => {
        if (event.button) return;
        isDown = false;
        setTimeout(() => {  // after the engine has handled the release
            const selection = getSelection(), place = document.caretRangeFromPoint(event.clientX, event.clientY);
            // After a click on the selection the engine has no caret. Puts it where the click was.
            if (!selection.rangeCount && place && !isField(at(event.clientX, event.clientY)))
                selection.collapse(place.startContainer, place.startOffset);
            report('released');
        });
    }, true);
    addEventListener('click', event => {
        if (!isDragged) return;
        isDragged = false;
        event.preventDefault();
        hideFromPage(event);
    }, true);

    // The events "copy" and "cut" occur even if the browser copies nothing, for instance because nothing is
    // selected. In this case, they are reported only if the page has handled them itself.
    for (const kind of ['copy', 'cut'])
        addEventListener(kind, event => {
            if (!event.isTrusted) return;
            const element = document.activeElement || document.body, isOwn = isField(element);
            const canCut = isEditable(element) && !element.readOnly;
            const isSelected = isOwn && element.selectionStart !== null ?
                element.type !== 'password' && element.selectionStart < element.selectionEnd :
                getSelection().type === 'Range';
            if (isSelected && (kind === 'copy' || canCut)) return report('copied');
            // If the page has cancelled the event, it may have set the data itself.
            setTimeout(() => event.defaultPrevented && report('copied'));
        }, true);

    // Handles keys that the page has not handled itself: undo and redo everywhere; select all, copy and
    // scrolling only outside of fields.
    addEventListener('keydown', event => {
        if (event.ctrlKey && !event.altKey && !event.defaultPrevented && /^[yz]$/i.test(event.key)) {
            event.preventDefault();
            return event.shiftKey || /y/i.test(event.key) ? tms.redo() : tms.undo();
        }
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
    // Presses in a row. Some versions of the engine do not count them, and do not handle double clicks
    // either.
    let clickCount = 0;
    addEventListener('mousedown', event => { if (event.isTrusted) clickCount = event.detail; }, true);

    // Does what a double click does, unless the engine has already done so.
    defineAt('double', (x, y) => {
        if (clickCount > 1) return;
        const element = at(x, y), selection = getSelection();
        if (isEditable(element) || hasText(element)) {
            selection.modify('move', 'forward', 'character');
            selection.modify('move', 'backward', 'word');
            selection.modify('extend', 'forward', 'word');
        }
        send(element, 'dblclick', x, y, {detail: 2});
    });
    defineAt('triple', (x, y) => {
        if (clickCount > 1) return;
        const element = at(x, y), selection = getSelection();
        if (element.matches('input')) return isField(element) && element.select();
        if (!isEditable(element) && !hasText(element)) return;
        selection.modify('move', 'backward', 'paragraphboundary');
        selection.modify('extend', 'forward', 'paragraphboundary');
    });
    defineAt('skipClick', () => { ++hiddenClicks; });
    // Returns what a menu can offer at this place; empty: the page has cancelled the menu, for instance to
    // show its own.
    defineAt('menu', (x, y) => {
        const element = at(x, y);
        if (!send(element, 'contextmenu', x, y, {button: 2, buttons: 2})) return '';
        return (isEditable(element) ? 'edit ' : 'show ') + (String(getSelection()) ? 'selected' : 'nothing');
    });
    // For undo and redo: the contents of edited elements, with the position of the caret. Letters that are
    // typed without a pause are undone together.
    const past = [], future = [];
    let lastTyped = 0;
    const hostOf = element => isField(element) ? element
        : document.designMode === 'on' || document.body.isContentEditable ? document.body
        : element.closest('[contenteditable]');
    const stepsTo = (host, node) => {
        const steps = [];
        for (; node && node !== host; node = node.parentNode) steps.unshift([...node.parentNode.childNodes].indexOf(node));
        return steps;
    };
    const saveState = host => {
        if (isField(host)) return {host, text: host.value, caret: host.selectionStart};
        const {focusNode, focusOffset} = getSelection();
        return {host, text: host.innerHTML, caret: focusOffset, steps: stepsTo(host, focusNode)};
    };
    const restoreState = ({host, text, caret, steps}) => {
        if (isField(host)) {
            host.value = text;
            if (caret !== null) host.setSelectionRange(caret, caret);  // null in fields for numbers
            return;
        }
        host.innerHTML = text;
        const node = steps.reduce((node, step) => node && node.childNodes[step], host);
        if (node) getSelection().collapse(node, caret);
    };
    document.addEventListener('beforeinput', event => {
        const host = event.target instanceof Element && hostOf(event.target), now = Date.now();
        const isSameStep = event.inputType === 'insertText' && now - lastTyped < 1000 && past.length &&
            past[past.length - 1].host === host;
        lastTyped = event.inputType === 'insertText' ? now : 0;
        if (!host || isSameStep) return;
        past.push(saveState(host));
        if (past.length > 100) past.shift();
        future.length = 0;
        reportUndoStates();
    }, true);
    const reportUndoStates = () => report('past', [past, future].map(states => states.length ? 1 : 0).join(' '));
    addEventListener('focus', reportUndoStates);
    const switchState = (from, to) => {
        const state = from.pop();
        lastTyped = 0;
        if (!state || !state.host.isConnected) return reportUndoStates();
        to.push(saveState(state.host));
        reportUndoStates();
        restoreState(state);
        state.host.dispatchEvent(new InputEvent('input', {bubbles: true, inputType: 'historyUndo'}));
    };
    const defineForFocus = (name, own) => {
        tms[name] = () => {
            const element = document.activeElement;
            return element && isFrame(element) ? askFrame(element, name) : own();
        };
    };
    defineForFocus('undo', () => switchState(past, future));
    defineForFocus('redo', () => switchState(future, past));

    // Drag and drop, which the engine does not support. Its DataTransfer lacks some properties, such as
    // `dropEffect`. They are stored as further data, whose types begin with "tms-".
    const effectOf = data => data.getData('tms-dropEffect') || 'none';
    const makeData = (pairs, effect) => {
        const data = new DataTransfer();
        for (const [type, text] of [...pairs, ['tms-dropEffect', effect]]) data.setData(type, text);
        return data;
    };
    const sendDrag = (element, kind, x, y, dataTransfer) => element.dispatchEvent(new DragEvent(kind, {
        bubbles: true, cancelable: !/leave|end/.test(kind), composed: true, clientX: x, clientY: y, dataTransfer}));

    let dragFrame = null;  // the frame in which the drag began, if any
    // Begins a drag from the page. Returns the allowed effects, the rectangle of a dragged picture, and the
    // data; empty: nothing is dragged.
    tms.dragStart = async (x, y) => {
        dragFrame = isFrame(at(x, y)) ? at(x, y) : null;
        if (dragFrame) return askFrameAt(dragFrame, 'dragStart', x, y);
        if (!dragSource) return '';
        const {element, range, start, end} = dragSource, pairs = [], holder = document.createElement('div');
        const isPicture = element.matches('img') && !range;
        if (range) {
            holder.append(range.cloneContents());
            pairs.push(['text/plain', String(getSelection())], ['text/html', holder.innerHTML]);
        } else if (isField(element)) {
            pairs.push(['text/plain', element.value.slice(start, end)]);
        } else if (isPicture || element.href) {
            const address = isPicture ? element.currentSrc : element.href;
            pairs.push(['text/uri-list', address], ['text/plain', address], ['text/html', element.outerHTML]);
        }
        const data = makeData(pairs, 'none');
        if (!sendDrag(element, 'dragstart', dragSource.x, dragSource.y, data)) return '';
        const canMove = (range || isField(element)) && isEditable(element) && !element.readOnly;
        dragSource.canMove = canMove && pairs[0][1] === data.getData('text/plain');
        const allowed = data.getData('tms-effectAllowed') || (canMove ? 'copyMove' : 'copyLink');
        element.dispatchEvent(new PointerEvent('pointercancel', {bubbles: true}));
        // Next, the program tells the engine that the mouse button is released. The page would take this for
        // a click, so the release is hidden from the page.
        ++hiddenClicks;
        const {left, top, width, height} = element.getBoundingClientRect();
        // Pages from elsewhere must not name files of this machine: the target of the drag might pass these
        // files on. Programs read addresses from many types, some of them as UTF-16, which contains zeros.
        const namesFiles = type => !/^text\/(plain|html)$/.test(type) &&
            /^\s*file:\S/im.test(data.getData(type).replace(/\0/g, ''));
        const types = [...data.types].filter(
            type => !type.startsWith('tms-') && (location.protocol === 'file:' || !namesFiles(type)));
        const write = text => encodeURIComponent(text.replace(/[\ud800-\udfff]/gu, ''));
        return [allowed, isPicture && isTop ? [left, top, width, height].join(' ') : '',
                ...types.flatMap(type => [type, write(data.getData(type))])].join('\n');
    };
    tms.dragEnd = effect => {
        if (dragFrame) return askFrame(dragFrame, 'dragEnd', effect);
        const endedDrag = dragSource;
        dragSource = null;
        if (!endedDrag) return;
        const {element, range, start, end, canMove, x, y} = endedDrag;
        if (effect === 'move' && canMove) {
            past.push(saveState(hostOf(element)));
            if (range) range.deleteContents();
            else element.setRangeText('', start, end, 'preserve');
            element.dispatchEvent(new InputEvent('input', {bubbles: true, inputType: 'deleteByDrag'}));
        }
        sendDrag(element, 'dragend', x, y, makeData([], effect));
    };

    // Handles drags over the page. `dragOver` returns the effect that a drop would have. If a drop would
    // insert text, the word "caret" follows the effect. The program must then click at the point of the drag:
    // this click moves the caret to where the text would be inserted.
    let hovered = null;
    // `isLate`: the drag has left the page before the program used the last result of `dragOver`. This result
    // may have told the program to make a click that moves the caret. `dragOver` has then already counted
    // this click in `hiddenClicks`, but the click will not come. So `hiddenClicks` is reset: otherwise the
    // user's next click would be hidden from the page.
    tms.dragLeave = isLate => {
        const left = hovered;
        hovered = null;
        if (left && isFrame(left)) return askFrame(left, 'dragLeave', isLate);
        if (isLate) hiddenClicks = 0;
        if (left) sendDrag(left, 'dragleave', 0, 0, makeData([], 'none'));
    };
    tms.dragOver = (x, y, types, effect) => {
        const element = at(x, y), data = makeData(types.map(type => [type, '']), effect), isNew = element !== hovered;
        if (isNew) {
            tms.dragLeave();
            hovered = element;
        }
        if (isFrame(element)) return askFrameAt(element, 'dragOver', x, y, types, effect);
        if (isNew) sendDrag(element, 'dragenter', x, y, data);
        if (!sendDrag(element, 'dragover', x, y, data)) return effectOf(data);
        if (!isEditable(element) || element.readOnly || !types.includes('text/plain')) return 'none';
        ++hiddenClicks;
        return effect + ' caret';
    };
    defineAt('drop', async (x, y, pairs, files, effect) => {
        const element = at(x, y), data = makeData(pairs, effect);
        hovered = null;
        for (const [name, text] of files) {
            const letters = atob(text), bytes = new Uint8Array(letters.length);
            for (let i = 0; i < bytes.length; ++i) bytes[i] = letters.charCodeAt(i);
            data.items.add(new File([bytes], name));
        }
        if (!sendDrag(element, 'drop', x, y, data)) return effectOf(data);
        // Waits a moment for the click that places the caret.
        for (let i = 0; i < 40 && hiddenClicks; ++i) await new Promise(done => setTimeout(done, 5));
        hiddenClicks = 0;
        const text = data.getData('text/plain'), {focusNode, focusOffset} = getSelection();
        if (!isEditable(element) || !text) return 'none';
        if (dragSource && dragSource.range && dragSource.range.isPointInRange(focusNode, focusOffset)) return 'none';
        const place = isField(element) ? element.selectionStart : 0;
        if (dragSource && dragSource.element === element && isField(element)) {
            if (place >= dragSource.start && place <= dragSource.end) return 'none';
            if (place < dragSource.start) dragSource.start += text.length, dragSource.end += text.length;
        }
        return document.execCommand('insertText', false, text) ? effect : 'none';
    });
    // Copies the page as it is, with the contents of its fields, canvases and frames.
    const copyOf = page => {
        const copy = page.documentElement.cloneNode(true), kinds = 'input, textarea, option';
        const fields = copy.querySelectorAll(kinds);
        page.querySelectorAll(kinds).forEach((field, i) => {
            const {type, value, checked, selected} = field;
            if (field.matches('textarea')) fields[i].textContent = value;
            else if (field.matches('option')) fields[i].toggleAttribute('selected', selected);
            else if (type === 'checkbox' || type === 'radio') fields[i].toggleAttribute('checked', checked);
            else fields[i].setAttribute('value', value);
        });
        if (page !== document) {
            const base = document.createElement('base');
            base.href = page.baseURI;
            copy.prepend(base);
        }
        const drawings = page.querySelectorAll('canvas');
        copy.querySelectorAll('canvas').forEach((canvas, i) => {
            const picture = document.createElement('img');
            for (const {name, value} of canvas.attributes) picture.setAttribute(name, value);
            // A canvas with pictures of another origin cannot be read.
            try { picture.src = drawings[i].toDataURL(); } catch { return; }
            canvas.replaceWith(picture);
        });
        const frames = copy.querySelectorAll('iframe');
        page.querySelectorAll('iframe').forEach((frame, i) => {
            const inner = frame.contentDocument;
            // A frame from another origin cannot be read. In the copy of the page, such a frame keeps its
            // address and loads its contents again.
            if (!inner || !inner.documentElement) return;
            frames[i].dataset.tmsPage = copyOf(inner);
            for (const name of ['src', 'srcdoc']) frames[i].removeAttribute(name);
        });
        copy.querySelectorAll('[loading]').forEach(element => element.removeAttribute('loading'));
        return '<!DOCTYPE html>' + copy.outerHTML;
    };
    // A frame without an address of its own, such as "about:srcdoc", has the one of its parent, unless the frame
    // may not access its parent.
    const addressOf = frame => {
        const {href, protocol} = frame.location;
        try { return protocol === 'about:' && frame !== top ? addressOf(frame.parent) : href; } catch { return href; }
    };
    // Returns the title, the address and a copy of the page, for printing. If a script of the page has called
    // `window.print()`, `ask` is a function that asks the user for a printer and waits for the answer.
    // Otherwise `ask` is undefined.
    tms.paper = ask => {
        dispatchEvent(new Event('beforeprint'));
        const paper = [document.title || location.href, addressOf(window), copyOf(document)].join('\n');
        if (ask) ask(paper);
        dispatchEvent(new Event('afterprint'));
        return paper;
    };
    addEventListener('tms-print', event => {
        hideFromPage(event);
        const print = () => tms.paper(paper => prompt(printQuestion, paper));
        if (document.readyState === 'complete') print();
        else addEventListener('load', () => setTimeout(print), {once: true});
    }, true);
    // Tab has moved the focus into the page: focuses the first element that can have the focus, after
    // Shift+Tab the last one.
    tms.enter = async isLast => {
        const kinds = 'a[href], area[href], button, input, select, textarea, iframe, frame, summary, ' +
            'audio[controls], video[controls], [contenteditable], [tabindex]';
        const canEnter = element => element.tabIndex >= 0 && !element.disabled && element.getClientRects().length &&
            getComputedStyle(element).visibility === 'visible';
        const order = ({tabIndex}) => tabIndex || 1e9;
        const places = [...document.querySelectorAll(kinds)].filter(canEnter).sort((a, b) => order(a) - order(b));
        if (isLast) places.reverse();
        if (document.activeElement) document.activeElement.blur();
        for (const place of places) {
            if (isFrame(place)) {
                if (await askFrame(place, 'enter', isLast)) return 1;
                continue;
            }
            place.focus();
            if (isField(place)) place.select();
            return 1;
        }
        return 0;
    };
    tms.hasFocus = () => {
        const element = document.activeElement;
        return element && element !== document.body && element !== document.documentElement ? 1 : 0;
    };
    // After a call of `guardWayOut`, the page sends a signal to the program if the whole page is about to be
    // replaced. The engine does not report whether a navigation is for the whole page or only for one of its
    // frames. The signal is a question with the text `leaveQuestion`: the program recognizes this text and
    // does not show the question to the user.
    let leaveQuestion = '';
    tms.guardWayOut = mark => { leaveQuestion = mark; };
    addEventListener('beforeunload', event => {
        if (!leaveQuestion) return;
        event.preventDefault();
        event.returnValue = leaveQuestion;
        leaveQuestion = '';
    });
    tms.painted = async () => {
        const frame = () => new Promise(done => requestAnimationFrame(done));
        await frame(), await frame();
        // Gives a clicked link the time to begin its navigation.
        await new Promise(done => setTimeout(done, 20));
        await frame();
    };
})();
)js";

// Runs in every frame. The engine ignores `window.print()`.
inline constexpr const char* printScript = "window.print = () => { dispatchEvent(new Event('tms-print')); };";
// Runs in every frame. The engine always reports a light scheme to pages. In the dark scheme, this script
// therefore rewrites the media queries of the page:
// - "prefers-color-scheme: dark" becomes "min-width: 0.25px", which is always true.
// - "prefers-color-scheme: light" becomes "max-width: 0.5px", which is always false.
// When the scheme becomes light again, "min" and "max" are exchanged. The widths 0.25 and 0.5 still tell
// which scheme the page has asked for.
// The script is a function, whose argument is true for the dark scheme.
// The events "tms-dark" and "tms-light" tell the script that the scheme has changed.
inline constexpr const char* schemeScript = R"js(
(isDark => {
    const mediaQuery = /\(\s*prefers-color-scheme\s*(?::\s*(dark|light)\s*)?\)|\((?:min|max)-width:\s*0?\.(25|5)px\)/gi;
    const resolveScheme = text => text.replace(mediaQuery, (all, scheme, mark) => {
        const wantsDark = scheme ? /dark/i.test(scheme) : mark ? mark === '25' : isDark;
        return `(${wantsDark === isDark ? 'min' : 'max'}-width: 0.${wantsDark ? 25 : 5}px)`;
    });
    const resolveIn = (object, name) => {
        const text = resolveScheme(object[name]);
        if (text !== object[name]) object[name] = text;
    };
    const adapt = holder => {
        let rules = [];
        try { rules = holder.cssRules || rules; } catch { }  // rules of another origin cannot be read
        for (const rule of rules) {
            if (rule.media) resolveIn(rule.media, 'mediaText');
            adapt(rule.styleSheet || rule);
        }
    };
    const adaptAll = () => {
        for (const sheet of [...document.styleSheets, ...document.adoptedStyleSheets || []]) {
            resolveIn(sheet.media, 'mediaText');
            adapt(sheet);
        }
        for (const source of document.querySelectorAll('source[media]')) resolveIn(source, 'media');
    };
    const hasStyles = node => /^(style|link|picture|source)$/i.test(node.nodeName);
    new MutationObserver(records => {
        if (isDark && records.some(({target, addedNodes}) => [target, ...addedNodes].some(hasStyles))) adaptAll();
    }).observe(document, {childList: true, subtree: true});
    addEventListener('load', ({target}) => { if (isDark && hasStyles(target)) adaptAll(); }, true);
    addEventListener('DOMContentLoaded', () => { if (isDark) adaptAll(); });

    const matchNative = matchMedia.bind(window), queries = [];
    window.matchMedia = query => {
        const list = matchNative(query), getMatches = () => matchNative(resolveScheme(String(query))).matches;
        if (!/prefers-color-scheme/i.test(query)) return list;
        Object.defineProperties(list, {media: {value: String(query)}, matches: {get: getMatches}});
        queries.push({list, matches: list.matches});
        return list;
    };
    for (const kind of ['tms-dark', 'tms-light'])
        addEventListener(kind, () => {
            isDark = kind === 'tms-dark';
            adaptAll();
            for (const entry of queries) {
                const {list} = entry, {media, matches} = list;
                if (matches === entry.matches) continue;
                entry.matches = matches;
                list.dispatchEvent(new MediaQueryListEvent('change', {media, matches}));
            }
        });
})
)js";
// Runs in every frame. Adds what the engine's DataTransfer lacks: `dropEffect`, `effectAllowed` and the type
// "Files".
inline constexpr const char* transferScript = R"js(
(() => {
    const transfers = DataTransfer.prototype, {getData, setData} = transfers;
    const {get: getTypes} = Object.getOwnPropertyDescriptor(transfers, 'types');
    const define = (name, get, set) =>
        Object.defineProperty(transfers, name, {configurable: true, enumerable: true, get, set});
    for (const [name, initial, allowed] of [
        ['dropEffect', 'none', /^(none|copy|link|move)$/],
        ['effectAllowed', 'uninitialized', /^(none|copy|copyLink|copyMove|link|linkMove|move|all|uninitialized)$/]])
        define(name, function() { return getData.call(this, 'tms-' + name) || initial; },
               function(value) { if (allowed.test(value)) setData.call(this, 'tms-' + name, value); });
    define('types', function() {
        const types = [...getTypes.call(this)], shown = types.filter(type => !type.startsWith('tms-'));
        return Object.freeze(types.includes('tms-files') ? [...shown, 'Files'] : shown);
    });
})();
)js";

// Runs in the main frame of trusted pages and defines `external`. Each use of it blocks the page until the
// program has answered.
inline constexpr const char* externalScript = R"js(
(token => {
    const prompt = window.prompt.bind(window);
    const escape = text => text.replace(/[\\\n\0]/g, c => c === '\\' ? '\\\\' : c === '\n' ? '\\n' : '\\0');
    const unescape = text => text.replace(/\\(.)/g, (all, c) => c === 'n' ? '\n' : c === '0' ? '\0' : c);

    const functions = new Map(), numbers = new Map(), objects = new WeakMap();
    let lastFunction = 0, unusedObjects = [];
    const registry = new FinalizationRegistry(id => unusedObjects.push(id));

    const encode = value => {
        if (value === undefined) return 'u';
        if (value === null) return 'z';
        if (typeof value === 'boolean') return value ? 'b1' : 'b0';
        if (typeof value === 'number') return 'n' + value;
        if (typeof value === 'function') {
            if (!numbers.has(value)) functions.set(++lastFunction, value), numbers.set(value, lastFunction);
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
            get: (target, name) => typeof name === 'symbol' ? undefined : callProgram('get', id, name),
            set: (target, name, value) => (callProgram('put', id, name, encode(value)), true)});
        objects.set(object, id);
        registry.register(object, id);
        return object;
    };

    // Carries out a request of the program: calls a function of the page, or runs code.
    const handleRequest = text => {
        const [verb, unused, what, ...values] = text.split('\n');
        for (const id of unused ? unused.split(' ') : []) {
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
    const callProgram = (verb, id, name, ...values) => {
        let answer = prompt(token, [verb, unusedObjects.splice(0).join(' '), id, escape(name), ...values].join('\n'));
        for (;;) {
            const [kind, value] = (answer || 'error\n').split('\n');
            if (kind === 'value') return decode(value);
            if (kind === 'method') return (...args) => callProgram('call', id, name, ...args.map(encode));
            if (kind === 'error') throw new Error(unescape(value));
            answer = prompt(token, 'return\n' + handleRequest(answer));
        }
    };
    Object.defineProperty(window, token, {value: handleRequest});
    Object.defineProperty(window, 'external', {configurable: true, value: wrap(0)});
})
)js";

}  // namespace TmsBrowser
