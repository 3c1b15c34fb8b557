import { Refusal } from '../refusal.ts';
import { isRecord } from '#shared/utils/parse-record.ts';

/** A line as the page sends it. Fields that are not read here go back as they came. */
export interface Line {
  id: string;
  start: number;
  end: number;
  text: string;
  text_original?: string;
  speaker_id?: string;
  profile_id?: string;
  instruct?: string;
  cue_source_id?: string;
  [field: string]: unknown;
}

const isTime = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

const nameOf = (id: unknown) => (typeof id === 'string' || typeof id === 'number' ? String(id) : undefined);

/** Reads lines; one without a name is called by its place. */
export function readLines(list: readonly unknown[], names: readonly unknown[] = []): Line[] {
  return list.map((value, at) => {
    if (!isRecord(value) || !isTime(value['start']) || !isTime(value['end']) || value['end'] < value['start'])
      throw new Refusal(422, `Line ${at + 1} has no proper times`);
    const id = nameOf(names[at]) ?? nameOf(value['id']) ?? String(at);
    const text = typeof value['text'] === 'string' ? value['text'] : '';
    return { ...value, id, start: value['start'], end: value['end'], text };
  });
}
