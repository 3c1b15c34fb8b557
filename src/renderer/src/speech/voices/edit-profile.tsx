import { useMutation } from '@tanstack/react-query';
import { Lock, ShieldCheck } from 'lucide-react';
import { useState, type FormEvent } from 'react';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldError, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';
import { useDraft } from '#page/lib/storage/use-draft.ts';
import { updateProfile, type ProfileDetails, type VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { useReplaceProfileAudio } from '#page/lib/voices/profiles.ts';
import { useDeleteProfile } from '#page/components/voices/profile-changes.ts';
import { ProfileImageEditor } from '#page/components/voices/profile-image-editor.tsx';
import { PersonaExport } from './persona-export.tsx';
import { ProfileConsent } from './profile-consent.tsx';
import { ProfilePreview } from './profile-preview.tsx';
import { ReplaceClip, type Replacement } from './replace-clip.tsx';

const detailsOf = ({ name, language, ref_text, instruct }: VoiceProfile) => ({
  name,
  language: language || 'Auto',
  ref_text: ref_text ?? '',
  instruct: instruct ?? '',
});

/** The composer follows a change of the voice that it speaks with. */
function adopt({ id, language, ref_text, instruct }: VoiceProfile): void {
  if (cloneSettingsStore.getState().selectedProfileId !== id) return;
  patchCloneSettings({ language: language || 'Auto', refText: ref_text ?? '', instruct: instruct ?? '' });
}

interface EditProfileProps {
  profile: VoiceProfile;
  onDone: () => void;
}

/** Everything that can be changed about a saved voice. Mount it anew for each voice. */
export function EditProfile({ profile, onDone }: EditProfileProps) {
  const { t } = useTranslation();
  const { texts: details, set, forget } = useDraft('edited-voice', profile.id, () => detailsOf(profile));
  // By itself, so that a letter typed doesn't store the clip again.
  const clip = useDraft('edited-voice-clip', profile.id, () => ({ replacement: null as Replacement | null }));
  const { replacement } = clip.texts;
  const forgetChanges = () => {
    forget();
    clip.forget();
  };
  const remove = useDeleteProfile();
  const replace = useReplaceProfileAudio();
  const save = useMutation({
    mutationFn: (values: ProfileDetails) =>
      replacement
        ? replace.mutateAsync({
            id: profile.id,
            refAudio: replacement.file,
            refText: values.ref_text,
            fields: { name: values.name, language: values.language, instruct: values.instruct },
          })
        : updateProfile(profile.id, values),
    onSuccess: (changed) => {
      adopt(changed);
      forgetChanges();
      return queryClient.invalidateQueries({ queryKey: queryKeys.profiles });
    },
  });
  const busy = save.isPending || remove.isPending;
  const nameMissing = !details.name.trim();
  const saved = detailsOf(profile);
  const unsaved =
    replacement !== null || Object.entries(saved).some(([key, value]) => details[key as keyof typeof saved] !== value);

  const giveUp = () => {
    forgetChanges();
    onDone();
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!busy && !nameMissing) save.mutate(details, { onSuccess: onDone });
  };
  return (
    <form className="flex min-h-full flex-col gap-5" onSubmit={submit}>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-x-7 gap-y-5 *:col-span-full @min-[620px]/pane:grid-cols-[repeat(2,minmax(0,1fr))]">
        <ProfileImageEditor large profile={{ ...profile, name: details.name }}>
          <Marks profile={profile} />
        </ProfileImageEditor>
        <ReplaceClip
          profile={profile}
          replacement={replacement}
          disabled={busy}
          transcript={details.ref_text}
          onTranscript={(text) => set({ ref_text: text })}
          onReplace={(next) => clip.set({ replacement: next })}
        />
        <div className="col-auto! grid content-start gap-5">
          <Field disabled={busy} invalid={nameMissing}>
            <FieldLabel>{t('clone.profile_name')}</FieldLabel>
            <Input dir="auto" required value={details.name} onValueChange={(name) => set({ name })} />
            {nameMissing && (
              <FieldError match role="alert">
                {t('clone.profile_name_required')}
              </FieldError>
            )}
          </Field>
          <Field disabled={busy}>
            <FieldLabel>{t('clone.transcript')}</FieldLabel>
            <FieldTextarea
              dir="auto"
              rows={3}
              className="resize-y"
              value={details.ref_text}
              onValueChange={(text) => set({ ref_text: text })}
            />
          </Field>
          <Field disabled={busy}>
            <FieldLabel>{t('clone.style')}</FieldLabel>
            <FieldTextarea
              dir="auto"
              rows={3}
              className="resize-y"
              value={details.instruct}
              onValueChange={(text) => set({ instruct: text })}
            />
          </Field>
          <div className="grid justify-items-start gap-1.5">
            <span aria-hidden className="font-medium">
              {t('clone.language')}
            </span>
            <LanguagePicker value={details.language} disabled={busy} onValueChange={(language) => set({ language })} />
          </div>
          <PersonaExport profile={profile} unsaved={unsaved} disabled={busy} />
        </div>
        <div className="col-auto! -mt-5 @min-[620px]/pane:-mt-2.5 @min-[620px]/pane:*:first:border-t-0">
          <ProfilePreview profile={profile} unsaved={unsaved} />
          <ProfileConsent profile={profile} />
        </div>
      </div>
      <Footer
        name={profile.name}
        busy={busy}
        saving={save.isPending}
        incomplete={nameMissing}
        failure={save.isError ? t('clone.save_failed', { message: describeError(save.error) }) : null}
        onCancel={giveUp}
        onDelete={() => remove.mutate(profile.id, { onSuccess: giveUp })}
      />
    </form>
  );
}

