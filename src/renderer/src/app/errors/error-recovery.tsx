import { Bot, CircleAlert } from 'lucide-react';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isModuleLoadError } from '#page/lib/diagnostics/module-load-error.ts';
import { untrustedText } from '#page/lib/diagnostics/untrusted-text.ts';
import { ownerAwayStore } from '#page/lib/owner-away.ts';
import { hasRepairAgent, openRepairAgent, tellRepairAgent } from '#page/lib/repair-request.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { scrubText } from '#shared/utils/scrub.ts';
import { reloadPage } from '../guards/reload-page.ts';
import { claimModuleReload } from './module-reload.ts';

const ErrorLinks = retryableLazy(async () => ({ default: (await import('./error-links.tsx')).ErrorLinks }));

const RELOAD_AFTER_MS = 250;
const RESET_REPLAY_MS = 2000;

/** The last "Try again" for a missing part of the page: when it fails at once again, only a reload can help. */
let recentReset: { message: string; at: number } | null = null;

interface ErrorRecoveryProps {
  error: unknown;
  reset: () => void;
  reload?: () => unknown;
}

/**
 * What stands in the page's column instead of its content. A missing part of the page is loaded anew once by itself;
 * all else is up to the user.
 */
export function ErrorRecovery({ error: thrown, reset, reload = reloadPage }: ErrorRecoveryProps) {
  const { t } = useTranslation();
  const error = thrown instanceof Error ? thrown : new Error(String(thrown), { cause: thrown });
  const { message, stack } = error;
  const details = [message, thrown instanceof Error && stack].filter(Boolean).join('\n');
  const away = useStore(ownerAwayStore) && isModuleLoadError(message);
  const askAgent = () => openRepairAgent(untrustedText('Error report', details), true);

  useEffect(() => {
    const replayed = recentReset?.message === message && Date.now() - recentReset.at < RESET_REPLAY_MS;
    recentReset = null;
    if (replayed && isModuleLoadError(message)) {
      reload();
      return;
    }
    const markAttempted = claimModuleReload(message);
    if (!markAttempted) {
      tellRepairAgent(untrustedText('Error report', details));
      return;
    }
    const timer = setTimeout(() => {
      markAttempted();
      reload();
    }, RELOAD_AFTER_MS);
    return () => clearTimeout(timer);
    // The same failure may come back as a new error.
  }, [thrown, message, details, reload]);

  const tryAgain = () => {
    recentReset = isModuleLoadError(message) ? { message, at: Date.now() } : null;
    reset();
  };

  return (
    <div
      data-slot="error-recovery"
      role="alert"
      className="grid grid-cols-[minmax(0,1fr)] gap-5 pt-[clamp(1.5rem,9vh,5rem)] pb-6"
    >
      <div className="grid gap-3">
        <CircleAlert aria-hidden className="size-5 text-destructive-foreground" />
        <h2 className="text-xl font-semibold">{t('errors.title')}</h2>
        <p className="text-muted-foreground">{t(away ? 'network.pin_away' : 'errors.desc')}</p>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Button size="sm" onClick={tryAgain}>
          {t('errors.tryAgain')}
        </Button>
        {hasRepairAgent() && (
          <Button size="sm" variant="outline" onClick={askAgent}>
            <Bot aria-hidden />
            {t('repairAgent.title')}
          </Button>
        )}
        {/* A missing part of the page may well be this one: the error at hand says enough. */}
        <LazyBoundary fallback={<></>}>
          <ErrorLinks error={thrown} />
        </LazyBoundary>
      </div>
      <details>
        <summary className="w-fit rounded-sm text-muted-foreground">{t('backend.show_log')}</summary>
        <pre
          dir="ltr"
          className="mt-2 max-h-48 overflow-y-auto rounded-md bg-code-background p-3 font-mono text-xs wrap-anywhere whitespace-pre-wrap text-code-foreground"
        >
          {scrubText(message)}
        </pre>
      </details>
    </div>
  );
}
