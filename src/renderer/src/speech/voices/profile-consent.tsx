/*
 * Shows whether the owner's consent is recorded for a voice and whether the voice is locked, and
 * lets both be changed. Recording, revoking and unlocking run through one mutation, so a single
 * pending state holds back the rest. Revoking and unlocking ask first, while a finished recording
 * is sent without a further question. After a success the voices are loaded again, and the new
 * `profile` decides which statement is shown.
 */
import { useMutation } from '@tanstack/react-query';
import { AudioWaveform, Mic, Square } from 'lucide-react';
import { useRef, useState } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { RecordingInputs } from '#page/components/recording/recording-inputs.tsx';
import { RecordingStatus } from '#page/components/recording/recording-status.tsx';
import { useRecording, type RecordingHandle } from '#page/components/recording/use-recording.ts';
import { Button } from '#page/components/ui/button.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { describeError, refusesRecording } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { dateFormat } from '#page/lib/format/formatters.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { forgetUnfinished, useUnfinishedSeconds, type RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import { toast } from '#page/lib/toast.ts';
import { recordConsent, revokeConsent, unlockProfile } from '#page/lib/voices/profile-requests.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { Statement } from './statement.tsx';
import { SyncConsent } from './sync-consent.tsx';

/**
 * The texts for each kind of change, looked up by `kind` in the callbacks below. Recording and
 * revoking share their failure message.
 */
const CHANGES = {
  record: { done: 'voice_profile.consent_saved', failed: 'voice_profile.consent_failed' },
  revoke: { done: 'voice_profile.consent_revoked', failed: 'voice_profile.consent_failed' },
  unlock: { done: 'voice_profile.unlocked', failed: 'voice_profile.unlock_failed' },
} as const;

/**
 * Only a `record` change carries a file, so checking `kind` is enough for the type checker to
 * allow `recording`.
 */
type Change = { kind: 'revoke' | 'unlock' } | { kind: 'record'; recording: File };

/** Goes on when the editor is left: what became of it is told wherever the person is by then. */
function useConsentChange({ id }: VoiceProfile, onDone: () => void) {
  return useMutation({
    mutationFn: (change: Change) => {
      // The statement goes along with the sound, under the same text key as the sentence that
      // `ReadStatement` shows to be read aloud.
      if (change.kind === 'record') return recordConsent(id, change.recording, tr('voice_profile.consent_statement'));
      return change.kind === 'revoke' ? revokeConsent(id) : unlockProfile(id);
    },
    // The question closes as soon as the request has succeeded, but the returned promise keeps the
    // mutation pending until the voices are loaded again. The buttons stay disabled for that time,
    // so nobody acts on the old state.
    onSuccess: (_, { kind }) => {
      toast.success(tr(CHANGES[kind].done));
      onDone();
      return queryClient.invalidateQueries({ queryKey: queryKeys.profiles });
    },
    onError: (error, { kind }) => void toast.error(tr(CHANGES[kind].failed, { message: describeError(error) })),
  });
}

