import { isByPointer } from '#page/lib/by-pointer.ts';

const CONTROLS = 'a, button, input, select, textarea, summary, [tabindex]';
/** Time for whoever knows better who comes next. */
const GRACE_MS = 60;
/** What is disabled for longer isn't waited for. */
const LONGEST_WAIT_MS = 1500;

/** Where a control stands, from the inside out: each box around it, with the child of it that holds the control. */
interface Place {
  control: HTMLElement;
  boxes: { box: Element; at: number }[];
}

function placeOf(control: HTMLElement): Place {
  const boxes: Place['boxes'] = [];
  for (let child: Element = control; child.parentElement; child = child.parentElement)
    boxes.push({ box: child.parentElement, at: [...child.parentElement.children].indexOf(child) });
  return { control, boxes };
}

const isThere = (element: Element) =>
  element.isConnected && element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert]');

const isUsable = (control: HTMLElement) => isThere(control) && !control.matches(':disabled');

/** The control that has come in this place, or the next one after it; else the last one before. */
function heirOf({ boxes }: Place): HTMLElement | undefined {
  for (const { box, at } of boxes) {
    // Beside the page stand the boxes of everything that floats.
    if (box === document.body) return undefined;
    if (!isThere(box)) continue;
    const controls = [...box.querySelectorAll<HTMLElement>(CONTROLS)].filter(
      // Enter pressed twice shall delete nothing.
      (control) => control.tabIndex >= 0 && isUsable(control) && control.dataset['variant'] !== 'destructive',
    );
    const place = box.children[at];
    const isNext = (control: HTMLElement) =>
      place && (place.contains(control) || place.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING);
    const heir = controls.find(isNext) ?? controls.at(-1);
    if (heir) return heir;
  }
  return undefined;
}

/**
 * A control that goes, hides or is disabled while it has the focus takes it along, and whoever uses the keyboard starts
 * again at the top of the page. What stands in its place gets the focus, unless somebody has given it away already.
 */
export function installFocusGuard(): void {
  /** The newest place in each box of the body: the page, and what floats above it. */
  const places = new Map<Element | undefined, Place>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const settle = (waited = false) => {
    enabled.disconnect();
    if (document.activeElement !== document.body || isByPointer()) return;
    const last = [...places.values()].at(-1);
    if (!last) return;
    // Most often it waits for its own work, and then goes on from there.
    if (!waited && isThere(last.control) && !isUsable(last.control)) return waitFor(last.control);
    for (const place of [...places.values()].toReversed()) {
      const heir = isUsable(place.control) ? place.control : heirOf(place);
      if (heir) return heir.focus();
    }
  };
  const enabled = new MutationObserver(() => {
    clearTimeout(timer);
    timer = setTimeout(settle);
  });
  const waitFor = (control: HTMLElement) => {
    // A fieldset around it disables it, too.
    for (let box: Element | null = control; box; box = box.parentElement)
      enabled.observe(box, { childList: true, attributes: true, attributeFilter: ['disabled'] });
    timer = setTimeout(() => settle(true), LONGEST_WAIT_MS);
  };

  document.addEventListener('focusin', () => {
    clearTimeout(timer);
    enabled.disconnect();
    for (const layer of places.keys()) if (!layer?.isConnected) places.delete(layer);
  });
  document.addEventListener('focusout', ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    const place = placeOf(target);
    const layer = place.boxes.at(-3)?.box;
    places.delete(layer);
    places.set(layer, place);
    clearTimeout(timer);
    timer = setTimeout(() => !isUsable(target) && settle(), GRACE_MS);
  });
}
