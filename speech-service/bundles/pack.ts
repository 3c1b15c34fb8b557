/*
 * Packs a saved project into one zip on disk and gives back its path. packDub and packBook each
 * collect the facts for the manifest and the media that are still there, then pass both to pack.
 * That looks for the voices named in these facts, has packSpeaker write each one found as a voice
 * file, and zips it all after checking the sizes. What is written on the way lies in the call's
 * own folder.
 */
import { existsSync } from 'node:fs';
import { stat, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import * as v from 'valibot';
import { writeZip, type ZipEntry } from '#node/zip/write-zip.ts';
import { withSoundFields } from '#shared/wire/dub-line.ts';
import { readSound, soundEntries, sparse } from '#shared/utils/stored.ts';
import { isSoundDraft } from '#shared/utils/sound-draft.ts';
import { LARGEST_BUNDLE } from '#shared/wire/project-bundles.ts';
import type { Call } from '../http/route.ts';
import { notFound, Refusal } from '../refusal.ts';
import { speakSample } from '../studio/sample.ts';
import { packVoice } from './voice-bundle.ts';
import type { Profile } from '../studio/voices.ts';
import { say } from '../texts.ts';
import { clipsOf, packNotes } from './film-notes.ts';
import { bookFile, clipFile, COVER, filmFile, MANIFEST, VOICE_ID, voiceFile } from './names.ts';
import { voicesIn } from './voices-in.ts';

/** Grows when earlier versions can't read a bundle any more. */
export const VERSION = 1;

type Told = Record<string, unknown>;

/** A voice with its recording; one without says something first, and not the words of a recording that was lost. */
async function packSpeaker({ service, signal }: Call, saved: Profile, folder: string): Promise<ZipEntry> {
  const { voices } = service;
  // A null name and a file that is gone both give undefined, so a lost locked clip or picture is
  // left out, while a lost recording leads to a spoken sample.
  const pathOf = (name: string | null) => (name && existsSync(voices.pathOf(name)) ? voices.pathOf(name) : undefined);
  const recording = pathOf(saved.ref_audio_path);
  const profile = recording ? saved : { ...saved, ref_text: null };
  const clip = recording ?? join(folder, `${profile.id}.wav`);
  // Has to be done before packVoice runs, which refuses a voice whose clip can't be read.
  if (!recording) await speakSample(service, profile, clip, signal);
  const files = { clip, locked: pathOf(profile.locked_audio_path), image: pathOf(profile.image_path) };
  const path = join(folder, `${profile.id}.json`);
  await writeFile(path, await packVoice(profile, files, signal));
  return { name: voiceFile(profile.id), path };
}

/** One file of a project with its media and voices. `told` goes into the manifest. */
async function pack(call: Call, told: Told & { kind: string; title: string }, media: readonly ZipEntry[]) {
  const { service, signal } = call;
  const folder = await call.folder();
  const manifest = { name: MANIFEST, path: join(folder, MANIFEST) };
  // An id like `abc` fails VOICE_ID, and a deleted voice isn't found; `|| []` lets flatMap drop
  // both, so neither adds a file or a name.
  const profiles = [...voicesIn(told)].flatMap((id) => (VOICE_ID.test(id) && service.voices.find(id)) || []);
  // Without the voices, the bundle still says whose they were.
  const voices = Object.fromEntries(profiles.map(({ id, name }) => [id, name]));
  await writeFile(manifest.path, JSON.stringify({ ondrelle_project: VERSION, ...told, voices }));
  const speakers: ZipEntry[] = [];
  for (const profile of profiles) speakers.push(await packSpeaker(call, profile, folder));
  const entries = [manifest, ...media, ...speakers];
  // Manifest and voices must be on disk by now: stat fails for a missing file, and the whole
  // bundle with it.
  const sizes = await Promise.all(entries.map(async ({ path }) => (await stat(path)).size));
  // The sum counts the bare files, so 1 MiB of the limit is kept free for what the archive adds
  // around them.
  if (sizes.reduce((sum, size) => sum + size, 0) > LARGEST_BUNDLE - 2 ** 20)
    throw new Refusal(413, say('This project is larger than 1 GB with its media, which is too much for a bundle'));
  const bundle = join(folder, 'bundle.zip');
  await writeZip(bundle, entries, signal);
  return bundle;
}

/** With its film, and all that was spoken for it. A film that is no longer there leaves its lines. */
export async function packDub(call: Call, id: string): Promise<string> {
  const { projects, dubs } = call.service;
  const saved = projects.find(id);
  if (!saved) throw notFound(say('Project not found'));
  const { name, state, ...project } = await projects.read(saved);
  const { dubSegments: given, dubJobId: job } = state;
  // unpackDub refuses the whole project over lines that aren't sound, so they are put through
  // readSound and withSoundFields first.
  const lines = readSound(soundEntries(v.record(v.string(), v.unknown())), given).map(withSoundFields);
  const told = { kind: 'dub', title: name, project: { ...project, state: { ...state, dubSegments: lines } } };
  const dub = typeof job === 'string' ? dubs.find(job) : undefined;
  const { source, generations, tracks, language, name: film } = dub?.facts ?? {};
  if (!dub || !source || !dub.has(source)) return pack(call, told, []);
  const notes = await packNotes(dub);
  const clips = clipsOf(notes).map((clip) => ({ name: clipFile(clip), path: dub.pathOf(clipFile(clip)) }));
  // Facts that are undefined vanish in JSON.stringify, and packedFilm then fills in 0 generations
  // and no tracks. A source `film.mkv` has the ending `.mkv`; one without an ending gives an empty
  // string, which FILM_ENDING allows.
  const facts = { name: film, ending: extname(source), generations, tracks, language };
  return pack(call, { ...told, film: facts, notes }, [{ name: filmFile(extname(source)), path: dub.source }, ...clips]);
}

/** What a story or a book names of its files. */
const media = sparse({
  output: v.string(),
  cover: v.object({ path: v.pipe(v.string(), v.regex(/^[0-9a-f]{16}\.jpg$/)) }),
});

/** With its cover and the finished book. Those that are no longer there are left out. */
export async function packBook(call: Call, kind: string, project: Told): Promise<string> {
  const { library } = call.service;
  const { draft } = project;
  if (!isSoundDraft(draft))
    throw new Refusal(
      422,
      say('This project has damaged parts that no other computer could open. Open it, save it again, then export it'),
    );
  const { name: title = '' } = readSound(sparse({ name: v.string() }), project);
  const { output = '', cover } = readSound(media, draft);
  const entries: ZipEntry[] = [];
  if (cover?.path && library.covers.has(cover.path))
    entries.push({ name: COVER, path: library.covers.pathOf(cover.path) });
  const book = output.startsWith('books/') ? library.soundAt(output) : undefined;
  // bookFile adds the dot itself, so `.m4b` is cut to `m4b` and becomes `book.m4b`.
  if (book) entries.push({ name: bookFile(extname(book).slice(1)), path: book });
  return pack(call, { kind, title, draft }, entries);
}
