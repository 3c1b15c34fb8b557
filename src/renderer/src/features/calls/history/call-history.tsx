/*
 * Lists calls as buttons in the order given and hands the whole record to the caller when one is
 * pressed. A row shows the direction, the masked number, the brief and a line of facts. Either a
 * live mark or the outcome badge stands beside the number, never both.
 */
import { PhoneIncoming, PhoneOutgoing } from 'lucide-react';
import { Fragment } from 'react';
import type { CallRecord } from '#shared/wire/calls.ts';
import { tallRow } from '#page/components/ui/list-row.ts';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isLiveCall, whyUnanswered } from '#page/lib/calls/call-phase.ts';
import { formatDuration } from '#page/lib/format/seconds.ts';
import { shortMomentFormat } from '#page/lib/format/formatters.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { OutcomeBadge } from '../call/outcome-badge.tsx';

interface CallHistoryProps {
  /** In the order to show. */
  calls: readonly CallRecord[];
  loading: boolean;
  selectedId: string | null;
  onSelect: (call: CallRecord) => void;
}

/** The recent calls, each with what became of it. */
export function CallHistory({ calls, loading, selectedId, onSelect }: CallHistoryProps) {
  const { t } = useTranslation();
  // Must come before the test for an empty list: the desk passes an empty one until the first
  // answer, and the person would be told that there are no calls. A later refetch leaves the rows
  // in view, as the data is still there.
  if (loading)
    return (
      <div aria-busy className="grid gap-px">
        {[0, 1, 2].map((row) => (
          <Skeleton key={row} className="h-24 rounded-none" />
        ))}
      </div>
    );
  if (calls.length === 0)
    return <p className="px-4 py-10 text-center text-muted-foreground">{t('calls.history_empty')}</p>;
  return (
    <ul aria-label={t('calls.history')} className="page-scroll flex-1">
      {calls.map((call) => (
        <li key={call.id}>
          <button
            type="button"
            aria-current={call.id === selectedId || undefined}
            className={tallRow}
            onClick={() => onSelect(call)}
          >
            <CallRow call={call} />
          </button>
        </li>
      ))}
    </ul>
  );
}

function CallRow({ call }: { call: CallRecord }) {
  const { t, i18n } = useTranslation();
  // Any direction other than "inbound" gets the outgoing icon.
  const Icon = call.direction === 'inbound' ? PhoneIncoming : PhoneOutgoing;
  const created = stampToMs(call.created_at);
  const unanswered = whyUnanswered(call.status);
  // The reason why nobody answered takes the place of the duration. A missing fact comes out as
  // false and is dropped. The duration is tested by type, so 0 seconds still shows; with no
  // creation time it would stand alone, without a dot.
  const facts = [
    created !== null && shortMomentFormat(i18n.language).format(created),
    unanswered ? t(`calls.end_${unanswered}`) : typeof call.duration_s === 'number' && formatDuration(call.duration_s),
  ].filter((fact) => fact !== false);
  // The number runs left to right in every language, the brief follows its own text, and each fact
  // is isolated, so that mixed directions don't reorder the row.
  return (
    <span className="grid gap-1">
      <span className="flex h-5 items-center gap-2">
        <Icon aria-hidden className="size-3.5 shrink-0 text-icon-muted" />
        <span dir="ltr" className="min-w-0 flex-1 truncate text-page-start font-mono text-xs">
          {call.to_masked}
        </span>
        {isLiveCall(call) ? (
          <span className="flex items-center gap-1.5 text-xs font-medium">
            <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-primary" />
            {t('calls.live')}
          </span>
        ) : (
          <OutcomeBadge outcome={call.outcome} />
        )}
      </span>
      {call.brief && (
        <span dir="auto" className="line-clamp-2 text-page-start">
          {call.brief}
        </span>
      )}
      <span className="text-xs text-muted-foreground tabular-nums">
        {facts.map((fact, index) => (
          <Fragment key={fact}>
            {index > 0 && ' · '}
            <bdi>{fact}</bdi>
          </Fragment>
        ))}
      </span>
    </span>
  );
}
