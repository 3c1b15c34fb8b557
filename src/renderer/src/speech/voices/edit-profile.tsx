/*
 * Edits a saved voice through a form that holds only the differences from the saved record.
 * Changed texts and a replacement clip are kept in two drafts under the voice's id, and what the
 * fields show is worked out on each render from the saved record, the clip and those changes.
 * Saving reads the record afresh, lays the changes over it, hands the result to the composers,
 * clears the drafts and has the list of voices loaded again. Cancelling or deleting clears the
 * drafts as well. If the voice is deleted meanwhile, the form gives way to the texts that were not
 * saved.
 */
import { useMutation } from '@tanstack/react-query';
import { Lock, ShieldCheck } from 'lucide-react';
import { useState, type ComponentProps, type FormEvent } from 'react';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldError, FieldHint, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { usePageFoot } from '#page/lib/layout/use-page-foot.ts';
import { useDraft } from '#page/lib/storage/use-draft.ts';
import { followDesignProfile } from '#page/lib/voices/design-draft-store.ts';
import { listProfiles, updateProfile } from '#page/lib/voices/profile-requests.ts';
import { useReplaceProfileAudio } from '#page/lib/voices/profiles.ts';
import { useDeleteProfile } from '#page/components/voices/profile-changes.ts';
import { ProfileImageEditor } from '#page/components/voices/profile-image-editor.tsx';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { DeletedProfile } from './deleted-profile.tsx';
import { PersonaExport } from './persona-export.tsx';
import { ProfileConsent } from './profile-consent.tsx';
import { ProfilePreview } from './profile-preview.tsx';
import { ProfileUsagePanel } from './profile-usage.tsx';
import { ReplaceClip } from './replace-clip.tsx';
import { useDeletionQuestion } from './use-voice-usage.ts';

/**
 * Brings the record into the form that the fields use. A missing transcript or style becomes ''
 * and a missing language 'Auto', so an untouched field compares equal to the saved value and
 * doesn't count as a change.
 */
const detailsOf = ({ name, language, ref_text, instruct }: VoiceProfile) => ({
  name,
  language: language || 'Auto',
  ref_text: ref_text ?? '',
  instruct: instruct ?? '',
});

type Details = ReturnType<typeof detailsOf>;

/**
 * Keeps the entries of `details` that are not the same as in `before`. With 'Ann' saved, { name:
 * 'Bea', language: 'Auto' } gives { name: 'Bea' } as long as the saved language is 'Auto' too. An
 * empty result means that there is nothing to save.
 */
const differences = (before: Details, details: Partial<Details>): Partial<Details> =>
  Object.fromEntries(Object.entries(details).filter(([key, value]) => before[key as keyof Details] !== value));

/** The composers follow a change of the voice that they speak with. */
function adopt(profile: VoiceProfile): void {
  // This comes before the check below, so the design side hears of every saved voice, while the
  // clone settings change only if this voice is the one selected there.
  followDesignProfile(profile);
  const { id, language, ref_text, instruct } = profile;
  // Read when the save has finished, not when it began: by then another voice may have been
  // chosen, and its language, transcript and style must not be overwritten.
  if (cloneSettingsStore.getState().selectedProfileId !== id) return;
  patchCloneSettings({ language: language || 'Auto', refText: ref_text ?? '', instruct: instruct ?? '' });
}

interface EditProfileProps {
  profile: VoiceProfile;
  /** It was deleted while it was being edited: `profile` is what it was last. */
  deleted?: boolean;
  /**
   * Called after a successful save or deletion, on cancelling, and when the notice of a deleted
   * voice closes.
   */
  onDone: () => void;
}

