/*
 * Shows a voice's reference clip and lets that of a clone be exchanged, without saving anything
 * itself. The parent owns the new clip and the transcript; the state here is the former
 * transcript, and its presence also means that an exchange is under way. Accepting a file hands it
 * up together with that transcript and empties the text, while keeping the old clip hands the text
 * back and drops the file. As the former transcript travels inside the replacement, a new mount
 * can carry on from it.
 */
import { useRef, useState } from 'react';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { profileAudioUrl } from '#page/lib/api/sound-addresses.ts';
import { PreviewButton } from '#page/components/voices/preview-button.tsx';
import { useUnfinishedSeconds, type RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import type { FormTexts } from '#page/lib/storage/forms.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { ReferenceUsageNote } from '#page/components/voices/reference-usage-note.tsx';
import { ReferenceSourcePicker } from '#page/components/voices/reference-source-picker.tsx';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { figure } from '#page/lib/format/figure.ts';

/**
 * Shared by the players of the old and the new clip, so that the swap doesn't change their height.
 */
const WAVE_HEIGHT = 44;

/**
 * Taken from the stored form's own type, so that what is handed up here fits what the draft keeps.
 * Null stands for no new clip.
 */
type Replacement = FormTexts<'edited-voice-clip'>['replacement'];

interface ReplaceClipProps {
  profile: VoiceProfile;
  /** The clip that will take the present one's place. */
  replacement: Replacement;
  disabled: boolean;
  /**
   * Once a replacement is accepted, this is the text for the new clip; the old one is in
   * formerTranscript.
   */
  transcript: string;
  onTranscript: (text: string) => void;
  onReplace: (next: Replacement) => void;
}

/** A voice's clip, and the way to another. The old transcript goes with the old clip, and comes back with it. */
export function ReplaceClip({ profile, replacement, disabled, transcript, onTranscript, onReplace }: ReplaceClipProps) {
  const { t } = useTranslation();
  const { id, kind, audio_url, verified_own_voice, consent_attested_at, is_locked } = profile;
  const ttsBlocker = useTtsReadiness();
  /** A designed voice speaks its sample when it is first asked to. */
  const unheard = !profile.ref_audio_path && !profile.locked_audio_path;
  // The voice's id is part of the draft's name, so a recording begun for one voice doesn't turn up
  // under another.
  const place: RecordingPlace = { draft: `recorded-replacement/${id}`, onRequest: true };
  // Matters only at the mount, for the initial state below: a replacement's former transcript
  // wins; otherwise an unfinished recording opens the picker again with the present transcript set
  // aside; otherwise null leaves it closed.
  const waits = useUnfinishedSeconds(place) > 0;
  /** The transcript as it was; set while another clip is being chosen or is chosen. */
  const [before, setBefore] = useState(replacement?.formerTranscript ?? (waits ? transcript : null));
  // Compared with null and not tested for truth, because a voice without a transcript sets ''
  // aside, and that is an exchange under way, too.
  const replacing = before !== null;
  const newUrl = useObjectUrl(replacement?.file);
  const section = useRef<HTMLElement>(null);
  // Takes the focus when the picker disappears with the focused button in it. Its tabIndex of -1
  // allows this from code without making it a tab stop.
  const heading = useRef<HTMLHeadingElement>(null);

  // Takes the exchange back. With 'Hello' set aside, the parent gets 'Hello' as the transcript and
  // null as the clip, and the picker closes. The button calls this only while replacing, so the
  // fallback to '' is never needed there.
  const keep = () => {
    onTranscript(before ?? '');
    onReplace(null);
    setBefore(null);
  };
  // The old clip stays in view while another is being chosen and gives way only to an accepted
  // one. The player keys follow the sound's address, so another sound gets a fresh player. The
  // hints are wrapped in Boolean because React would draw a bare 0 in front of && as text.
  return (
    <section ref={section} aria-label={t('clone.reference_audio')} className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <div className="flex items-center justify-between gap-2">
        <h3 ref={heading} tabIndex={-1} className="font-medium">
          {t('clone.reference_audio')}
        </h3>
        {kind === 'clone' && (
          <Button
            variant="ghost"
            size="sm"
            className="flush-end text-muted-foreground hover:text-foreground"
            disabled={disabled}
            onClick={replacing ? keep : () => setBefore(transcript)}
          >
            {replacing ? t('clone.keep_reference') : t('clone.replace_reference')}
          </Button>
        )}
      </div>
      {replacement ? (
        <>
          <p className="flex flex-wrap gap-x-2 wrap-anywhere">
            {t('clone.new_reference', { name: replacement.file.name })}
            {replacement.durationSeconds !== null && (
              <span className="text-muted-foreground tabular-nums">
                {t('clone.duration_seconds', { seconds: figure(replacement.durationSeconds, 1) })}
              </span>
            )}
          </p>
          <ReferenceUsageNote durationSeconds={replacement.durationSeconds} />
          {newUrl && (
            <WaveformPlayer
              key={newUrl}
              compact
              src={newUrl}
              source={`profile-editor-replacement-${id}`}
              height={WAVE_HEIGHT}
            />
          )}
        </>
      ) : unheard ? (
        <div className="flex h-11 items-center">
          <PreviewButton wave profile={profile} ttsBlocker={ttsBlocker} disabledLabel={t('engines.none_ready_title')} />
        </div>
      ) : (
        <WaveformPlayer
          key={audio_url ?? id}
          compact
          src={profileAudioUrl(id, audio_url)}
          source={`profile-editor-${id}`}
          height={WAVE_HEIGHT}
        />
      )}
      {replacing && (
        <p className="text-xs text-muted-foreground">
          {t('clone.replace_reference_hint')}
          {Boolean(verified_own_voice) && ` ${t('clone.replace_reference_consent')}`}
          {Boolean(consent_attested_at) && ` ${t('clone.replace_reference_attested')}`}
          {Boolean(is_locked) && ` ${t('clone.replace_reference_lock')}`}
        </p>
      )}
      {before !== null && !replacement && (
        <ReferenceSourcePicker
          place={place}
          onAccept={(file, durationSeconds) => {
            // The button that brought it goes.
            if (section.current?.contains(document.activeElement)) heading.current?.focus();
            onReplace({ file, durationSeconds, formerTranscript: before });
            // Cleared only now that a file is accepted: opening the picker alone leaves the words
            // as they are.
            onTranscript('');
          }}
        />
      )}
    </section>
  );
}