function Marks({ profile }: { profile: VoiceProfile }) {
  const { t, i18n } = useTranslation();
  return (
    <div className="flex flex-wrap items-center gap-1.5 text-xs text-muted-foreground">
      {Boolean(profile.verified_own_voice) && (
        <Badge variant="outline">
          <ShieldCheck aria-hidden />
          {t('voice_profile.verified')}
        </Badge>
      )}
      {Boolean(profile.is_locked) && (
        <Badge variant="outline">
          <Lock aria-hidden />
          {t('voice_profile.locked')}
        </Badge>
      )}
      {formatRelative(profile.created_at, i18n.language)}
    </div>
  );
}

interface FooterProps {
  name: string;
  busy: boolean;
  saving: boolean;
  incomplete: boolean;
  /** Why the last try to save failed. */
  failure: string | null;
  onCancel: () => void;
  onDelete: () => void;
}

/** Stays in sight. Deleting asks first, in the place of the other buttons. */
function Footer({ name, busy, saving, incomplete, failure, onCancel, onDelete }: FooterProps) {
  const { t } = useTranslation();
  const [asking, setAsking] = useState(false);
  const foot = usePageFoot();
  const buttons = useFocusOnSuccessor(asking);
  return (
    <div ref={foot} className="sticky -bottom-4 z-10 -mx-4 mt-auto -mb-4 border-t bg-background px-4 py-3">
      {failure && (
        <p role="alert" className="pb-2.5 wrap-anywhere text-destructive-foreground">
          {failure}
        </p>
      )}
      <div {...buttons}>
        {asking ? (
          <QuestionInPlace
            question={t('clone.delete_profile_confirm', { name })}
            confirmLabel={t('common.delete')}
            busy={busy}
            onConfirm={onDelete}
            onCancel={() => setAsking(false)}
          />
        ) : (
          <div className="flex items-center gap-2">
            <Button variant="ghost" className="me-auto flush-start" disabled={busy} onClick={() => setAsking(true)}>
              {t('common.delete')}
            </Button>
            <Button variant="outline" disabled={busy} onClick={onCancel}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" disabled={busy || incomplete} aria-busy={saving}>
              {saving && <Spinner />}
              {saving ? t('preferences.loading') : t('clone.save')}
            </Button>
          </div>
        )}
      </div>
    </div>
  );
}
