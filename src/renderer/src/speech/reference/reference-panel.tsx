/*
 * Shows the voice sample in use, or the source picker when there is none. The selected profile
 * comes from the clone settings and the unsaved clip from the reference store; when both are
 * there, the saved voice wins. `Clip` trims and clears through that store, and the panel draws
 * itself again from what the store then holds. `SaveClip` stands apart from the clip, so its form
 * can stay open while the clip is being trimmed.
 */
import { Pencil, Save } from 'lucide-react';
import { useState } from 'react';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ProfileImageEditor } from '#page/components/voices/profile-image-editor.tsx';
import { ReferenceUsageNote } from '#page/components/voices/reference-usage-note.tsx';
import { ReferenceSourcePicker } from '#page/components/voices/reference-source-picker.tsx';
import { TrimAudio } from '#page/components/voices/trim/trim-audio.tsx';
import { focusUploadZone } from '#page/components/voices/upload-zone.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { announce } from '#page/lib/announce.ts';
import { profileAudioUrl } from '#page/lib/api/sound-addresses.ts';
import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { withoutEnding } from '#page/lib/files/without-ending.ts';
import { useMomentary } from '#page/lib/hooks/use-momentary.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { clearReference, replaceByPart, useReference } from '#page/lib/voices/reference-clip.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { OptionalDetails } from './optional-details.tsx';
import { SaveProfileForm } from './save-profile-form.tsx';
import type { ReferenceTranscript } from './use-reference-transcript.ts';
import { figure } from '#page/lib/format/figure.ts';

interface ReferencePanelProps {
  /**
   * Concerns the unsaved clip only; a saved voice has no save button in either case.
   */
  hideSave?: boolean;
  transcription?: ReferenceTranscript;
  /** Leads to another recording; the clip stays. */
  onRecordAnother?: () => void;
}

/** The voice sample in use: a clip or a saved voice, with its transcript and style. */
export function ReferencePanel({ hideSave = false, transcription, onRecordAnother }: ReferencePanelProps) {
  const selected = useCloneSetting('selectedProfileId');
  const { data: profiles } = useProfiles();
  const { file, id } = useReference();
  // While the profiles load, or if the selected one is no longer among them, this is undefined and
  // the clip or the picker takes its place. The inner `id` is the profile's, not the clip's.
  const voice = profiles?.find(({ id }) => id === selected);
  if (!voice && !file) return <ReferenceSourcePicker />;
  // The clip's id is the key of both `Clip` and `SaveClip`, so another clip mounts them afresh,
  // without the old trimming, question or open form. They are siblings, and the added ` clip`
  // keeps their keys apart.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-5">
      {voice ? (
        <SavedVoice voice={voice} />
      ) : (
        file && <Clip key={`${id} clip`} file={file} onRecordAnother={onRecordAnother} />
      )}
      <OptionalDetails transcription={transcription} />
      {!voice && file && !hideSave && (
        <SaveClip key={id} id={id} file={file} transcribing={transcription?.state === 'busy'} />
      )}
    </div>
  );
}

/**
 * The player is left out for a voice without `ref_audio_path`. The edit button sets the voice to
 * edit and clears `panel` in one change of the workspace.
 */
function SavedVoice({ voice }: { voice: VoiceProfile }) {
  const { t } = useTranslation();
  const { id, audio_url, ref_audio_path } = voice;
  return (
    <>
      <ProfileImageEditor profile={voice} />
      {ref_audio_path && (
        <WaveformPlayer
          // A replaced clip is another sound under the same name.
          key={audio_url ?? id}
          src={profileAudioUrl(id, audio_url)}
          source="profile-reference"
          height={56}
        />
      )}
      <Button
        variant="outline"
        className="justify-self-start"
        onClick={() => setWorkspace({ editingProfileId: id, panel: null })}
      >
        <Pencil aria-hidden />
        {t('clone.edit_voice')}
      </Button>
    </>
  );
}

/**
 * Has two faces: the card with the player, and the trimmer that takes its whole place. It takes
 * the length, the address and whether the clip was recorded from the store, and only the file from
 * its parent.
 */
