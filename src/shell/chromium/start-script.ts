import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import type { PageSettings } from '#shared/utils/bridge-messages.ts';
import { WAITING_PAGE } from './addresses.ts';
import { DOOR } from './page.ts';
import { PARCELS_PATH } from './parcels.ts';

export interface StartScriptOptions {
  /** Holds `start.js` and the folder `helper`. */
  filesDir: string;
  bridgeScript: string;
  constants: PageSettings['constants'];
}

/** Runs first in every document: the page's end of the bridge, then the application's own script on top of it. */
export async function readStartScript({ filesDir, bridgeScript, constants }: StartScriptOptions): Promise<string> {
  const settings: PageSettings = {
    origin: BROWSER_ORIGIN,
    door: DOOR,
    parcelsPath: PARCELS_PATH,
    waitingPage: WAITING_PAGE,
    constants,
  };
  const script = await readFile(join(filesDir, 'start.js'), 'utf8');
  return `(() => {
${script}
const pageTransport = shellPage.startPage(${JSON.stringify(settings)});
if (pageTransport) {
${bridgeScript}
}
})()`;
}
