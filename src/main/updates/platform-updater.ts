import type { LoadedFile } from './loaded-file.ts';

/** How an update takes the application's place: all that differs from one kind of installation to the next. */
export interface PlatformUpdater {
  /** Of the file that a release publishes for it. */
  readonly payloadExtension: string;
  /** Not where somebody has to give leave first: nobody answers once the window has gone. */
  readonly installsOnQuit: boolean;
  /** Where a loaded update waits. */
  readonly pendingFolder: string;
  /** Which version a loaded file is; undefined when it is none of this application. */
  versionOf(path: string): Promise<string | undefined>;
  /** Asks the person for leave to install, with the system's own question. Rejects when it is refused. */
  askLeave?(payload: LoadedFile): Promise<void>;
  /** Hands the application's place to the loaded file, unless it isn't what it was any more. It runs from the next start on. */
  install(payload: LoadedFile): Promise<void>;
  /** Why the last installation failed, where that is known only after the application's end. */
  lastTrouble?(): string | undefined;
}
