/*
 * Edits the draft's list of words and how each is said, one row for each entry. The list itself
 * lives in the draft: typing, adding and removing each build a new array and hand it to
 * `onChange`. Kept here is only the place of the row added last, so that its word field takes the
 * focus. Duplicate words bring up an alert but don't stop the editing.
 */
import { CircleAlert, Plus, SpellCheck, X } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { duplicateWords } from '#shared/utils/manuscript/lexicon.ts';
import type { DraftPanelProps } from '../shared/panel-props.ts';
import { PanelGroup } from '../shared/panel-group.tsx';

/** Words that the engine reads wrongly, with how to say them in this book. */
export function LexiconSettings({ draft: { lexicon }, disabled, onChange }: DraftPanelProps) {
  const { t } = useTranslation();
  // Undefined until a row is added here, so opening a book that already has words moves no focus.
  // React focuses an `autoFocus` input only when it mounts, so the old index left standing doesn't
  // pull the focus back while other rows are edited.
  const [added, setAdded] = useState<number>();
  // `with` copies the array and replaces one place; it throws for an index outside the list, so
  // `at` has to come from the list being drawn. `row` is spread last and overrides only what it
  // names: changing the word of { word: 'a', pronunciation: 'b' } to 'c' keeps 'b'.
  const change = (at: number, row: Partial<(typeof lexicon)[number]>) =>
    onChange({ lexicon: lexicon.with(at, { ...lexicon[at]!, ...row }) });
  return (
    <PanelGroup title={t('audiobook.lexicon')} icon={<SpellCheck />} meta={lexicon.length || undefined}>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-3">
        {lexicon.map(({ word, pronunciation }, at) => (
          // Rows have no names of their own: the place is what tells them apart.
          // oxlint-disable-next-line react/no-array-index-key
          <div key={at} className="grid grid-cols-[minmax(0,1fr)_auto] items-center gap-1">
            <Input
              dir="auto"
              className="col-span-2 text-page-start"
              aria-label={t('audiobook.lex_word')}
              placeholder={t('audiobook.lex_word')}
              value={word}
              // oxlint-disable-next-line jsx-a11y/no-autofocus -- somebody has just asked to type here
              autoFocus={at === added}
              disabled={disabled}
              onValueChange={(next) => change(at, { word: next })}
            />
            <Input
              dir="auto"
              className="text-page-start"
              aria-label={t('audiobook.lex_say')}
              placeholder={t('audiobook.lex_say')}
              value={pronunciation}
              disabled={disabled}
              onValueChange={(next) => change(at, { pronunciation: next })}
            />
            <IconTool
              label={t('audiobook.lex_remove')}
              disabled={disabled}
              onClick={() => onChange({ lexicon: lexicon.toSpliced(at, 1) })}
            >
              <X />
            </IconTool>
          </div>
        ))}
        {duplicateWords(lexicon) && (
          <p role="alert" className="flex items-start gap-1.5 text-destructive-foreground">
            <CircleAlert aria-hidden className="mt-0.5" />
            {t('audiobook.lex_duplicate')}
          </p>
        )}
        <Button
          variant="outline"
          size="sm"
          className="justify-self-start"
          disabled={disabled}
          onClick={() => {
            // The length before adding is the index of the new row: with three rows it lands at 3.
            // It is set along with the longer list, so the new input already has `autoFocus` when
            // it mounts.
            setAdded(lexicon.length);
            onChange({ lexicon: [...lexicon, { word: '', pronunciation: '' }] });
          }}
        >
          <Plus aria-hidden />
          {t('audiobook.lex_add')}
        </Button>
      </div>
    </PanelGroup>
  );
}
