import { delimiter, join } from 'node:path';
import { mayRun } from '#node/programs/may-run.ts';
import PROGRAMS from '../../../config/browsers.json' with { type: 'json' };
import { BrowserFailure } from './browser-failure.ts';

function usualPlaces(): string[] {
  if (process.platform === 'win32') {
    const roots = ['ProgramFiles', 'ProgramFiles(x86)', 'LOCALAPPDATA'].flatMap((name) => process.env[name] ?? []);
    const programs = ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe'];
    return programs.flatMap((program) => roots.map((root) => join(root, program)));
  }
  if (process.platform === 'darwin') {
    return ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'].map(
      (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
    );
  }
  const folders = (process.env['PATH'] ?? '').split(delimiter).filter(Boolean);
  return PROGRAMS.flatMap((name) => folders.map((folder) => join(folder, name)));
}

/** The program that draws the application's windows. */
export function findBrowser(chosen?: string): string {
  if (chosen) {
    if (mayRun(chosen)) return chosen;
    throw new BrowserFailure(chosen, '');
  }
  const found = usualPlaces().find(mayRun);
  if (found) return found;
  const message = 'No Chromium-family browser was found. Install one (on Debian: apt-get install chromium).';
  throw Object.assign(new Error(message), { code: 'NO_BROWSER' });
}
