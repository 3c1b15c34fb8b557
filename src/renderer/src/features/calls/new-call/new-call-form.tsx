/*
 * Collects what a call needs and hands a finished request to the parent once it is confirmed. The
 * draft belongs to the parent: the fields report their changes upwards, and what is shown or
 * checked is derived anew on each render. Kept here are just whether the number's problem may be
 * told and whether the dialog is open. A submit opens the dialog, confirming it runs `call`, and
 * that passes the request to `onStart`.
 */
import { PhoneCall } from 'lucide-react';
import { useId, useState, type SyntheticEvent } from 'react';
import type { NewCallRequest } from '#shared/wire/calls.ts';
import { Button } from '#page/components/ui/button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { normalizePhone, phoneInText, phoneProblem } from '#page/lib/calls/phone.ts';
import { cn } from '#page/lib/cn.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { BriefField } from './brief-field.tsx';
import { callRequest, type CallDraft } from './call-draft.ts';
import { CallPlan } from './call-plan.tsx';
import { CallVoiceField } from './call-voice-field.tsx';
import { ClientName } from './client-name.tsx';
import { FirstWords } from './first-words.tsx';
import { LongestCall } from './longest-call.tsx';
import { NumberField } from './number-field.tsx';

interface NewCallFormProps {
  draft: CallDraft;
  onChange: (draft: CallDraft) => void;
  /** Those that may call, in the order to offer them. */
  voices: readonly VoiceProfile[];
  /** The first words that the settings have, as they will be said. */
  disclosureTemplate: string;
  /** Whether all is set up that calls need. */
  ready: boolean;
  starting: boolean;
  /** Settles once the start has, also when it failed. */
  onStart: (request: NewCallRequest) => Promise<unknown>;
  /** Gives up the start that is under way. */
  onCancel: () => void;
}

/** Measured from the form, not from what a scroll bar leaves of it. */
const COLUMN = 'ms-[max(1rem,(100cqw-var(--column))/2)] w-[min(var(--column),100cqw-2rem)]';

/** All that a call needs to be told beforehand. It fills a column: the fields scroll, and Call stays at the foot. */
export function NewCallForm(props: NewCallFormProps) {
  const { draft, onChange, voices, disclosureTemplate, ready, starting, onStart, onCancel } = props;
  const { t, i18n } = useTranslation();
  const [visited, setVisited] = useState(false);
  const [asking, setAsking] = useState(false);
  const note = useId();
  const foot = usePageFoot();

  // Passes up a whole draft, built on the one of this render. Two calls in the same event would
  // both start from the old draft, and the second would undo the first, so changes that belong
  // together go into one `part`.
  const change = (part: Partial<CallDraft>) => onChange({ ...draft, ...part });
  const brief = draft.brief.trim();
  // Undefined when the draft's id is not among the voices; the form then counts as incomplete.
  const voice = voices.find(({ id }) => id === draft.profileId);
  // Null stands for the words of the settings. With `||`, a field emptied by hand would fill up
  // with them again at once.
  const firstWords = draft.disclosure ?? disclosureTemplate;
  const callable = phoneProblem(draft.to) === undefined;
  const valid = callable && brief !== '' && voice !== undefined;
  // One reason at a time, missing setup first. Setup also disables the button, but an incomplete
  // form doesn't: pressing it then is a way to have the number's problem told.
  const blocked = (!ready && t('calls.blocked_setup')) || (!valid && t('calls.blocked_form'));
  // Normalized as in `callRequest`, so the button and the dialog show the number that the request
  // will carry.
  const shownNumber = phoneInText(normalizePhone(draft.to), i18n.dir());

  function submit(event: SyntheticEvent) {
    event.preventDefault();
    setVisited(true);
    // The button stays enabled while the form is incomplete, so `valid` has to be checked here.
    // Nothing is sent yet: the dialog asks first.
    if (ready && valid && !starting) setAsking(true);
  }

  function call() {
    // The page empties the field for the next call: nothing is wrong with that.
    setVisited(false);
    // The request is made from the same draft that the dialog showed. Nothing here waits for the
    // start; its progress comes back through `starting`.
    runRendererTask('Start a call', () => onStart(callRequest(draft)));
  }

  const callLabel = callable ? t('calls.call_button', { number: shownNumber }) : t('calls.call_button_empty');
  return (
    <form noValidate className="@container/call flex page-part flex-1 flex-col" onSubmit={submit}>
      <div className="relative page-scroll flex-1 overflow-x-hidden">
        <div className={cn(COLUMN, 'grid grid-cols-[minmax(0,1fr)] gap-4 py-4')}>
          <NumberField
            value={draft.to}
            visited={visited}
            onVisited={() => setVisited(true)}
            onChange={(to) => change({ to })}
          />
          <BriefField value={draft.brief} onChange={(text) => change({ brief: text })} />
          <CallVoiceField voices={voices} voice={voice} onChange={(profileId) => change({ profileId })} />
          <ClientName />
          <FirstWords
            on={draft.disclosureOn}
            words={firstWords}
            onToggle={(disclosureOn) => change({ disclosureOn })}
            onChange={(disclosure) => change({ disclosure })}
          />
          <LongestCall minutes={draft.maxMinutes} onChange={(maxMinutes) => change({ maxMinutes })} />
          <CallPlan brief={brief} firstWords={draft.disclosureOn ? firstWords.trim() : ''} minutes={draft.maxMinutes} />
        </div>
      </div>
      <div ref={foot} className="shrink-0 border-t">
        <div className={cn(COLUMN, 'grid gap-1.5 py-3 text-center @2xl/call:justify-items-end')}>
          <div className="flex gap-2 *:grow">
            {starting && (
              <Button variant="outline" size="lg" onClick={onCancel}>
                {t('common.cancel')}
              </Button>
            )}
            <Button
              type="submit"
              size="lg"
              disabled={!ready || starting}
              aria-busy={starting}
              aria-describedby={blocked ? note : undefined}
            >
              {starting ? <Spinner /> : <PhoneCall aria-hidden />}
              {starting ? t('calls.starting') : callLabel}
            </Button>
          </div>
          {blocked && (
            <p id={note} className="text-xs text-muted-foreground">
              {blocked}
            </p>
          )}
        </div>
      </div>
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        destructive={false}
        title={t('calls.confirm_title', { number: shownNumber })}
        description={t('calls.confirm_body', { voice: voice?.name ?? '', minutes: draft.maxMinutes })}
        confirmLabel={t('calls.confirm_call')}
        onConfirm={call}
      >
        <p dir="auto" className="max-h-48 overflow-y-auto text-base text-page-start wrap-anywhere whitespace-pre-wrap">
          {brief}
        </p>
      </ConfirmDialog>
    </form>
  );
}
