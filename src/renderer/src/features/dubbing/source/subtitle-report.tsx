/*
 * Tells after a subtitle import how many lines were taken, what was left out or changed, and how
 * much speech has no line.
 */
import { formatDuration } from '#page/lib/format/seconds.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';

/**
 * Each name is both a key in the import's numbers and the end of a translation key, so the two
 * must match. The order here is the order on the page.
 */
const LEFT_OUT = ['skipped_malformed', 'dropped_overlap', 'clamped_to_duration', 'dropped_after_end'] as const;

/** What became of the subtitle file that was taken for the lines. */
export function SubtitleReport() {
  const { t } = useTranslation();
  const { subtitleImport } = useDubFields('subtitleImport');
  if (!subtitleImport) return null;
  const { file, stats } = subtitleImport;
  const silent = stats['seconds_without_line'];
  return (
    <output className="grid gap-0.5 text-xs wrap-anywhere text-muted-foreground">
      <span>{t('dub_workflow.imported_cues', { count: stats['imported'] ?? 0, file })}</span>
      {LEFT_OUT.map((kind) => {
        // A count that is missing or 0 gives no line.
        const count = stats[kind];
        return count ? <span key={kind}>{t(`dub_workflow.${kind}`, { count })}</span> : null;
      })}
      {silent ? <span>{t('dub_workflow.speech_without_line', { time: formatDuration(silent) })}</span> : null}
    </output>
  );
}
