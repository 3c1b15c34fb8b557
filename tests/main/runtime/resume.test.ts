/*
 * Kills a real installer process at random moments and starts it again on the same project folder,
 * until one run reports that it is done. Before a round it notes which wheels already lie unpacked
 * in the cache; afterwards it checks that none of them was requested again, and that a run which
 * says done has left a ready project. The index server, the project and the cache live through the
 * whole loop, while the list of requests is emptied at the start of a round.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { runtimeProjectReady } from '#main/runtime/install/readiness.ts';
import { hostOf } from '#tests/support/first-start/installing.ts';
import { startStandIns } from '#tests/support/first-start/stand-ins.ts';
import { processesWith } from '#tests/support/processes.ts';

const KILLS = Number(process.env['KILLS'] ?? 5);
/** Longer than an installation takes here. */
const LATEST_KILL_MS = 3000;

/** `KILLS=25` tries more moments. */
test(
  'killed at any moment, an installation goes on where it was, and is ready only at its end',
  { timeout: 60_000 + KILLS * 10_000 },
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'ondrelle-resume-'));
    const outside = await startStandIns(folder, { scale: 0.05 });
    outside.index.manners = { bytesPerSecond: 20 << 20 };
    onTestFinished(async () => {
      await outside.close();
      await rm(folder, { recursive: true });
    });
    const { env, sources, bundle } = outside;
    const project = join(folder, 'runtime/project');
    const fetched = async () => {
      // Before anything has been unpacked this folder may not exist; a failed read then counts as
      // nothing fetched.
      const names = await readdir(join(folder, 'runtime/.uv-cache/archive-v0')).catch((): string[] => []);
      return outside.wheels.filter(({ sha256 }) => names.includes(sha256.slice(0, 16))).map(({ path }) => path);
    };

    const wheels = outside.wheels.map(({ path }) => path);
    let [finished, wasReady] = [false, false];
    for (let round = 0; !finished; round++) {
      // Killed right after its last step it can't say that it is done: then nothing is left to fetch.
      const whole = wasReady ? wheels : await fetched();
      outside.index.requests = [];
      const installer = spawn(
        process.execPath,
        ['tests/support/first-start/install-alone.mjs', JSON.stringify({ env, sources, bundle }), project],
        { env: { ...process.env, ...env }, stdio: ['ignore', 'pipe', 'inherit'] },
      );
      const ended = once(installer, 'close');
      let said = '';
      installer.stdout.on('data', (text: Buffer) => (said += text.toString()));
      // The random delay starts with the first output, so a kill hits an installer that is already
      // running.
      await once(installer.stdout, 'data');
      // With 5 kills, rounds 0 to 4 may be cut off and round 5 is left alone, so it has to finish.
      if (round < KILLS) {
        await Promise.race([sleep(Math.random() * LATEST_KILL_MS), ended]);
        installer.kill('SIGKILL');
        // SIGKILL leaves the installer no chance to stop its own children, and one still working
        // would disturb the next round.
        for (const { pid } of processesWith(project)) process.kill(pid, 'SIGKILL');
      }
      // The 'close' event waits for the end of the output too, so `said` is complete when it is
      // searched.
      await ended;
      finished = said.includes('done');
      expect(outside.index.requests.filter((path) => whole.includes(path))).toEqual([]);
      wasReady = await runtimeProjectReady({ host: hostOf(outside), sources, bundle, project });
      if (finished) expect(wasReady).toBe(true);
      if (round >= KILLS) expect(finished).toBe(true);
    }
  },
);
