import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The browser on this machine: $CHROMIUM, else the first one on the PATH. */
export const chromiumPath =
  process.env['CHROMIUM'] ??
  (process.env['PATH'] ?? '')
    .split(delimiter)
    .flatMap((dir) => ['chromium', 'google-chrome', 'chrome.exe'].map((name) => join(dir, name)))
    .find(existsSync);

export const chromiumArgs = [
  // No test leaves this machine, whatever a page refers to.
  '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost, EXCLUDE *.localhost, EXCLUDE 127.0.0.1',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--no-first-run',
  '--disable-quic',
  '--autoplay-policy=no-user-gesture-required',
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
];
