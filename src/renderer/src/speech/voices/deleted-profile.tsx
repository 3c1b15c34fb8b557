/*
 * Lists the name, transcript and style that are left over from an edit, each with a button to copy
 * it. Once no text is left it renders nothing and calls `onDone` by itself, so the caller needn't
 * check for words first.
 */
import { useEffectEvent, useLayoutEffect } from 'react';
import { CopyButton } from '#page/components/copy-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { ProfileDetails } from '#page/lib/voices/profile-requests.ts';

const LABELS = { name: 'clone.profile_name', ref_text: 'clone.transcript', instruct: 'clone.style' } as const;

interface DeletedProfileProps {
  name: string;
  /** What was entered and never saved. */
  words: Partial<ProfileDetails>;
  onDone: () => void;
}

/** Stands in the editor's place once its voice is gone, as long as there are words in it to save. */
export function DeletedProfile({ name, words, onDone }: DeletedProfileProps) {
  const { t } = useTranslation();
  // Blank entries drop out and a changed language is passed over: { name: ' ', ref_text: 'Hi ' }
  // leaves only the transcript, as 'Hi'.
  const left = (['name', 'ref_text', 'instruct'] as const).flatMap((key) => {
    const text = words[key]?.trim();
    return text ? [{ key, text }] : [];
  });
  const isEmpty = left.length === 0;
  const close = useEffectEvent(onDone);
  // A layout effect runs before the browser paints, so an empty panel isn't seen. `close` calls
  // the latest `onDone` without being a dependency, so a new callback from the parent doesn't run
  // this again. The hooks have to stay above the early return.
  useLayoutEffect(() => {
    if (isEmpty) close();
  }, [isEmpty]);
  if (isEmpty) return null;
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-5">
      <p role="alert">{t('clone.edited_voice_deleted', { name })}</p>
      {left.map(({ key, text }) => (
        <section key={key} aria-label={t(LABELS[key])} className="grid grid-cols-[minmax(0,1fr)] gap-1.5">
          <div className="flex items-center justify-between gap-2">
            <h3 className="font-medium">{t(LABELS[key])}</h3>
            <CopyButton text={text} />
          </div>
          <p dir="auto" className="text-page-start wrap-anywhere whitespace-pre-wrap select-text">
            {text}
          </p>
        </section>
      ))}
      <Button variant="outline" className="justify-self-end" onClick={onDone}>
        {t('common.close')}
      </Button>
    </div>
  );
}
