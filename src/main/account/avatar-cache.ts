import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';

const photo = v.object({
  v: v.literal(1),
  artifactId: v.string(),
  dataUrl: v.pipe(v.string(), v.startsWith('data:image/')),
});
type Photo = v.InferOutput<typeof photo>;

/** The last photo, as an address that holds the picture itself: the page shows nothing from outside. */
export class AvatarCache {
  readonly #file: JsonFile<Photo | undefined>;
  /** Undefined until the file has been read. */
  #photo: Photo | null | undefined;

  constructor(path: string) {
    this.#file = hostFile(path, photo);
  }

  get(artifactId: string): string | null {
    if (this.#photo === undefined) this.#photo = this.#read();
    return this.#photo?.artifactId === artifactId ? this.#photo.dataUrl : null;
  }

  set(artifactId: string, dataUrl: string): void {
    this.#photo = { v: 1, artifactId, dataUrl };
    // Without it, the photo is fetched again in the next run.
    this.#file.write(this.#photo).catch(() => {});
  }

  clear(): void {
    this.#photo = null;
    this.#file
      .remove()
      .catch((error: Error) => console.error(`[account] The photo could not be deleted: ${error.message}`));
  }

  #read(): Photo | null {
    try {
      return this.#file.read() ?? null;
    } catch {
      return null;
    }
  }
}
