import { posix } from 'node:path';

/** Whatever lies below signs somebody in, or shows and changes who may: the state of sharing holds the PIN. */
const ADMISSION = /^\/(?:api\/auth|system\/(?:network|tailscale))(?:\/|$)/i;
/** Asked like something to read, but whoever asks sets it going. */
const BEGINS_WORK = /^\/(?:dub\/transcribe-stream|demo_audio)(?:\/|$)/i;
/** Phones people outside when it is posted to. */
const PHONES = /^(?:\/api)?\/calls\/?$/i;

export interface BridgeTarget {
  url: URL;
  beginsWork: boolean;
  phones: boolean;
}

/** Where the backend has what an agent asks for; undefined: it isn't for agents. */
export function bridgeTarget(baseUrl: string, asked: string): BridgeTarget | undefined {
  // Two slashes would begin the name of another computer.
  if (!asked.startsWith('/') || asked.startsWith('//') || !URL.canParse(asked, 'http://backend')) return undefined;
  const { pathname, search } = new URL(asked, 'http://backend');
  let path: string;
  try {
    path = posix.normalize(decodeURIComponent(pathname));
  } catch {
    return undefined;
  }
  if (ADMISSION.test(path)) return undefined;
  const url = new URL(baseUrl);
  url.pathname = url.pathname.replace(/\/+$/, '') + pathname;
  url.search = search;
  url.hash = '';
  return { url, beginsWork: BEGINS_WORK.test(path), phones: PHONES.test(path) };
}
