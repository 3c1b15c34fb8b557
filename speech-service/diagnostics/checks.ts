/*
 * Judges whether the machine is fit for the work: memory, disk, graphics card, media programs and,
 * if wanted, the way to the model hub. `checkMachine` gathers one result from each check into a
 * list and a single verdict. Only `fail` spoils that verdict; `warn` tells of something that works
 * less well. Nothing is kept between calls, so a new call measures again.
 */
import { mediaPrograms, type PreflightCheck, type PreflightReport } from '#shared/wire/machine.ts';
import { findGraphicsCards } from '../machine/graphics-cards.ts';
import { MEMORY_GB, readMemory } from '../machine/memory.ts';
import { findTool, howToGetTools } from '../media/tools.ts';
import { mediaVersion } from '../media/versions.ts';
import { HEADROOM_GB } from '../models/shelf.ts';
import type { Service } from '../service.ts';
import { say, sayFigure, sayList } from '../texts.ts';

/**
 * Narrower than the type on the wire: the status is one of three words and the detail can't be
 * left out, so `checkItself` can hand on both without asking.
 */
export interface Check extends PreflightCheck {
  status: 'pass' | 'warn' | 'fail';
  detail: NonNullable<PreflightCheck['detail']>;
}

const COMFORTABLE_DISK_GB = 5;

/**
 * A limit belongs to the better side. With 2 needed and 5 comfortable, 1.9 fails, 2 and 4.9 warn,
 * and 5 passes. `needed` has to be the smaller of the two, or `warn` is never reached.
 */
const fit = (amount: number, needed: number, comfortable: number) =>
  amount < needed ? 'fail' : amount < comfortable ? 'warn' : 'pass';

function checkMemory({ conditions }: Service): Check {
  const { freeGb: free } = readMemory(conditions);
  const status = fit(free, MEMORY_GB.needed, MEMORY_GB.comfortable);
  return {
    id: 'memory',
    status,
    label: say('Memory'),
    detail: say('{{free}} GB free', { free: sayFigure(free) }),
    fix: status === 'pass' ? undefined : say('Close programs that you do not need.'),
  };
}

function checkDisk({ shelf }: Service): Check {
  const free = shelf.freeGb;
  const disk = { id: 'disk', label: say('Disk') };
  // This has to come before `fit`: comparisons with undefined are false, so a missing folder would
  // pass as comfortable.
  if (free === undefined)
    return {
      ...disk,
      status: 'fail',
      detail: say('The models folder is missing'),
      fix: say('Plug in its disk, or choose another folder.'),
    };
  const status = fit(free, HEADROOM_GB, COMFORTABLE_DISK_GB);
  return {
    ...disk,
    status,
    detail: say('{{free}} GB free', { free: sayFigure(free) }),
    fix: status === 'pass' ? undefined : say('Make room, or keep the models on another disk.'),
  };
}

/** The engines here run on the processor, so it is never missed. */
function checkGraphicsCard({ conditions: { graphicsCard } }: Service): Check {
  // A card set in the conditions goes before the real ones, which are then not looked for. Of
  // several cards only the first is named.
  const [card] = graphicsCard ? [graphicsCard] : (findGraphicsCards() ?? []);
  const none = say('None found. That is fine: the engines run on the processor.');
  return { id: 'gpu', status: 'pass', label: say('Graphics card'), detail: card?.name ?? none };
}

async function checkMedia(): Promise<Check> {
  // The programs are asked at the same time, yet the results keep the order of `mediaPrograms`.
  const versions = await Promise.all(
    mediaPrograms.map(async (tool) => {
      const found = findTool(tool);
      // A program that isn't found is not asked for its version. One that is found but gives no
      // version counts as missing, too.
      return { tool, version: found && (await mediaVersion(tool, found.path)) };
    }),
  );
  const missing = versions.filter(({ version }) => !version).map(({ tool }) => tool);
  const label = 'ffmpeg';
  // The version shown is that of the first program in the list; the others only have to be there.
  if (missing.length === 0)
    return {
      id: 'media',
      status: 'pass',
      label,
      detail: say('Version {{version}}', { version: versions[0]?.version ?? '' }),
    };
  // A warning and no failure, because WAV files still work without these programs.
  const detail = say('Missing: {{programs}}. Only WAV files can be read and written.', { programs: sayList(missing) });
  return { id: 'media', status: 'warn', label, detail, fix: howToGetTools() };
}

/** Models that are there already work without it, so it stops nobody. */
async function checkNetwork({ source }: Service): Promise<Check> {
  // Only `reachable` decides the status; `mirror` changes nothing but the words.
  const { reachable, mirror } = await source.reach();
  return {
    id: 'network',
    status: reachable ? 'pass' : 'warn',
    label: mirror ? say('Mirror of the model hub') : say('Model hub'),
    detail: reachable ? say('Can be reached') : say('Cannot be reached. Only downloads of models need it.'),
    fix: reachable
      ? undefined
      : mirror
        ? say('Check the connection and the proxy, or choose another mirror.')
        : say('Check the connection and the proxy, or choose a mirror.'),
  };
}

/** Whether this machine is fit for the work, as it is at this moment. */
export async function checkMachine(
  service: Service,
  { network = true } = {},
): Promise<PreflightReport & { checks: Check[] }> {
  // Both wait for something outside this process, so they run side by side. Without `network` that
  // check is absent from the list rather than passed.
  const slow = await Promise.all([checkMedia(), ...(network ? [checkNetwork(service)] : [])]);
  const checks = [checkMemory(service), checkDisk(service), checkGraphicsCard(service), ...slow];
  return { ok: checks.every(({ status }) => status !== 'fail'), checks };
}
