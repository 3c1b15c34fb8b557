import type { OndrelleBridge } from '#bridge/table.ts';

declare global {
  interface Window {
    readonly ondrelle?: OndrelleBridge;
  }
}

/** The host's object, or null where the page runs outside the application's window. Ask each time, don't keep it. */
export function getBridge(): OndrelleBridge | null {
  return (typeof window !== 'undefined' && window.ondrelle) || null;
}

export const appVersion = (): string => getBridge()?.app.version ?? import.meta.env['VITE_APP_VERSION'] ?? '0.0.0';

/** The revision of the sources that the page was built from; empty where nobody knows. */
export const buildCommit = (): string => import.meta.env['VITE_APP_COMMIT'] ?? '';

export const isMac = (): boolean => getBridge()?.app.platform === 'darwin';

/** Which system's habits native-looking controls follow. */
export function platformFamily(): 'mac' | 'windows' | 'linux' {
  const bridged = getBridge()?.app.platform;
  const platform = (
    bridged ?? (typeof navigator === 'undefined' ? '' : navigator.platform || navigator.userAgent)
  ).toLowerCase();
  // "darwin" contains "win": the Mac comes first.
  if (platform === 'darwin' || /mac|iphone|ipad/.test(platform)) return 'mac';
  return platform.includes('win') ? 'windows' : 'linux';
}
