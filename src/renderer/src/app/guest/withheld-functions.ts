import { tr } from '#page/i18n/index.ts';
import { WITHHELD_MICROPHONE } from '#page/lib/recording/microphone.ts';
import { provide } from './provide.ts';

function randomUUID(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** The old way, which works as long as the person has just pressed something. */
async function writeText(text: string): Promise<void> {
  const copy = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/plain', text);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('copy', copy, { capture: true, once: true });
  const copied = document.execCommand('copy');
  removeEventListener('copy', copy, { capture: true });
  if (!copied) throw new Error('The browser does not copy');
}

/**
 * Browsers withhold these from pages that come over plain http, as the studio does on other devices. What can't be made
 * up for fails in a way that the studio knows how to tell.
 */
export function provideWithheldFunctions(): void {
  provide(crypto, 'randomUUID', randomUUID);
  const readText = () => Promise.reject(new Error(tr('clone.paste_failed')));
  provide(navigator, 'clipboard', { writeText, readText });
  const noDevices = {
    getUserMedia: () => Promise.reject(new DOMException('Only over https', WITHHELD_MICROPHONE)),
    enumerateDevices: async () => [],
  };
  provide(navigator, 'mediaDevices', Object.assign(new EventTarget(), noDevices));
}
