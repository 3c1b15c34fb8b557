/*
 * Orders come in through the returned handler, and input goes out through the callback. JPEG
 * frames are drawn on a canvas, under a transparent textarea of the same size that catches mouse
 * and keyboard. The first order with a place creates both, and until then frames and cursors have
 * no effect. Named keys and shortcuts go out as key events, while other typing lands in the
 * textarea and is sent as text.
 */
import type { ViewInput, ViewOrder } from '#shared/utils/bridge-messages.ts';

const BUTTONS = ['left', 'middle', 'right'] as const;
const NAMED_KEYS = /^(?:Enter|Tab|Backspace|Delete|Home|End|Page(?:Up|Down)|Arrow\w+|F\d+)$/;
const TEXT_OF_KEYS: Record<string, string> = { Enter: '\r', Tab: '\t' };

/**
 * One bit for each key, so that sums stay unambiguous: Ctrl+Shift gives 2 + 8 = 10.
 */
const modifiers = ({ altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent | MouseEvent) =>
  Number(altKey) + 2 * Number(ctrlKey) + 4 * Number(metaKey) + 8 * Number(shiftKey);

/** Draws a website that another browser runs, and passes on what a person does to it. */
export function siteViewer(tell: (input: ViewInput) => void): (order: ViewOrder) => void {
  let view: { area: HTMLTextAreaElement; canvas: HTMLCanvasElement; whole: HTMLElement } | undefined;
  // Decoding is asynchronous, so each frame waits for the one before it and an older picture can't
  // cover a newer one. A frame that fails is dropped without breaking the chain.
  let drawing = Promise.resolve();

  function open() {
    const whole = document.createElement('div');
    whole.dataset['siteView'] = '';
    Object.assign(whole.style, { position: 'fixed', overflow: 'hidden', background: '#fff', zIndex: '1' });
    const canvas = document.createElement('canvas');
    // Takes the keyboard, with the help that the system gives for writing other scripts.
    const area = document.createElement('textarea');
    for (const part of [canvas, area]) {
      Object.assign(part.style, { position: 'absolute', inset: '0', width: '100%', height: '100%' });
    }
    Object.assign(area.style, { opacity: '0', resize: 'none', border: '0', cursor: 'default' });
    area.spellcheck = false;
    whole.append(canvas, area);
    listen(area);
    return { whole, canvas, area };
  }

  function listen(area: HTMLTextAreaElement) {
    const mouse = (type: string) => (event: MouseEvent) => {
      const wheel = event instanceof WheelEvent ? { deltaX: event.deltaX, deltaY: event.deltaY } : {};
      tell({
        kind: 'mouse',
        event: {
          type,
          x: event.offsetX,
          y: event.offsetY,
          button: type === 'mouseMoved' || type === 'mouseWheel' ? 'none' : (BUTTONS[event.button] ?? 'none'),
          buttons: event.buttons,
          clickCount: event.detail || 1,
          modifiers: modifiers(event),
          ...wheel,
        },
      });
    };
    area.addEventListener('mousedown', mouse('mousePressed'));
    area.addEventListener('mouseup', mouse('mouseReleased'));
    area.addEventListener('mousemove', mouse('mouseMoved'));
    area.addEventListener('wheel', (event) => {
      event.preventDefault();
      mouse('mouseWheel')(event);
    });
    area.addEventListener('contextmenu', (event) => event.preventDefault());
    const key = (event: KeyboardEvent) => {
      // The studio's own keys rest while somebody writes here.
      event.stopPropagation();
      const command = event.ctrlKey || event.metaKey;
      // Pasting is left to the browser: the text lands in the textarea and goes out through its
      // input event.
      if (event.isComposing || (command && event.code === 'KeyV')) return;
      if (event.key === 'Escape') {
        event.preventDefault();
        if (event.type === 'keydown') tell({ kind: 'escape' });
        return;
      }
      if (command && (event.code === 'KeyC' || event.code === 'KeyX') && event.type === 'keydown')
        tell({ kind: 'copy' });
      // A plain letter is not cancelled here, or it would never reach the textarea and be sent as
      // text.
      if (!command && !NAMED_KEYS.test(event.key)) return;
      event.preventDefault();
      // Enter goes down as 'keyDown' with its text, ArrowLeft as 'rawKeyDown' without any, and
      // both come up as 'keyUp'.
      const text = event.type === 'keydown' && !command ? TEXT_OF_KEYS[event.key] : undefined;
      tell({
        kind: 'key',
        event: {
          type: event.type === 'keyup' ? 'keyUp' : text ? 'keyDown' : 'rawKeyDown',
          key: event.key,
          code: event.code,
          windowsVirtualKeyCode: event.keyCode,
          modifiers: modifiers(event),
          ...(text && { text }),
        },
      });
    };
    area.addEventListener('keydown', key);
    area.addEventListener('keyup', key);
    // Emptied after each sending, so that the next input event finds only what is new.
    const write = () => {
      if (area.value) tell({ kind: 'text', text: area.value });
      area.value = '';
    };
    // Unfinished compositions are held back until compositionend, or their intermediate steps
    // would be sent too.
    area.addEventListener('input', (event) => (event as InputEvent).isComposing || write());
    area.addEventListener('compositionend', write);
  }

  function place({ x, y, width, height }: { x: number; y: number; width: number; height: number }) {
    const left = Math.min(Math.max(x, 0), innerWidth);
    const top = Math.min(Math.max(y, 0), innerHeight);
    // The size is cut to the room right of and below the corner: in a window 1000 wide, x 900 and
    // width 300 leave 100.
    const size = {
      width: Math.round(Math.min(Math.max(width, 0), innerWidth - left)),
      height: Math.round(Math.min(Math.max(height, 0), innerHeight - top)),
    };
    view ??= open();
    // What lies outside a modal dialog can't be used while that is open.
    const room = [...document.querySelectorAll('dialog:modal')].at(-1) ?? document.body;
    // Appended only when the parent changes, since moving an element in the document takes the
    // focus from its textarea.
    if (view.whole.parentElement !== room) room.append(view.whole);
    const { style } = view.whole;
    Object.assign(style, { left: `${left}px`, top: `${top}px`, width: `${size.width}px`, height: `${size.height}px` });
    style.visibility = size.width > 0 && size.height > 0 ? 'visible' : 'hidden';
    // Inside an element that is moved itself, places count from there.
    const real = view.whole.getBoundingClientRect();
    // If 100 was wanted and a moved ancestor makes it 130, the style becomes 200 - 130 = 70, which
    // shows at 100.
    if (real.left !== left) style.left = `${2 * left - real.left}px`;
    if (real.top !== top) style.top = `${2 * top - real.top}px`;
    tell({ kind: 'size', ...size, scale: devicePixelRatio });
  }

  async function draw(jpeg: string) {
    const bytes = Uint8Array.from(atob(jpeg), (letter) => letter.charCodeAt(0));
    const image = await createImageBitmap(new Blob([bytes], { type: 'image/jpeg' }));
    // The view may have been removed while the picture was being decoded.
    if (view) {
      const { canvas } = view;
      // Setting a canvas's size clears it, even to the same numbers, so this happens only on a
      // real change.
      if (canvas.width !== image.width || canvas.height !== image.height) {
        Object.assign(canvas, { width: image.width, height: image.height });
      }
      canvas.getContext('2d')?.drawImage(image, 0, 0);
    }
    image.close();
  }

  return (order) => {
    if (order.kind === 'place') place(order.bounds);
    else if (order.kind === 'frame') drawing = drawing.then(() => draw(order.jpeg)).catch(() => {});
    else if (order.kind === 'cursor') {
      // Over a textarea 'auto' would show the text cursor.
      if (view) view.area.style.cursor = order.cursor === 'auto' ? 'default' : order.cursor;
    } else if (order.kind === 'copied') void navigator.clipboard.writeText(order.text).catch(() => {});
    else {
      // Frames still in the queue then find no view, and the next order with a place builds a new
      // one.
      view?.whole.remove();
      view = undefined;
    }
  };
}
