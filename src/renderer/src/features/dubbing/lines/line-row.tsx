/*
 * Draws one dubbing line as a grid row that shares its language, lock, speakers and voices with
 * all other rows through the `LineSetting` context. What differs per row (current, expanded,
 * checked) is read from the dub view store by line id, and clicks go back to that store, which
 * then redraws the row. Clicking the speaker label toggles the options panel below the words,
 * while a suggested shorter wording is written straight into the line's text. The `data-line-row`
 * and `data-row-tool` attributes are what the delegated listeners in `useRowEvents` search for, so
 * focus tracking and arrow keys depend on them.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { ChevronRight } from 'lucide-react';
import { SpeakerDot } from '#page/components/speaker-dot.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { type DubLine, textIn, wordsIn } from '#page/lib/dubbing/line.ts';
import { replaceDubSegmentTexts } from '#page/lib/dubbing/line-edits.ts';
import { PRESETS } from '#shared/utils/voice-attributes.ts';
import { useActiveMatch } from '../find/find-state.ts';
import { HighlightedText } from '../find/highlighted-text.tsx';
import { toggleChecked, toggleOptions, useDubView } from '../view/dub-view.ts';
import { LineMarks } from './line-marks.tsx';
import { LineOptions } from './line-options.tsx';
import { useLineSetting } from './line-setting.ts';
import { LineText } from './line-text.tsx';
import { LineTools } from './line-tools.tsx';
import { segmentTimeLabel } from './times.ts';

interface LineRowProps {
  line: DubLine;
  /**
   * Counted from zero; labels show `index + 1`, so the row with index 0 is named 1.
   */
  index: number;
}

/** One line: when, who, the source's words, and what is spoken. */
export function LineRow({ line, index }: LineRowProps) {
  const { t } = useTranslation();
  const { code, locked } = useLineSetting();
  // Each of these three selectors reduces the shared view to a yes or no about this line. At most
  // one line can be current or expanded, since the view holds a single id for each, but `checked`
  // is a set and can hold many.
  const current = useDubView((view) => view.current === line.id);
  const expanded = useDubView((view) => view.expanded === line.id);
  const checked = useDubView((view) => view.checked.has(line.id));
  // The source is dropped when it equals the text shown below it, so the same words don't stand
  // twice. With the source "Hello" and the shown text "Hello", this is empty: `Source` is not
  // rendered, and in the wide layout the spoken text moves up into the first grid row. With
  // "Hallo" as the shown text, both appear.
  const source = line.source === textIn(line, code) ? '' : line.source;
  return (
    <div
      data-line-row={line.id}
      role="group"
      aria-label={segmentTimeLabel(line.start)}
      aria-current={current || undefined}
      className={cn(
        'pointable group/line relative grid min-h-16 grid-cols-[var(--gutter)_auto_minmax(0,1fr)_auto] content-start gap-x-2 border-b px-(--lines-margin) py-2.5 contain-layout',
        '@min-[56rem]/lines:grid-cols-[var(--gutter)_11.5rem_minmax(0,1fr)_auto] @min-[56rem]/lines:gap-x-4',
        'hover:bg-[color-mix(in_oklab,var(--muted)_50%,transparent)] aria-[current]:here-long aria-[current]:bg-secondary',
      )}
    >
      <span className="flex h-5 items-center gap-3">
        <Checkbox
          data-row-tool
          tabIndex={-1}
          aria-label={t('common.named', { action: t('modelSettings.select'), name: index + 1 })}
          checked={checked}
          disabled={locked}
          onCheckedChange={() => toggleChecked(line.id)}
        />
        <span className="font-mono text-xs text-muted-foreground tabular-nums">{segmentTimeLabel(line.start)}</span>
      </span>
      <Speaker line={line} expanded={expanded} />
      {source && <Source id={line.id} text={source} />}
      <span className="col-start-4 row-start-1 -my-1 flex h-7 items-center gap-2 self-start">
        <LineMarks line={line} />
        <span className="flex items-center not-group-aria-[current]/line:on-pointing @max-[56rem]/lines:not-group-aria-[current]/line:not-group-hover/line:hidden">
          <LineTools line={line} index={index} />
        </span>
      </span>
      <div
        className={cn(
          'col-start-2 col-end-5 max-w-184 pt-0.5 @min-[56rem]/lines:col-start-3',
          !source &&
            '@min-[56rem]/lines:col-end-4 @min-[56rem]/lines:row-start-1 @min-[56rem]/lines:-mt-0.5 @min-[56rem]/lines:pt-0',
        )}
      >
        <LineText line={line} index={index} />
        <ShorterWording line={line} />
      </div>
      {expanded && (
        <div className="col-start-2 col-end-5">
          <LineOptions line={line} index={index} />
        </div>
      )}
    </div>
  );
}

