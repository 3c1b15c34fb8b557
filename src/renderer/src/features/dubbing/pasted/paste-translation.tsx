/*
 * Turns a pasted or loaded text into a preview of what each line will say, and writes it to the
 * dub once confirmed. The text is the one input: its mode is detected from it, a timed text goes
 * through usePastedCues to become cues, and buildPastePlan joins text, cues and current lines into
 * rows. BeforeAndAfter draws those rows and applyDubTranslationRows receives the same ones, so the
 * preview and the result come from one plan. A locked dub disables the field, the load button and
 * applying, while the panel can still be closed.
 */
import { FileText } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { textIn } from '#page/lib/dubbing/line.ts';
import { applyDubTranslationRows } from '#page/lib/dubbing/line-edits.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';
import { ToolPanel } from '../view/tool-panel.tsx';
import { buildPastePlan, type PasteRow } from './paste-plan.ts';
import { detectPasteMode } from './pasted-text.ts';
import { readPastedFile } from './read-pasted-file.ts';
import { usePastedCues } from './use-pasted-cues.ts';

/**
 * Rows past this number are counted but not drawn; the plan still holds them and applies them.
 * With 150 lines, 120 are drawn and a last item tells of 30 more.
 */
const SHOWN_ROWS = 120;

/** Takes a translation that was made elsewhere, and shows what each line will say before it does. */
export function PasteTranslation({ code, onClose }: { code: string; onClose: () => void }) {
  const { t } = useTranslation();
  const segments = useDub((session) => session.segments);
  // The plan takes `text` as what a line says before the paste, so the text in this language
  // replaces the line's own here. Kept between renders, as a new array would have the plan built
  // again each time.
  const lines = useMemo(() => segments.map((line) => ({ ...line, text: textIn(line, code) })), [segments, code]);
  const locked = useDubLocked();
  const [text, setText] = useState('');
  const [unreadable, setUnreadable] = useState(false);
  const field = useRef<HTMLTextAreaElement>(null);
  const chooser = useRef<HTMLInputElement>(null);
  // Runs once, after the first render has filled the ref, so that a paste can follow at once.
  useEffect(() => field.current?.focus(), []);

  // Spaces and line breaks alone count as nothing pasted: there is no plan, no badge and no
  // request for cues.
  const blank = !text.trim();
  const mode = useMemo(() => detectPasteMode(text), [text]);
  const timed = mode === 'timestamped' && !blank;
  // Null keeps the hook from asking the backend: numbered and plain texts are taken apart here,
  // without it.
  const parsed = usePastedCues(timed ? text : null);
  // True from the first keystroke of a timed text until its own cues are there. Without it the
  // plan would be built from no cues, and every line would show as unmatched in the meantime.
  const parsing = timed && !parsed;
  // A failed reading gives an empty list, not undefined. The plan is then built with no match,
  // which shows the error callout and keeps the apply button disabled.
  const cues = parsed?.cues;
  const plan = useMemo(
    () => (blank || parsing ? null : buildPastePlan(text, lines, { mode, cues: cues ?? [] })),
    [text, lines, mode, cues, blank, parsing],
  );

  // The earlier error goes first, so that it doesn't stand beside a file that is still being read.
  // A file without readable text leaves the field as it was; any other replaces its whole content
  // and then takes the same way as typed text.
  async function readFile(file: File) {
    setUnreadable(false);
    const content = await readPastedFile(file);
    if (content === undefined) setUnreadable(true);
    else setText(content);
  }
  // The lock is asked about when a file lands, since the drop handlers stay on the field while it
  // is disabled.
  const { over, dropProps } = useFileDrop((file) => {
    if (!locked) void readFile(file);
  });

  // Hands over all rows, also those that aren't drawn and those whose `after` is undefined,
  // because nothing was matched to them. The text in the field is lost with the closing.
  function apply() {
    if (plan) applyDubTranslationRows(code, plan.rows);
    onClose();
  }
  // With 5 lines and 3 cues, 2 of which find a line, the counts tell of 3 unmatched lines and the
  // warning of 1 unused cue. One match is enough to apply; both callouts can show together, as
  // when 3 cues match nothing.
  return (
    <ToolPanel
      title={t('dub.paste_translation_title')}
      description={t('dub.paste_translation_desc')}
      closeLabel={t('common.close')}
      onClose={onClose}
      footer={
        <>
          <Button variant="ghost" onClick={onClose}>
            {t('dub.paste_translation_cancel')}
          </Button>
          <Button disabled={locked || parsing || !plan?.matchedCount} aria-busy={parsing} onClick={apply}>
            {parsing && <Spinner />}
            {t('dub.paste_translation_apply', { count: plan?.matchedCount ?? 0 })}
          </Button>
        </>
      }
    >
      <div className="grid gap-3 @min-[48rem]/lines:grid-cols-[minmax(0,2fr)_minmax(0,3fr)] @min-[48rem]/lines:gap-6">
        <div className="top-0 grid content-start gap-2 self-start @min-[48rem]/lines:sticky">
          <Textarea
            ref={field}
            rows={6}
            aria-label={t('dub.paste_translation_title')}
            placeholder={t('dub.paste_translation_placeholder')}
            value={text}
            disabled={locked}
            className={cn('field-sizing-fixed', over && 'border-primary')}
            onChange={({ target }) => setText(target.value)}
            {...dropProps}
          />
          <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
            <Button
              variant="ghost"
              size="sm"
              className="flush-start"
              disabled={locked}
              onClick={() => chooser.current?.click()}
            >
              <FileText aria-hidden />
              {t('dub.paste_translation_load_file')}
            </Button>
            <FileChooser
              ref={chooser}
              accept=".srt,.vtt,.txt,text/plain"
              label={t('dub.paste_translation_load_file')}
              onFile={(file) => void readFile(file)}
            />
            {!blank && <Badge variant="secondary">{t(`dub.paste_translation_mode_${mode}`)}</Badge>}
          </div>
          {unreadable && <Callout tone="error" title={t('scriptEdit.import_failed')} />}
        </div>
        {plan && (
          <div className="grid content-start gap-2">
            <p className="text-muted-foreground tabular-nums">
              {t('dub.paste_translation_counts', {
                segments: plan.rows.length,
                lines: plan.sourceCount,
                unmatched: plan.unmatchedCount,
              })}
            </p>
            {plan.matchedCount === 0 && <Callout tone="error" title={t('dub.paste_translation_none_matched')} />}
            {plan.unusedCount > 0 && (
              <Callout tone="warning" title={t('dub.paste_translation_unused', { count: plan.unusedCount })} />
            )}
            <BeforeAndAfter rows={plan.rows} />
          </div>
        )}
      </div>
    </ToolPanel>
  );
}

