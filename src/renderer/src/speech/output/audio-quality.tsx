/*
 * Offers a check of a take and lists the stretches it reports as buttons that move the player to
 * their start. `AudioQuality` turns the path into an id, `Check` asks for the report once it is
 * opened, and `Report` puts it into words. The report is cached under the audio path, so closing
 * and reopening shows it without another request.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import { requestPlaybackSeek } from '#page/lib/audio/playback-clock.ts';
import { OUTPUT_SOURCE } from '../generation/latest-output.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import * as audioRoutes from '#shared/wire/routes/audio.ts';
import type { AudioQualityReport } from '#shared/wire/takes.ts';

/**
 * The kinds that have a translation; `as const` keeps them as literal types, so the key built in
 * `sayKind` stays typed.
 */
const KINDS = ['empty', 'silence', 'quiet', 'loud', 'clipping', 'invalid'] as const;

/** Listens for faults of a take, when asked to. Only takes with a plain id can be checked. */
export function AudioQuality({ audioPath }: { audioPath: string }) {
  // `0a1b2c3d.wav` gives `0a1b2c3d`. Capital letters, a folder in front or another ending don't
  // match, and then nothing is drawn.
  const id = /^([0-9a-f]{8})\.wav$/.exec(audioPath)?.[1];
  return id ? <Check id={id} audioPath={audioPath} /> : null;
}

function Check({ id, audioPath }: { id: string; audioPath: string }) {
  const { t } = useTranslation();
  const [requested, setRequested] = useState(false);
  // Nothing is requested before the first press. A failure is shown at once, without further
  // tries, and a report that has arrived never goes stale by age.
  const { data, isError, isFetching } = useQuery({
    queryKey: queryKeys.audioQuality(audioPath),
    queryFn: ({ signal }) => apiJson(audioRoutes.quality, { path: { id }, signal }),
    enabled: requested,
    retry: false,
    staleTime: Infinity,
  });
  // Fetching is tested first, so that a new try after a failure reads as loading, not as failed.
  const status = isFetching ? t('common.loading') : isError ? t('audioQuality.failed') : null;
  return (
    <>
      <Button
        variant="ghost"
        size="xs"
        className="ms-auto flush-end text-muted-foreground hover:text-foreground aria-expanded:bg-transparent"
        aria-expanded={requested}
        onClick={() => setRequested(!requested)}
      >
        {requested ? t('common.close') : t('audioQuality.check')}
      </Button>
      {requested && (
        <div aria-live="polite" className="grid basis-full gap-1 pb-1">
          {status ?? (data && <Report {...data} />)}
        </div>
      )}
    </>
  );
}

function Report({ truncated, warnings }: AudioQualityReport) {
  const { t } = useTranslation();
  // A kind outside `KINDS` is shown as the word that came, in place of a missing translation.
  const sayKind = (word: string) => {
    const kind = KINDS.find((known) => known === word);
    return kind ? t(`audioQuality.${kind}`) : word;
  };
  return (
    <>
      <p>{t('audioQuality.advisory')}</p>
      {truncated && <p>{t('audioQuality.truncated')}</p>}
      {warnings.length === 0 && <p>{t('audioQuality.clear')}</p>}
      <ul className="-ms-2 flex max-h-32 flex-wrap gap-x-1 overflow-y-auto empty:hidden">
        {warnings.map(({ start, end, kind }, place) => (
          <li key={place}>
            <Button
              variant="ghost"
              size="sm"
              className="tabular-nums"
              onClick={() => requestPlaybackSeek(OUTPUT_SOURCE, start)}
            >
              <bdi dir="ltr">{`${formatClock(start)}–${formatClock(end)}`}</bdi>
              {`: ${sayKind(kind)}`}
            </Button>
          </li>
        ))}
      </ul>
    </>
  );
}
