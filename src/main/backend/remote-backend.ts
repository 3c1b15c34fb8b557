import { readFileSync } from 'node:fs';

/** The address of a backend on another computer in its one form, without slashes at the end. */
export function normalizeRemoteUrl(raw: string): string {
  const text = raw.trim();
  if (!text) throw new Error('A backend URL is required');
  const url = new URL(text);
  const plain = !url.username && !url.password && !/[?#]/.test(url.href);
  if (!plain || (url.protocol !== 'http:' && url.protocol !== 'https:')) throw new Error('Invalid backend URL');
  return url.href.replace(/\/+$/, '');
}

/** The saved address, or null for the local backend. */
export function loadRemoteBackend(path: string): string | null {
  try {
    const saved = JSON.parse(readFileSync(path, 'utf8')) as { url?: unknown } | null;
    return typeof saved?.url === 'string' ? normalizeRemoteUrl(saved.url) : null;
  } catch {
    return null;
  }
}
