/*
 * Counts the lines that have an issue and moves the selection to the previous or next of them.
 * Issues are held as indexes into the segments, so the selected line is turned into an index as
 * well and the two are compared. Both directions wrap around at the ends.
 */
import { ChevronDown, ChevronUp, TriangleAlert } from 'lucide-react';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { useDubView } from '../view/dub-view.ts';
import { useTranslationBegun } from '../view/line-facts.ts';
import { selectLine } from '../view/shown-lines.ts';
import { steady } from '../view/steady.ts';
import { hasTranscriptIssue } from './transcript-issues.ts';

/**
 * The indexes come out in ascending order, which the searches for the nearest issue before and
 * after the selection rely on.
 */
const placesOfIssues = steady((lines: readonly DubLine[], language: string | undefined, begun: boolean) =>
  lines.flatMap((line, index) => (hasTranscriptIssue(line, language, begun) ? [index] : [])),
);

/** Leads from one line that somebody should look at to the next, all around. */
export function TranscriptIssueNavigation({ language }: { language: string | undefined }) {
  const { t } = useTranslation();
  const begun = useTranslationBegun(language);
  const issues = useDub(({ segments }) => placesOfIssues(segments, language, begun));
  const current = useDubView((view) => view.current);
  // -1 if no line is selected or the selected one is gone. "Next" then finds the first issue, and
  // "previous" finds none below -1 and falls back to the last.
  const selected = useDub(({ segments }) => (current ? segments.findIndex(({ id }) => id === current) : -1));
  const disabled = useDubLocked() || issues.length === 0;
  const place = issues.indexOf(selected);
  const total = issues.length;

  const goTo = (index: number | undefined) => {
    const line = index === undefined ? undefined : dubSession.getState().segments[index];
    if (line) selectLine(line.id);
  };
  return (
    <div role="group" aria-label={t('dubWorkspace.transcriptIssues')} className="flex items-center gap-0.5">
      <TriangleAlert aria-hidden className={cn('size-4', total > 0 ? 'text-warning-foreground' : 'text-icon-muted')} />
      <output className="mx-1.5 tabular-nums">
        {place >= 0
          ? t('dubWorkspace.issuePosition', { current: place + 1, total })
          : t('dubWorkspace.issueCount', { total })}
      </output>
      <IconTool
        label={t('dubWorkspace.previousIssue')}
        disabled={disabled}
        onClick={() => goTo(issues.findLast((index) => index < selected) ?? issues.at(-1))}
      >
        <ChevronUp aria-hidden />
      </IconTool>
      <IconTool
        label={t('dubWorkspace.nextIssue')}
        disabled={disabled}
        onClick={() => goTo(issues.find((index) => index > selected) ?? issues[0])}
      >
        <ChevronDown aria-hidden />
      </IconTool>
    </div>
  );
}
