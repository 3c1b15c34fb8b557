import { scrubText } from '#shared/utils/scrub.ts';

// oxlint-disable-next-line no-control-regex
const TERMINAL_CONTROL = /\u001b(?:\[[0-?]*[ -/]*[@-~]|\][^\u0007\u001b]*(?:\u0007|\u001b\\))/g;

/** A line of a child's output without colours, cursor moves and window titles. */
export const cleanProcessLine = (line: string): string => line.replace(TERMINAL_CONTROL, '').trim();

/** Installer output for people outside: mirrors and proxies carry credentials in their addresses. */
export const scrubSetupText = (value: string): string =>
  scrubText(cleanProcessLine(value)).replace(/https?:\/\/[^\s<>"']+/gi, withoutCredentials);

function withoutCredentials(address: string): string {
  if (!URL.canParse(address)) return '[invalid URL]';
  const url = new URL(address);
  if (url.username || url.password) {
    url.username = 'REDACTED';
    url.password = '';
  }
  if (url.search) url.search = '?REDACTED';
  return url.href;
}
