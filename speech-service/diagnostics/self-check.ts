/*
 * Adds the data folder, the speech engine and the last run to the checks of the machine and turns
 * them all into one report. The checks come in the shape that `checkMachine` uses; at the end
 * their ids and statuses are changed to those of the report, and the summary is made from the
 * result.
 */
import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import { platform } from 'node:os';
import { summarizeChecks } from '#shared/utils/self-check-report.ts';
import type { SelfCheck, SelfCheckReport } from '#shared/wire/system-info.ts';
import { whyNot } from '../engines/availability.ts';
import type { Service } from '../service.ts';
import { plainWords, say, sayPhrase } from '../texts.ts';
import { VERSION } from '../version.ts';
import { type Check, checkMachine } from './checks.ts';

/** By these names the page knows where a check is mended. */
const NAMES: Readonly<Record<string, string>> = { memory: 'ram', gpu: 'device', media: 'ffmpeg' };

/**
 * A failed load outweighs a missing requirement, both in the status and in the words. With
 * neither, the detail is the engine's name alone, without a colon.
 */
function checkEngine(service: Service): Check {
  const { activeEngine, loadFailure } = service;
  const missing = whyNot(service, activeEngine);
  return {
    id: 'engines',
    status: loadFailure ? 'fail' : missing ? 'warn' : 'pass',
    label: say('Speech engine'),
    detail: [activeEngine.display_name, loadFailure ?? missing]
      .map((text) => text && sayPhrase(text))
      .filter(Boolean)
      .join(': '),
  };
}

async function checkDataFolder({ settings: { dataDir } }: Service): Promise<Check> {
  const folder = { id: 'data_dir', label: say('Data folder') };
  try {
    // Both rights are asked for together, so a folder that can only be read fails like one that is
    // missing. The `await` keeps the refusal inside this `try`.
    await access(dataDir, constants.R_OK | constants.W_OK);
    return { ...folder, status: 'pass', detail: dataDir };
  } catch (error) {
    const fix = say('Plug in its disk, or let this account write there.');
    return { ...folder, status: 'fail', detail: plainWords(error), fix };
  }
}

/**
 * A crash only warns, since the service is running again by now. If its duration isn't known, 0
 * seconds are shown.
 */
function checkLastRun({ lastRun: { crash } }: Service): Check {
  const how = crash
    ? say('Ended unexpectedly after {{seconds}} s', { seconds: crash.uptime_hint_s ?? 0 })
    : say('Ended as it should');
  return { id: 'last_run', status: crash ? 'warn' : 'pass', label: say('Last run'), detail: how };
}

/** Whether the service and its machine are well, for people and whoever helps them. */
export async function checkItself(service: Service, network: boolean): Promise<SelfCheckReport> {
  const { checks: machine } = await checkMachine(service, { network });
  const all = [...machine, await checkDataFolder(service), checkEngine(service), checkLastRun(service)];
  // An id without an entry in `NAMES` stays as it is: `memory` becomes `ram`, but `disk` remains
  // `disk`. Of the statuses only `pass` gets another word.
  const checks = all.map(({ id, status, label, detail, fix }): SelfCheck => ({
    id: NAMES[id] ?? id,
    status: status === 'pass' ? 'ok' : status,
    label,
    detail,
    hint: fix,
  }));
  return { app_version: VERSION, platform: platform(), checks, summary: summarizeChecks(checks) };
}
