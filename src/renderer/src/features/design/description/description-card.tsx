/*
 * Lets a person describe the voice and shows what the reader made of the words. Typing goes two
 * ways: into the shared draft, which feeds the field again, and to the reader, which waits for a
 * pause before it asks the backend. The answer changes the draft from within the reader, so this
 * card only shows the reader's state and offers a retry or a reset.
 */
import { joinList } from '#page/i18n/joined.ts';
import { Quote, RotateCcw } from 'lucide-react';
import { useId } from 'react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { canResetToDescription, editVoice } from '#page/lib/voices/design-draft.ts';
import { changeDesignDraft, useDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { useIsGenerating, useTakeControls } from '#page/speech/generation/generation-provider.tsx';
import type { DescriptionReader } from './use-description.ts';

/**
 * A textarea counts its maxLength in UTF-16 units, so many emoji use up two of these.
 */
const MAX_CHARACTERS = 2000;

/** The voice in a person's own words, and what became of them. */
export function DescriptionCard({ reader }: { reader: DescriptionReader }) {
  const { t } = useTranslation();
  const field = useId();
  const hint = useId();
  const isGenerating = useIsGenerating();
  const description = useDesignDraft((draft) => draft.description);
  const resettable = useDesignDraft(canResetToDescription);
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2 px-2 pb-4">
      <div className="flex h-7 items-center justify-between">
        <SectionLabel>
          <Quote aria-hidden className="turns" />
          <label htmlFor={field}>{t('clone.describe_label')}</label>
        </SectionLabel>
        {resettable && (
          <IconTool
            label={t('clone.reset_to_description')}
            disabled={isGenerating || reader.pending}
            onClick={() => {
              // The picks and the profile link must go before the reader is called. For a blank
              // description, reset applies empty details at once to the draft as it then stands,
              // and that draft must no longer hold the old picks.
              changeDesignDraft((draft) => ({ ...draft, picks: {}, profileId: null }));
              reader.reset(description);
            }}
          >
            <RotateCcw />
          </IconTool>
        )}
      </div>
      <Textarea
        id={field}
        rows={3}
        maxLength={MAX_CHARACTERS}
        disabled={isGenerating}
        value={description}
        placeholder={t('clone.describe_placeholder')}
        aria-describedby={hint}
        className="field-sizing-fixed min-h-24 resize-y py-2 text-base"
        onChange={({ target: { value } }) => {
          // The draft and the reader must get the same words, since an answer is applied only
          // while the trimmed description in the draft equals the one that was asked about. Each
          // call also aborts the question before it and starts the wait anew.
          changeDesignDraft((draft) => editVoice(draft, { description: value }));
          reader.describe(value);
        }}
      />
      <Outcome id={hint} reader={reader} onRetry={() => reader.describe(description)} />
    </section>
  );
}

function Outcome({ id, reader, onRetry }: { id: string; reader: DescriptionReader; onRetry: () => void }) {
  const { t } = useTranslation();
  const freeform = useTakeControls().instructVocabulary === 'freeform';
  const { pending, failed, matched, unmatched } = reader;
  // The order decides. A freeform vocabulary hides the state of the reading altogether, and when
  // nothing matched, that is said even if there are unmatched words to list. The list appears only
  // when some words matched and others didn't.
  const text = () => {
    if (freeform) return t('clone.describe_freeform');
    if (pending) return t('preferences.loading');
    if (!matched) return t('clone.describe_no_match');
    return unmatched.length > 0
      ? t('clone.describe_unmatched', { items: joinList(unmatched) })
      : t('clone.describe_hint');
  };
  return (
    <div className="flex min-h-6 flex-wrap items-center gap-2 text-xs text-muted-foreground">
      <output id={id}>{text()}</output>
      {failed && !freeform && <RetryButton onClick={onRetry} />}
    </div>
  );
}
