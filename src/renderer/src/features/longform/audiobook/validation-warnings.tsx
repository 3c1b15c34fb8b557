/*
 * Turns the findings of the script check into text for the reader. They are split in two: voices
 * without a cast entry become one quiet note that lists their names, and everything else becomes a
 * list in a warning callout. Both parts share one dismiss button, and with nothing to say the
 * component draws nothing.
 */
import { Info, X } from 'lucide-react';
import { Callout } from '#page/components/ui/callout.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import type { ScriptWarning } from '#page/lib/longform/script-analysis.ts';
import { useUnfeelingNote } from '#page/speech/generation/use-unfeeling-note.ts';

/**
 * Leaving out unknown_voice lets the switch in wordsFor cover each remaining kind without a
 * default. A new kind of warning then fails the type check there until it gets its words.
 */
type Problem = Exclude<ScriptWarning, { type: 'unknown_voice' }>;

function wordsFor(t: Translate, problem: Problem, unfeelingNote: (engine: string) => string): string {
  switch (problem.type) {
    case 'empty_chapter':
      return t('audiobook.warn_empty_chapter', { title: problem.title || t('audiobook.untitled') });
    case 'unknown_tag':
      return t('audiobook.warn_unknown_tag', { tag: problem.tag });
    case 'emotion_ignored':
      return unfeelingNote(problem.name);
  }
}

interface ValidationWarningsProps {
  warnings: readonly ScriptWarning[];
  onDismiss: () => void;
}

/** What the manuscript says that won't be heard as it is meant, before hours of work go into it. */
export function ValidationWarnings({ warnings, onDismiss }: ValidationWarningsProps) {
  const { t, i18n } = useTranslation();
  const unfeelingNote = useUnfeelingNote();
  // Each name is listed once, however many warnings mention it, and empty names drop out: Anna, an
  // empty name, Anna and Ben give Anna and Ben, with a count of 2.
  const uncast = [
    ...new Set(warnings.flatMap((warning) => (warning.type === 'unknown_voice' ? warning.name || [] : []))),
  ];
  const problems = warnings.filter((warning) => warning.type !== 'unknown_voice');
  // Warnings about voices without a name leave both lists empty too, so they alone show nothing.
  if (uncast.length === 0 && problems.length === 0) return null;
  // Placed in the callout if there are problems and otherwise in the note, so that it appears once
  // even when both are shown.
  const dismiss = (
    <IconTool label={t('audiobook.dismiss')} size="icon-xs" onClick={onDismiss}>
      <X />
    </IconTool>
  );
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2 pb-3">
      {uncast.length > 0 && (
        <div className="flex items-start gap-2 text-muted-foreground">
          <Info aria-hidden className="mt-0.5 size-3.5" />
          <output className="min-w-0 flex-1">
            {t('audiobook.cast_note', {
              count: uncast.length,
              names: new Intl.ListFormat(i18n.language, { type: 'conjunction' }).format(uncast),
            })}
          </output>
          {problems.length === 0 && dismiss}
        </div>
      )}
      {problems.length > 0 && (
        <Callout tone="warning" title={t('audiobook.warnings_title')} actions={dismiss}>
          <ul className="max-h-40 list-disc overflow-y-auto ps-4">
            {problems.map((problem, at) => (
              // Two chapters may have one name.
              // oxlint-disable-next-line react/no-array-index-key
              <li key={at}>{wordsFor(t, problem, unfeelingNote)}</li>
            ))}
          </ul>
        </Callout>
      )}
    </div>
  );
}
