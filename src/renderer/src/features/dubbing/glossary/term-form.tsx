/*
 * Draws the three fields of a term and holds what is typed until it is submitted. The caller
 * supplies the buttons through `children`, which is told whether the draft can be sent, and saves
 * the words in `onSubmit`. The answer decides what follows: true resets the form, false leaves the
 * draft for another try.
 */
import { useRef, useState, type ReactNode } from 'react';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { TermWords } from './glossary-terms.ts';

const FIELDS = ['source', 'target', 'note'] as const;

interface TermFormProps {
  words: TermWords;
  placeholders?: TermWords;
  disabled?: boolean;
  /** Whether the words are settled, and the form starts again. */
  onSubmit: (words: TermWords) => Promise<boolean>;
  children: (complete: boolean) => ReactNode;
}

export const NO_WORDS: TermWords = { source: '', target: '', note: '' };

/** A term, its translation, and what a translator should know of it. */
export function TermForm({ words, placeholders = NO_WORDS, disabled = false, onSubmit, children }: TermFormProps) {
  const { t } = useTranslation();
  const [draft, setDraft] = useState(words);
  const [sending, setSending] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  // Source and target need more than blanks, while the note may be empty. The trimming is only a
  // test; the draft is sent as typed. False during a request too, so a term isn't sent twice.
  const complete = Boolean(draft.source.trim() && draft.target.trim()) && !sending;

  async function submit() {
    setSending(true);
    const settled = await onSubmit(draft);
    setSending(false);
    if (!settled) return;
    // Back to the words the caller passed in, which empties the form that adds terms. The focus
    // then returns to the source field for the next one.
    setDraft(words);
    form.current?.querySelector('input')?.focus();
  }
  return (
    <form
      ref={form}
      className="flex flex-wrap items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        if (complete && !disabled) void submit();
      }}
    >
      {FIELDS.map((field) => (
        <Input
          key={field}
          dir="auto"
          aria-label={t(`glossary.${field}`)}
          placeholder={placeholders[field]}
          value={draft[field]}
          disabled={disabled}
          className="min-w-28 flex-1 basis-28 text-page-start"
          onValueChange={(text) => setDraft({ ...draft, [field]: text })}
        />
      ))}
      <div className="flex items-center gap-1">{children(complete)}</div>
    </form>
  );
}
