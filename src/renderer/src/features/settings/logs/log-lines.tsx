/*
 * Renders log lines in a scrollable region, each coloured by its severity and stripped of its ANSI
 * codes. Both the list and the single line are memoized, and the keys come from the text and not
 * the position, so a poll that adds lines leaves the unchanged ones alone.
 */
import { memo, type RefObject } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { logSeverity, stripLogAnsi, type LogSeverity } from '#page/lib/log-format.ts';

/**
 * A hanging indent. The 2px border is taken off the padding, so a first row starts exactly at the
 * margin (2px + margin - 2px + 2ch - 2ch) and wrapped rows 2ch further in. Tones without a visible
 * border keep a transparent one for the same reason.
 */
const LINE = 'border-s-2 ps-[calc(var(--margin)-2px+2ch)] pe-(--margin) -indent-[2ch]';
const TONES: Record<LogSeverity, string> = {
  error: `${LINE} border-destructive bg-error-surface text-destructive-foreground`,
  warning: `${LINE} border-warning bg-warning-surface text-warning-foreground`,
  success: `${LINE} border-transparent text-success`,
  debug: `${LINE} border-transparent text-muted-foreground`,
  info: `${LINE} border-transparent`,
};

/**
 * The line end goes, since each line has its own block. An empty line becomes a space, which keeps
 * its height.
 */
const LogLine = memo(({ line }: { line: string }) => (
  <div className={TONES[logSeverity(line)]}>{stripLogAnsi(line).replace(/\r?\n$/, '') || ' '}</div>
));

/** A line keeps its element while older ones go and newer ones come, and with it what is selected in it. */
function withKeys(lines: readonly string[]) {
  // Counts equal lines so that keys stay unique: a, b, a gives '0 a', '0 b', '1 a'. When the first
  // a drops out, b is still '0 b', where an index would have shifted.
  const seen = new Map<string, number>();
  return lines.map((line) => {
    const time = seen.get(line) ?? 0;
    seen.set(line, time + 1);
    return { key: `${time} ${line}`, line };
  });
}

interface LogLinesProps {
  scroller: RefObject<HTMLDivElement | null>;
  lines: readonly string[];
  /** Shows when there are none. */
  empty: string;
}

export const LogLines = memo(({ scroller, lines, empty }: LogLinesProps) => {
  const { t } = useTranslation();
  return (
    <div
      ref={scroller}
      role="log"
      aria-live="off"
      aria-label={t('settings.logs')}
      // Scrolled by keyboard too.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      className="min-h-0 flex-1 overflow-y-auto py-3 focus-visible:-outline-offset-2"
    >
      <div lang="en" dir="ltr" className="font-mono text-xs leading-5 wrap-anywhere whitespace-pre-wrap">
        {withKeys(lines).map(({ key, line }) => (
          <LogLine key={key} line={line} />
        ))}
      </div>
      {lines.length === 0 && <p className="px-(--margin) text-muted-foreground">{empty}</p>}
    </div>
  );
});
