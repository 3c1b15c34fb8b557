import { dirname, join, sep } from 'node:path';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { backendDataDirectory } from '#main/backend/backend-storage.ts';
import type { BackendTarget } from '#main/backend/ask-backend.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import { portableFilename } from '#shared/utils/portable-filename.ts';
import type { SaveResult } from '#shared/wire/files.ts';
import type { Caller, Shell } from '#shell/port.ts';
import { authorizeMediaTool, authorizeModelsDirectory, authorizeModelsDirectoryReadOnly } from './authorizations.ts';
import { resolveBackendDownloadUrl, saveFromBackend } from './backend-download.ts';
import { openExternal, revealPath } from './open-outside.ts';
import { askForTarget, hasEnding, saveFiltersFor } from './save-target.ts';
import type { PickedFiles } from './scoped-access.ts';
import { asBytes, extractWordScript } from './word-script.ts';

const TOOL_CHOICE = 'Media tool selection';
const MODELS_CHOICE = 'Local model selection';

export interface FileBackend extends BackendTarget {
  readonly connection: { readonly remote: boolean };
}

export interface FileServices {
  shell: Pick<Shell, 'app' | 'desktop' | 'dialogs' | 'scheme'>;
  /** The one in use, which can change. */
  backend: () => FileBackend;
  picked: PickedFiles;
  /** The built file that reads Word documents in a thread. */
  wordWorker: string;
}

/** Everything the page may do with the user's files. The bridge has checked who is asking. */
export function fileHandlers({
  shell,
  backend,
  picked,
  wordWorker,
}: FileServices): NonNullable<BridgeHandlers['files']> {
  const { desktop, dialogs, scheme } = shell;
  /** Where the last file went, the next one is likely to go too. */
  let folder = shell.app.path('home');

  /** Nothing is fetched or written before the user has picked a place. */
  async function save(
    { window }: Caller,
    name: string,
    write: (path: string) => Promise<void>,
    otherEnding?: string,
  ): Promise<SaveResult> {
    const filters = saveFiltersFor(name, shell.app.locale(), otherEnding);
    const path = await askForTarget(
      (start) => dialogs.save(window, { start, filters }),
      join(folder, name),
      otherEnding,
    );
    if (!path) return { canceled: true };
    folder = dirname(path);
    await picked.during(path, () => write(path));
    return { canceled: false, path };
  }

  async function pick({ window }: Caller, kind: 'file' | 'directory'): Promise<string | null> {
    const path = await dialogs.open(window, { pick: kind, start: join(folder, sep) });
    if (path) picked.retain(path);
    return path;
  }

  /** The backend gets a grant as a file in its data folder: that of a remote one is a path on another computer. */
  const assertLocalBackend = (what: string) => {
    if (backend().connection.remote) throw new Error(`${what} requires a local backend`);
  };
  async function localDataDirectory(what: string): Promise<string> {
    const directory = await backendDataDirectory(backend());
    // The connection may have changed while the user was choosing.
    assertLocalBackend(what);
    return directory;
  }

  return {
    async saveAudio(caller, { url, suggestedName, method = 'GET', otherForm }) {
      const pageRoots = [`${APP_ORIGIN}/`, scheme.toPage(`${APP_ORIGIN}/`)];
      const resolve = (address: string) => resolveBackendDownloadUrl(address, backend().baseUrl, pageRoots);
      const target = resolve(url);
      const other = otherForm && { ...otherForm, target: resolve(otherForm.url) };
      const write = (path: string) => {
        const { href } = other && hasEnding(path, other.ending) ? other.target : target;
        // Another backend may have been chosen meanwhile, and its credentials are not for this one.
        const { baseUrl, requestHeaders } = backend();
        return saveFromBackend(path, resolveBackendDownloadUrl(href, baseUrl, []), method, requestHeaders);
      };
      return await save(caller, portableFilename(suggestedName), write, other?.ending);
    },
    saveData: (caller, { data, suggestedName }) =>
      save(caller, portableFilename(suggestedName), (path) => replaceFile(path, asBytes(data))),
    async authorizeMediaTool(caller, kind) {
      assertLocalBackend(TOOL_CHOICE);
      const file = await pick(caller, 'file');
      return file ? await authorizeMediaTool(await localDataDirectory(TOOL_CHOICE), file, kind) : null;
    },
    async authorizeModelsDirectory(caller, reset = false) {
      assertLocalBackend(MODELS_CHOICE);
      const models = reset ? '' : await pick(caller, 'directory');
      return models === null ? null : await authorizeModelsDirectory(await localDataDirectory(MODELS_CHOICE), models);
    },
    async chooseEngineModelDirectory(caller, engine) {
      assertLocalBackend(MODELS_CHOICE);
      const models = await pick(caller, 'directory');
      if (!models) return null;
      return await authorizeModelsDirectoryReadOnly(await localDataDirectory(MODELS_CHOICE), models, engine);
    },
    extractScript: (_caller, input) => extractWordScript(input, wordWorker),
    revealPath: (_caller, path) => revealPath(desktop, path),
    openExternal: (_caller, target) => openExternal(desktop, target),
  };
}
