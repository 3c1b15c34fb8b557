import { findWindow, openDisplay } from './find-window.ts';

/** The window in front, if it is one of this class. */
export async function windowInFront(windowClass: string): Promise<number | undefined> {
  const display = await openDisplay();
  const window = await display?.activeWindow();
  if (!display || !window) return undefined;
  const names = (await display.property(window, 'WM_CLASS'))?.data.toString().split('\0');
  return names?.includes(windowClass) ? window : undefined;
}

/**
 * Keeps the window that this program is about to open in front of its owner, behind which it would look as if nothing
 * had been asked. Zenity has a switch for that, which its file dialogs ignore.
 */
export async function keepInFront(program: number, owner: number): Promise<void> {
  const display = await openDisplay();
  const isDialog = async (window: number) => (await display?.numbers(window, '_NET_WM_PID'))?.[0] === program;
  const dialog = display && (await findWindow(display, isDialog));
  if (dialog) await display.setProperty(dialog, 'WM_TRANSIENT_FOR', 'WINDOW', [owner]);
}
