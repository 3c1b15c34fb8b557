/*
 * Writes one text file with the self-check, the system, the engines, names of settings, records of
 * failures and the end of the log. The parts are gathered first, then the names and secrets to be
 * removed are drawn from them and from the service and its environment. Only after that is the
 * text put together, cleaned and written to the data folder. The caller gets the file's name and
 * path.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { knownDamages } from '#node/files/damages.ts';
import { makeFolder } from '#node/files/make-folder.ts';
import { fieldsOf, valueIn } from '#shared/utils/parse-record.ts';
import { formsOfSecrets, withoutSecrets } from '#shared/utils/held-secrets.ts';
import { accountNames, scrubPublic } from '#shared/utils/scrub-public.ts';
import { reportText } from '#shared/utils/self-check-report.ts';
import type { DiagnosticBundle, SystemInfo } from '#shared/wire/system-info.ts';
import { describeEngines, dictating } from '../engines/availability.ts';
import type { Service } from '../service.ts';
import { checkItself } from './self-check.ts';

const LOG_LINES = 2000;

/**
 * The empty string in front becomes a blank line once all is joined with line breaks.
 */
const section = (title: string, ...lines: string[]) => ['', `== ${title} ==`, ...lines];

/** Of settings only the names: a value can be a key. */
const ownVariables = () =>
  Object.keys(process.env)
    .filter((name) => /^(?:KESTRANE|HF|HTTPS?_PROXY|FFMPEG|FFPROBE)/i.test(name))
    .toSorted();

/**
 * Chosen by the name of the variable, not by its value. Proxies are among them because their
 * addresses can hold a user name and a password.
 */
const inheritedSecrets = () =>
  Object.entries(process.env).flatMap(([name, value]) =>
    value && /KEY|TOKEN|SECRET|PASSWORD|PROXY/i.test(name) ? [value] : [],
  );

/** What has happened outside the service, a line for each record. */
async function recordsIn(journal: string | undefined): Promise<string[]> {
  // A journal that can't be read counts as empty text, so it doesn't keep the rest of the bundle
  // from being written.
  const records = valueIn(journal && (await readFile(journal, 'utf8').catch(() => '')));
  // Only a list is taken. The values of a record are joined by spaces without their keys, so their
  // order in the file is the order in the line.
  return Array.isArray(records) ? records.map((record) => Object.values(fieldsOf(record)).join(' ')) : [];
}

/** Everything that helps somebody to help, in one text that its owner can read before handing it on. */
export async function writeDiagnosticBundle(
  service: Service,
  system: SystemInfo,
  network: boolean,
): Promise<DiagnosticBundle> {
  const { settings, journal, lastRun, preferences } = service;
  const { tts, asr, llm } = describeEngines(service);
  const crash = lastRun.crash;
  const report = await checkItself(service, network);
  const log = journal.lastLines(LOG_LINES).join('');
  const failures = await recordsIn(settings.errorJournal);
  const deliveries = await recordsIn(settings.deliveryJournal);
  const damages = knownDamages().map(({ time, holds }) => `${new Date(time).toISOString()} ${holds}`);
  // This needs the parts as they are, before any cleaning, and takes them together: what is found
  // serves for the whole text.
  const names = accountNames([report, system, crash, failures, deliveries, log]);
  const secrets = formsOfSecrets([...service.secrets.all, ...inheritedSecrets()]);
  // Secrets go first. If names were replaced before, a secret that contains one would be changed
  // in its middle and no longer be recognised.
  const clean = (part: string) => scrubPublic(withoutSecrets(part, secrets), names);
  // Each text by itself: what JSON does to line breaks and quotes would hide a name or a password.
  const record = (value: object) =>
    JSON.stringify(value, (_, part: unknown) => (typeof part === 'string' ? clean(part) : part), 2);
  // Damages, the crash, failures and deliveries get a heading only when there are some; the other
  // sections are always there.
  const text = [
    reportText(report),
    ...section('System', record(system)),
    ...section(
      'Engines',
      ...[tts, asr, llm].map(({ active, active_model: model }) => `${active}: ${model ?? 'none'}`),
      `dictation: ${preferences.choices.dictation?.enabled ? (dictating(service).model ?? 'none') : 'off'}`,
    ),
    ...section('Set in the environment', ...ownVariables()),
    ...(damages.length > 0 ? section('Damaged files that were set aside', ...damages) : []),
    ...(crash ? section('Last crash', record(crash)) : []),
    ...(failures.length > 0 ? section('Failures of the application', ...failures) : []),
    ...(deliveries.length > 0 ? section('Where dictated words went', ...deliveries) : []),
    ...section('Log', log),
  ].join('\n');

  const folder = join(settings.dataDir, 'diagnostics');
  // The ISO time without its punctuation, cut to 14 digits: year to second, in UTC. Bundles of the
  // same second share a name, and the later one replaces the earlier.
  const filename = `ondrelle-diagnostics-${new Date().toISOString().replace(/\D/g, '').slice(0, 14)}.txt`;
  const path = join(folder, filename);
  await makeFolder(folder);
  // The report, the journals and the log went in as they were and are cleaned here. The mode lets
  // only the owner read and write the file; it counts when the file is created.
  await writeFile(path, clean(text), { mode: 0o600 });
  return { filename, path };
}
