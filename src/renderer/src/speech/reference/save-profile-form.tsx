import { useEffect, useEffectEvent, useId, useRef, useState, type FormEvent } from 'react';
import { Button, mayWrap } from '#page/components/ui/button.tsx';
import { Field, FieldError, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { PortraitSearch } from '#page/components/voices/portrait-search.tsx';
import { useCreateCloneProfile } from '#page/components/voices/profile-changes.ts';
import { ProfilePhoto } from '#page/components/voices/profile-photo.tsx';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { useDraft } from '#page/lib/storage/use-draft.ts';
import { replaceBySaved } from '#page/lib/voices/reference-clip.ts';

/** What describes the clip, where it isn't the composer. */
export interface ClipMetadata {
  refText?: string;
  instruct?: string;
  language?: string;
  seed?: number | null | undefined;
}

interface SaveProfileFormProps {
  /** What is entered is kept for it: the unsaved clip's id, where the new voice takes its place. */
  subject?: string | undefined;
  file: File;
  /** It was given up, or what was saved takes nothing's place. */
  onDone: () => void;
  /** Its transcript is being written: saving waits for it. */
  transcribing?: boolean;
  /** What takes the place of the composer's values. */
  metadata?: ClipMetadata;
  /** The new voice speaks in place of the unsaved clip. */
  selectOnSave?: boolean;
}

/** Saves a clip as a voice, under a name and with a picture. */
export function SaveProfileForm({
  subject = '',
  file,
  onDone,
  transcribing = false,
  metadata,
  selectOnSave = true,
}: SaveProfileFormProps) {
  const { t } = useTranslation();
  const create = useCreateCloneProfile();
  const heading = useId();
  const field = useRef<HTMLInputElement>(null);
  // The second press of a double click comes before the form has been drawn as busy.
  const sending = useRef(false);
  const draft = useDraft('new-voice', subject);
  const { name } = draft.texts;
  // By itself, so that a letter typed doesn't store the picture again.
  const picture = useDraft('new-voice-portrait', subject);
  const { portrait } = picture.texts;
  const [touched, setTouched] = useState(false);
  /** Saving was asked for before the transcript was there. */
  const [waiting, setWaiting] = useState(false);
  const portraitUrl = useObjectUrl(portrait);
  const saving = create.isPending;
  const nameMissing = touched && !name.trim();
  useEffect(() => field.current?.focus(), []);

  const finish = () => {
    draft.forget();
    picture.forget();
    onDone();
  };
  /** As a copy: the browser would keep a picked file by its path only. */
  async function choosePortrait(file: File) {
    const copy = await file.arrayBuffer().catch(() => null);
    picture.set({ portrait: copy ? new File([copy], file.name, { type: file.type }) : file });
  }
  function save() {
    setTouched(true);
    setWaiting(transcribing);
    if (!name.trim()) field.current?.focus();
    else if (!transcribing) void send();
  }
  async function send() {
    if (sending.current) return;
    sending.current = true;
    const { refText, instruct, language } = cloneSettingsStore.getState();
    try {
      const voice = await create.mutateAsync({
        name: name.trim(),
        image: portrait,
        refAudio: file,
        refAudioName: file.name,
        refText,
        instruct,
        language,
        ...metadata,
      });
      if (selectOnSave) replaceBySaved(subject, voice);
      else finish();
    } catch {
      // A notice says why; the form keeps what was entered.
      sending.current = false;
      setWaiting(false);
    }
  }
  const saveAfterTranscript = useEffectEvent(() => {
    if (waiting && name.trim()) void send();
  });
  useEffect(() => {
    if (!transcribing) saveAfterTranscript();
  }, [transcribing]);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    save();
  };

  return (
    <form
      aria-labelledby={heading}
      noValidate
      className="@container/save grid grid-cols-[minmax(0,1fr)] gap-4"
      onSubmit={submit}
    >
      <div>
        <h2 id={heading} className="text-xl font-semibold in-data-[slot=workspace-pane]:text-base">
          {t('clone.save_as_profile')}
        </h2>
        <p className="text-muted-foreground">{t('profileIdentity.save_hint')}</p>
      </div>
      <div className="flex items-start gap-4">
        <ProfilePhoto
          name={name}
          imageUrl={portraitUrl}
          label={t('profileIdentity.upload_image')}
          onFile={(file) => void choosePortrait(file)}
        />
        <div className="grid min-w-0 flex-1 grid-cols-[minmax(0,1fr)] gap-3">
          <Field invalid={nameMissing}>
            <FieldLabel>{t('clone.profile_name')}</FieldLabel>
            <Input
              ref={field}
              dir="auto"
              value={name}
              placeholder={`${t('clone.profile_name')}…`}
              onValueChange={(text) => {
                draft.set({ name: text });
                setTouched(true);
                setWaiting(false);
              }}
              // While its button is disabled, a form isn't submitted.
              onKeyDown={(event) => {
                if (event.key === 'Enter' && transcribing && !event.nativeEvent.isComposing) save();
              }}
            />
            <PortraitSearch
              name={name}
              disabled={saving}
              onSelect={(file) => picture.set({ portrait: file })}
              hint={
                <>
                  {/* In the hint's place, of whatever height: what stands below doesn't move away from a second press. */}
                  <div className="grid *:[grid-area:1/1]">
                    <span className={cn(nameMissing && 'invisible')}>{t('cloneFlow.photo_hint')}</span>
                    {nameMissing && (
                      <FieldError match role="alert">
                        {t('clone.profile_name_required')}
                      </FieldError>
                    )}
                  </div>
                  {portrait && (
                    <Button variant="ghost" size="xs" onClick={() => picture.set({ portrait: null })}>
                      {t('cloneFlow.remove_photo')}
                    </Button>
                  )}
                </>
              }
            />
          </Field>
          <div className="flex flex-wrap gap-2">
            <Button type="submit" disabled={saving || transcribing} aria-busy={saving || transcribing}>
              {(saving || transcribing) && <Spinner />}
              {transcribing
                ? t(waiting ? 'referenceAsr.then_save' : 'referenceAsr.busy')
                : saving
                  ? t('preferences.loading')
                  : t('clone.save')}
            </Button>
            {/* A clip that is used once can still be saved later, with what was entered. */}
            <Button variant="outline" className={mayWrap} disabled={saving} onClick={selectOnSave ? onDone : finish}>
              {selectOnSave ? t('profileIdentity.use_once') : t('common.cancel')}
            </Button>
          </div>
        </div>
      </div>
    </form>
  );
}
