import { randomUUID } from 'node:crypto';
import { readdirSync } from 'node:fs';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { replaceWhole } from '#node/files/replace-whole.ts';
import type { Service } from '../service.ts';

const REMOVE = {
  voice: ({ voices }: Service, id: string) => voices.remove(id),
  film: ({ dubs }: Service, id: string) => dubs.remove({ id }),
  project: ({ projects }: Service, id: string) => projects.remove(id),
  cover: ({ library }: Service, name: string) => library.covers.remove(name),
  book: ({ library }: Service, name: string) => library.books.remove(name),
};

const kept = v.array(v.tuple([v.picklist(Object.keys(REMOVE) as (keyof typeof REMOVE)[]), v.string()]));
type Kept = v.InferOutput<typeof kept>[number];

const NOTE = /^half-import-[0-9a-f-]{36}\.json/;

/**
 * What a bundle that isn't wholly here yet has brought so far. All of it goes again when the rest is refused. A note on the
 * disk lets the next start do that should the service end meanwhile.
 */
export class HalfImport {
  readonly #service: Service;
  readonly #note: string;
  #kept: readonly Kept[];

  constructor(service: Service, note = `half-import-${randomUUID()}.json`, kept: readonly Kept[] = []) {
    this.#service = service;
    this.#note = join(service.settings.dataDir, note);
    this.#kept = kept;
  }

  /** Comes before the thing itself. */
  expect = (kind: Kept[0], name: string): Promise<void> => this.#write([...this.#kept, [kind, name]]);

  /** It was there before, and belongs to others too. */
  leave = (name: string): Promise<void> => this.#write(this.#kept.filter(([, other]) => other !== name));

  async #write(kept: readonly Kept[]) {
    this.#kept = kept;
    await replaceWhole(this.#note, (draft) => writeFile(draft, JSON.stringify(kept)));
  }

  /** All of it stays. */
  finish = (): Promise<void> => rm(this.#note, { force: true });

  async takeBack(): Promise<void> {
    for (const [kind, name] of this.#kept.toReversed()) await REMOVE[kind](this.#service, name);
    await this.finish();
    for (const kind of ['profiles', 'projects'] as const) this.#service.announce(kind);
  }
}

/** For the start, before the first import can begin. */
export async function takeBackHalfImports(service: Service): Promise<void> {
  const { dataDir } = service.settings;
  for (const note of readdirSync(dataDir).filter((name) => NOTE.test(name)))
    try {
      // One that was being written says nothing yet: the one before it holds.
      if (!note.endsWith('.json')) await rm(join(dataDir, note), { force: true });
      else {
        const brought = v.parse(kept, JSON.parse(await readFile(join(dataDir, note), 'utf8')));
        await new HalfImport(service, note, brought).takeBack();
      }
    } catch (error) {
      service.journal.write(`What a broken import left stays: ${String(error)}`);
    }
}
