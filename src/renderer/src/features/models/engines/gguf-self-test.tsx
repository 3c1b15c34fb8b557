/*
 * Runs the engine's self-test on a button press and shows the outcome in one line, with the
 * messages behind a disclosure. An answer lands in result even when its ok is false, and verdict
 * words it. A request that fails lands in failure and raises an alert instead, so an engine that
 * can't speak reads differently from a server that gave no answer.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Volume2 } from 'lucide-react';
import { useState } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Verbatim } from '#page/components/verbatim.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { GgufSelfTestResult } from '#shared/wire/engines.ts';
import * as ggufRoutes from '#shared/wire/routes/gguf-engine.ts';
import { figure } from '#page/lib/format/figure.ts';
import { formatLength } from '#page/lib/format/seconds.ts';

/**
 * Rates are rounded to whole kilohertz and milliseconds turned into seconds: 24000 and 1840 become
 * 24 and 1.84 before formatting. A missing or zero rate shows as a question mark.
 */
function verdict(result: GgufSelfTestResult, t: Translate): string {
  const { ok, timed_out, audio_seconds = 0, sample_rate, duration_ms = 0, runtime_device } = result;
  // The time-out matters only for a run that is not ok.
  if (!ok) return t(timed_out ? 'engines.selfTestTimedOut' : 'engines.selfTestFailed');
  const told = t('engines.selfTestOk', {
    seconds: figure(audio_seconds, 2),
    khz: sample_rate ? Math.round(sample_rate / 1000) : '?',
    took: formatLength(duration_ms / 1000),
  });
  return joinFacts([told, runtime_device]);
}

/** Has the engine speak one short sentence, and tells how long that took and on what. */
export function GgufSelfTest() {
  const { t } = useTranslation();
  const [result, setResult] = useState<GgufSelfTestResult | null>(null);
  const { run, busy: testing, failure } = useOneAction();

  const test = () =>
    run(async () => {
      // Clearing first keeps the last verdict from standing beside the spinner, or beside the
      // alert if this run's request fails.
      setResult(null);
      setResult(await apiJson(ggufRoutes.selfTest));
    });

  // Absent and empty parts are dropped before joining. With nothing left the text is empty, and
  // the disclosure is not drawn.
  const detail = [result?.message, result?.runtime_log, failure?.reason].filter(Boolean).join('\n');
  return (
    <div className="grid w-full grid-cols-[minmax(0,1fr)] gap-1 text-xs">
      <div className="flex items-center gap-2">
        <Button variant="outline" size="xs" disabled={testing} aria-busy={testing} onClick={() => void test()}>
          {testing ? <Spinner /> : <Volume2 aria-hidden />}
          {t(testing ? 'engines.selfTesting' : 'engines.selfTest')}
        </Button>
        {result && (
          <output
            title={detail}
            className={result.ok ? 'truncate text-muted-foreground' : 'truncate text-destructive-foreground'}
          >
            {verdict(result, t)}
          </output>
        )}
      </div>
      {failure && (
        <p role="alert" className="text-destructive-foreground">
          {t('engines.selfTestUnreachable')}
        </p>
      )}
      {detail && (
        <Disclosure size="xs" label={t('common.details')}>
          <Verbatim className="mt-1">{detail}</Verbatim>
        </Disclosure>
      )}
    </div>
  );
}
