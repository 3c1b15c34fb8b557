import { isTrustedRenderer } from '#main/bridge/sender-checks.ts';
import type { PermissionRequest } from '#shell/port.ts';

const GRANTED = ['clipboard-read', 'clipboard-sanitized-write', 'fullscreen', 'persistent-storage'];

/** Only the application's own page gets anything, and never a camera. */
export function allowsRendererPermission({ permission, url, media, mainFrame }: PermissionRequest): boolean {
  if (!mainFrame || !isTrustedRenderer(url)) return false;
  return permission === 'media' ? !media?.includes('video') : GRANTED.includes(permission);
}
