/*
 * Brings a packed project into this installation, one import at a time. unpack lists the archive,
 * has the manifest read in the workshop, checks its version and kind, and leaves the rest to
 * unpackDub or unpackBook. Both bring the voices first, because unpackVoices answers with the
 * function that translates the bundle's voice ids into those used here, and the project is saved
 * or returned with the translated ids. What is added on the way is made known to one shared
 * HalfImport, which is finished at the end or taken back when a step fails.
 */
import { randomUUID } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { areSoundLines } from '#shared/wire/dub-line.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { isRecord } from '#shared/utils/parse-record.ts';
import { isSoundDraft } from '#shared/utils/sound-draft.ts';
import { ifSound, readAs, readSound, soundValues, sparse, wholeOrNull } from '#shared/utils/stored.ts';
import { LARGEST_MANIFEST } from '#shared/wire/project-bundles.ts';
import type { UnpackedProject } from '#shared/wire/projects.ts';
import { CLIPS, type DubFacts } from '../dubbing/dubs.ts';
import { startPreparing } from '../dubbing/prepare.ts';
import { Upload } from '../http/upload.ts';
import type { Call } from '../http/route.ts';
import { examineMedia, noSound } from '../media/media.ts';
import { bookName } from '../narration/bind.ts';
import { drawCover } from '../narration/covers.ts';
import { nameOf } from '../narration/kept-folder.ts';
import { Refusal } from '../refusal.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { say } from '../texts.ts';
import { toLabel, unpackVoice } from './voice-bundle.ts';
import { damaged, extract, type Packed, readArchive } from './archive.ts';
import { clipsOf, type FilmNotes, readNotes } from './film-notes.ts';
import { HalfImport } from './half-import.ts';
import { bookFile, clipFile, COVER, FILM_ENDING, filmFile, isKnown, MANIFEST, VOICE_ID, voiceFile } from './names.ts';
import { VERSION } from './pack.ts';
import { renameVoices, voicesIn } from './voices-in.ts';

/**
 * Counts the voices that the project names, whether or not their files came along: 200 pass, 201
 * are refused.
 */
const MOST_VOICES = 200;
const LONGEST_TITLE = 300;

/**
 * Asked before the header, whose literal would turn a newer bundle into a damaged one. With
 * VERSION 1, a 2 is newer, while a 0 or a missing number is damaged.
 */
const newer = v.object({ ondrelle_project: v.pipe(v.number(), v.gtValue(VERSION)) });
const header = v.object({
  ondrelle_project: v.literal(VERSION),
  kind: v.picklist(['dub', 'stories', 'audiobook']),
  title: v.pipe(
    v.string(),
    v.check((title) => title.trim() !== ''),
  ),
});

const savedDub = v.object({
  state: v.record(v.string(), v.unknown()),
  video_path: wholeOrNull(v.string()),
  duration: v.pipe(v.number(), v.minValue(0)),
});
const packedFilm = v.object({
  name: v.string(),
  ending: v.pipe(v.string(), v.regex(FILM_ENDING)),
  generations: v.optional(v.pipe(v.number(), v.safeInteger()), 0),
  tracks: v.optional(v.array(v.string()), []),
  language: ifSound(v.string()),
});

/** A bundle that was looked at from outside: its files have known names and are whole. */
class Bundle {
  readonly #path: string;
  readonly #files: ReadonlyMap<string, Packed>;
  readonly #call: Call;

  constructor(call: Call, path: string, files: ReadonlyMap<string, Packed>) {
    this.#call = call;
    this.#path = path;
    this.#files = files;
  }

  has = (name: string): boolean => this.#files.has(name);

