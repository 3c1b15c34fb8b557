import { useMutation } from '@tanstack/react-query';
import { Mic, Square } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { RecordingInputs } from '#page/components/recording/recording-inputs.tsx';
import { RecordingStatus } from '#page/components/recording/recording-status.tsx';
import { useRecording, type RecordingHandle } from '#page/components/recording/use-recording.ts';
import { Button } from '#page/components/ui/button.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { dateFormat } from '#page/lib/format/formatters.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { toast } from '#page/lib/toast.ts';
import { recordConsent, revokeConsent, unlockProfile } from '#page/lib/voices/profile-requests.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { Statement } from './statement.tsx';
import { SyncConsent } from './sync-consent.tsx';

const CHANGES = {
  record: { done: 'voice_profile.consent_saved', failed: 'voice_profile.consent_failed' },
  revoke: { done: 'voice_profile.consent_revoked', failed: 'voice_profile.consent_failed' },
  unlock: { done: 'voice_profile.unlocked', failed: 'voice_profile.unlock_failed' },
} as const;

type Change = { kind: 'revoke' | 'unlock' } | { kind: 'record'; recording: File };

function useConsentChange({ id }: VoiceProfile, onDone: () => void) {
  const left = useRef<AbortController>(undefined);
  useEffect(() => () => left.current?.abort(), []);
  return useMutation({
    mutationFn: (change: Change) => {
      left.current = new AbortController();
      const { signal } = left.current;
      if (change.kind === 'record')
        return recordConsent(id, change.recording, tr('voice_profile.consent_statement'), signal);
      return change.kind === 'revoke' ? revokeConsent(id, signal) : unlockProfile(id, signal);
    },
    onSuccess: (_, { kind }) => {
      toast.success(tr(CHANGES[kind].done));
      onDone();
      return queryClient.invalidateQueries({ queryKey: queryKeys.profiles });
    },
  });
}

/** What a voice may be used for, and whether it keeps its sound. Mount it anew for each voice. */
export function ProfileConsent({ profile }: { profile: VoiceProfile }) {
  const { t, i18n } = useTranslation();
  const [asked, setAsked] = useState<'revoke' | 'unlock' | null>(null);
  const change = useConsentChange(profile, () => setAsked(null));
  const recording = useRecording(async (file) => {
    // What became of it shows here.
    if (!change.isPending) await change.mutateAsync({ kind: 'record', recording: file }).catch(() => undefined);
    return 'told' as const;
  }, false);
  const { verified_own_voice, consent_recorded_at, is_locked } = profile;
  const busy = change.isPending;
  const held = busy || recording.isRecording || recording.isStarting || recording.isCleaning;
  const recorded = stampToMs(consent_recorded_at || null);
  const ask = (kind: 'revoke' | 'unlock') => {
    change.reset();
    setAsked(kind);
  };
  const question = (kind: 'revoke' | 'unlock') =>
    asked === kind && (
      <QuestionInPlace
        question={t(kind === 'unlock' ? 'voice_profile.unlock_confirm' : 'voice_profile.consent_revoke_confirm')}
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
        {verified_own_voice ? (
          <Statement
            title={t('voice_profile.verified')}
            action={{ disabled: held, onClick: () => ask('revoke'), children: t('voice_profile.consent_revoke') }}
          >
            {t('voice_profile.consent_verified_explain', {
              date: recorded === null ? '' : dateFormat(i18n.language).format(recorded),
            })}
          </Statement>
        ) : (
          <ReadStatement recording={recording} busy={busy} />
        )}
        {question('revoke')}
        {Boolean(is_locked) && (
          <Statement
            title={t('voice_profile.locked')}
            action={{ disabled: held, onClick: () => ask('unlock'), children: t('voice_profile.unlock') }}
          >
            {t('voice_profile.locked_explain')}
          </Statement>
        )}
        {question('unlock')}
        {(busy || recording.isCleaning) && (
          <output className="text-xs text-muted-foreground">{t('preferences.loading')}</output>
        )}
        {change.isError && (
          <p role="alert" className="text-xs text-destructive-foreground">
            {t(CHANGES[change.variables.kind].failed, { message: describeError(change.error) })}
          </p>
        )}
      </div>
    </DisclosureSection>
  );
}

/** The owner reads a sentence aloud. */
function ReadStatement({ recording, busy }: { recording: RecordingHandle; busy: boolean }) {
  const { t } = useTranslation();
  const { isRecording, isStarting, isCleaning, seconds, start, stop } = recording;
  return (
    <div className="grid justify-items-start gap-2.5">
      <p className="text-muted-foreground">{t('voice_profile.consent_explain')}</p>
      <blockquote className="border-s-2 ps-3 text-base">{t('voice_profile.consent_statement')}</blockquote>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <Button
          variant="outline"
          disabled={busy || isStarting || isCleaning}
          focusableWhenDisabled
          aria-busy={isStarting || isCleaning}
          onClick={isRecording ? stop : start}
        >
          {isRecording ? <Square aria-hidden className="solid" /> : <Mic aria-hidden />}
          {isRecording ? t('voice_profile.consent_stop') : t('voice_profile.consent_record')}
          {isRecording && (
            <span aria-hidden className="font-mono text-xs tabular-nums">
              {Math.floor(seconds)}s
            </span>
          )}
        </Button>
        <RecordingInputs compact recording={recording} disabled={busy} />
        <RecordingStatus recording={recording} />
      </div>
    </div>
  );
}
