/*
 * Supplies the speech onsets and loudness peaks of a prepared film. They are read from a file
 * beside it or else computed once and stored there; the silence at the end is added on each call
 * and never stored.
 */
import * as v from 'valibot';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Onsets } from '../hearing/find-onsets.ts';
import { unreadable } from '../sound/readable-sound.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { say } from '../texts.ts';
import type { Dub, DubFile } from './dubs.ts';
import { SOUND, SPEECH } from './prepare.ts';

const ONSETS: DubFile<Onsets> = {
  name: 'onsets.json',
  form: v.object({ onsets: v.array(v.number()), peaks: v.array(v.number()) }),
};

/** Where people begin to speak in a film, and how loud it is along its whole length: the picture may go on in silence. */
export async function onsetsOf(service: Service, dub: Dub, signal: AbortSignal): Promise<Onsets> {
  const { onsets, peaks } = await found(service, dub, signal);
  const heard = (await SoundFile.open(dub.pathOf(SOUND), ({ seconds }) => seconds)) ?? 0;
  // Peaks cover only the extracted sound. With 1000 peaks for 500 seconds and a film of 600, 200
  // zeros follow; a film no longer than its sound gets none.
  const silence = heard > 0 ? Math.round(peaks.length * ((dub.facts.seconds ?? 0) / heard - 1)) : 0;
  return { onsets, peaks: [...peaks, ...Array<number>(Math.max(0, silence)).fill(0)] };
}

/** Listened for when a timeline first wants it. */
async function found(service: Service, dub: Dub, signal: AbortSignal): Promise<Onsets> {
  const known = dub.read(ONSETS);
  if (known) return known;
  const speech = dub.read(SPEECH);
  if (!speech || !dub.has(SOUND)) throw new Refusal(409, say('This video is not prepared yet'));
  return await dub.shared.run(ONSETS.name, signal, (stop) =>
    service.activity.during('preview', async () => {
      const heard = await service.workshop.run('findOnsets', { path: dub.pathOf(SOUND), speech }, stop);
      // Thrown before anything is written, so a later call listens again instead of reading an
      // empty result.
      if (!heard) throw unreadable();
      await dub.write(ONSETS, heard);
      return heard;
    }),
  );
}