/** Everything that can be changed about a saved voice. Mount it anew for each voice. */
export function EditProfile({ profile, deleted = false, onDone }: EditProfileProps) {
  const { t } = useTranslation();
  // Only what was changed here: the rest may be saved elsewhere meanwhile.
  const { texts, set, forget } = useDraft('edited-voice', profile.id);
  // By itself, so that a letter typed doesn't store the clip again.
  const clip = useDraft('edited-voice-clip', profile.id);
  const { replacement } = clip.texts;
  const { activeTts } = useEngines();
  const saved = detailsOf(profile);
  // What is said in the old clip is not said in another one.
  const unchanged = replacement ? { ...saved, ref_text: '' } : saved;
  // Compared again on each render, as `profile` may have been loaded anew. If the draft has the
  // name 'Bea' and the voice has since been saved as 'Bea' elsewhere, that entry no longer counts
  // as a change.
  const changes = differences(unchanged, texts.changes);
  const details = { ...unchanged, ...changes };
  // Lays the patch over the earlier changes and stores what still differs from `before`, so typing
  // the saved value back removes the entry. With a new clip the usual base has a blank transcript.
  // A transcript that comes from `ReplaceClip` is measured against the saved one instead: with
  // 'Hi' saved, an empty text is then stored as a change.
  const edit = (patch: Partial<Details>, before = unchanged) =>
    set({ changes: differences(before, { ...changes, ...patch }) });
  // Both drafts have to go together. A clip left behind would come up again as a replacement, and
  // would blank the transcript in the form.
  const forgetChanges = () => {
    forget();
    clip.forget();
  };
  const remove = useDeleteProfile();
  const replace = useReplaceProfileAudio();
  const isChanged = Object.keys(changes).length > 0;
  const save = useMutation({
    mutationFn: async () => {
      // Whole records are sent, and somebody else may have changed this one since it was shown.
      const now = (await listProfiles()).find(({ id }) => id === profile.id) ?? profile;
      // The order of the spreads decides: the record as it is now, then a blank transcript if
      // there is a new clip, then what was changed here. If the language became 'fr' elsewhere and
      // only the name was changed here to 'Bea', both 'fr' and 'Bea' are sent. A transcript typed
      // for the new clip comes last and so replaces the blank.
      const { ref_text, ...fields } = { ...detailsOf(now), ...(replacement && { ref_text: '' }), ...changes };
      // The texts go along with the new clip in one call, so there is no second request that could
      // fail after the clip has been replaced.
      if (replacement)
        return replace.mutateAsync({ id: profile.id, refAudio: replacement.file, refText: ref_text, fields });
      return updateProfile(profile.id, { ref_text, ...fields });
    },
    // The drafts are cleared only here, so a failed save leaves everything that was entered. The
    // returned promise keeps the mutation pending until the voices have been loaded again, and so
    // the form stays disabled until then. The `onDone` given in `submit` runs after that.
    onSuccess: (changed) => {
      adopt(changed);
      forgetChanges();
      return queryClient.invalidateQueries({ queryKey: queryKeys.profiles });
    },
  });
  const busy = save.isPending || remove.isPending;
  const nameMissing = !details.name.trim();
  // A new clip counts by itself, even when no text was changed.
  const unsaved = replacement !== null || isChanged;

  // For leaving without saving: cancelling, a finished deletion, and closing the notice of a
  // deleted voice. A save doesn't need it, as it clears the drafts itself.
  const giveUp = () => {
    forgetChanges();
    onDone();
  };
  // Without `preventDefault` the browser would submit the form itself and load a page. A name of
  // spaces only passes the input's `required`, so it is checked here too.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!busy && !nameMissing) save.mutate(undefined, { onSuccess: onDone });
  };
  // While a save or a deletion from this form is running, the form stays, even if `deleted` is
  // already set; otherwise the notice could show up during the person's own deletion. Only
  // `changes` is handed on, so texts that were left as saved are not offered for copying.
  if (deleted && !busy) return <DeletedProfile name={profile.name} words={changes} onDone={giveUp} />;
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
          onTranscript={(text) => edit({ ref_text: text }, saved)}
          onReplace={(next) => clip.set({ replacement: next })}
        />
        <div className="col-auto! grid content-start gap-5">
          <Field disabled={busy} invalid={nameMissing}>
            <FieldLabel>{t('clone.profile_name')}</FieldLabel>
            <Input dir="auto" required value={details.name} onValueChange={(name) => edit({ name })} />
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
              onValueChange={(text) => edit({ ref_text: text })}
            />
            <FieldHint>{t('clone.transcript_hint')}</FieldHint>
          </Field>
          <Field disabled={busy}>
            <FieldLabel>{t('clone.style')}</FieldLabel>
            <FieldTextarea
              dir="auto"
              rows={3}
              className="resize-y"
              value={details.instruct}
              placeholder={t(
                activeTts?.instruct_vocabulary === 'freeform' ? 'clone.style_placeholder' : 'clone.tags_placeholder',
              )}
              onValueChange={(text) => edit({ instruct: text })}
            />
          </Field>
          <div className="grid justify-items-start gap-1.5">
            <span aria-hidden className="font-medium">
              {t('clone.language')}
            </span>
            <LanguagePicker value={details.language} disabled={busy} onValueChange={(language) => edit({ language })} />
          </div>
          <PersonaExport profile={profile} unsaved={unsaved} disabled={busy} />
        </div>
        <div className="col-auto! -mt-5 @min-[620px]/pane:-mt-2.5 @min-[620px]/pane:*:first:border-t-0">
          <ProfilePreview profile={profile} unsaved={unsaved} />
          <ProfileConsent profile={profile} />
          <ProfileUsagePanel id={profile.id} />
        </div>
      </div>
      <Footer
        profile={profile}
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

/**
 * `Boolean` matters in these conditions: a flag of 0 would otherwise be rendered as the digit 0.
 */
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
  profile: VoiceProfile;
  /**
   * A save or a deletion is under way: all the buttons are disabled. `saving` is true for the save
   * alone and only changes how its button looks.
   */
  busy: boolean;
  saving: boolean;
  incomplete: boolean;
  /** Why the last try to save failed. */
  failure: string | null;
  onCancel: () => void;
  /**
   * Runs once the question has been confirmed, not on the first press of the delete button.
   */
  onDelete: () => void;
}

/** Stays in sight. Deleting asks first, in the place of the other buttons. */
function Footer({ profile, busy, saving, incomplete, failure, onCancel, onDelete }: FooterProps) {
  const { t } = useTranslation();
  const [asking, setAsking] = useState(false);
  const foot = usePageFoot();
  // The button that was pressed disappears when the question takes its place, and again on the way
  // back, so the focus has to be given to something that is still there.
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
          <DeletionQuestion profile={profile} busy={busy} onConfirm={onDelete} onCancel={() => setAsking(false)} />
        ) : (
          <div className="flex flex-wrap items-center gap-2">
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

type DeletionQuestionProps = Pick<ComponentProps<typeof QuestionInPlace>, 'busy' | 'onConfirm' | 'onCancel'> &
  Pick<FooterProps, 'profile'>;

/** On its own, as every saved book is searched for the voice. */
function DeletionQuestion({ profile, ...props }: DeletionQuestionProps) {
  // `Footer` mounts this only while it is asking, so the hook below, and the search with it,
  // doesn't run for an editor that is merely open.
  const { t } = useTranslation();
  return <QuestionInPlace question={useDeletionQuestion(profile)} confirmLabel={t('common.delete')} {...props} />;
}
