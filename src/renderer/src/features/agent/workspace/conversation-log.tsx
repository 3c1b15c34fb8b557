/*
 * Renders the agent's conversation as a log. User messages pass through Said and Words, the others
 * through Answer, which adds how the run ended, and an empty conversation shows buttons that
 * prepare a first request. The messages come from the shared conversation store, and nothing here
 * changes them. Words cuts a text into pieces and keeps the last one apart, so that an outcome can
 * stand right behind the final word while earlier pieces can put off their layout.
 */
import { Check, CircleAlert, CircleStop } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { agentConversation, setAgentDraft, useAgentRuns, type AgentMessage } from '../conversation.ts';
import { setAgentDock, type Feature } from '../dock.ts';
import { endProposal } from '../proposal.ts';
import { longTextPieces } from '../long-text.ts';
import { featureLabels } from './features.ts';

/** What was said, or ways to begin. */
export function Conversation() {
  const { t } = useTranslation();
  // The selector picks out the messages alone, so other changes in the conversation store don't
  // render the whole log again.
  const messages = useStore(agentConversation, (conversation) => conversation.messages);
  return (
    <div role="log" aria-label={t('agentWorkspace.conversation')} className="grid grid-cols-[minmax(0,1fr)] gap-4 py-4">
      {messages.length === 0 && <Welcome />}
      {messages.map((message) =>
        message.role === 'user' ? (
          <Said key={message.id} by={t('agentWorkspace.you')}>
            <Words text={message.content} />
          </Said>
        ) : (
          <Answer key={message.id} message={message} />
        ),
      )}
    </div>
  );
}

const PRESETS: readonly Feature[] = ['setup', 'repair', 'audiobook', 'clone'];

function Welcome() {
  const { t } = useTranslation();
  const runs = useAgentRuns();
  // Ends the current proposal first, then narrows the dock to this one feature with source access
  // off, replacing whatever was chosen before. The draft is put together from two translations:
  // the feature's label is translated and then set into the starter sentence.
  const begin = (feature: Feature) => {
    endProposal();
    setAgentDock({ features: [feature], source: false });
    setAgentDraft(t('agentWorkspace.starter', { feature: t(featureLabels[feature]) }));
  };
  return (
    <div className="grid justify-items-start gap-3">
      <p>{t('agentWorkspace.welcome')}</p>
      <div className="flex flex-wrap gap-2">
        {PRESETS.map((feature) => (
          <Button key={feature} variant="outline" size="sm" disabled={runs} onClick={() => begin(feature)}>
            {t(featureLabels[feature])}
          </Button>
        ))}
      </div>
    </div>
  );
}

const Said = ({ by, children }: { by: string; children: ReactNode }) => (
  <div className="grid grid-cols-[7rem_minmax(0,1fr)] gap-x-4 @max-[32rem]:grid-cols-[minmax(0,1fr)]">
    <span className="text-xs leading-5 text-muted-foreground">{by}</span>
    <div>{children}</div>
  </div>
);

/**
 * Because of memo, an answer is skipped while its message is the same object. A change to a
 * message therefore has to arrive as a new object, or it won't show.
 */
const Answer = memo(({ message }: { message: AgentMessage }) => {
  const { t } = useTranslation();
  const { content, dropped, status } = message;
  // White space at the end is kept while the text still grows, since more words may follow it.
  // Once ended, "Done.\n\n" becomes "Done.", so the outcome doesn't land two lines lower under
  // pre-wrap. An ended answer of nothing but white space becomes empty and shows its outcome
  // alone.
  const text = status === 'running' ? content : content.trimEnd();
  return (
    <Said by={t('repairAgent.title')}>
      {text ? (
        <Words text={text} dropped={dropped} end={status !== 'running' && <Outcome status={status} />} />
      ) : status === 'running' ? (
        <span className="text-muted-foreground">{t('common.loading')}</span>
      ) : (
        <Outcome status={status} />
      )}
    </Said>
  );
});

const OUTCOMES = {
  complete: { icon: Check, label: 'repairAgent.complete', look: 'text-success' },
  failed: { icon: CircleAlert, label: 'common.error', look: 'text-destructive-foreground' },
  stopped: { icon: CircleStop, label: 'clone.generating_stopped_status', look: 'text-icon-muted' },
} as const;

function Outcome({ status }: { status: keyof typeof OUTCOMES | 'unknown' }) {
  const { t } = useTranslation();
  // Has to come before the lookup: OUTCOMES has no entry for this status, and destructuring
  // undefined would throw.
  if (status === 'unknown') return null;
  const { icon: Icon, label, look } = OUTCOMES[status];
  return (
    <span data-slot="outcome" className="text-xs whitespace-nowrap text-muted-foreground">
      <Icon aria-hidden className={cn('me-1 inline size-3.5 align-[-0.2rem]', look)} />
      {t(label)}
    </span>
  );
}

/** With `end` after the last word. */
function Words({ text, dropped = 0, end }: { text: string; dropped?: number; end?: ReactNode }) {
  const pieces = longTextPieces(text, dropped);
  // Takes the last piece out of the array, so the map below renders just those before it. This
  // needs at least one piece, for an empty text too.
  const last = pieces.pop()!;
  return (
    <>
      {pieces.map((piece) => (
        <Piece key={piece.key} text={piece.text} />
      ))}
      <p dir="auto" className={WORDS}>
        {last.text}
        {end && <> {end}</>}
      </p>
    </>
  );
}

const WORDS = 'text-page-start wrap-anywhere whitespace-pre-wrap';
/** Laid out once it comes into view. */
const Piece = memo(({ text }: { text: string }) => (
  <p dir="auto" className={cn(WORDS, '[contain-intrinsic-block-size:auto_80rem] [content-visibility:auto]')}>
    {text}
  </p>
));
