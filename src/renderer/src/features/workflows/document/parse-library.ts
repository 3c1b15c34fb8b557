import { isRecord, parseRecord } from '#shared/utils/parse-record.ts';
import { makeWorkflow } from './make.ts';
import { OLD_PLACEHOLDERS, repairWorkflowName } from './names.ts';
import {
  CONDITION_MATCHES,
  LIMITS,
  PEAK_DB,
  SPEED,
  STEP_KINDS,
  type WorkflowCleanupTask,
  type WorkflowConnection,
  type WorkflowDocument,
  type WorkflowLibrary,
  type WorkflowMediaFile,
  type WorkflowScript,
  type WorkflowStep,
} from './workflow.ts';

type Fields = Record<string, unknown>;

const isText = (value: unknown): value is string => typeof value === 'string';
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const recordsOf = (value: unknown): Fields[] => listOf(value).filter(isRecord);
const textOf = (value: unknown, longest: number, usual = '') => (isText(value) ? value.slice(0, longest) : usual);

function numberWithin(value: unknown, { min, max, usual }: { min: number; max: number; usual: number }): number {
  return typeof value === 'number' && Number.isFinite(value) ? Math.min(max, Math.max(min, value)) : usual;
}

const mediaOf = (value: unknown): WorkflowMediaFile[] =>
  recordsOf(listOf(value).slice(0, LIMITS.inputs)).flatMap(({ id, name, type, size }) =>
    isText(id) && isText(name) && typeof size === 'number' && size > 0 && size <= LIMITS.mediaBytes
      ? [{ id: id.slice(0, 80), name: name.slice(0, LIMITS.name), type: textOf(type, 80), size }]
      : [],
  );

const scriptsOf = (value: unknown): WorkflowScript[] =>
  recordsOf(listOf(value).slice(0, LIMITS.inputs)).flatMap(({ name, text }) =>
    isText(name) && isText(text) ? [{ name: name.slice(0, LIMITS.name), text: text.slice(0, LIMITS.text) }] : [],
  );

function stepOf(stored: Fields): WorkflowStep[] {
  const { id, position } = stored;
  const kind = STEP_KINDS.find((one) => one === stored['kind']);
  if (!isText(id) || !kind || !isRecord(position)) return [];
  const { x, y } = position;
  if (!Number.isFinite(x) || !Number.isFinite(y)) return [];
  return [
    {
      id,
      kind,
      position: { x: x as number, y: y as number },
      title: textOf(stored['title'], LIMITS.name),
      text: textOf(stored['text'], LIMITS.text),
      phone: textOf(stored['phone'], LIMITS.phone),
      voiceId: textOf(stored['voiceId'], LIMITS.voiceId),
      language: textOf(stored['language'], LIMITS.language, 'Auto'),
      speed: numberWithin(stored['speed'], SPEED),
      sourceLanguage: textOf(stored['sourceLanguage'], LIMITS.language),
      provider: stored['provider'] === 'nllb' ? 'nllb' : 'argos',
      match: CONDITION_MATCHES.find((one) => one === stored['match']) ?? 'contains',
      media: mediaOf(stored['media']),
      targetDb: numberWithin(stored['targetDb'], PEAK_DB),
      scripts: scriptsOf(stored['scripts']),
    },
  ];
}

function connectionOf(stored: Fields, steps: readonly WorkflowStep[]): WorkflowConnection[] {
  const { id, source, target, sourceHandle } = stored;
  const has = (stepId: string) => steps.some((step) => step.id === stepId);
  if (!isText(id) || !isText(source) || !isText(target)) return [];
  if (source === target || !has(source) || !has(target)) return [];
  return [{ id, source, target, ...(isText(sourceHandle) && { sourceHandle }) }];
}

function documentOf(stored: Fields, untitled: string): WorkflowDocument[] {
  const { id, name, steps: storedSteps, updatedAt } = stored;
  if (!isText(id) || !isText(name) || !Array.isArray(storedSteps)) return [];
  const steps = recordsOf(storedSteps).flatMap(stepOf);
  const autoNamed = stored['autoNamed'] === true;
  return [
    {
      id,
      name: (!autoNamed && repairWorkflowName(name.slice(0, LIMITS.name), untitled)) || untitled,
      autoNamed: autoNamed || OLD_PLACEHOLDERS.includes(name),
      updatedAt: typeof updatedAt === 'number' ? updatedAt : Date.now(),
      steps,
      connections: recordsOf(stored['connections']).flatMap((connection) => connectionOf(connection, steps)),
    },
  ];
}

const cleanupOf = (value: unknown): WorkflowCleanupTask[] =>
  recordsOf(value).flatMap(({ media, runs }) =>
    Array.isArray(media) && media.every(isText) && Array.isArray(runs) && runs.every(isText) ? [{ media, runs }] : [],
  );

/** What a stored text holds, as far as it is sound; null when that is no workflow at all. */
export function parseWorkflowLibrary(raw: string | null | undefined, untitled: string): WorkflowLibrary | null {
  const stored = parseRecord(raw);
  if (stored['version'] !== 1) return null;
  const documents = recordsOf(stored['documents']).flatMap((document) => documentOf(document, untitled));
  const [first] = documents;
  if (!first) return null;
  const active = documents.find(({ id }) => id === stored['activeId']) ?? first;
  return { version: 1, activeId: active.id, documents, cleanup: cleanupOf(stored['cleanup']) };
}

export function freshLibrary(untitled: string): WorkflowLibrary {
  const document = makeWorkflow(untitled, true);
  return { version: 1, activeId: document.id, documents: [document] };
}