function Clip({ file, onRecordAnother }: { file: File; onRecordAnother: (() => void) | undefined }) {
  const { t } = useTranslation();
  const { durationSeconds, objectUrl, recorded } = useReference();
  const [asking, ask] = useMomentary(false);
  const [trimming, setTrimming] = useState(false);
  // The message for a part that couldn't be taken, shown inside the trimmer.
  const [refusal, setRefusal] = useState<string>();
  async function takePart(part: File) {
    // Success closes the trimmer. Otherwise it stays open with `unreadable` as its error, so
    // another part can be tried; a later success sets the message back to whatever `unreadable`
    // then holds.
    const { ok, unreadable } = await replaceByPart(part);
    setRefusal(unreadable);
    setTrimming(!ok);
  }
  // Clearing takes this card away together with the button that was pressed. The focus is
  // therefore sent to the upload zone, or keyboard users would lose their place, and the
  // announcement tells screen readers what happened.
  const remove = () => {
    clearReference();
    announce(t('clone.cleared'));
    focusUploadZone();
  };
  // Stands below the hooks, which must run in the same order whichever face is drawn.
  if (trimming)
    return (
      <TrimAudio
        src={file}
        name={withoutEnding(file.name)}
        saveError={refusal ?? null}
        onSave={(part) => void takePart(part)}
        onCancel={() => {
          // Without this, the old message would still be there when the trimmer is opened again.
          setRefusal(undefined);
          setTrimming(false);
        }}
      />
    );
  // A recorded clip is asked about before it is cleared, any other goes at once; both ways end in
  // `remove`. The length is tested against null, so a length of 0 is still shown.
  return (
    <section
      aria-label={t('clone.reference_audio')}
      className="grid grid-cols-[minmax(0,1fr)] gap-3 rounded-lg border bg-card px-4 pt-3 pb-4"
    >
      <div className="flex flex-wrap items-center justify-end gap-x-2">
        <span className="flex flex-[1_1_10rem] gap-2">
          <span dir="auto" className="truncate font-medium" title={file.name}>
            {file.name}
          </span>
          {durationSeconds !== null && (
            <span className="shrink-0 text-muted-foreground tabular-nums">
              {t('clone.duration_seconds', { seconds: figure(durationSeconds, 1) })}
            </span>
          )}
        </span>
        {onRecordAnother && (
          <Button
            variant="ghost"
            size="sm"
            className="text-muted-foreground hover:text-foreground"
            onClick={onRecordAnother}
          >
            {t('cloneFlow.record_another')}
          </Button>
        )}
        <Button
          variant="ghost"
          size="sm"
          className="text-muted-foreground hover:text-foreground"
          onClick={() => setTrimming(true)}
        >
          {t('gallery.trim')}
        </Button>
        <Button
          variant="ghost"
          size="sm"
          className="flush-end text-muted-foreground hover:text-foreground"
          onClick={() => (recorded ? ask(true) : remove())}
        >
          {t('clone.clear')}
        </Button>
      </div>
      {asking && (
        <QuestionInPlace
          question={t('clone.clear_recorded')}
          confirmLabel={t('common.delete')}
          onConfirm={remove}
          onCancel={() => ask(false)}
        />
      )}
      {objectUrl && <WaveformPlayer key={objectUrl} compact src={objectUrl} source="clone-reference" height={36} />}
      <ReferenceUsageNote durationSeconds={durationSeconds} />
    </section>
  );
}

/**
 * The form takes the place of the button until `onDone`. `id` goes to it as `subject`, under which
 * its drafts are kept, so what was entered is there again when the form is reopened for the same
 * clip. `transcribing` is passed on live, as the form holds back saving until the transcript is
 * done.
 */
function SaveClip({ id, file, transcribing }: { id: string | undefined; file: File; transcribing: boolean }) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  if (open)
    return <SaveProfileForm subject={id} file={file} transcribing={transcribing} onDone={() => setOpen(false)} />;
  return (
    <Button variant="outline" className="justify-self-start" onClick={() => setOpen(true)}>
      <Save aria-hidden />
      {t('clone.save_as_profile')}
    </Button>
  );
}
