/*
 * Shows the lines of a conversation as a log, with the agent on one side and the other speaker
 * opposite, or a short notice when there are none. New lines are announced politely during the
 * call and not at all afterwards.
 */
import type { CallLine } from '#shared/wire/calls.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { formatDuration } from '#page/lib/format/seconds.ts';
import { cn } from '#page/lib/cn.ts';

/** What was said, of which the last words may still change while the call goes on. */
export function Transcript({ lines, live }: { lines: readonly CallLine[]; live: boolean }) {
  const { t } = useTranslation();
  if (lines.length === 0)
    return (
      <p className="py-16 text-center text-muted-foreground">
        {t(live ? 'calls.transcript_waiting' : 'calls.transcript_empty')}
      </p>
    );
  // A line that may still change is keyed by its speaker, so it keeps its element even if its
  // index shifts. This needs at most one such line per speaker at a time. Other lines are keyed by
  // index and so must keep their place.
  return (
    <div role="log" aria-label={t('calls.transcript')} aria-live={live ? 'polite' : 'off'} className="grid gap-4">
      {lines.map((line, index) => (
        <Line key={line.final === false ? line.speaker : index} line={line} />
      ))}
    </div>
  );
}

function Line({ line: { speaker, text, t: at, final } }: { line: CallLine }) {
  const { t } = useTranslation();
  const agent = speaker === 'agent';
  // Only an explicit false makes a line pending; one without the field counts as certain.
  const pending = final === false;
  return (
    <div
      data-speaker={speaker}
      // Read aloud once it is certain, not with every word that is heard.
      aria-hidden={pending || undefined}
      className={cn('grid max-w-[78%] gap-1', agent ? 'justify-items-end justify-self-end' : 'justify-self-start')}
    >
      <span className="px-0.5 text-xs text-muted-foreground tabular-nums">
        {t(agent ? 'calls.speaker_agent' : 'calls.speaker_caller')} · {formatDuration(at)}
      </span>
      <p
        dir="auto"
        className={cn(
          'rounded-lg border px-3.5 py-2 text-base text-page-start wrap-anywhere whitespace-pre-wrap',
          agent ? 'bg-card' : 'border-transparent bg-secondary',
          pending && 'text-muted-foreground italic',
        )}
      >
        {text}
      </p>
    </div>
  );
}
