import { readdir, rm } from 'node:fs/promises';
import * as v from 'valibot';
import { growing, ifSound, soundEntries } from '#shared/utils/stored.ts';
import type { Service } from '../service.ts';
import { CLIPS, type Dub } from './dubs.ts';
import { printOf } from './fingerprint.ts';
import { readTracks, type TrackLine } from './track.ts';

/**
 * Lines that aren't heard any more, though a saved project of the film has them so: another project has had them spoken
 * otherwise. Whoever opens the first one again has its speech back without waiting for it.
 */
const EARLIER = {
  name: 'earlier.json',
  form: soundEntries(growing({ print: v.string(), clip: v.string(), turn: ifSound(v.number()) })),
};

/** By what they are made from. */
export const readEarlier = (dub: Dub) => new Map(dub.read(EARLIER)?.map((line) => [line.print, line]));

/** Clips that nobody needs any more would fill the disk. `replaced`: lines that were heard until now. */
export async function removeUnused(service: Service, dub: Dub, replaced: Iterable<TrackLine>): Promise<void> {
  const heard = new Set((await readTracks(dub)).flatMap(({ lines }) => lines.map(({ clip }) => clip)));
  const clipOf = (file: string) => file.split('.', 1)[0]!;
  const unheard = (await readdir(dub.pathOf(CLIPS))).filter((file) => !heard.has(clipOf(file)));
  if (unheard.length === 0) return;
  const earlier = readEarlier(dub);
  for (const line of replaced) {
    const { clip, turn } = line;
    const print = printOf(line);
    if (clip) earlier.set(print, { print, clip, turn });
  }
  // One that can't be read may need any of them.
  const saved = await service.projects.printsOf(dub.id).catch(() => undefined);
  if (!saved) return;
  const kept = [...earlier.values()].filter(({ print, clip }) => saved.has(print) && !heard.has(clip));
  await dub.write(EARLIER, kept);
  const needed = new Set(kept.map(({ clip }) => clip));
  for (const file of unheard) if (!needed.has(clipOf(file))) await rm(dub.pathOf(`${CLIPS}/${file}`), { force: true });
}
