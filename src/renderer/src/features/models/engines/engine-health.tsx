import { Check } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { EngineBackend } from '#page/lib/engines/engines.ts';
import { refreshAfterUnload } from '#page/lib/models/loaded-models.ts';

interface EngineHealthResult {
  ok: boolean;
  latency_ms: number;
  message: string;
}

/** Tries an engine out, or looks again whether it can run by now. */
export function EngineHealth({ id, available, isolation_mode }: EngineBackend) {
  const { t } = useTranslation();
  const [checking, setChecking] = useState(false);
  const [result, setResult] = useState<EngineHealthResult | null>(null);
  const [failure, setFailure] = useState<string | null>(null);

  async function check() {
    setChecking(true);
    setFailure(null);
    try {
      setResult(await apiJson<EngineHealthResult>(`/engines/${encodeURIComponent(id)}/health`));
      await refreshAfterUnload();
    } catch (error) {
      setResult(null);
      setFailure(describeError(error));
    } finally {
      setChecking(false);
    }
  }

  const message = result?.message ?? failure ?? undefined;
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
      {result?.ok && (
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
      {(failure !== null || result?.ok === false) && (
        <span role="alert" title={message} className="text-xs text-destructive-foreground">
          {t('engines.failed')}
        </span>
      )}
    </span>
  );
}
