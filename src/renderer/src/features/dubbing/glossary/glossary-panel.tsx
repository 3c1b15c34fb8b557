/*
 * Shows the glossary of one dub for one target language, where terms can be added, edited, deleted
 * or searched for automatically. The rows come from the cached query, filtered by language, and no
 * copy of them is kept here. Changes go through the functions of the glossary store, which rewrite
 * that cache on success and raise a toast on failure, so the list follows by itself. A row that is
 * being edited is swapped for the same form that adds new terms.
 */
import { TurningArrow } from '#page/components/turning-arrow.tsx';
import { Pencil, Plus, Sparkles, Trash2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { sourceLanguageOf } from '#page/lib/dubbing/steps/translate.ts';
import { toast } from '#page/lib/toast.ts';
import type { GlossaryTerm } from '#shared/wire/dubbing.ts';
import { ToolPanel } from '../view/tool-panel.tsx';
import { addTerm, deleteTerm, findTerms, updateTerm, useGlossary, wordsOf } from './glossary-terms.ts';
import { NO_WORDS, TermForm } from './term-form.tsx';

interface GlossaryPanelProps {
  jobId: string;
  /** Of the language that is translated into. */
  code: string;
  onClose: () => void;
}

/** The words that every translation of this dub has to use. */
export function GlossaryPanel({ jobId, code, onClose }: GlossaryPanelProps) {
  const { t } = useTranslation();
  const locked = useDubLocked();
  // Falls back to 'auto' as long as the dub has no source language. The value goes into the search
  // request and into the placeholder of the first field.
  const source = useDub(sourceLanguageOf) ?? 'auto';
  const [searching, setSearching] = useState(false);
  // `terms` is undefined until a first read succeeds, which is why the count falls back to 0 and
  // the spinner depends on it. A later read in the background leaves the rows on screen. If the
  // first read fails, the body stays empty and the toast is what tells of it.
  const { data: terms, error, isFetching } = useGlossary(jobId, code);
  // An effect, so that an error is told when it appears and not again at each render, such as
  // those caused by `searching`.
  useEffect(() => {
    if (error) toast.error(t('glossary.load_error', { message: describeError(error) }));
  }, [error, t]);

  // Needs no try/finally: `findTerms` catches its own failures, shows them and resolves to false,
  // so the button is freed either way. On success the cached list is replaced by the terms in the
  // answer.
  async function search() {
    setSearching(true);
    await findTerms(jobId, source, code);
    setSearching(false);
  }
  return (
    <ToolPanel
      title={t('glossary.title')}
      count={
        <span className="text-sm font-normal text-muted-foreground tabular-nums">
          {t('glossary.count', { count: terms?.length ?? 0 })}
        </span>
      }
      description={t('dub.glossary_title')}
      closeLabel={t('glossary.close')}
      onClose={onClose}
      actions={
        <Button
          variant="outline"
          size="sm"
          title={t('glossary.auto_title')}
          disabled={locked || searching}
          aria-busy={searching}
          onClick={() => void search()}
        >
          {searching ? <Spinner /> : <Sparkles aria-hidden />}
          {t('glossary.auto_btn')}
        </Button>
      }
      footer={
        <div className="grid flex-1 gap-2">
          <TermForm
            words={NO_WORDS}
            placeholders={{
              source: t('glossary.source_placeholder', { lang: source }),
              target: t('glossary.target_placeholder', { lang: code }),
              note: t('glossary.note_placeholder'),
            }}
            disabled={locked}
            onSubmit={(words) => addTerm(jobId, code, words)}
          >
            {(complete) => (
              <Button type="submit" variant="secondary" disabled={locked || !complete}>
                <Plus aria-hidden />
                {t('glossary.add_term')}
              </Button>
            )}
          </TermForm>
          <p className="text-xs text-muted-foreground">{t('glossary.hint')}</p>
        </div>
      }
    >
      {terms ? (
        <Terms jobId={jobId} terms={terms} locked={locked} />
      ) : (
        isFetching && (
          <p className="flex items-center gap-2 py-2 text-muted-foreground">
            <Spinner />
            {t('common.loading')}
          </p>
        )
      )}
    </ToolPanel>
  );
}

interface TermsProps {
  jobId: string;
  /**
   * Already narrowed to the language by `useGlossary`. May be empty, but is not undefined, as the
   * panel draws the list only once it has been read.
   */
  terms: readonly GlossaryTerm[];
  locked: boolean;
}

function Terms({ jobId, terms, locked }: TermsProps) {
  const { t } = useTranslation();
  // The id of the row that is open for editing, or null. One id means one open row at most:
  // choosing another unmounts the first editor, and what was typed there is dropped. An id that
  // has left the list matches no row and does no harm.
  const [editing, setEditing] = useState<string | null>(null);
  if (terms.length === 0) return <p className="py-2 text-muted-foreground">{t('glossary.no_terms')}</p>;
  return (
    <ul className="border-t">
      {terms.map((term) => (
        <li key={term.id} className="border-b py-1.5">
          {editing === term.id ? (
            <EditedTerm jobId={jobId} term={term} onDone={() => setEditing(null)} />
          ) : (
            <div className="flex min-h-7 items-center gap-2">
              <span className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-2 wrap-anywhere">
                <bdi>{term.source}</bdi>
                <TurningArrow />
                <bdi className="font-medium">{term.target}</bdi>
                {term.note ? (
                  <bdi className="text-muted-foreground">{term.note}</bdi>
                ) : (
                  term.auto && <Badge variant="secondary">{t('glossary.auto_badge')}</Badge>
                )}
              </span>
              <IconTool label={t('clone.edit')} disabled={locked} onClick={() => setEditing(term.id)}>
                <Pencil aria-hidden />
              </IconTool>
              <IconTool
                label={t('common.delete')}
                className="flush-end"
                disabled={locked}
                onClick={() => void deleteTerm(jobId, term.id)}
              >
                <Trash2 aria-hidden />
              </IconTool>
            </div>
          )}
        </li>
      ))}
    </ul>
  );
}

function EditedTerm({ jobId, term, onDone }: { jobId: string; term: GlossaryTerm; onDone: () => void }) {
  const { t } = useTranslation();
  // Wraps the form because `TermForm` takes no ref. The first input inside is the source field, by
  // the order in which the form draws its fields.
  const row = useRef<HTMLDivElement>(null);
  // The list may be read anew meanwhile.
  const [opened] = useState(term);
  // Runs once, after the pencil has been replaced by the form, so that typing can start at once.
  useEffect(() => row.current?.querySelector('input')?.focus(), []);
  return (
    <div ref={row}>
      <TermForm
        words={wordsOf(opened)}
        onSubmit={async (words) => {
          // Compares against `opened`, not `term`. Say the target was "A" on opening, another
          // device made it "B", and only the note is edited here: against `opened` the target
          // counts as untouched and "B" is kept. Against a refreshed `term` the old "A" would
          // count as typed and overwrite it.
          const saved = await updateTerm(jobId, opened, words);
          // Closes only after success; the cache holds the new words by then. After a failure the
          // editor stays open with the draft in it.
          if (saved) onDone();
          return saved;
        }}
      >
        {(complete) => (
          <>
            <Button type="submit" size="sm" disabled={!complete}>
              {t('common.save')}
            </Button>
            <Button variant="ghost" size="sm" onClick={onDone}>
              {t('common.cancel')}
            </Button>
          </>
        )}
      </TermForm>
    </div>
  );
}
