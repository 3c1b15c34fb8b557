import { readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { WAITING_PAGE } from './addresses.ts';

export interface Rect {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Under which the browser looks for the place of a window that it opens by itself. */
const WINDOW_NAME = WAITING_PAGE.replace('https://', '').replace('/', '_/');
const file = (profileDir: string) => join(profileDir, 'first-place.json');
const edges = ({ left, top, width, height }: Rect) => ({ left, top, right: left + width, bottom: top + height });

/** Where the first window stands, for the next start: it would else open in a corner and then jump. */
export async function rememberFirstPlace(profileDir: string, window: Rect, workArea: Rect): Promise<void> {
  const area = Object.entries(edges(workArea)).map(([edge, at]) => [`work_area_${edge}`, at]);
  const place = { ...edges(window), maximized: false, ...Object.fromEntries(area) };
  await writeFile(file(profileDir), JSON.stringify(place));
}

/** Before the browser starts. Without a place from last time, or settings to put it into, nothing changes. */
export async function restoreFirstPlace(profileDir: string): Promise<void> {
  const settingsFile = join(profileDir, 'Default/Preferences');
  try {
    const [place, settings] = (
      await Promise.all([readFile(file(profileDir), 'utf8'), readFile(settingsFile, 'utf8')])
    ).map((text) => JSON.parse(text) as Record<string, Record<string, object>>);
    const browser = (settings!['browser'] ??= {});
    browser['app_window_placement'] = { ...browser['app_window_placement'], [WINDOW_NAME]: place };
    await writeFile(`${settingsFile}.new`, JSON.stringify(settings), { mode: 0o600 });
    await rename(`${settingsFile}.new`, settingsFile);
  } catch {
    // The browser makes new settings in place of damaged ones.
  }
}
