/*
 * Lays out what is known of one call: the number and outcome, a list of facts, the brief, and the
 * summary once there is one. The lasting facts come from the call record and the changing ones
 * from the live state, so the same view serves a call that goes on and one that is over. After the
 * end it also offers to copy the summary and, for outbound calls, to call again.
 */
import { PhoneIncoming, PhoneOutgoing, RotateCw } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CallRecord } from '#shared/wire/calls.ts';
import { CopyButton } from '#page/components/copy-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { formatDuration } from '#page/lib/format/seconds.ts';
import type { LiveCall } from '#page/lib/calls/use-live-call.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { OutcomeBadge } from './outcome-badge.tsx';

interface CallDetailsProps {
  live: LiveCall;
  /** Whose voice the agent has. */
  voiceName?: string | undefined;
  /**
   * Gets the whole record of the call shown. It is offered only for an outbound call that has
   * ended.
   */
  onCallAgain: (call: CallRecord) => void;
}

/** What the call was for, and once it is over what became of it. */
export function CallDetails({ live, voiceName, onCallAgain }: CallDetailsProps) {
  const { t, i18n } = useTranslation();
  const { call, state, awaitsSummary } = live;
  // The record may not be there yet, and nearly everything below reads from it. The hook stands
  // above this line because hooks must run in the same order at each render.
  if (!call) return null;
  const inbound = call.direction === 'inbound';
  const created = stampToMs(call.created_at);
  const Icon = inbound ? PhoneIncoming : PhoneOutgoing;
  // Pairs of term and value; one whose value is falsy is left out of the list. So a call that goes
  // on has no duration, and an unknown voice or an unreadable date leaves no empty row.
  const facts = [
    [t('calls.direction'), t(inbound ? 'calls.inbound' : 'calls.outbound')],
    [t('calls.voice_label'), voiceName],
    [t('calls.when'), created !== null && momentFormat(i18n.language).format(created)],
    [t('calls.duration'), state.ended && formatDuration(state.durationS ?? call.duration_s)],
  ] as const;
  // The copy button is there as soon as the call ends but stays disabled until a summary has come,
  // so it doesn't shift the layout when the text arrives.
  return (
    <section aria-label={t('calls.details')} className="grid grid-cols-[minmax(0,1fr)] content-start gap-4">
      <div className="flex items-center gap-2">
        <Icon aria-hidden className="text-icon-muted" />
        <h2 dir="ltr" className="min-w-0 flex-1 truncate text-page-start font-mono text-base">
          {call.to_masked}
        </h2>
        <OutcomeBadge outcome={state.outcome} />
      </div>
      <dl className="grid grid-cols-[max-content_minmax(0,1fr)] gap-x-6 gap-y-1.5">
        {facts.map(
          ([term, value]) =>
            value && (
              <div key={term} className="contents">
                <dt className="text-muted-foreground">{term}</dt>
                <dd className="wrap-anywhere">{value}</dd>
              </div>
            ),
        )}
      </dl>
      {call.brief && <Words title={t('calls.brief_label')}>{call.brief}</Words>}
      {state.summary && <Words title={t('calls.summary')}>{state.summary}</Words>}
      {awaitsSummary && <p className="text-muted-foreground">{t('calls.summary_pending')}</p>}
      {state.ended && (
        <div className="flex flex-wrap gap-2">
          {!inbound && (
            <Button variant="outline" onClick={() => onCallAgain(call)}>
              <RotateCw aria-hidden />
              {t('calls.call_again')}
            </Button>
          )}
          <CopyButton
            variant="outline"
            size="default"
            text={state.summary ?? ''}
            label={t('calls.copy_summary')}
            disabled={!state.summary}
          />
        </div>
      )}
    </section>
  );
}

/**
 * For text that people or the agent wrote: its line breaks are kept, long words wrap, and its
 * direction follows its own first letters and not the language of the page.
 */
const Words = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="grid grid-cols-[minmax(0,1fr)] gap-1">
    <h3 className="font-medium text-muted-foreground">{title}</h3>
    <p dir="auto" className="text-page-start text-base wrap-anywhere whitespace-pre-wrap">
      {children}
    </p>
  </div>
);
