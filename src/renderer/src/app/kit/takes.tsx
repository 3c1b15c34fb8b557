/*
 * Speaks a line of text through the backend and lists the first five takes of the history. Unlike
 * a display of fixed samples, this makes real requests: speaking adds to the history, and the star
 * and delete buttons of a row send changes for that take. The list is not updated by hand after
 * speaking. `speak` marks the history query as stale instead, and `useHistory` then supplies the
 * new list.
 */
import { Star, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { PlayInDockButton } from '#page/components/media/play-in-dock-button.tsx';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { toast } from '#page/lib/toast.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { audioMp3Url, audioUrl } from '#page/lib/api/sound-addresses.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { displayTitle } from '#page/lib/format/titles.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import { useDeleteHistoryItem, useToggleStarred } from '#page/speech/takes/history-changes.ts';
import { takePlaybackKind, takeSource } from '#page/lib/takes/now-playing.ts';
import * as generateRoutes from '#shared/wire/routes/generate.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { Row, Section } from './section.tsx';

/** Takes of the running speech backend. */
export function TakesSection() {
  const [text, setText] = useState('The night train left the harbour at ten past nine.');
  const [busy, setBusy] = useState(false);
  // Null means ready. Other values are put into the reason shown beside the button and keep it
  // disabled.
  const readiness = useTtsReadiness();
  // The empty array stands in until the history has loaded, so `slice` and `map` below need no
  // check.
  const { data: takes = [] } = useHistory();

  // Handles its own errors, which is why the click handler can discard the promise with `void`.
  async function speak() {
    // Set before the request, so the button is disabled while one is running and a second click
    // does not start another.
    setBusy(true);
    try {
      await apiFetch(generateRoutes.speak, { form: { text } });
      // Awaiting this keeps the button busy until the refetch of the visible history has settled,
      // not just until the sound is made.
      await queryClient.invalidateQueries({ queryKey: queryKeys.history });
    } catch (error) {
      toast.error(describeError(error));
    } finally {
      // Runs after a failure too; otherwise one failed request would leave the button disabled.
      setBusy(false);
    }
  }
  return (
    <Section title="Takes">
      <Row>
        <Input className="flex-1" aria-label="Text" value={text} onChange={(event) => setText(event.target.value)} />
        <DisabledReason reason={readiness && `Not ready: ${readiness}`}>
          {(reason) => (
            <Button
              aria-busy={busy}
              aria-describedby={reason}
              disabled={busy || readiness !== null}
              onClick={() => void speak()}
            >
              Speak
            </Button>
          )}
        </DisabledReason>
      </Row>
      <ul>
        {takes.slice(0, 5).map((take) => (
          <TakeRow key={take.id} take={take} />
        ))}
      </ul>
    </Section>
  );
}

/**
 * Each row has its own star and delete mutations, so the progress of one is not shared with its
 * neighbours.
 */
function TakeRow({ take }: { take: HistoryTake }) {
  const { t, i18n } = useTranslation();
  const star = useToggleStarred();
  const remove = useDeleteHistoryItem();
  // `audio_path` may be missing. The row then has no play button, and the save button gets no
  // address and an empty suggested name.
  const { id, audio_path: file, starred } = take;
  const title = displayTitle(take.text);
  // `starred` may be undefined, so `aria-pressed` compares it with true to give a real boolean.
  // For the change, `!starred` turns both undefined and false into true.
  return (
    <li className="flex h-9 items-center gap-2 rounded-md px-2 hover:bg-muted">
      {file && (
        <PlayInDockButton
          src={audioUrl(file)}
          source={takeSource(id)}
          title={title}
          kind={takePlaybackKind(take.mode)}
          duration={take.duration_seconds}
        />
      )}
      <span dir="auto" className="min-w-0 flex-1 truncate text-page-start">
        {title}
      </span>
      <span className="text-xs text-muted-foreground">{formatRelative(take.created_at, i18n.language)}</span>
      <Button
        variant="ghost"
        size="icon-sm"
        aria-pressed={starred === true}
        aria-label={starred ? t('clone.history_unstar') : t('clone.history_star')}
        onClick={() => star.mutate({ id, starred: !starred })}
      >
        <Star className={starred ? 'solid text-warning' : undefined} />
      </Button>
      <SaveAudioButton
        iconOnly
        url={file && audioUrl(file)}
        mp3Url={file && audioMp3Url(file)}
        suggestedName={file ?? ''}
      />
      <Button variant="ghost" size="icon-sm" aria-label={t('clone.history_delete')} onClick={() => remove.mutate(take)}>
        <Trash2 />
      </Button>
    </li>
  );
}
