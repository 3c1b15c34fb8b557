/*
 * Starts dubs and controls the early work on them. An upload or an address becomes a dub through
 * dubs.create, and begin then starts its preparation and answers with the ids of the dub and the
 * job. Later calls name the dub in their path and reach it through dubOf, to follow its
 * transcription or to cancel its work.
 */
import { extname } from 'node:path';
import type { DubIntake } from '#shared/wire/dubbing.ts';
import type { Dub } from '../../dubbing/dubs.ts';
import { startPreparing } from '../../dubbing/prepare.ts';
import { startTranscribing } from '../../dubbing/transcribe.ts';
import { flag, oneOf, optional, text, upload } from '../../http/fields.ts';
import { follow } from '../../http/reply.ts';
import { type Call, formRoute, jsonRoute, route } from '../../http/route.ts';
import { examineMedia, noSound } from '../../media/media.ts';
import { Refusal } from '../../refusal.ts';

/**
 * Looking up a dub also makes it the current one of the service, so even a request that only reads
 * changes that shared state.
 */
export const dubOf = ({ service: { dubs }, params }: Call): Dub => (dubs.current = dubs.require(params['id']));

const begin = ({ service }: Call, dub: Dub): DubIntake => ({
  job_id: dub.id,
  task_id: startPreparing(service, dub).id,
});

export const intake = [
  formRoute(
    'POST /dub/upload',
    { summary: 'Take in a film or recording to dub', guests: true },
    { video: upload, job_id: text, input_type: optional(oneOf('audio', 'video')), source_lang: optional(text) },
    async (call, { video, job_id: id, source_lang: language }) => {
      const { tracks } = await examineMedia(video.path, call.signal);
      // Checked before the dub is created, so a silent film leaves no dub behind.
      if (!tracks.some(({ kind }) => kind === 'audio')) throw noSound();
      const ending = extname(video.name).toLowerCase();
      // The stored name takes only a short, plain ending from the upload: "Holiday.MOV" becomes
      // film.mov, while an ending with more than five characters or with signs in it is dropped
      // and leaves film.
      const source = `film${/^\.\w{1,5}$/.test(ending) ? ending : ''}`;
      // The upload is moved to its place by the callback, since its path can be told only once the
      // dub exists.
      const dub = await call.service.dubs.create(
        id,
        { name: video.name, source, ...(language && { language }) },
        (own) => video.keepAs(own.pathOf(source)),
      );
      return begin(call, dub);
    },
  ),

  jsonRoute(
    'POST /dub/ingest-url',
    'Fetch a film from its address to dub it',
    { url: text, job_id: text, source_lang: optional(text), cookie_file: optional(text), fetch_subs: optional(flag) },
    async (call, { url, job_id: id, source_lang: language, cookie_file: cookies, fetch_subs: captions = false }) => {
      const address = url.trim();
      // The order matters: new URL throws on text it cannot parse, so canParse has to come first.
      // Only http and https pass.
      if (!URL.canParse(address) || !/^https?:$/.test(new URL(address).protocol))
        throw new Refusal(422, 'This is not the address of a web page or a film on the web');
      const facts = { name: address, link: { address, captions }, ...(language && { language }) };
      // The cookies are set on the dub object and are not among the facts handed to create.
      const dub = await call.service.dubs.create(id, facts, (own) => Promise.resolve((own.cookies = cookies)));
      return begin(call, dub);
    },
  ),

  route(
    'GET /dub/transcribe-stream/{id}',
    { summary: 'Follow how the words of a film are written down', guests: true },
    (call) => {
      const speakers = Number(call.query.get('num_speakers'));
      const dub = dubOf(call);
      // A missing or unreadable number of speakers is passed on as undefined, and fractions are
      // rounded: "2.6" gives 3.
      return follow(startTranscribing(call.service, dub, speakers > 0 ? Math.round(speakers) : undefined));
    },
  ),

  route('POST /dub/abort/{id}', { summary: 'Stop all work on a dub', guests: true }, (call) => {
    for (const job of dubOf(call).work) job.cancel();
    return {};
  }),
];