/** What a voice may be used for, and whether it keeps its sound. Mount it anew for each voice. */
export function ProfileConsent({ profile }: { profile: VoiceProfile }) {
  const { t, i18n } = useTranslation();
  // One value for both questions, so opening one closes the other.
  const [asked, setAsked] = useState<'revoke' | 'unlock' | null>(null);
  const change = useConsentChange(profile, () => setAsked(null));
  // The voice's id is part of the key, so a recording kept for one voice is not offered for
  // another. `ReadStatement` gets the same place to show and discard what is kept there.
  const place: RecordingPlace = { draft: `recorded-consent/${profile.id}`, onRequest: true };
  // The recorder gets an outcome, not a rejected promise. A refusal of the recording itself counts
  // as 'told', like a success, as the mutation's error toast has already explained it. Other
  // errors give 'failed'.
  const recording = useRecording(
    (file) =>
      change.mutateAsync({ kind: 'record', recording: file }).then(
        () => 'told' as const,
        (error: unknown) => (refusesRecording(error) ? 'told' : 'failed'),
      ),
    false,
    place,
  );
  const { verified_own_voice, consent_recorded_at, is_locked } = profile;
  const busy = change.isPending;
  // Blocks revoking, unlocking and confirming while a change or any step of a recording is under
  // way. `ReadStatement` gets only `busy`, because its button must stay usable to stop the
  // recording.
  const held = busy || recording.isRecording || recording.isStarting || recording.isCleaning;
  // A missing or empty stamp is passed as null. If no time comes back, the explanation is shown
  // with an empty date.
  const recorded = stampToMs(consent_recorded_at || null);
  // The string changes whenever a statement, a question or the disabled state does, for example
  // from 'true false null false' to 'true false revoke false'. Those are the moments when the
  // focused button may vanish or be disabled.
  const statements = useFocusOnSuccessor(`${verified_own_voice} ${is_locked} ${asked} ${held}`);
  // Gives false when this question isn't open, which React renders as nothing. Each call stands
  // right below the statement that it belongs to.
  const question = (kind: 'revoke' | 'unlock') =>
    asked === kind && (
      <QuestionInPlace
        question={
          kind === 'unlock'
            ? t('voice_profile.unlock_confirm', { lock: t('sidebar.lock_identity') })
            : t('voice_profile.consent_revoke_confirm')
        }
        confirmLabel={t(kind === 'unlock' ? 'voice_profile.unlock' : 'voice_profile.consent_revoke')}
        busy={held}
        onConfirm={() => change.mutate({ kind })}
        onCancel={() => setAsked(null)}
      />
    );
  return (
    <DisclosureSection title={t('voice_profile.consent_title')} open>
      <div className="grid gap-4">
        <SyncConsent profile={profile} />
        <div className="grid gap-4" {...statements}>
          {verified_own_voice ? (
            <Statement
              title={t('voice_profile.verified')}
              action={{
                disabled: held,
                // Only opens the question; the consent is revoked from its `onConfirm`.
                onClick: () => setAsked('revoke'),
                children: t('voice_profile.consent_revoke'),
              }}
            >
              {t('voice_profile.consent_verified_explain', {
                date: recorded === null ? '' : dateFormat(i18n.language).format(recorded),
              })}
            </Statement>
          ) : (
            <ReadStatement recording={recording} place={place} busy={busy} />
          )}
          {question('revoke')}
          {Boolean(is_locked) && (
            <Statement
              title={t('voice_profile.locked')}
              action={{ disabled: held, onClick: () => setAsked('unlock'), children: t('voice_profile.unlock') }}
            >
              {t('voice_profile.locked_explain')}
            </Statement>
          )}
          {question('unlock')}
          {(busy || recording.isCleaning) && (
            <output className="text-xs text-muted-foreground">{t('preferences.loading')}</output>
          )}
        </div>
      </div>
    </DisclosureSection>
  );
}

interface ReadStatementProps {
  recording: RecordingHandle;
  place: RecordingPlace;
  busy: boolean;
}

/** The owner reads a sentence aloud. What they have read and isn't saved yet comes before another try. */
function ReadStatement({ recording, place, busy }: ReadStatementProps) {
  const { t } = useTranslation();
  const { isRecording, isStarting, isCleaning, seconds, start, stop } = recording;
  const unfinished = useUnfinishedSeconds(place);
  // Decides between the button's two idle forms. With 7 unfinished seconds it offers to save and
  // shows 7, without any it offers to record; both call `start`. While a recording runs, the same
  // button stops it and shows the whole seconds so far: 3.8 appears as 3.
  const waits = unfinished > 0;
  const button = useRef<HTMLButtonElement>(null);
  // The discard button goes away once nothing is unfinished, so the focus moves to the main
  // button, which stays.
  const discard = () => {
    forgetUnfinished(place);
    button.current?.focus();
  };
  return (
    <div className="grid justify-items-start gap-2.5">
      <p className="text-muted-foreground">{t('voice_profile.consent_explain')}</p>
      <blockquote className="border-s-2 ps-3 text-base">{t('voice_profile.consent_statement')}</blockquote>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <Button
          ref={button}
          variant="outline"
          disabled={busy || isStarting || isCleaning}
          focusableWhenDisabled
          aria-busy={isStarting || isCleaning}
          onClick={isRecording ? stop : start}
        >
          {isRecording ? (
            <Square aria-hidden className="solid" />
          ) : waits ? (
            <AudioWaveform aria-hidden />
          ) : (
            <Mic aria-hidden />
          )}
          {t(`voice_profile.consent_${isRecording ? 'stop' : waits ? 'save' : 'record'}`)}
          {(isRecording || waits) && (
            <span aria-hidden={isRecording} className="font-normal tabular-nums">
              {t('clone.duration_seconds', { seconds: isRecording ? Math.floor(seconds) : unfinished })}
            </span>
          )}
        </Button>
        {waits ? (
          <Button variant="ghost" className="text-muted-foreground hover:text-foreground" onClick={discard}>
            {t('recording.discard')}
          </Button>
        ) : (
          <RecordingInputs compact recording={recording} disabled={busy} />
        )}
        <RecordingStatus recording={recording} />
      </div>
    </div>
  );
}
