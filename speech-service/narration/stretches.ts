import { open, readdir, readFile, writeFile } from 'node:fs/promises';
import * as v from 'valibot';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { WAV_HEADER_SIZE } from '#shared/utils/wav-header.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { writeWavPieces } from '../sound/wav-pieces.ts';
import { isWholeSound } from '../sound/whole-sound.ts';
import type { KeptFolder } from './kept-folder.ts';

/** Some sentences of one line, spoken at a time. */
export interface SpokenStretch {
  sound: Uint8Array;
  /** How loud the room is behind it; null where nothing is heard. */
  room: number | null;
}

/** By name: where each begins and how long it is, in bytes of the sound, and its room. */
const contents = v.record(v.string(), v.tuple([v.number(), v.number(), v.nullable(v.number())]));
type Contents = v.InferOutput<typeof contents>;
type Places = Map<string, { file: string; at: Contents[string] }>;

/** What has a name can be found again. */
type Add = (sound: Uint8Array, named?: { name: string; room: number | null }) => Promise<void>;

const ownFile = (name: string) => `${name}.wav`;
const LIST = '.json';

/**
 * The stretches that the kept chapters are made of. A corrected chapter takes from the earlier one whatever sounds the
 * same. Until their part of the chapter is whole, stretches have files of their own, so that a sudden end costs none.
 */
export class Stretches {
  readonly #sounds: KeptFolder;
  /** What is in each file. Earlier versions would take it for sound if it stood there. */
  readonly #lists: KeptFolder;
  #places: Promise<Places> | undefined;

  constructor(sounds: KeptFolder, lists: KeptFolder) {
    this.#sounds = sounds;
    this.#lists = lists;
  }

  #known = (): Promise<Places> => (this.#places ??= this.#readLists());

  async #readLists(): Promise<Places> {
    const places: Places = new Map();
    for (const list of await readdir(this.#lists.folder).catch(() => [])) {
      const file = list.slice(0, -LIST.length);
      if (this.#sounds.has(file))
        for (const [name, at] of Object.entries(await contentsOf(this.#lists.pathOf(list))))
          places.set(name, { file, at });
      else await this.#lists.remove(list);
    }
    return places;
  }

  /** Gives `undefined` for what has to be spoken. */
  async find(name: string): Promise<SpokenStretch | undefined> {
    const known = (await this.#known()).get(name);
    // The file may have gone to make room, or be damaged.
    return known && readStretch(this.#sounds.pathOf(known.file), known.at).catch(() => undefined);
  }

  keep = (name: string, { sound, room }: SpokenStretch): Promise<void> =>
    this.write(ownFile(name), (add) => add(sound, { name, room }));

  async #removeOwn(name: string) {
    await this.#sounds.remove(ownFile(name));
    await this.#lists.remove(ownFile(name) + LIST);
  }

  async write(file: string, write: (add: Add) => Promise<void>): Promise<void> {
    const held: Contents = {};
    let length = 0;
    const places = await this.#known();
    // It would tell of the sound that was there before.
    await this.#lists.remove(file + LIST);
    await replaceWhole(this.#sounds.placeFor(file), (draft) =>
      writeWavPieces(draft, { sampleRate: OUTPUT_RATE }, (add) =>
        write(async (sound, named) => {
          await add(sound);
          if (named) held[named.name] = [length, sound.length, named.room];
          length += sound.length;
        }),
      ),
    );
    // What a power cut takes of it is only spoken again.
    await writeFile(this.#lists.placeFor(file + LIST), JSON.stringify(held));
    for (const [name, at] of Object.entries(held)) {
      places.set(name, { file, at });
      if (file !== ownFile(name)) await this.#removeOwn(name);
    }
  }
}

async function contentsOf(path: string): Promise<Contents> {
  try {
    return v.parse(contents, JSON.parse(await readFile(path, 'utf8')));
  } catch {
    return {};
  }
}

async function readStretch(path: string, [start, length, room]: Contents[string]): Promise<SpokenStretch | undefined> {
  if (!(await isWholeSound(path))) return undefined;
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, WAV_HEADER_SIZE + start);
    return bytesRead === length ? { sound: buffer, room } : undefined;
  } finally {
    await file.close();
  }
}
