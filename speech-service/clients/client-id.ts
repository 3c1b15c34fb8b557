import type { IncomingHttpHeaders } from 'node:http';
import { CLIENT_ID_HEADER } from '#shared/wire/client-voices.ts';

const wholeText = new TextDecoder('utf-8', { fatal: true });

/** Who asks. Headers arrive as single bytes, which most programs mean as UTF-8. */
export function clientIdOf(headers: IncomingHttpHeaders): string {
  const sent = headers[CLIENT_ID_HEADER.toLowerCase()]?.toString().trim() ?? '';
  try {
    return wholeText.decode(Buffer.from(sent, 'latin1'));
  } catch {
    return sent;
  }
}

const plain = (id: string) => id.normalize('NFC').toLowerCase();

/** People type the same id with other capitals than the tool sends. */
export const isSameClient = (one: string, other: string): boolean => plain(one) === plain(other);
