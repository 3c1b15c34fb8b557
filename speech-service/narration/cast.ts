import { PRESETS } from '../engines/catalogue.ts';
import { notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import { designVoice } from '../speech/designed-voice.ts';
import { voiceOfProfile } from '../studio/sample.ts';
import { writeVoice } from '../speech/voice.ts';
import type { Profile } from '../studio/voices.ts';
import { say } from '../texts.ts';

interface Role {
  /** Its place in `voices`. */
  voice: number;
  /** A locked voice keeps to the take that it was locked with. */
  seed: number | undefined;
  /** The saved voice, if it is one. */
  speaker: string | undefined;
}

/** Who speaks under which name. Whoever has no voice of their own gets the main one. */
export class Cast {
  readonly voices: string[] = [];
  /** The saved voices among them. */
  readonly speakers: { id: string; name: string }[] = [];
  readonly #roles = new Map<string | null, Role>();
  readonly #service: Service;
  readonly #names: ReadonlyMap<string, string>;
  /** The main voice's, if a saved one speaks. */
  readonly language: string | undefined;

  constructor(service: Service, main: string | undefined, names: Readonly<Record<string, string>>) {
    this.#service = service;
    this.#names = new Map(Object.entries(names));
    const profile = main ? service.voices.find(main) : undefined;
    if (main && !profile) throw notFound(say('Voice not found'));
    this.language = profile?.language;
    this.#roles.set(null, this.#add(profile));
  }

  roleOf(name: string | null): Role {
    const known = this.#roles.get(name);
    if (known) return known;
    const id = this.#names.get(name!) || name;
    const profile = id ? this.#service.voices.find(id) : undefined;
    const role = profile ? this.#add(profile) : this.roleOf(null);
    this.#roles.set(name, role);
    return role;
  }

  #add(profile: Profile | undefined): Role {
    if (profile && !this.speakers.some(({ id }) => id === profile.id))
      this.speakers.push({ id: profile.id, name: profile.name });
    const preset = PRESETS[this.#service.activeEngine.default_voice ?? ''];
    const code = writeVoice(profile ? voiceOfProfile(profile) : (preset ?? designVoice({}, 0)));
    const at = this.voices.indexOf(code);
    const seed = profile?.is_locked ? (profile.seed ?? undefined) : undefined;
    return { voice: at >= 0 ? at : this.voices.push(code) - 1, seed, speaker: profile?.id };
  }
}
