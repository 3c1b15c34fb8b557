import { APP_ORIGIN, BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import type { PermissionRequest } from '../port.ts';
import type { Pipe } from './pipe.ts';

type Policy = (request: PermissionRequest) => boolean;

/** The port's words for what a page may ask, with the browser's own word for granting it. */
const GRANTS: { permission: string; media?: ('audio' | 'video')[]; grant: string }[] = [
  { permission: 'media', media: ['audio'], grant: 'audioCapture' },
  { permission: 'media', media: ['video'], grant: 'videoCapture' },
  { permission: 'clipboard-read', grant: 'clipboardReadWrite' },
  { permission: 'clipboard-sanitized-write', grant: 'clipboardSanitizedWrite' },
  { permission: 'notifications', grant: 'notifications' },
  { permission: 'geolocation', grant: 'geolocation' },
  { permission: 'persistent-storage', grant: 'durableStorage' },
];

/** Refused to every page that was not granted them, so that no site ever makes the browser ask the user. */
const REFUSED = [
  'microphone',
  'camera',
  'geolocation',
  'notifications',
  'clipboard-read',
  'midi',
  'idle-detection',
  'window-management',
  'local-fonts',
  'storage-access',
];

const allows = (policy: Policy, permission: string, media?: ('audio' | 'video')[]) =>
  policy({ permission, url: `${APP_ORIGIN}/`, mainFrame: true, ...(media ? { media } : {}) });

/** The browser has no question for each request: the policy is asked once, for everything there is. */
export async function applyPermissions({ browser }: Pipe, policy: Policy): Promise<void> {
  const permissions = GRANTS.filter(({ permission, media }) => allows(policy, permission, media)).map((it) => it.grant);
  await browser.send('Browser.grantPermissions', { origin: BROWSER_ORIGIN, permissions });
  // A browser that does not know one of these words has nothing to refuse there.
  const refuse = (name: string) => browser.send('Browser.setPermission', { permission: { name }, setting: 'denied' });
  await Promise.allSettled(REFUSED.map(refuse));
}

/** What sites of the net may ask for beyond that. */
const REFUSED_TO_SITES = [
  ...REFUSED,
  'clipboard-write',
  'display-capture',
  'keyboard-lock',
  'local-network-access',
  'persistent-storage',
  'pointer-lock',
  'screen-wake-lock',
  'speaker-selection',
  'top-level-storage-access',
];

/** For a browser that shows foreign sites alone. */
export async function refuseEverything({ browser }: Pipe, browserContextId: string): Promise<void> {
  await browser.send('Browser.grantPermissions', { permissions: [], browserContextId });
  const refuse = (name: string) =>
    browser.send('Browser.setPermission', { permission: { name }, setting: 'denied', browserContextId });
  await Promise.allSettled(REFUSED_TO_SITES.map(refuse));
}

/** What the calls above cannot reach is ruled by the page's own header. */
export function permissionHeaders(policy: Policy): Record<string, string> {
  const ruled: Record<string, boolean> = {
    microphone: allows(policy, 'media', ['audio']),
    camera: allows(policy, 'media', ['video']),
    geolocation: allows(policy, 'geolocation'),
    fullscreen: allows(policy, 'fullscreen'),
  };
  for (const name of ['display-capture', 'usb', 'serial', 'hid', 'midi', 'payment']) ruled[name] = false;
  for (const name of ['window-management', 'local-fonts']) ruled[name] = false;
  const rules = Object.entries(ruled).map(([name, allowed]) => `${name}=${allowed ? '(self)' : '()'}`);
  return { 'permissions-policy': rules.join(', ') };
}
