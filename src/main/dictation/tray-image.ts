import { basename, dirname, join } from 'node:path';
import type { TrayImage } from '#shell/port.ts';

/** Black shapes on nothing: macOS gives them the colour that its menu bar needs. */
const MAC_IMAGES: Record<string, string> = {
  '32x32.png': 'trayTemplate.png',
  'tray-recording.png': 'trayRecordingTemplate.png',
};

/** The image that stands beside the clock on this system in place of this one. */
export function trayImage(path: string, platform: NodeJS.Platform): TrayImage {
  if (platform !== 'darwin') return path;
  const name = basename(path);
  const image = MAC_IMAGES[name];
  if (image === undefined) throw new Error(`Unsupported macOS tray icon: ${name}`);
  return join(dirname(path), image);
}
