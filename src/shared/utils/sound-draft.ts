import { isRecord } from './parse-record.ts';

type Check = (value: unknown) => boolean;

const isText: Check = (value) => typeof value === 'string';
const isNone: Check = (value) => value === undefined || value === null;
const isTextOrNone: Check = (value) => isNone(value) || isText(value);
const isNumber: Check = (value) => typeof value === 'number' && Number.isFinite(value);
const isCount: Check = (value) => Number.isSafeInteger(value) && (value as number) >= 0;
/** As far as books are spoken. */
const isSpeed: Check = (value) => isNumber(value) && (value as number) >= 0.25 && (value as number) <= 4;
const unlessMissing =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value);

const listOf = (value: unknown, fields: Record<string, Check>): value is Record<string, unknown>[] =>
  Array.isArray(value) &&
  value.every((item) => isRecord(item) && Object.entries(fields).every(([name, check]) => check(item[name])));

const haveOwnIds = (items: readonly Record<string, unknown>[]) =>
  new Set(items.map((item) => item['id'])).size === items.length;

const LINE = {
  id: isText,
  text: isText,
  profileId: isTextOrNone,
  character: isTextOrNone,
  speed: (value: unknown) => isNone(value) || isSpeed(value),
};
const MEMBER = { id: isText, name: isText, profileId: isTextOrNone };

const OVERRIDES: Readonly<Record<string, Check>> = {
  emoText: isText,
  postprocess: (value) => typeof value === 'boolean',
  varyRepeats: (value) => typeof value === 'boolean',
  trimEdges: (value) => typeof value === 'boolean',
};
const areOverrides: Check = (value) =>
  isRecord(value) &&
  Object.entries(value).every(
    ([name, one]) => isNone(one) || (Object.hasOwn(OVERRIDES, name) ? OVERRIDES[name]! : isNumber)(one),
  );

const FIELDS: Readonly<Record<string, Check>> = {
  importText: unlessMissing(isText),
  title: unlessMissing(isText),
  language: unlessMissing(isText),
  output: unlessMissing(isText),
  outputScript: unlessMissing(isText),
  outputMark: unlessMissing(isText),
  voice: isTextOrNone,
  globalSpeed: unlessMissing(isSpeed),
  voiceCast: unlessMissing((value) => isRecord(value) && Object.values(value).every(isText)),
  outputChapters: unlessMissing((value) => listOf(value, { title: isText, status: isText })),
  overrides: unlessMissing(areOverrides),
  format: unlessMissing((value) => value === 'mp3' || value === 'm4b'),
  outputCachedChapters: unlessMissing(isCount),
  outputFailedChapters: unlessMissing(isCount),
};

/** Whether a story or an audiobook that came from somebody else can be worked with. Both sides ask before they keep any of it. */
export function isSoundDraft(draft: unknown): draft is { title?: string; [field: string]: unknown } {
  if (!isRecord(draft)) return false;
  const { script, lines, cast } = draft;
  return (
    isText(script) &&
    listOf(lines, LINE) &&
    haveOwnIds(lines) &&
    listOf(cast, MEMBER) &&
    haveOwnIds(cast) &&
    Object.entries(FIELDS).every(([name, check]) => check(draft[name]))
  );
}
