/*
 * Holds the field for a request together with the button that sends it or stops the run. Typing
 * goes through writeDraft, which also decides whether a proposed request is still the one being
 * worked on. Sending hands the draft and the dock's choices to sendToAgent and then tells the
 * parent, and the field is disabled while an agent runs.
 */
import { ArrowUp, Square } from 'lucide-react';
import { useEffect, useRef, useState, type FormEvent, type KeyboardEvent } from 'react';
import { useStore } from 'zustand';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import { agentConversation, useAgentRuns } from '../conversation.ts';
import { chosenAgent, lacksAgent, useAgentDock } from '../dock.ts';
import { writeDraft } from '../proposal.ts';
import { sendToAgent, stopAgent } from '../requests.ts';

/**
 * Limits what the person types. A draft set by the page, such as a long report, isn't cut by the
 * field's maxLength.
 */
const MAX_CHARS = 12_000;

/** What the person wants, and the way to stop it. */
export function Composer({ onSent }: { onSent: () => void }) {
  const { t } = useTranslation();
  const draft = useStore(agentConversation, (conversation) => conversation.draft);
  const dock = useAgentDock();
  const runs = useAgentRuns();
  const field = useFocusBetweenRuns(runs);
  const { mode, source, checkout, error } = dock;
  // Set when somebody tries to send with no usable agent. It changes the hint's key, so the
  // paragraph is mounted afresh as an alert instead of just being restyled.
  const [missed, setMissed] = useState(false);
  // Follows the checks in sendToAgent, so the button is disabled when a request would be turned
  // down for its text, agent or checkout.
  const canSend =
    !runs && Boolean(chosenAgent(dock)?.available) && draft.trim() !== '' && (!source || checkout.available);

  const send = (event: FormEvent | KeyboardEvent) => {
    event.preventDefault();
    // Comes before the check of canSend, which is false without an agent: Enter in the field gets
    // here even though the button is disabled.
    setMissed(lacksAgent(dock));
    if (!canSend) return;
    void sendToAgent({ text: draft, mode, source });
    // By now sendToAgent has run up to its first await, so the new turn has already been added to
    // the conversation.
    onSent();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Shift+Enter still makes a new line, and an Enter that confirms an input method's composition
    // doesn't send.
    if (event.key === 'Enter' && !event.shiftKey && !isImeComposing(event)) send(event);
  };
  return (
    <form className="grid gap-1.5" onSubmit={send}>
      {error && (
        <p role="alert" className="max-h-20 overflow-y-auto wrap-anywhere text-destructive-foreground">
          {error}
        </p>
      )}
      <div className="flex items-end gap-2 rounded-lg border border-(--field-edge) bg-(--field-ground) p-1.5 has-[textarea:focus-visible]:outline-2 has-[textarea:focus-visible]:-outline-offset-1 has-[textarea:focus-visible]:outline-ring">
        <textarea
          ref={field}
          dir="auto"
          rows={1}
          maxLength={MAX_CHARS}
          aria-label={t('agentWorkspace.placeholder')}
          placeholder={t('agentWorkspace.placeholder')}
          disabled={runs}
          value={draft}
          className="field-sizing-content max-h-32 min-w-0 flex-1 resize-none bg-transparent px-2 py-1.5 text-page-start outline-none placeholder:text-placeholder disabled:text-muted-foreground"
          onChange={(event) => writeDraft(event.target.value)}
          onKeyDown={onKeyDown}
        />
        {runs ? (
          <Button variant="outline" onClick={onFirstClick(stopAgent)}>
            <Square aria-hidden className="solid size-3" />
            {t('common.stop')}
          </Button>
        ) : (
          <Button type="submit" disabled={!canSend}>
            <ArrowUp aria-hidden />
            {t('agentWorkspace.send')}
          </Button>
        )}
      </div>
      {lacksAgent(dock) ? (
        <p
          key={String(missed)}
          role={missed ? 'alert' : undefined}
          className={cn('text-xs', missed ? 'text-destructive-foreground' : 'text-muted-foreground')}
        >
          {t('agentWorkspace.no_harness')}
        </p>
      ) : (
        <p className="text-xs text-muted-foreground">
          {t(mode === 'fix' ? 'agentWorkspace.autopilot_hint' : 'agentWorkspace.plan_hint')}
        </p>
      )}
    </form>
  );
}

/** The field loses the focus while an agent works, and gets it back unless the person has gone elsewhere. */
function useFocusBetweenRuns(runs: boolean) {
  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    // Focus on the body means that nothing else has taken it. The effect runs after the render
    // that enables the field again, as a disabled one can't be focused. It also runs on mount, so
    // a dock that opens without a run takes a free focus.
    if (!runs && document.activeElement === document.body) field.current?.focus({ preventScroll: true });
  }, [runs]);
  return field;
}
