import * as v from 'valibot';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Onsets } from '../speech/find-onsets.ts';
import { unreadable } from '../speech/readable-sound.ts';
import { say } from '../texts.ts';
import type { Dub, DubFile } from './dubs.ts';
import { SOUND, SPEECH } from './prepare.ts';

const ONSETS: DubFile<Onsets> = {
  name: 'onsets.json',
  form: v.object({ onsets: v.array(v.number()), peaks: v.array(v.number()) }),
};

/** Where people begin to speak in a film, and how loud it is. Listened for when a timeline first wants it. */
export async function onsetsOf(service: Service, dub: Dub, signal: AbortSignal): Promise<Onsets> {
  const known = dub.read(ONSETS);
  if (known) return known;
  const speech = dub.read(SPEECH);
  if (!speech || !dub.has(SOUND)) throw new Refusal(409, say('This video is not prepared yet'));
  return await dub.shared.run(ONSETS.name, signal, (stop) =>
    service.activity.during('preview', async () => {
      const found = await service.workshop.run('findOnsets', { path: dub.pathOf(SOUND), speech }, stop);
      if (!found) throw unreadable();
      await dub.write(ONSETS, found);
      return found;
    }),
  );
}