  get names(): string[] {
    return [...this.#files.keys()];
  }

  /**
   * A missing file counts as 0 bytes, so a bundle without a manifest passes the size check and is
   * refused by take instead.
   */
  sizeOf = (name: string): number => this.#files.get(name)?.size ?? 0;

  /** Puts a file into the call's own folder, where it goes with the answer. */
  async take(name: string): Promise<Upload> {
    const file = this.#files.get(name);
    if (!file) throw damaged();
    // The name on disk is random and owes nothing to the bundle; the name from there only goes
    // along in the Upload.
    const path = join(await this.#call.folder(), randomUUID());
    await extract(this.#path, file, path, this.#call.signal);
    return new Upload(name, path, file.size);
  }
}

/** Two at once would give the same names to what they bring, and one that breaks off would take it from the other. */
const inTurn = createTurns();

/** A project that anybody may have packed. Either all of it is here afterwards, or nothing. */
export const unpackProject = (call: Call, file: Upload, allowVoices: boolean): Promise<UnpackedProject> =>
  inTurn(() => unpack(call, file, allowVoices));

async function unpack(call: Call, file: Upload, allowVoices: boolean): Promise<UnpackedProject> {
  const bundle = new Bundle(call, file.path, await readArchive(file.path, isKnown));
  if (bundle.sizeOf(MANIFEST) > LARGEST_MANIFEST) throw damaged();
  const { path } = await bundle.take(MANIFEST);
  const told = await call.service.workshop.run('readManifest', path, call.signal).catch(() => {
    // An abort also makes the run fail. It is passed on as what it is, and any other failure
    // counts as a damaged bundle.
    call.signal.throwIfAborted();
    throw damaged();
  });
  if (v.is(newer, told))
    throw new Refusal(422, say('This bundle was made by a newer version. Update first, then import it again'));
  const about = readAs(header, told);
  if (!about) throw damaged();
  const { kind } = about;
  // The first cut counts UTF-16 units and limits what Array.from has to split; the second counts
  // whole characters. As one takes at most two units, 600 units are enough for 300 of them: 400
  // emoji are 800 units, cut to 600, which make 300 emoji. A pair halved by the first cut comes
  // after the 300th character and falls away.
  const title = Array.from(about.title.slice(0, 2 * LONGEST_TITLE))
    .slice(0, LONGEST_TITLE)
    .join('');
  const half = new HalfImport(call.service);
  try {
    const unpacked: UnpackedProject =
      kind === 'dub'
        ? { kind, title, projectId: await unpackDub(call, bundle, { ...told, title }, allowVoices, half) }
        : { kind, title, project: { draft: await unpackBook(call, bundle, told['draft'], allowVoices, half) } };
    // The last moment at which an abort undoes the import: thrown in here, it still reaches
    // takeBack.
    call.signal.throwIfAborted();
    await half.finish();
    return { ...unpacked, left_voices: leftVoices(call, bundle, told, allowVoices) };
  } catch (error) {
    // A failure to take back is only written to the journal, so the caller gets the error that
    // stopped the import.
    await half.takeBack().catch((failure: Error) => {
      call.service.journal.write(`What a refused bundle has brought stays until the next start: ${failure.message}`);
    });
    throw error;
  }
}

/** Nothing may lie in a bundle that its project doesn't speak of. */
function requireOnly(bundle: Bundle, names: readonly string[]) {
  const expected = new Set([MANIFEST, ...names]);
  // Voice files may lie here without being named, and unpackVoices doesn't touch those. The check
  // goes one way only: a file that is named but missing is noticed by take.
  if (!bundle.names.every((name) => expected.has(name) || name.startsWith('voices/'))) throw damaged();
}

/** The names of the voices that neither came along nor are here; of one without a name its id. */
function leftVoices({ service }: Call, bundle: Bundle, told: Record<string, unknown>, allowed: boolean): string[] {
  const names = readSound(soundValues(v.string()), told['voices']);
  return [...voicesIn(told)]
    .filter((id) => VOICE_ID.test(id) && !(allowed && bundle.has(voiceFile(id))) && !service.voices.find(id))
    .map((id) => toLabel(names[id] ?? null) || id);
}

/** Which voice speaks here for each of the bundle's; `null` for one that isn't known and may not come along. */
async function unpackVoices(call: Call, bundle: Bundle, project: unknown, allowed: boolean, half: HalfImport) {
  const { service, signal } = call;
  const { voices } = service;
  const ids = [...voicesIn(project)].filter((id) => VOICE_ID.test(id));
  if (ids.length > MOST_VOICES) throw damaged();
  const names = new Map<string, string | null>();
  for (const id of ids) {
    if (!allowed || !bundle.has(voiceFile(id))) {
      // Without a file that may be used, a voice with the same id here takes over; otherwise null
      // marks the voice as left behind.
      names.set(id, voices.find(id) ? id : null);
      continue;
    }
    // The old id is kept only if it is eight hex digits and not taken here. VOICE_ID lets any
    // lowercase letter through, so `zz12ab34` gets this far but isn't handed on.
    const isFree = /^[0-9a-f]{8}$/.test(id) && !voices.find(id);
    const file = await bundle.take(voiceFile(id));
    const sent = await unpackVoice(service, file, await call.folder(), signal, isFree ? id : undefined);
    const isSame = (other: typeof sent) =>
      other.voice === sent.voice && other.locked_voice === sent.locked_voice && other.name === sent.name;
    await half.expect('voice', sent.id);
    const kept = await voices.add(sent, isSame);
    // add has answered with another voice than the one sent, so the sent one is given up and the
    // bundle's id leads to the one that was kept.
    if (kept !== sent) await half.leave(sent.id);
    names.set(id, kept.id);
  }
  service.announce('profiles');
  // `names.get(id) ?? id` would turn the null of a voice left behind back into its id. Ids that
  // aren't in the map, such as those that fail VOICE_ID, stay as they are.
  return (id: string) => (names.has(id) ? names.get(id)! : id);
}

async function unpackBook(call: Call, bundle: Bundle, draft: unknown, allowVoices: boolean, half: HalfImport) {
  const { service, signal } = call;
  const { library } = service;
  if (!isSoundDraft(draft)) throw damaged();
  // Only the first match is expected, so a bundle with both `book.m4b` and `book.mp3` is refused
  // by requireOnly.
  const ending = ['m4b', 'mp3'].find((one) => bundle.has(bookFile(one)));
  requireOnly(bundle, [COVER, ...(ending ? [bookFile(ending)] : [])]);
  const book = ending && (await bundle.take(bookFile(ending)));
  if (book && !(await examineMedia(book.path, signal)).tracks.some(({ kind }) => kind === 'audio')) throw noSound();
  const picture = bundle.has(COVER) ? await drawCover(await bundle.take(COVER), signal) : undefined;
  // Comes after the book and the picture were examined, so that a bad one ends the import before
  // any voice is added.
  const rename_ = await unpackVoices(call, bundle, draft, allowVoices, half);
  const cover = picture && (await nameOf(picture, '.jpg'));
  if (cover) {
    // A cover that was here before isn't part of this import and mustn't be taken back with it, as
    // other projects may use it.
    if (!library.covers.has(cover)) await half.expect('cover', cover);
    await library.covers.keep(picture, cover);
  }
  let output = '';
  if (book) {
    const id = randomUUID();
    const name = `${id}/${bookName(draft.title ?? '', ending)}`;
    await half.expect('book', id);
    await library.books.keep(book.path, name);
    output = `books/${name}`;
  }
  const { name = '' } = readSound(sparse({ name: v.string() }), draft['cover']);
  // What follows the spread replaces the draft's own values, which speak of files on the computer
  // that packed it.
  return {
    ...renameVoices(draft, rename_),
    output,
    // Voices and cover may have other names here.
    outputMark: '',
    cover: cover ? { path: cover, name } : null,
  };
}

async function unpackDub(
  call: Call,
  bundle: Bundle,
  told: Record<string, unknown> & { title: string },
  allowVoices: boolean,
  half: HalfImport,
) {
  const { service } = call;
  const saved = readAs(savedDub, told['project']);
  if (!saved || !areSoundLines(saved.state['dubSegments'] ?? [])) throw damaged();
  const { state, video_path, duration } = saved;
  // Only a missing `film` means that there is none; null or anything else that doesn't fit
  // packedFilm is damaged.
  const film = told['film'] === undefined ? undefined : readFilm(told['film']);
  const notes = film && readNotes(told['notes']);
  if (film && !notes) throw damaged();
  const clips = notes ? clipsOf(notes) : [];
  requireOnly(bundle, [...(film ? [film.file] : []), ...clips.map(clipFile)]);
  // The notes are searched along with the state, since a voice may be named in them alone.
  const rename_ = await unpackVoices(call, bundle, [state, notes], allowVoices, half);
  // The film goes before the project, whose state has to carry the id of the new dub in place of
  // the packed one.
  const job = film && notes ? await unpackFilm(call, bundle, film, renameSpeakers(notes, rename_), clips, half) : null;
  const project = {
    name: told.title,
    video_path,
    audio_path: null,
    duration,
    state: { ...renameSpeakers(state, rename_), dubJobId: job },
  };
  const id = randomUUID();
  await half.expect('project', id);
  await service.projects.save(project, { id, created_at: Date.now() / 1000 });
  service.announce('projects');
  return id;
}

/** A line whose voice stays behind is spoken by the voice that the film gives its speaker. */
function renameSpeakers<T>(value: T, rename_: (id: string) => string | null): T {
  if (Array.isArray(value)) return value.map((item: unknown) => renameSpeakers(item, rename_)) as T;
  if (!isRecord(value)) return value;
  const entries = Object.entries(value).map(([name, one]) => {
    if (name !== 'profile_id' || typeof one !== 'string' || !one) return [name, renameSpeakers(one, rename_)];
    const { speaker_id: speaker } = value;
    // Only a null from `rename_` leads to the speaker. With `speaker_id: 'S1'` the line gets
    // autoProfileId('S1'), without a speaker an empty string.
    return [name, rename_(one) ?? (typeof speaker === 'string' ? autoProfileId(speaker) : '')];
  });
  return Object.fromEntries(entries) as T;
}

function readFilm(given: unknown): { file: string; facts: DubFacts } {
  const film = readAs(packedFilm, given);
  if (!film) throw damaged();
  const { ending, ...facts } = film;
  // The ending has passed FILM_ENDING by now, so `.mkv` gives `film.mkv` both as the name in the
  // bundle and as the source of the dub.
  return { file: filmFile(ending), facts: { ...facts, source: `film${ending}` } };
}

async function unpackFilm(
  call: Call,
  bundle: Bundle,
  { file, facts }: ReturnType<typeof readFilm>,
  notes: FilmNotes,
  clips: readonly string[],
  half: HalfImport,
): Promise<string> {
  const { service, signal } = call;
  const film = await bundle.take(file);
  const { tracks } = await examineMedia(film.path, signal);
  if (!tracks.some(({ kind }) => kind === 'audio')) throw noSound();
  const id = randomUUID();
  await half.expect('film', id);
  const dub = await service.dubs.create(id, facts, async (own) => {
    await film.keepAs(own.pathOf(facts.source!));
    // Has to come before the loop, which puts the clips into the dub's folder one by one.
    await mkdir(own.pathOf(CLIPS));
    for (const clip of clips) {
      const sound = await bundle.take(clipFile(clip));
      // Clips at any other rate than OUTPUT_RATE are refused, even if they are readable.
      if ((await SoundFile.open(sound.path, (wav) => wav.sampleRate)) !== OUTPUT_RATE) throw damaged();
      await sound.keepAs(own.pathOf(clipFile(clip)));
    }
    for (const [name, note] of Object.entries(notes)) await own.write({ name, form: v.unknown() }, note);
  });
  const job = startPreparing(service, dub);
  // Nobody else passes the abort on to the job; the loop below just follows its events.
  signal.addEventListener('abort', job.cancel, { once: true });
  for await (const event of job.follow())
    if (event.type === 'error') throw new Refusal(422, event['detail'] ?? event['error']);
  // A loop that ended without an error event may also have ended by a cancel, so the signal is
  // asked before the id is given out.
  signal.throwIfAborted();
  return dub.id;
}
