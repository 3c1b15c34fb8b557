import { joinFacts } from '#page/i18n/joined.ts';
import { relativeTimeFormat } from '#page/lib/format/formatters.ts';
import { tr } from '#page/i18n/index.ts';
import type { VoicePreviewStatus } from '#shared/wire/voices.ts';

const UNITS = [
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
] as const;

/** When it was checked, in whole units: "yesterday", "this minute". */
export function formatChecked(seconds: number | null | undefined, language: string): string | null {
  if (typeof seconds !== 'number') return null;
  const [unit, size] = UNITS.find(([, length]) => seconds >= length) ?? (['minute', 60] as const);
  // Not minus zero, which reads as "in 0 minutes" in some languages.
  return relativeTimeFormat(language || 'en').format(0 - Math.floor(seconds / size), unit);
}

/** How the store stands, in one line. */
export function describePreviews(status: VoicePreviewStatus | undefined, language: string): string {
  if (!status?.enabled) return tr('models.voice_previews_off');
  const { featured_cached: cached = 0, featured_total: total = 0 } = status;
  const when = formatChecked(status.checked_seconds_ago, language);
  return joinFacts([
    total > 0 && cached >= total
      ? tr('models.voice_previews_ready')
      : tr('models.voice_previews_partial', { cached, total }),
    when === null ? tr('models.voice_previews_never') : tr('models.voice_previews_checked', { when }),
  ]);
}
