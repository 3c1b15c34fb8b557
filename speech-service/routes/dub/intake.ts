/*
 * Takes in a film as a file or a link, starts preparing it, and later starts or stops work on it.
 * Both ways in check their input first, then create the dub and end in begin, so they answer
 * alike. Transcribing and aborting need a dub that exists already.
 */
import { extname } from 'node:path';
import * as routes from '#shared/wire/routes/dub/intake.ts';
import type { Dub } from '../../dubbing/dubs.ts';
import { startPreparing } from '../../dubbing/prepare.ts';
import { startTranscribing } from '../../dubbing/transcribe.ts';
import { follow } from '../../http/reply.ts';
import { serve } from '../../http/serve.ts';
import { examineMedia, noSound } from '../../media/media.ts';
import { Refusal } from '../../refusal.ts';
import type { Service } from '../../service.ts';
import { say } from '../../texts.ts';
import { dubOf } from './dub-of.ts';

/**
 * The job_id names the dub for all later requests, the task_id only this preparation.
 */
const begin = (service: Service, dub: Dub) => ({ job_id: dub.id, task_id: startPreparing(service, dub).id });

export const intake = serve(routes, {
  takeFile: async ({ service, signal }, { video, job_id: id, source_lang: language }) => {
    const { tracks } = await examineMedia(video.path, signal);
    // Checked before the dub is created, so a film without sound leaves none behind.
    if (!tracks.some(({ kind }) => kind === 'audio')) throw noSound();
    const ending = extname(video.name).toLowerCase();
    // "Talk.MP4" is kept as "film.mp4". An ending that is longer than five characters or holds
    // others than letters, digits and underscores is dropped, so the name from the upload does not
    // shape the path.
    const source = `film${/^\.\w{1,5}$/.test(ending) ? ending : ''}`;
    const dub = await service.dubs.create(id, { name: video.name, source, ...(language && { language }) }, (own) =>
      video.keepAs(own.pathOf(source)),
    );
    return begin(service, dub);
  },

  takeLink: async (
    { service },
    { url, job_id: id, source_lang: language, cookie_file: cookies, fetch_subs: captions = false },
  ) => {
    const address = url.trim();
    // canParse has to come first, because new URL throws on text that is no address.
    if (!URL.canParse(address) || !/^https?:$/.test(new URL(address).protocol))
      throw new Refusal(422, say('This is not the address of a web page or a video on the web'));
    const facts = { name: address, link: { address, captions }, ...(language && { language }) };
    // The cookies are set on the dub itself and stay out of the facts.
    const dub = await service.dubs.create(id, facts, (own) => Promise.resolve((own.cookies = cookies)));
    return begin(service, dub);
  },

  transcribe: (call) => {
    // Zero, a negative number or none at all leaves the number of speakers open.
    const { num_speakers: speakers = 0 } = call.query;
    return follow(startTranscribing(call.service, dubOf(call), speakers > 0 ? speakers : undefined));
  },

  abort: (call) => {
    // Cancels every job of this dub; with none running the answer is the same.
    for (const job of dubOf(call).work) job.cancel();
    return {};
  },
});
