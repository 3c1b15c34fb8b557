/*
 * Speaks a typed sentence with a saved voice, plays the result and offers to lock the voice to it.
 * A press hands the text to a mutation, which takes the synthesis slot, generates with the
 * profile's saved values and gives the slot back however the run ends. The mutation's state drives
 * the view: a pending run disables the controls, its data feed the player and the lock offer, and
 * an error becomes either a quiet line or a full failure notice. A run that finds the slot taken
 * is refused, not queued.
 */
import { useMutation } from '@tanstack/react-query';
import { Play } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { EngineNotice } from '#page/components/models/engine-notice.tsx';
import { FailureAction } from '#page/components/failure/failure-action.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { LockVoice } from '#page/components/voices/lock-voice.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { DEFAULT_CLONE_SETTINGS } from '#page/lib/clone-settings.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { failureTopicOf } from '#page/lib/failure/catalogue.ts';
import { apiFailureGuidance } from '#page/lib/failure/public-failure.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { toast } from '#page/lib/toast.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { generateClone } from '../generation/generate-clone.ts';
import { announceDroppedSpeech } from '../generation/result-notices.ts';

/** Another take is being made: that is no failure of this one. */
class Occupied extends Error {}

function useTestTake({ id, language, instruct, seed }: VoiceProfile) {
  const { activeTts } = useEngines();
  // Holds the controller of the latest run, so that the cleanup below can reach a request that
  // began long after the mount.
  const left = useRef<AbortController>(undefined);
  // The empty dependency list leaves this to the unmount: it reads the ref at that moment and
  // aborts the latest take, or does nothing if there was none.
  useEffect(() => () => left.current?.abort(), []);
  return useMutation({
    mutationFn: async (text: string) => {
      // Asked for outside the try: a refused run never reaches the finally, and so can't release a
      // slot that another take holds.
      const release = acquireSynthesis();
      if (!release) throw new Occupied(tr('tts_errors.generation_in_progress'));
      // Each run needs its own controller, since an aborted one stays aborted and would stop the
      // next request at once.
      left.current = new AbortController();
      try {
        // The await matters: with a bare return the finally would free the slot while the
        // generation still runs. An empty language becomes 'Auto'; a null seed becomes undefined,
        // but a seed of 0 is kept, as ?? replaces only null and undefined.
        return await generateClone(
          {
            ...DEFAULT_CLONE_SETTINGS,
            text,
            profileId: id,
            language: language || 'Auto',
            instruct: instruct ?? '',
            instructVocabulary: activeTts?.instruct_vocabulary,
            seed: seed ?? undefined,
          },
          { signal: left.current.signal },
        );
      } finally {
        release();
      }
    },
    onSuccess: ({ dropped }) => {
      announceDroppedSpeech(dropped);
      toast.success(tr('tts.generationComplete'), { id: 'take-ready' });
      // Both cached answers may lack the new take. Nothing is returned from here, so the mutation
      // ends without waiting for the refetch.
      for (const queryKey of [queryKeys.history, queryKeys.profileUsage(id)])
        void queryClient.invalidateQueries({ queryKey });
    },
  });
}

interface ProfilePreviewProps {
  profile: VoiceProfile;
  /** The voice is being edited: it speaks as it was saved last. */
  unsaved: boolean;
}

/** Has a saved voice say a sentence, and can keep it sounding as it did. Mount it anew for each voice. */
export function ProfilePreview({ profile, unsaved }: ProfilePreviewProps) {
  const { t } = useTranslation();
  // Null means that nothing stands in the way. Any other value disables the button, and the three
  // that are compared below each bring their own notice.
  const blocker = useTtsReadiness(profile.kind === 'clone' ? 'clone' : 'tts');
  // The initializer runs once, so the sample sentence neither overwrites what was typed nor
  // changes with the language later.
  const [phrase, setPhrase] = useState(() => t('voice_profile.test_text'));
  const take = useTestTake(profile);
  const sound = useObjectUrl(take.data?.blob);
  // A new run clears the data and the error of the former one, so the old player, lock offer and
  // message don't stand beside a pending take.
  const { data, error, isPending: busy } = take;
  // A phrase of blanks alone keeps the button disabled, though the text is sent untrimmed.
  // Occupied is tested first because it is an error as well and would otherwise get the full
  // notice. The abort at unmount has no view left to report to, so an abort error that does show
  // here is told as a timeout. A take without an id can be heard but not locked.
  return (
    <DisclosureSection title={t('voice_profile.try_voice')} open>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-3">
        <Field disabled={busy}>
          <FieldLabel className="sr-only">{t('voice_profile.test_phrase')}</FieldLabel>
          <FieldTextarea
            dir="auto"
            rows={3}
            className="text-base"
            placeholder={t('voice_profile.test_placeholder')}
            value={phrase}
            onValueChange={setPhrase}
          />
        </Field>
        {blocker === 'engine' && <EngineNotice compact />}
        {blocker === 'loading' && <output className="text-muted-foreground">{t('preferences.loading')}</output>}
        {blocker === 'cloning' && <p className="text-muted-foreground">{t('convert.cloning_required')}</p>}
        {unsaved && <p className="text-muted-foreground">{t('voice_profile.unsaved_left_out')}</p>}
        <Button
          variant="outline"
          className="justify-self-start"
          disabled={busy || blocker !== null || !phrase.trim()}
          aria-busy={busy}
          onClick={() => take.mutate(phrase)}
        >
          {busy ? <Spinner /> : <Play aria-hidden className="solid" />}
          {busy ? t('voice_profile.generating') : t('voice_profile.gen_preview')}
        </Button>
        {error instanceof Occupied ? (
          <p role="alert" className="text-muted-foreground">
            {error.message}
          </p>
        ) : (
          error && (
            <SettingsActionError
              title={apiFailureGuidance(error) ?? t('profileIdentity.generation_failed')}
              detail={isAbortError(error) ? t('tts_errors.timeout') : describeError(error)}
              action={<FailureAction topic={failureTopicOf(error)} />}
            />
          )
        )}
        {data && sound && (
          <WaveformPlayer key={sound} autoPlay src={sound} source={`profile-preview-${profile.id}`} height={36} />
        )}
        {data?.id && (
          <LockVoice key={data.id} voice={profile} take={{ id: data.id, seed: data.seed }} disabled={busy} />
        )}
      </div>
    </DisclosureSection>
  );
}
