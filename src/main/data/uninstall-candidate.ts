import { isAbsolute } from 'node:path';
import type { ResetRoots } from '#main/backend/backend-storage.ts';
import { directorySize } from '#main/files/directory-size.ts';
import { isValidOndrelleRoot } from '#main/files/ownership.ts';
import { canonical, exists, samePath, strictlyWithin } from '#main/files/paths.ts';
import type { UninstallTarget } from '#shared/wire/maintenance.ts';
import { knownEnvironment } from './known-environment.ts';
import { knownModels } from './known-models.ts';
import { knownData } from './reset-scopes.ts';

export interface UninstallRoots extends Omit<ResetRoots, 'logs'> {
  /** The application's own folder for its user. */
  environment: string;
  /** What of the backend's runtime was put elsewhere. */
  runtimeEnvironment: readonly string[];
  logs: string | null;
  userEnvironment: string;
}

export interface Part {
  path: string;
  kind: 'app' | 'models';
  size: number;
}

/** A folder in which the application has left something. */
export interface Candidate {
  target: UninstallTarget;
  /** Where it was looked for: a link may have led to the folder. */
  given: string;
  /** All of it goes; else it also holds things of others. */
  whole: boolean;
  /** Proved to be the application's own. */
  owned: boolean;
  parts: Part[];
}

export const examine =
  (roots: UninstallRoots, home: string) =>
  async ([key, given]: readonly [UninstallTarget['key'], string]): Promise<Candidate> => {
    const path = (await canonical(given)) ?? given;
    const present = isAbsolute(given) && (await exists(given));
    // The application is running on this folder, whatever it is called.
    const inUse = key === 'env' && samePath(given, roots.environment);
    const known = present ? await knownIn() : undefined;
    const kind: Part['kind'] = key === 'models' ? 'models' : 'app';
    const parts = present ? (await Promise.all((known ?? [path]).map(withLink))).flat() : [];
    return {
      target: { key, path, shared: false, exists: present, size_bytes: sizeOf(parts) },
      given,
      whole: known === undefined,
      owned: inUse || (await isValidOndrelleRoot(path, home, key === 'models')),
      parts,
    };

    async function knownIn(): Promise<string[] | undefined> {
      if (key === 'data' || key === 'models') {
        return (key === 'data' ? knownData : knownModels)({ ...roots, [key]: path }, home);
      }
      return inUse ? knownEnvironment(path, home) : undefined;
    }

    /** What a link leads to goes with it, unless that lies outside the folder. */
    async function withLink(entry: string): Promise<Part[]> {
      const real = (await canonical(entry)) ?? entry;
      if (real === entry) return [{ path: entry, kind, size: await directorySize(entry) }];
      const link: Part = { path: entry, kind, size: 0 };
      return strictlyWithin(real, path) ? [{ path: real, kind, size: await directorySize(real) }, link] : [link];
    }
  };

export const sizeOf = (parts: readonly Part[]): number => parts.reduce((total, { size }) => total + size, 0);

/** Without what others of them hold, each once. */
export const outermost = (parts: readonly Part[]): Part[] =>
  parts.filter(
    ({ path }, index) =>
      !parts.some(
        (other, before) => strictlyWithin(path, other.path) || (before < index && samePath(path, other.path)),
      ),
  );
