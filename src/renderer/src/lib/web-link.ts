import { getBridge } from './bridge.ts';

const OPENABLE = new Set(['http:', 'https:', 'mailto:']);

/** The address in its normal form, or null when it is none that a person may be sent to. */
export function webLink(address: string | null | undefined): string | null {
  const url = address ? URL.parse(address.trim()) : null;
  return url && OPENABLE.has(url.protocol) ? url.href : null;
}

/**
 * Opens a web address outside the application. Addresses come from answers too, and the host would open
 * a file or a program just as gladly: only web and mail addresses get through. Gives false for all others.
 */
export async function openWebLink(address: string | null | undefined): Promise<boolean> {
  const url = webLink(address);
  if (!url) return false;
  const bridge = getBridge();
  if (bridge) await bridge.files.openExternal(url);
  else window.open(url, '_blank', 'noopener,noreferrer');
  return true;
}
