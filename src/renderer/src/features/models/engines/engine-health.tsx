/*
 * Asks the server how an engine is doing and shows the answer beside the button. A check empties
 * the last result, requests a new one and then refreshes what is known of loaded models. An answer
 * that says no and a request that fails end in the same alert, with the message in the title.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { refreshAfterUnload } from '#page/lib/models/loaded-models.ts';
import type { EngineBackend, EngineHealthResult } from '#shared/wire/engines.ts';
import * as engineRoutes from '#shared/wire/routes/engines.ts';

/** Tries an engine out, or looks again whether it can run by now. */
export function EngineHealth({ id, available, isolation_mode }: EngineBackend) {
  const { t } = useTranslation();
  const [result, setResult] = useState<EngineHealthResult | null>(null);
  const { run, busy: checking, failure } = useOneAction();

  const check = () =>
    run(async () => {
      // Without this, the last latency or check mark would stand beside a check that is still
      // running.
      setResult(null);
      setResult(await apiJson(engineRoutes.health, { path: { id } }));
      // Also runs after an answer with ok false, since that is a result and not an exception. Only
      // a request that throws skips it.
      await refreshAfterUnload();
    });

  // A failed request goes before a result, so the title explains the alert that is shown.
  const message = failure?.reason ?? result?.message;
  // An engine that can run is tested, any other is looked for again. The first label is for the
  // idle button, the second for a running check.
  const labels = available ? (['testEngine', 'testing'] as const) : (['recheck', 'rechecking'] as const);
  return (
    <span className="flex items-center gap-2">
      <Button
        variant="outline"
        size="xs"
        title={message}
        disabled={checking}
        aria-busy={checking}
        onClick={() => void check()}
      >
        {checking && <Spinner />}
        {t(`engines.${labels[checking ? 1 : 0]}`)}
      </Button>
      {!failure && result?.ok && (
        <output title={message} className="text-xs text-muted-foreground tabular-nums">
          {isolation_mode === 'subprocess' ? (
            t('engines.latencyMs', { ms: Math.round(result.latency_ms) })
          ) : (
            <>
              <Check aria-hidden className="size-3.5 text-success" />
              <span className="sr-only">{t('modelSettings.available')}</span>
            </>
          )}
        </output>
      )}
      {(failure || result?.ok === false) && (
        <span role="alert" title={message} className="text-xs text-destructive-foreground">
          {t('engines.failed')}
        </span>
      )}
    </span>
  );
}