/**
 * While a search hit lies in the source, the text wraps instead of being cut to one line;
 * otherwise the hit could sit beyond the ellipsis, out of sight. The whole text stays reachable
 * through `title`.
 */
function Source({ id, text }: { id: string; text: string }) {
  const match = useActiveMatch(id, 'text_original');
  return (
    <span
      dir="auto"
      title={text}
      className={cn('min-h-5 text-page-start text-muted-foreground', match ? 'wrap-anywhere' : 'truncate')}
    >
      <HighlightedText text={text} active={match} />
    </span>
  );
}

/**
 * Names who speaks and with which voice, and opens or closes the line's options. A speaker who is
 * not in the `speakers` list gets index -1, which is raised to 0, so the dot takes the first
 * place; a line without a speaker has no dot.
 */
function Speaker({ line, expanded }: { line: DubLine; expanded: boolean }) {
  const { t } = useTranslation();
  const { speakers, voices } = useLineSetting();
  const { speaker_id: speaker, profile_id: voice } = line;
  const named = voices.find(({ id }) => id === voice)?.name;
  // Built-in voices are stored as `preset:` followed by the preset's id, so they are not looked up
  // by a bare id as profiles are.
  const preset = PRESETS.find(({ id }) => voice === `preset:${id}`);
  const designed = preset && t(`clone.preset_${preset.id}`);
  // The order matters: no voice gives the default label, then a profile's own name wins, then a
  // preset's translated name, then the general label for ids beginning with `auto:`. An id that
  // fits none of these is shown as it is, so a line whose profile is not in `voices` still shows
  // something.
  const voiceName = !voice
    ? t('dub.default')
    : (named ?? designed ?? (voice.startsWith('auto:') ? t('clone.auto') : voice));
  // Without a speaker, a general label takes the first place, so the button never shows the voice
  // alone.
  const label = joinFacts([speaker || t('clone.voice_source'), voiceName]);
  return (
    <button
      type="button"
      data-row-tool
      aria-expanded={expanded}
      title={label}
      className="-ms-5 flex h-5 max-w-58 min-w-0 cursor-default items-center gap-1.5 rounded-sm font-medium text-muted-foreground group-aria-[current]/line:text-foreground hover:text-foreground"
      onClick={() => toggleOptions(line.id)}
    >
      <ChevronRight
        aria-hidden
        className={cn('turns size-3.5 text-icon-muted transition-transform', expanded && 'rotate-90 rtl:-rotate-90')}
      />
      {speaker && <SpeakerDot place={Math.max(0, speakers.indexOf(speaker))} />}
      <span className="truncate">{label}</span>
    </button>
  );
}

/** A version that fits the line's time, where the translation doesn't. */
function ShorterWording({ line }: { line: DubLine }) {
  const { t } = useTranslation();
  const { code, locked } = useLineSetting();
  const { plan, fit_status: fit } = wordsIn(line, code);
  const text = plan?.suggested_text;
  // Only the status `fits` hides the suggestion. If there is a suggested text but no fit status at
  // all, it is still offered.
  if (!text || fit?.status === 'fits') return null;
  return (
    <div className="flex items-center gap-3 pt-1">
      <span dir="auto" className="min-w-0 truncate text-page-start text-muted-foreground">
        {text}
      </span>
      <Button
        variant="outline"
        size="xs"
        title={t('segment.plan_apply_title', { text })}
        disabled={locked}
        onClick={() => replaceDubSegmentTexts([{ id: line.id, text }], code)}
      >
        {t('segment.plan_apply')}
      </Button>
    </div>
  );
}
