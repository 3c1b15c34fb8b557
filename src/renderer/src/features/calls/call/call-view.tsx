/*
 * Puts one call on the page: its progress, agent state and clock on top, the scrolling transcript
 * in the middle, and the controls at the foot while it goes on. The outer component waits for the
 * record and shows loading or the error until then; the inner one may rely on it. When the call
 * ends the controls give way to the words left unsaid, and the view may jump to its start.
 */
import { WifiOff } from 'lucide-react';
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import type { CallRecord } from '#shared/wire/calls.ts';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { callPhase } from '#page/lib/calls/call-phase.ts';
import type { LiveCall } from '#page/lib/calls/use-live-call.ts';
import { useFollowEnd } from '#page/lib/layout/use-follow-end.ts';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';
import { AgentStateIndicator } from './agent-state-indicator.tsx';
import { CallClock, EndsSoon } from './call-clock.tsx';
import { LiveControls } from './live-controls.tsx';
import { StatusTimeline } from './status-timeline.tsx';
import { Transcript } from './transcript.tsx';
import { UnsaidWords } from './unsaid-words.tsx';

/** Somebody who scrolls further up than this is reading what was said before. */
const REACH = 48;
/**
 * Finds the words anywhere in the status and in any case. `.?` allows one character between, so
 * `no-answer`, `no answer` and `NoAnswer` all match.
 */
const NOT_REACHED = /fail|busy|no.?answer/i;

interface CallViewProps {
  live: LiveCall;
  /** Shown above the transcript. */
  lead?: ReactNode;
  maxMinutes?: number | undefined;
}

/** One call, as it goes on or as it went: who hears that it goes wrong can step in or end it at any moment. */
export function CallView(props: CallViewProps) {
  const { t } = useTranslation();
  const { call, error } = props.live;
  // The key makes another call a new component. Otherwise `wasActive` and the scroll position
  // would carry over from the call shown before. A known call is shown even when there is an error
  // too.
  if (call) return <KnownCall key={call.id} call={call} {...props} />;
  return (
    <p role={error ? 'alert' : 'status'} className="p-4 text-muted-foreground">
      {error ? describeError(error) : t('common.loading')}
    </p>
  );
}

function KnownCall({ call, live, lead, maxMinutes }: CallViewProps & { call: CallRecord }) {
  const { t } = useTranslation();
  const { scroller, showStart } = useFollowEnd(REACH);
  const { state, stream } = live;
  const active = !state.ended;
  const talking = active && callPhase(state.status) === 'in_call';
  // Only the first value is kept: whether the call was going on when this view opened.
  const [wasActive] = useState(active);
  // A call that is over is read from its beginning, where it also says what came of it.
  const showResult = useEffectEvent(() => (lead || !wasActive) && showStart());
  // Three cases: a call opened after its end starts at the top; one that ends in view goes to the
  // top only if there is a lead to read there; without a lead the reader stays where they are. As
  // an effect event, showResult reads the newest lead without making the effect run again for it.
  useEffect(() => {
    if (!active) showResult();
  }, [active]);
  // Either sign is enough, as the status may tell of a failure while the outcome doesn't.
  const failed = state.outcome === 'failed' || NOT_REACHED.test(state.status);
  // A closed stream matters only while the call goes on; after the end it is no loss to tell of.
  const cut = active && (stream === 'reconnecting' || stream === 'closed');
  // The timeline takes a call as answered also when only transcript lines prove it, with no time
  // of the answer known. The agent's state is withheld outside the conversation, so no old badge
  // stays.
  return (
    <div className="flex page-part flex-1 flex-col">
      <Column>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1 py-3">
          <StatusTimeline
            phase={active ? callPhase(state.status) : 'ended'}
            answered={live.answeredAt !== null || state.lines.length > 0}
            failed={failed}
          />
          <AgentStateIndicator state={talking ? state.agentState : null} />
          <div className="ms-auto">
            <CallClock live={live} maxMinutes={maxMinutes} />
          </div>
        </div>
        <output className="text-warning-foreground">
          {cut && (
            <span className="flex items-center gap-2 pb-3">
              <WifiOff aria-hidden />
              {t(stream === 'closed' ? 'calls.stream_lost' : 'calls.reconnecting')}
            </span>
          )}
          <EndsSoon live={live} maxMinutes={maxMinutes} />
        </output>
      </Column>
      <PageColumn ref={scroller}>
        <div className="grid grid-cols-[minmax(0,1fr)] gap-6 pt-1 pb-6">
          {lead}
          <Transcript lines={state.lines} live={active} />
          {!active && <UnsaidWords callId={call.id} />}
        </div>
      </PageColumn>
      {active && (
        <Foot>
          <LiveControls callId={call.id} live={live} />
        </Foot>
      )}
    </div>
  );
}

/** No notice ever covers the way to hang up. */
function Foot({ children }: { children: ReactNode }) {
  // The hook needs this element itself, so the ref sits on the outer box, which carries the border
  // and background across the full width. SayForm also finds the box by its `data-slot`.
  const box = usePageFoot();
  return (
    <div ref={box} data-slot="live-controls" className="border-t bg-background low:sticky low:bottom-0">
      <Column>{children}</Column>
    </div>
  );
}

/** In line with the column of the transcript. */
const Column = ({ children }: { children: ReactNode }) => (
  <div className="@container shrink-0">
    <div className="mx-auto w-[min(var(--column),100cqw-2*var(--margin))]">{children}</div>
  </div>
);
