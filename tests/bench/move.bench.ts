import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { LeftoverCopies } from '#main/data/move/leftover-copies.ts';
import { MoveNote } from '#main/data/move/move-note.ts';
import { relocateDataDirectory } from '#main/data/move/relocate.ts';
import { figure, median } from '#tests/support/figure.ts';

const FILES = 2000;
const FILE_BYTES = 400 * 1024;
const ROUNDS = 3;

let root: string;
beforeAll(async () => {
  root = await mkdtemp(join(tmpdir(), 'ondrelle-move-'));
  for (let folder = 0; folder < FILES / 100; folder++) {
    await mkdir(join(root, `data-0/${folder}`), { recursive: true });
    for (let file = 0; file < 100; file++) {
      await writeFile(join(root, `data-0/${folder}/${file}.wav`), randomBytes(FILE_BYTES));
    }
  }
});
afterAll(() => rm(root, { recursive: true }));

const shell = (command: string) => {
  const started = performance.now();
  execFileSync('sh', ['-c', command], { cwd: root });
  return performance.now() - started;
};

async function copyingTime(source: string, target: string): Promise<number> {
  const reached: Record<string, number> = {};
  await mkdir(target);
  await relocateDataDirectory(source, target, {
    stop: async () => {},
    start: async () => {},
    verify: async () => true,
    progress: (stage) => void (reached[stage] ??= performance.now()),
    environmentPath: join(root, 'env'),
    knownFolder: { remember: async () => {}, rememberUsed: async () => {} },
    note: new MoveNote(join(root, 'note.json')),
    leftovers: new LeftoverCopies(join(root, 'left.json'), () => source),
    quit: new AbortController().signal,
  });
  return reached['switching']! - reached['copying']!;
}

figure(`copying ${FILES} files of a moved data folder, against cp and sha256sum`, { atMost: 1.5 }, async () => {
  const moves: number[] = [];
  const plain: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const source = `data-${round}`;
    plain.push(shell(`cp -r ${source} copy && find copy -type f -print0 | xargs -0 sha256sum > /dev/null`));
    await rm(join(root, 'copy'), { recursive: true });
    // The move waits until its copy is on the disk, and not for what others have still to write.
    shell('sync');
    moves.push(await copyingTime(join(root, source), join(root, `data-${round + 1}`)));
  }
  console.log(`move ${median(moves).toFixed(0)} ms, cp and sha256sum ${median(plain).toFixed(0)} ms`);
  return median(moves) / median(plain);
});
