/*
 * Lets the user take over a call, type words for the agent to say, and hang up. Each action is a
 * mutation of its own, so one that is pending doesn't block the others. Typed text lives in a
 * draft and stays in the field until the server has accepted it. What is already on its way is
 * subtracted from that text, so words typed meanwhile can be sent without repeating the earlier
 * ones.
 */
import { useMutation, useMutationState, useQueryClient } from '@tanstack/react-query';
import { Hand, PhoneOff, SendHorizontal } from 'lucide-react';
import { useEffect, useRef, type SyntheticEvent } from 'react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { callPhase } from '#page/lib/calls/call-phase.ts';
import { hangUp, sayOnCall, setTakeover } from '#page/lib/calls/calls-api.ts';
import type { LiveCall } from '#page/lib/calls/use-live-call.ts';
import { useDraft } from '#page/lib/storage/use-draft.ts';
import { toast } from '#page/lib/toast.ts';

/** What stays in the field once some of it is said. */
function without(said: string, text: string) {
  // `Hello` taken from `Hello there` leaves `there`. If it stands neither at the start nor at the
  // end, because the text was edited meanwhile, the text stays whole. Empty words match here, so
  // the slice below never gets a length of 0, which would drop everything.
  if (text.startsWith(said)) return text.slice(said.length).trimStart();
  // What stood before it was refused.
  return text.endsWith(said) ? text.slice(0, -said.length).trimEnd() : text;
}

const tellFailure = (error: Error) => void toast.error(describeError(error));

/**
 * The ways to step in. Each works by itself, whatever another one is waiting for, and none moves: the room for what is
 * typed is kept while the agent speaks.
 */
export function LiveControls({ callId, live }: { callId: string; live: LiveCall }) {
  const { t } = useTranslation();
  // Held here and not in the form, which is unmounted when the takeover ends; the draft belongs to
  // this one call.
  const draft = useDraft('words-on-call', callId);
  const end = useMutation({ mutationFn: () => hangUp(callId), onSuccess: live.expectEnd, onError: tellFailure });
  /** Whoever hangs up knows that nothing more can be done on the call. */
  const tellRefusal = (error: Error) => (end.isPending || end.isSuccess ? undefined : tellFailure(error));
  // The switch is drawn from the live state, which is told of the new value only after the server
  // agreed. A refusal thus leaves it as it was.
  const takeover = useMutation({
    mutationFn: (enabled: boolean) => setTakeover(callId, enabled),
    onSuccess: (_, enabled) => live.setTakeover(enabled),
    onError: tellRefusal,
  });
  // The spinner goes on after the request is answered, for as long as the call counts as hung up,
  // whereas the button is disabled only during the request.
  const ending = end.isPending || live.hungUp;
  return (
    <div className="flex min-h-16 flex-wrap items-center gap-x-4 gap-y-2 py-3">
      <div className="flex h-9 min-w-0 flex-1 items-center @max-[34rem]:basis-full">
        {live.state.takeover && (
          <SayForm
            callId={callId}
            answered={callPhase(live.state.status) === 'in_call'}
            text={draft.texts.text}
            setText={(text) => draft.set({ text })}
            // What was typed meanwhile comes next.
            onSaid={(said) => draft.set(({ text }) => ({ text: without(said, text) }))}
            onRefused={tellRefusal}
          />
        )}
      </div>
      <label className="flex items-center gap-2 font-medium whitespace-nowrap">
        <Hand aria-hidden className="text-icon-muted" />
        {t('calls.take_over')}
        <Switch
          checked={live.state.takeover}
          disabled={takeover.isPending}
          onCheckedChange={(enabled) => takeover.mutate(enabled)}
        />
      </label>
      <Button
        variant="destructive"
        size="lg"
        className="@max-[34rem]:ms-auto"
        aria-busy={ending || undefined}
        disabled={end.isPending}
        onClick={() => end.mutate()}
      >
        {ending ? <Spinner /> : <PhoneOff aria-hidden />}
        {t(ending ? 'calls.hanging_up' : 'calls.hang_up')}
      </Button>
    </div>
  );
}

interface SayFormProps {
  callId: string;
  answered: boolean;
  text: string;
  setText: (text: string) => void;
  onSaid: (text: string) => void;
  onRefused: (error: Error) => void;
}

function SayForm({ callId, answered, text, setText, onSaid, onRefused }: SayFormProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  // Names the call, so that sentences pending on another call are neither counted nor waited for.
  const mutationKey = [...queryKeys.call(callId), 'say'];
  const say = useMutation({
    mutationKey,
    // One sentence after the other.
    scope: { id: mutationKey.join(' ') },
    // Trimmed only for the request. The mutation keeps the words as they stood in the field, so
    // that they can be found there again.
    mutationFn: (sent: string) => sayOnCall(callId, sent.trim()),
    onSuccess: (_, sent) => onSaid(sent),
    onError: onRefused,
  });
  // Also what was sent before another page was opened.
  const filters = { mutationKey, status: 'pending' } as const;
  // Read from the shared mutation cache and not from `say`, which knows only its own latest
  // sentence. The cast holds because the mutation takes a string.
  const onTheWay = useMutationState({ filters, select: ({ state }) => state.variables as string });
  const saying = onTheWay.length > 0;
  // With `Hello there` in the field and `Hello` on its way, `there` is left to send. If `Hello` is
  // then refused and `there` is said, the field keeps `Hello`.
  const unsent = onTheWay.reduce((rest, sent) => without(sent, rest), text);
  const mutations = useQueryClient().getMutationCache();
  useEffect(() => {
    // It may also come because of somebody else: then it doesn't take the focus from another field.
    const { activeElement } = document;
    // The form appears when a takeover begins. If the focus is among these controls, as after
    // pressing the switch, or nowhere, it moves to the field.
    const here = field.current?.closest('[data-slot=live-controls]')?.contains(activeElement);
    if (here || activeElement === document.body) field.current?.focus();
  }, []);

  function submit(event: SyntheticEvent) {
    event.preventDefault();
    // Pressing the button takes the focus; giving it back lets the user type the next sentence at
    // once.
    field.current?.focus();
    // Asked anew: the second of two quick presses comes before the first has been drawn.
    const sent = mutations.findAll(filters).map(({ state }) => state.variables as string);
    const words = sent.reduce((rest, one) => without(one, rest), text);
    // Checked here too, as the button's disabled state dates from the last render. On a second
    // quick press the first sentence is already pending, nothing is left over, and nothing is sent
    // twice.
    if (answered && words.trim()) say.mutate(words);
  }
  return (
    <form className="flex min-w-0 flex-1 items-center gap-2" onSubmit={submit}>
      <Input
        ref={field}
        dir="auto"
        className="h-9 text-base"
        aria-label={t('calls.say_label')}
        placeholder={t('calls.say_placeholder')}
        value={text}
        onValueChange={setText}
      />
      <DisabledReason reason={answered ? null : t('calls.say_waiting')}>
        {(reason) => (
          <Button
            type="submit"
            size="lg"
            aria-busy={saying || undefined}
            aria-describedby={reason}
            disabled={!answered || !unsent.trim()}
          >
            {saying ? <Spinner /> : <SendHorizontal aria-hidden className="turns" />}
            {t('calls.say')}
          </Button>
        )}
      </DisabledReason>
    </form>
  );
}
