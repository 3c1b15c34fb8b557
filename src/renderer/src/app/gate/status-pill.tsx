import { Badge } from '#page/components/ui/badge.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface BackendStatusPillProps {
  state: 'starting' | 'recovering' | 'failed';
  seconds: number;
  /** How often the same failure came in a row. */
  repeats: number;
}

/** The state of the backend in two words, with the time it takes or the tries it took. */
export function BackendStatusPill({ state, seconds, repeats }: BackendStatusPillProps) {
  const { t } = useTranslation();
  const failed = state === 'failed';
  const count = failed
    ? repeats > 1 && t('backend.pill_repeats', { count: repeats })
    : t('backend.elapsed', { seconds });
  return (
    <Badge variant={failed ? 'destructive' : 'secondary'} render={<output />} data-state={state}>
      {failed ? <i aria-hidden className="size-1.5 rounded-full bg-current" /> : <Spinner />}
      <span>{t(`backend.pill_${state}`)}</span>
      {count && (
        // A clock that is read out every second says nothing.
        <span aria-hidden={!failed} className="tabular-nums">
          {`· ${count}`}
        </span>
      )}
    </Badge>
  );
}
