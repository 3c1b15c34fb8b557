/*
 * Gathers a fresh self-check, facts about the system and engines, the last crash and the end of
 * the log into one text file in the data folder. The parts are joined before anything is written,
 * so that scrubbing covers them all at once.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { accountNames, scrubPublic } from '#shared/utils/scrub.ts';
import { reportText } from '#shared/utils/self-check-report.ts';
import { describeEngines } from '../engines/availability.ts';
import type { Service } from '../service.ts';
import { checkItself } from './self-check.ts';
import { describeSystem } from './system-info.ts';

const LOG_LINES = 2000;

/**
 * The empty first string becomes a blank line between sections once all is joined.
 */
const section = (title: string, ...lines: string[]) => ['', `== ${title} ==`, ...lines];

/** Of settings only the names: a value can be a key. */
const ownVariables = () =>
  Object.keys(process.env)
    .filter((name) => /^(?:KESTRANE|HF|HTTPS?_PROXY|FFMPEG|FFPROBE)/i.test(name))
    .toSorted();

/** Everything that helps somebody to help, in one text that its owner can read before handing it on. */
export async function writeDiagnosticBundle(service: Service, network: boolean) {
  const { settings, journal, lastRun } = service;
  const { tts, asr, llm } = describeEngines(service);
  const crash = lastRun.crash;
  const text = [
    reportText(await checkItself(service, network)),
    ...section('System', JSON.stringify(describeSystem(service), null, 2)),
    ...section('Engines', ...[tts, asr, llm].map(({ active, active_model: model }) => `${active}: ${model ?? 'none'}`)),
    ...section('Set in the environment', ...ownVariables()),
    ...(crash ? section('Last crash', JSON.stringify(crash, null, 2)) : []),
    ...section('Log', journal.lastLines(LOG_LINES).join('')),
  ].join('\n');

  const folder = join(settings.dataDir, 'diagnostics');
  // Without its other characters the ISO time is all digits, and the first 14 run from the year to
  // the second, in UTC.
  const filename = `ondrelle-diagnostics-${new Date().toISOString().replace(/\D/g, '').slice(0, 14)}.txt`;
  const path = join(folder, filename);
  await mkdir(folder, { recursive: true });
  // The account names to scrub are looked for in the text itself. The mode lets only the file's
  // owner read it.
  await writeFile(path, scrubPublic(text, accountNames(text)), { mode: 0o600 });
  return { filename, path };
}
