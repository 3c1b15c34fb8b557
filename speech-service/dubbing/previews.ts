/*
 * Finds or makes the files that a player needs from a dub, and gives back where they lie. Each
 * wish comes down to a kind, an ending and facts, which `derive` turns into a file name; a file
 * already there under that name is used again. A source that browsers can play skips this and is
 * given as it is. Mixes that use the background wait until it is whole before `derive` begins.
 */
import { readdir, rm } from 'node:fs/promises';
import { extname } from 'node:path';
import type { Service } from '../service.ts';
import { convertMedia } from '../media/media.ts';
import { digest } from '../state/digest.ts';
import { DERIVED, type Dub, MIXES } from './dubs.ts';
import { ORIGINAL } from './captions.ts';
import { makeFilm } from './make-film.ts';
import { type Desk, mixTrack } from './mix.ts';
import { requireTrack, timeOf } from './track.ts';
import { wholeBackground } from './whole-background.ts';

/** What browsers play as it is, and how they are told. */
const PLAYED: Readonly<Record<string, string>> = {
  '.mp4': 'video/mp4',
  '.m4v': 'video/mp4',
  '.mov': 'video/mp4',
  '.webm': 'video/webm',
  '.ogv': 'video/ogg',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.wav': 'audio/wav',
  '.flac': 'audio/flac',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
};

/** A file that is made when it is first wanted, once for all who want it, and again when its `facts` change. */
async function derive(
  service: Service,
  dub: Dub,
  { kind, ending, facts }: { kind: string; ending: string; facts: unknown },
  signal: AbortSignal,
  make: (desk: Desk, to: string) => Promise<unknown>,
): Promise<string> {
  // Other facts give another digest and so another name, which is how an outdated file is passed
  // over.
  const name = `${kind}${DERIVED}${digest(facts)}${ending}`;
  const path = dub.pathOf(name);
  if (dub.has(name)) return path;
  // The name is also the key of the shared work, so callers with equal facts wait for one run.
  // While it lasts, `stop` fires only once none of them waits.
  return await dub.shared.run(name, signal, (stop) =>
    service.activity.during('preview', async () => {
      await service.scratch.lend((folder) => make({ service, dub, folder, signal: stop }, path));
      // Older files of this kind go only after the new one is made, so a failure leaves them in
      // place.
      for (const old of await readdir(dub.folder))
        if (old.startsWith(kind + DERIVED) && old !== name) await rm(dub.pathOf(old), { force: true });
      return path;
    }),
  );
}

/** The film as it came, for the player. */
export async function playableSource(service: Service, dub: Dub, signal: AbortSignal) {
  const type = PLAYED[extname(dub.source).toLowerCase()];
  if (type) return { path: dub.source, type };
  const wish = { tracks: [ORIGINAL], main: ORIGINAL, background: true, level: 1 };
  const path = await derive(service, dub, { kind: 'playable', ending: '.mp4', facts: 0 }, signal, (desk, to) =>
    makeFilm(desk, wish, to),
  );
  return { path, type: dub.facts.hasPicture ? 'video/mp4' : 'audio/mp4' };
}

/** The dubbed film, for the player. */
export async function previewFilm(service: Service, dub: Dub, code: string, signal: AbortSignal) {
  const facts = requireTrack(dub, code);
  const background = dub.facts.hasBackground === true;
  if (background) await wholeBackground(service, dub, signal);
  return await derive(service, dub, { kind: MIXES.film + code, ending: '.mp4', facts }, signal, (desk, to) =>
    makeFilm(desk, { tracks: [code], main: code, background, level: 1 }, to),
  );
}

/** The dubbed sound, for the player and for saving. */
export async function dubbedSound(
  service: Service,
  dub: Dub,
  { code, background, level }: { code: string; background: boolean; level: number },
  signal: AbortSignal,
) {
  const track = requireTrack(dub, code);
  // Going from level 1 to 0.5 and back mixes three times, since each run clears away the other
  // files of its kind.
  const facts = [track, background, level];
  if (background) await wholeBackground(service, dub, signal);
  return await derive(service, dub, { kind: MIXES.sound + code, ending: '.wav', facts }, signal, (desk, to) =>
    mixTrack(desk, { track, background, level, time: timeOf(track) }, to, ['-c:a', 'pcm_s16le', '-f', 'wav']),
  );
}

const POSTER_S = 20;

export const poster = (service: Service, dub: Dub, signal: AbortSignal) =>
  derive(service, dub, { kind: 'poster', ending: '.jpg', facts: 0 }, signal, (_, to) => {
    // A quarter into the film, but at most 20 seconds: a length of 60 gives 15.00, 80 or more
    // gives 20.00, and an unknown one gives 0.00, the first frame.
    const at = Math.min(POSTER_S, (dub.facts.seconds ?? 0) / 4).toFixed(2);
    // The escaped comma belongs to `gte`; a bare one would end the filter there. The -2 keeps the
    // proportions with an even height.
    const scale = `select=gte(t\\,${at}),scale=640:-2`;
    return convertMedia(to, {
      inputs: [dub.source],
      output: ['-map', '0:v:0', '-an', '-vf', scale, '-frames:v', '1', '-f', 'image2', '-c:v', 'mjpeg', '-update', '1'],
      signal,
    });
  });
