import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';

interface Photo {
  v: 1;
  artifactId: string;
  dataUrl: string;
}

const isPhoto = (value: unknown): value is Photo => {
  const { v, artifactId, dataUrl } = (value ?? {}) as Partial<Record<keyof Photo, unknown>>;
  return v === 1 && typeof artifactId === 'string' && typeof dataUrl === 'string' && dataUrl.startsWith('data:image/');
};

/** The last photo, as an address that holds the picture itself: the page shows nothing from outside. */
export class AvatarCache {
  readonly #file: JsonFile;
  /** Undefined until the file has been read. */
  #photo: Photo | null | undefined;

  constructor(path: string) {
    this.#file = hostFile(path);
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
      const stored = this.#file.read();
      return isPhoto(stored) ? stored : null;
    } catch {
      return null;
    }
  }
}
