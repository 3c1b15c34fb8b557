/*
 * Saves the current draft as a named profile and then links the draft to it. The draft is read
 * once at the start, sent, and compared with the draft as it stands when the answer arrives,
 * because designing can go on in the meantime. The action hook supplies the busy state and the
 * failure that the form shows.
 */
import type { FormEvent } from 'react';
import { DisabledReason, firstReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cloneSettingsStore, setCloneSetting } from '#page/lib/clone-settings.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { useDraft } from '#page/lib/storage/use-draft.ts';
import { toast } from '#page/lib/toast.ts';
import { sameAttrs, type DesignDraft } from '#page/lib/voices/design-draft.ts';
import { changeDesignDraft, readDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { addDesignProfile } from '#page/lib/voices/profiles.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';

/**
 * Compares what makes up the voice and leaves the script out. Somebody who only goes on writing
 * while the profile is being saved thus still gets the link, whereas a new seed, description or
 * detail prevents it.
 */
const sameVoice = (one: DesignDraft, other: DesignDraft) =>
  one.seed === other.seed && one.description === other.description && sameAttrs(one.attrs, other.attrs);

/** Keeps the voice as it is now. */
export function SaveDesign({ describing }: { describing: boolean }) {
  const { t } = useTranslation();
  const isGenerating = useIsGenerating();
  const {
    texts: { name },
    set,
    forget,
  } = useDraft('new-design', '');
  const { run, busy: saving, failure } = useOneAction();
  const named = name.trim() !== '';

  async function save() {
    // This copy is used twice, for the request and for the comparison after it. Reading the draft
    // anew after the wait would compare it with itself.
    const saved = readDesignDraft();
    // If this fails, nothing below runs: the draft stays unlinked and the typed name stays in the
    // field for another attempt.
    const { id, language } = await addDesignProfile(saved, name.trim(), cloneSettingsStore.getState().language);
    // Whoever went on designing meanwhile has another voice by now.
    changeDesignDraft((draft) => (sameVoice(draft, saved) ? { ...draft, profileId: id } : draft));
    // The language goes by the profile that came back, not by the one sent along; a profile
    // without a language sets 'Auto'.
    setCloneSetting('language', language || 'Auto');
    forget();
    set({ name: '' });
    toast.success(t('clone.saved_profile'));
  }
  function submit(event: FormEvent) {
    // Without this, the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (named && !describing && !isGenerating) void run(save);
  }

  // A running take is named ahead of a missing name. Saving and a pending reading also disable the
  // button, but they aren't in this list and so give no reason.
  const reason = firstReason([
    [isGenerating, t('disabledReason.generating')],
    [!named, t('disabledReason.name_required')],
  ]);
  return (
    <form className="grid gap-2 px-2 py-1" onSubmit={submit}>
      <div className="flex gap-2">
        <Input
          dir="auto"
          aria-label={t('clone.profile_name')}
          placeholder={`${t('clone.profile_name')}…`}
          value={name}
          onValueChange={(text) => set({ name: text })}
        />
        <DisabledReason reason={reason}>
          {(reasonId) => (
            <Button
              type="submit"
              variant="outline"
              disabled={reason !== null || saving || describing}
              aria-busy={saving}
              aria-describedby={reasonId}
            >
              {saving && <Spinner />}
              {t('clone.save_as_profile')}
            </Button>
          )}
        </DisabledReason>
      </div>
      {failure && (
        <p role="alert" className="text-xs text-destructive-foreground">
          {t('clone.save_failed', { message: failure.reason })}
        </p>
      )}
    </form>
  );
}
