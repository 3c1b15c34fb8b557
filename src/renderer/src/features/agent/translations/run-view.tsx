/*
 * Draws a single translation run: a heading, then its log or its lines, then its error and a
 * button to try again. The log is shown just for runs made by a program; others show their lines
 * whichever tab is chosen. Long logs are cut into memoized pieces, so that growing output redraws
 * little.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { RefreshCw } from 'lucide-react';
import { memo } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isSettled } from '#page/lib/dubbing/session-fields.ts';
import { isByProgram, type TranslationRun } from '#page/lib/dubbing/translation-activity.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import { longTextPieces } from '../long-text.ts';
import { useRunNames } from './run-names.ts';

interface RunViewProps {
  run: TranslationRun;
  tab: 'output' | 'logs';
  /** Nothing newer was tried for the same language and purpose. */
  retries: boolean;
  /**
   * Some run in the dock is going, not necessarily this one. It keeps the retry button disabled.
   */
  working: boolean;
}

/** One translation, or one pass that fits lines to their time. */
export const RunView = memo(({ run, tab, retries, working }: RunViewProps) => {
  const { t } = useTranslation();
  const { purpose, status, error, retry } = run;
  const names = useRunNames(run);
  const what = t(purpose === 'fit' ? 'dubActivity.fitting' : 'engineSidebar.translation');
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] justify-items-start gap-2">
      <h3 className="text-xs text-muted-foreground">{joinFacts([...names, what])}</h3>
      {tab === 'logs' && isByProgram(run) ? (
        <Log text={run.logs} dropped={run.logsDropped} />
      ) : (
        <Lines rows={run.rows} />
      )}
      {error && (
        <p role="alert" className="wrap-anywhere text-destructive-foreground">
          {error}
        </p>
      )}
      {status === 'failed' && retry && retries && <Retry run={run} retry={retry} working={working} />}
    </section>
  );
});

function Retry({ run, retry, working }: { run: TranslationRun; retry: () => void; working: boolean }) {
  const { t } = useTranslation();
  const session = useDubFields('phase', 'recovery');
  const [language] = useRunNames(run);
  // Trying again has to wait until no run is going, the session's phase is settled and no recovery
  // is set. The button stays visible but disabled until then.
  const possible = !working && isSettled(session.phase) && !session.recovery;
  return (
    <Button variant="outline" size="sm" disabled={!possible} onClick={retry}>
      <RefreshCw aria-hidden />
      {joinFacts([t('common.retry'), language])}
    </Button>
  );
}

const Waiting = () => <p className="text-muted-foreground">{useTranslation().t('dubActivity.waiting')}</p>;

/**
 * The number of dropped characters goes into the cuts, which keeps the keys stable. With lines of
 * ordinary length, 20000 characters and none dropped give the keys 8000, 16000 and -1; once 3000
 * are dropped from the front, the cuts are sought from 5000 and 13000 and the keys are the same.
 */
function Log({ text, dropped }: { text: string; dropped: number }) {
  if (!text) return <Waiting />;
  return (
    <div dir="ltr" className="w-full font-mono text-xs leading-5 wrap-anywhere whitespace-pre-wrap">
      {longTextPieces(text, dropped).map((piece) => (
        <Piece key={piece.key} text={piece.text} />
      ))}
    </div>
  );
}
/**
 * Memoized on its text, so a piece whose key and text stay the same is not rendered again when the
 * log grows.
 */
const Piece = memo(({ text }: { text: string }) => <div>{text}</div>);

/**
 * Skips rendering as long as the rows array is the same object, even if other fields of the run
 * have changed.
 */
const Lines = memo(({ rows }: { rows: TranslationRun['rows'] }) => {
  // Rows with neither a text nor an error are left out, so a run whose rows are all still empty
  // shows the waiting note instead of a list of bare sources.
  const known = rows.filter(({ text, error }) => text || error);
  if (known.length === 0) return <Waiting />;
  return (
    <ul className="grid w-full grid-cols-[minmax(0,1fr)] gap-1.5">
      {known.map(({ id, source, text, error }) => (
        <li key={id} className="grid grid-cols-2 gap-x-4">
          <span dir="auto" className="text-page-start wrap-anywhere text-muted-foreground">
            {source}
          </span>
          <span
            dir="auto"
            className={
              error ? 'text-page-start wrap-anywhere text-destructive-foreground' : 'text-page-start wrap-anywhere'
            }
          >
            {error ?? text}
          </span>
        </li>
      ))}
    </ul>
  );
});
