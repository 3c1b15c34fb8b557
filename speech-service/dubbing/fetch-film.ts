/*
 * Brings a film from its address into the dub's folder, under a name that begins with "film". An
 * address that answers with media is streamed straight to disk; a web page, or any address that
 * comes with cookies, goes to fetchWholeFilm, which gets the same folder and name. What the dub
 * notes as its source and captions is decided only afterwards, from the streamed file's name or a
 * listing of the folder.
 */
import { createWriteStream } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { readdir, rm, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { PreparationEvent } from '#shared/wire/dub-events.ts';
import { LARGEST_FILE } from '../http/form.ts';
import { fetchWholeFilm, knowsWebPages } from '../media/links.ts';
import { ask, type ProxyFor } from '../outside/http-client.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import type { Job } from '../state/jobs.ts';
import { plainWords, say } from '../texts.ts';
import type { Dub } from './dubs.ts';

const NAME = 'film';
const LONGEST_S = 6 * 3600;
/** Many servers send films as files of any kind, or even as text. */
const FILM_TYPE = /^(?:video|audio)\/(?!.*mpegurl)|^application\/(?:mp4|ogg|octet-stream)|^binary\//i;
const FILM_ENDING = /\.(?:aac|avi|flac|m4a|m4v|mkv|mov|mp3|mp4|mpe?g|ogg|opus|wav|webm)$/i;

/** Brings a film from its address into the dub's folder. */
export async function fetchFilm(service: Service, dub: Dub, { signal, progress }: Job<PreparationEvent>) {
  const { link, language } = dub.facts;
  if (!link) throw new Refusal(409, say('The video of this dub is missing. Choose it again'));
  const tell = (percent: number) => progress({ type: 'download', percent });
  const { proxyFor } = service.environment;
  const { cookies } = dub;
  // With cookies the direct request is skipped, as fetchFile has no way to send them.
  const direct = cookies ? undefined : await fetchFile(dub, link.address, { signal, proxyFor }, tell);
  if (!direct)
    await service.scratch.lend(async (folder) => {
      const file = cookies ? join(folder, 'cookies.txt') : undefined;
      // Cookies can open somebody's account, so only the owner of the process may read the file.
      if (file) await writeFile(file, cookies!, { mode: 0o600 });
      const captions = link.captions ? { language } : undefined;
      const wish = { link: link.address, cookies: file, captions };
      const place = { folder: dub.folder, name: NAME };
      const proxies = service.environment.proxyVariables;
      await fetchWholeFilm(wish, place, { signal, proxies, longest: LONGEST_S }, tell);
    });
  // fetchWholeFilm hands back no name, so the folder has to tell what came. Captions, partial
  // downloads and JSON don't count as the film.
  const files = (await readdir(dub.folder)).filter((name) => name.startsWith(`${NAME}.`));
  const captions = files.find((name) => name.endsWith('.vtt'));
  const source = direct ?? files.find((name) => !/\.(vtt|srt|part|ytdl|json)$/.test(name));
  if (!source) throw new Refusal(502, say('There is no video at this address'));
  // The language is the part before the last dot, without "-orig": film.en-orig.vtt is noted as
  // "en".
  await dub.note({
    source,
    ...(captions && {
      captions: {
        file: captions,
        language: captions
          .split('.')
          .at(-2)!
          .replace(/-orig$/, ''),
      },
    }),
  });
}

/** An address that is a film itself needs no other program; tells its name, or nothing for a web page. */
async function fetchFile(
  dub: Dub,
  address: string,
  way: { signal: AbortSignal; proxyFor: ProxyFor },
  tell: (percent: number) => void,
) {
  const answer = await ask(address, way).catch((error: unknown) => {
    // A stopped job also ends up here, and must not be reported as an address that can't be
    // reached.
    way.signal.throwIfAborted();
    const text = say('The address cannot be reached: {{reason}}', { reason: plainWords(error) });
    throw new Refusal(502, text, {}, { cause: error });
  });
  const { statusCode: status = 0, headers } = answer;
  const { pathname } = new URL(address);
  const type = headers['content-type'] ?? '';
  // The type decides first. The ending of the path helps where the type says nothing useful:
  // /a.mp4 sent as text/plain is taken, the same path sent as text/html is not.
  if (status !== 200 || !(FILM_TYPE.test(type) || (FILM_ENDING.test(pathname) && !type.includes('html')))) {
    // The body won't be read, so the connection is closed here instead of being left open.
    answer.destroy();
    // Some sites turn away whoever is no browser, and the program gets in all the same.
    if (status >= 400 && !knowsWebPages()) throw refused(status);
    return undefined;
  }
  // Zero stands for a length that is absent or no number. Then no percentage is told, and the
  // limit is kept only by counting what arrives.
  const size = Number(headers['content-length']) || 0;
  if (size > LARGEST_FILE) {
    answer.destroy();
    throw tooLarge();
  }
  const ending = extname(pathname).toLowerCase();
  // The path's ending is kept if it has one to five plain characters: /Clip.MKV becomes film.mkv,
  // and /watch becomes film.mp4.
  const name = NAME + (/^\.\w{1,5}$/.test(ending) ? ending : '.mp4');
  let received = 0;
  const count = new Transform({
    transform(piece: Buffer, _, done) {
      received += piece.length;
      if (size > 0) tell(Math.min(100, (received / size) * 100));
      // The announced length may be missing or too small, so the bytes themselves are counted. An
      // error here ends the whole pipeline.
      done(received > LARGEST_FILE ? tooLarge() : null, piece);
    },
  });
  try {
    await pipeline(receive(answer), count, createWriteStream(dub.pathOf(name), { mode: 0o600 }), {
      signal: way.signal,
    });
  } catch (error) {
    // Half a film left behind could be taken for the source by the listing in fetchFilm at a later
    // try.
    await rm(dub.pathOf(name), { force: true });
    throw error;
  }
  return name;
}

/** What arrives, and what to do if the rest doesn't; a disk that fails tells of itself. */
async function* receive(answer: IncomingMessage) {
  try {
    yield* answer as AsyncIterable<Buffer>;
  } catch (error) {
    throw new Refusal(502, say('The connection broke off. Try again'), {}, { cause: error });
  }
}

/**
 * The site's own status goes into the text and the cause; the refusal itself is a 502 whatever the
 * site said.
 */
const refused = (status: number) =>
  new Refusal(
    502,
    status === 404 || status === 410
      ? say('There is nothing at this address (error {{status}})', { status })
      : say('The website of this address refuses to send the video (error {{status}})', { status }),
    {},
    { cause: { status } },
  );

const tooLarge = () => new Refusal(413, say('This video is too large'));
