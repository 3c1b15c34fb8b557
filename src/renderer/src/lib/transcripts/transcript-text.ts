import type { TranscriptionSegment } from '#shared/wire/transcripts.ts';
import type { TranscriptionEntry } from '../dictation/transcription-history.ts';
import { i18n } from '../../i18n/index.ts';
import { exactMomentFormat } from '../format/formatters.ts';
import { shortSeconds } from '../format/seconds.ts';

type Words = Partial<Pick<TranscriptionEntry, 'text' | 'refined_text'>>;
type Lines = Partial<Pick<TranscriptionEntry, 'segments'>>;

/** The words to show: cleaned up, where they have been. */
export const preferredTranscript = ({ text = '', refined_text }: Words): string => refined_text?.trim() || text;

/** Who says what, a line for each turn; null when nobody was told apart. */
export function speakerTranscript({ segments = [] }: Lines): string | null {
  if (!segments.some(({ speaker }) => speaker)) return null;
  const turns: { speaker: string | undefined; words: string[] }[] = [];
  for (const { speaker, text } of segments) {
    // A question that wasn't understood still parts the answers around it.
    if (turns.length === 0 || turns.at(-1)!.speaker !== speaker) turns.push({ speaker, words: [] });
    const words = text?.trim();
    if (words) turns.at(-1)!.words.push(words);
  }
  return turns
    .filter(({ words }) => words.length > 0)
    .map(({ speaker, words }) => (speaker ? `${speaker}: ` : '') + words.join(' '))
    .join('\n');
}

/** "3.0s – 5.4s", or the one time that is known. */
export const segTimeRange = ({ start, end }: Partial<TranscriptionSegment>): string =>
  [start, end]
    .filter((seconds) => Number.isFinite(seconds))
    .map((seconds) => shortSeconds(seconds!))
    .join(' – ');

function exportedBody(entry: Words & Lines): string {
  const speakers = speakerTranscript(entry);
  if (speakers === null) return preferredTranscript(entry);
  return entry.refined_text?.trim() ? `${preferredTranscript(entry)}\n\n${speakers}` : speakers;
}

function exportedMoment(timestamp: string | undefined): string {
  const moment = new Date(timestamp ?? '');
  return Number.isNaN(moment.getTime()) ? '' : exactMomentFormat(i18n.language).format(moment);
}

/** The file that transcripts are exported to. */
export const formatTranscriptExport = (entries: readonly Partial<TranscriptionEntry>[]): string =>
  entries
    .map((entry) => `[${exportedMoment(entry.timestamp)}] (${entry.language ?? ''})\n${exportedBody(entry)}\n`)
    .join('\n---\n\n');
