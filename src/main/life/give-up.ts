import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { plainWords } from '#shared/utils/plain-words.ts';
import { fallbackCopy } from './fallback-copy.ts';
import type { Host } from './host.ts';

/** Says why there is no window: of an application that was started from a menu nobody sees the terminal. */
export async function tellWhyNotStarted({ shell }: Host, error: unknown): Promise<void> {
  const { couldNotStart: title, close, noBrowser, browserFailed, diskProtected } = fallbackCopy(shell.app.locale());
  const { code, path = '', cause } = (error ?? {}) as { code?: unknown; path?: string; cause?: unknown };
  const known: Record<string, string> = {
    NO_BROWSER: noBrowser,
    BROWSER_FAILED: `${browserFailed.replace('{{path}}', () => path)}\n\n${String(cause)}`.trim(),
    EROFS: diskProtected.replace('{{path}}', () => shell.app.path('userData')),
  };
  const detail = known[String(code)] ?? plainWords(error);
  const notice = { title, message: title, detail, buttons: [close], preset: 0, cancel: 0 };
  await shell.dialogs.ask(null, notice).catch(() => {});
}

/** Says why the application can't start, and ends it. */
export async function giveUp(host: Host, error: unknown): Promise<never> {
  const { shell, journal } = host;
  journal.record(error, 'unhandledRejection');
  const message = error instanceof Error ? error.message : String(error);
  console.error(`[startup] ${PRODUCT_NAME} could not start: ${message}`);
  // Instead of a new version the one before it opens at once, and tells.
  const asks = !host.headlessOwner && !host.quitPreparation && !host.trial;
  if (asks) await tellWhyNotStarted(host, error);
  return shell.app.exit(1);
}
