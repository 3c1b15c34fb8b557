import { randomBytes } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { extname, join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { makeFolderNow } from '#node/files/make-folder.ts';
import { removeDrafts } from '#node/files/replace-whole.ts';
import { growing, soundEntries, usually, word } from '#shared/utils/stored.ts';
import type { Upload } from '../http/upload.ts';
import { notFound } from '../refusal.ts';
import { writeVoice } from '../speech/voice.ts';
import { phrase, say, sayPhrase } from '../texts.ts';

const profile = growing({
  id: v.string(),
  name: v.string(),
  kind: word<'clone' | 'design'>(),
  language: v.string(),
  ref_text: v.nullish(v.string(), null),
  instruct: v.nullish(v.string(), null),
  seed: v.nullish(v.number(), null),
  /** What the seed was before the voice was locked. */
  unlocked_seed: v.nullish(v.number()),
  vd_states: v.nullish(v.string(), null),
  design_recipe: v.nullish(v.string(), null),
  ref_audio_path: v.nullish(v.string(), null),
  image_path: v.nullish(v.string(), null),
  is_locked: v.boolean(),
  locked_audio_path: v.nullish(v.string(), null),
  verified_own_voice: v.boolean(),
  consent_recorded_at: usually(v.number(), 0),
  /** The proof: the owner's recording, and what was to be read in it. */
  consent_audio_path: v.nullish(v.string(), null),
  consent_text: v.nullish(v.string(), null),
  consent_basis: v.nullish(word<'own_voice' | 'speaker_permission'>(), null),
  consent_attested_at: v.nullish(v.number(), null),
  created_at: v.number(),
  /** How it sounds; a locked voice keeps the sound of its take. */
  voice: v.string(),
  locked_voice: v.nullish(v.string(), null),
  /** When its clip took another one's place. Takes from before may have been another person's voice. */
  clip_replaced_at: v.nullish(v.number()),
  /** It is locked to such a take. */
  keeps_former_clip: v.nullish(v.boolean()),
  /** The ready-made voice it was saved from, such as "archetype:midnight-radio". */
  origin: v.nullish(v.string(), null),
});
export type Profile = v.InferOutput<typeof profile>;

export const DEMO_ID = 'demo0001';
const DEMO_NAME = phrase('Demo voice');
export const DEMO_CLIP = `${DEMO_ID}-clip.wav`;
/** The demo voice's name is the service's own until somebody gives it another one. */
export const shownName = ({ id, name }: Pick<Profile, 'id' | 'name'>): string =>
  id === DEMO_ID && name === DEMO_NAME ? sayPhrase(DEMO_NAME) : name;
const DEMO_TEXT = 'Hello, I am the demo voice. Everything you hear is made on this computer.';

export const newProfile = (about: Pick<Profile, 'name' | 'kind' | 'voice'> & Partial<Profile>): Profile => ({
  id: randomBytes(4).toString('hex'),
  language: 'Auto',
  ref_text: null,
  instruct: null,
  seed: null,
  vd_states: null,
  design_recipe: null,
  ref_audio_path: null,
  image_path: null,
  is_locked: false,
  locked_audio_path: null,
  verified_own_voice: false,
  consent_recorded_at: 0,
  consent_audio_path: null,
  consent_text: null,
  consent_basis: null,
  consent_attested_at: null,
  created_at: Date.now() / 1000,
  locked_voice: null,
  origin: null,
  ...about,
});

const demo = () =>
  newProfile({
    id: DEMO_ID,
    name: DEMO_NAME,
    kind: 'clone',
    language: 'English',
    ref_text: DEMO_TEXT,
    // Rendered when somebody first listens.
    ref_audio_path: DEMO_CLIP,
    voice: writeVoice({ variant: 'f3', pitch: 48, rate: 0.98, accent: 'en-gb-x-rp' }),
  });

type VoiceFile = 'clip' | 'image' | 'locked' | 'consent';

const LIST = 'voices.json';

/** The same recording for engines, which read only WAV files. It is made when it is needed, and goes with the clip. */
export const convertedClip = (path: string): string => `${path}.converted.wav`;

/** Saved voices with their clips and pictures, all in `voices`. */
export class Voices {
  readonly folder: string;
  readonly #file: JsonFile<Profile[]>;

  constructor(dataDir: string) {
    this.folder = join(dataDir, 'voices');
    makeFolderNow(this.folder);
    removeDrafts(this.folder);
    this.#file = new JsonFile(this.pathOf(LIST), [demo()], soundEntries(profile), {
      holds: phrase('saved voices'),
    });
  }

  get setAside() {
    return this.#file.setAside;
  }

  get list(): readonly Profile[] {
    return this.#file.value;
  }

  find = (id: string) => this.list.find((profile) => profile.id === id);

  pathOf = (name: string) => join(this.folder, name);

  /** Where a voice `like` it is there already, that one is given back, however many come at once. */
  async add(profile: Profile, like: (other: Profile) => boolean = () => false): Promise<Profile> {
    let kept = profile;
    try {
      await this.#file.change((list) => {
        const other = list.find(like);
        if (!other) return [profile, ...list];
        kept = other;
        return list;
      });
      return kept;
    } finally {
      await this.#removeUnused(profile.id, filesOf(profile));
    }
  }

  /** `edit` is given the voice as it has become by then. Without a change the `stored` files go again. */
  async change(id: string, edit: (now: Profile) => Partial<Profile>, stored: readonly string[] = []) {
    const changed = await this.#replace(id, (now) => [{ ...now, ...edit(now) }], stored);
    if (!changed) throw notFound(say('Voice not found'));
    return changed;
  }

  async remove(id: string) {
    await this.#replace(id, () => []);
  }

  async #replace(id: string, edit: (now: Profile) => Profile[], stored: readonly string[] = []) {
    const files = [...stored];
    try {
      await this.#file.change((list) => {
        const now = list.find((profile) => profile.id === id);
        if (!now) return list;
        files.push(...filesOf(now));
        return list.flatMap((profile) => (profile === now ? edit(now) : profile));
      });
      return this.find(id);
    } finally {
      await this.#removeUnused(id, files);
    }
  }

  /** Every file gets a new name, so that no player or cache ever shows the one before. */
  newName(id: string, use: VoiceFile, ending: string) {
    const fitting = /^\.[a-z0-9]{1,5}$/.test(ending) ? ending : '';
    return `${id}-${use}-${randomBytes(4).toString('hex')}${fitting}`;
  }

  async store(id: string, use: VoiceFile, file: Upload, ending = extname(file.name).toLowerCase()) {
    const name = this.newName(id, use, ending);
    await file.keepAs(this.pathOf(name));
    return name;
  }

  async #removeUnused(id: string, names: readonly string[]) {
    const profile = this.find(id);
    const used = profile ? filesOf(profile) : [];
    for (const name of names.filter((one) => !used.includes(one)))
      for (const path of [this.pathOf(name), convertedClip(this.pathOf(name))]) await rm(path, { force: true });
  }
}

const filesOf = ({ ref_audio_path, image_path, locked_audio_path, consent_audio_path }: Profile) =>
  [ref_audio_path, image_path, locked_audio_path, consent_audio_path].filter((name) => name !== null);
