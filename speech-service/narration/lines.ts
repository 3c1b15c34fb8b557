import type { RenderSpan } from '#shared/utils/manuscript/spans.ts';
import type { Speaking } from '../pronunciation/dictionary.ts';
import type { Cast } from './cast.ts';
import type { Line } from './order.ts';

export interface Delivery {
  /** Silence between lines and between paragraphs, in milliseconds. */
  lineGap: number;
  paragraphGap: number;
  seed: number | undefined;
  /** A line that comes again gets another take each time. */
  varied: boolean;
  moodsOf: (emotion: string | undefined) => readonly number[] | undefined;
  /** The text with the taught words as they are said. */
  say: (text: string, speaking: Speaking) => string;
}

const BLANK_LINES = /\n[ \t]*\n\s*/;
/** Where a line ends with its sentence. Others are only broken to fit on a page. */
const LINE_END = /(?<=[.!?:;…。！？"'”’»)\]])[ \t]*\n\s*/;
/** Other lines, such as three stars, only show that something ends. */
export const isSpoken = (text: string): boolean => /[\p{L}\p{N}]/u.test(text);
/** Far from all other takes of the same line. */
const NEXT_TAKE = 1009;

/** Cuts chapter after chapter into the lines that are spoken one by one. */
export function lineCutter(cast: Cast, { lineGap, paragraphGap, seed: wanted, varied, moodsOf, say }: Delivery) {
  const takes = new Map<string, number>();

  /** The text of a span in lines, each with the silence that follows it inside of the span. */
  const cut = (text: string) =>
    text.split(BLANK_LINES).flatMap((paragraph) => {
      const lines = lineGap > 0 ? paragraph.split(LINE_END) : [paragraph];
      return lines.map((line, at) => ({
        text: line.replaceAll(/\s+/g, ' ').trim(),
        gap: at === lines.length - 1 ? paragraphGap : lineGap,
      }));
    });

  const gapAfter = ({ join, pause_ms_after: pause }: RenderSpan, isLast: boolean) => {
    if (pause > 0 || isLast || join === 'continue') return pause;
    return join === 'paragraph' ? paragraphGap : lineGap;
  };

  return (spans: readonly RenderSpan[], language: string): Line[] =>
    spans.flatMap((span, index) => {
      const { voice, speaker, seed: own = 0 } = cast.roleOf(span.voice_id);
      const moods = moodsOf(span.emotion);
      const last = gapAfter(span, index === spans.length - 1);
      const pieces = cut(span.text).filter(({ text }) => isSpoken(text));
      if (pieces.length === 0) return last > 0 ? [{ text: '', voice, speed: 1, seed: 0, pause: last }] : [];
      return pieces.map(({ text, gap }, at): Line => {
        const key = `${voice} ${text}`;
        const take = varied ? (takes.get(key) ?? 0) : 0;
        if (varied) takes.set(key, take + 1);
        const ends = at === pieces.length - 1;
        return {
          text: say(text, { language, speaker }),
          voice,
          speed: span.speed ?? 1,
          ...(moods && { moods }),
          seed: (wanted ?? own) + take * NEXT_TAKE,
          pause: ends ? last : gap,
          ...(ends && span.join === 'continue' && !span.pause_ms_after && { flows: true }),
        };
      });
    });
}