/**
 * The rows are cut from the start, so index + 1 is the line's true place in the dub. It is also
 * the number that a numbered paste is matched by, where its numbers fit the lines.
 */
function BeforeAndAfter({ rows }: { rows: readonly PasteRow[] }) {
  const { t } = useTranslation();
  return (
    <ol className="border-t">
      {rows.slice(0, SHOWN_ROWS).map(({ id, before, after }, index) => (
        <li
          key={id}
          className="grid grid-cols-[2.5rem_minmax(0,1fr)_minmax(0,1fr)] gap-x-3 border-b py-1.5 wrap-anywhere"
        >
          <span className="font-mono text-xs/5 text-muted-foreground tabular-nums">{index + 1}</span>
          <span dir="auto" className="text-page-start text-muted-foreground">
            {before || '—'}
          </span>
          {after === undefined ? (
            <span className="text-destructive-foreground">{t('dub.paste_translation_row_unmatched')}</span>
          ) : (
            <span dir="auto" className="text-page-start">
              {after}
            </span>
          )}
        </li>
      ))}
      {rows.length > SHOWN_ROWS && (
        <li className="py-1.5 text-muted-foreground">
          {t('dub.paste_translation_more_rows', { count: rows.length - SHOWN_ROWS })}
        </li>
      )}
    </ol>
  );
}
