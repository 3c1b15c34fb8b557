import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { plainWords } from '#shared/utils/plain-words.ts';
import { fallbackCopy } from './fallback-copy.ts';
import type { Host } from './host.ts';

/** Says why the application can't start, and ends it. */
export async function giveUp(host: Host, error: unknown): Promise<never> {
  const { shell, journal } = host;
  journal.record(error, 'unhandledRejection');
  const message = error instanceof Error ? error.message : String(error);
  console.error(`[startup] ${PRODUCT_NAME} could not start: ${message}`);
  // Of an application that was started from a menu nobody sees the terminal.
  const { couldNotStart: title, close, noBrowser, diskProtected } = fallbackCopy(shell.app.locale());
  const known: Record<string, string> = {
    NO_BROWSER: noBrowser,
    EROFS: diskProtected.replace('{{path}}', () => shell.app.path('userData')),
  };
  const detail = known[String((error as { code?: unknown } | null)?.code)] ?? plainWords(error);
  const notice = { title, message: title, detail, buttons: [close], preset: 0, cancel: 0 };
  // Instead of a new version the one before it opens at once, and tells.
  const asks = !host.headlessOwner && !host.quitPreparation && !host.trial;
  if (asks) await shell.dialogs.ask(null, notice).catch(() => {});
  return shell.app.exit(1);
}
