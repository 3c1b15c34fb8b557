/**
 * Listeners on the window cancel the browser's own reaction to a set of key combinations, to
 * context menus away from text and to dropped files. A key press is turned into a name and looked
 * up in the sets; a developer run lets the smaller set through. New windows and links that lead
 * elsewhere go to the callback as absolute addresses.
 */
const DEVELOPER_KEYS = new Set(['F12', 'F5', 'Mod+KeyR', 'Mod+Shift+KeyR', 'Mod+Shift+KeyI', 'Mod+Shift+KeyJ']);
/** Zoom, clipboard and undo stay: people expect them in every window. */
const BROWSER_KEYS = new Set([
  ...DEVELOPER_KEYS,
  'F1',
  'F3',
  'F6',
  'F7',
  'Alt+ArrowLeft',
  'Alt+ArrowRight',
  'Alt+Home',
  ...['D', 'F', 'G', 'H', 'J', 'K', 'L', 'N', 'O', 'P', 'S', 'T', 'U', 'W'].map((letter) => `Mod+Key${letter}`),
  ...['B', 'C', 'D', 'G', 'M', 'N', 'O', 'P', 'T', 'W'].map((letter) => `Mod+Shift+Key${letter}`),
  'Mod+Shift+Delete',
]);

/**
 * The prefixes come in a fixed order, and entries in the sets must follow it: Ctrl+Shift+R gives
 * 'Mod+Shift+KeyR'. The code names the physical key, whatever the layout prints on it.
 */
const keyName = (event: KeyboardEvent) =>
  [
    event.ctrlKey || event.metaKey ? 'Mod+' : '',
    event.altKey ? 'Alt+' : '',
    event.shiftKey ? 'Shift+' : '',
    event.code,
  ].join('');

const takesText = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  (target.isContentEditable || target.closest('input, textarea') !== null || !getSelection()?.isCollapsed);

/** The window belongs to an application: what a browser would do by itself is left out or goes through the host. */
export function swallowBrowserHabits(dev: boolean, openElsewhere: (url: string) => void): void {
  addEventListener('keydown', (event) => {
    const key = keyName(event);
    if (BROWSER_KEYS.has(key) && !(dev && DEVELOPER_KEYS.has(key))) event.preventDefault();
  });
  addEventListener('contextmenu', (event) => {
    if (!takesText(event.target)) event.preventDefault();
  });

  // A file that misses its drop zone would otherwise replace the page.
  addEventListener('dragover', (event) => {
    // A drop zone that cancelled the event has accepted the drag, and its drop effect must stay.
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
  });
  addEventListener('drop', (event) => event.preventDefault());

  window.open = (url) => {
    if (url) openElsewhere(new URL(url, document.baseURI).href);
    return null;
  };
  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    // Clicks that the page has already handled are left alone. The right button also fires
    // auxclick, but it must not open anything.
    if (event.defaultPrevented || event.button === 2 || !link?.href || link.hasAttribute('download')) return;
    const asksForWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    const staysHere = ['', '_self'].includes(link.target) && link.origin === location.origin;
    if ((staysHere && !asksForWindow) || link.protocol === 'javascript:') return;
    event.preventDefault();
    openElsewhere(link.href);
  };
  addEventListener('click', followLink);
  addEventListener('auxclick', followLink);
}
