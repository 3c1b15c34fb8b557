import * as v from 'valibot';
import { isRecord } from '#shared/utils/parse-record.ts';
import { anyRecord, readAs, soundList } from '#shared/utils/stored.ts';
import { type DubSegment, withSoundFields } from '#shared/wire/dub-line.ts';
import { asText } from '#shared/wire/fields.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

const isTimed = ({ start, end }: Record<string, unknown>) => Number.isFinite(start) && Number.isFinite(end);

/** Gives each line its name. One without any is called by its place. */
export const nameLines = (sent: readonly unknown[], names: readonly unknown[] = []): DubSegment[] =>
  sent.filter(isRecord).map((given, at) => {
    const line = withSoundFields(given) as Partial<DubSegment>;
    const id = readAs(asText, names[at]) ?? readAs(asText, line.id) ?? String(at);
    return { ...line, id, text: line.text ?? '' } as DubSegment;
  });

/** The same of lines that have to have their times. */
export function readLines(sent: readonly unknown[], names?: readonly unknown[]): DubSegment[] {
  const odd = sent.findIndex(
    (line) => !isRecord(line) || !isTimed(line) || Number(line['end']) < Number(line['start']),
  );
  if (odd >= 0) throw new Refusal(422, say('Line {{number}} has no proper times', { number: odd + 1 }));
  return nameLines(sent, names);
}

/** Lines in a file beside the film, with whatever else is known of them. */
export const keptLines = soundList(
  v.pipe(
    anyRecord,
    v.check(isTimed),
    v.check(({ id }) => v.is(asText, id)),
    v.transform((line) => nameLines([line])[0]!),
  ),
);
