import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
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

/** For the very first start: the middle of the most common screen. The browser moves what doesn't fit into its own. */
const LIKELY_PLACE = storedPlace(
  { left: 320, top: 130, width: 1280, height: 820 },
  { left: 0, top: 0, width: 1920, height: 1080 },
);

function storedPlace(window: Rect, workArea: Rect): object {
  const area = Object.entries(edges(workArea)).map(([edge, at]) => [`work_area_${edge}`, at]);
  return { ...edges(window), maximized: false, ...Object.fromEntries(area) };
}

/** Where the first window stands, for the next start: it would else open in a corner and then jump. */
export async function rememberFirstPlace(profileDir: string, window: Rect, workArea: Rect): Promise<void> {
  await writeFile(file(profileDir), JSON.stringify(storedPlace(window, workArea)));
}

/** Undefined when there is no such file. */
async function readObject(path: string): Promise<Record<string, Record<string, object>> | undefined> {
  try {
    return JSON.parse(await readFile(path, 'utf8')) as Record<string, Record<string, object>>;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/** Before the browser starts. */
export async function restoreFirstPlace(profileDir: string): Promise<void> {
  const settingsFile = join(profileDir, 'Default/Preferences');
  try {
    await mkdir(dirname(settingsFile), { recursive: true, mode: 0o700 });
    const [place = LIKELY_PLACE, settings = {}] = await Promise.all([file(profileDir), settingsFile].map(readObject));
    const browser = (settings['browser'] ??= {});
    browser['app_window_placement'] = { ...browser['app_window_placement'], [WINDOW_NAME]: place };
    await writeFile(`${settingsFile}.new`, JSON.stringify(settings), { mode: 0o600 });
    await rename(`${settingsFile}.new`, settingsFile);
  } catch {
    // The browser makes new settings in place of damaged ones.
  }
}
