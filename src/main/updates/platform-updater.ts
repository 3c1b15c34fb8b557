import type { LoadedFile } from './loaded-file.ts';

/** How an update takes the application's place: all that differs from one kind of installation to the next. */
export interface PlatformUpdater {
  /** Of the file that a release publishes for it. */
  readonly payloadExtension: string;
  /** Not where installing asks for a password: nobody answers once the window has gone. */
  readonly installsOnQuit: boolean;
  /** Where a loaded update waits. */
  readonly pendingFolder: string;
  /** Which version a loaded file is; undefined when it is none of this application. */
  versionOf(path: string): Promise<string | undefined>;
  /** Hands the application's place to the loaded file, unless it isn't what it was any more. It runs from the next start on. */
  install(payload: LoadedFile): Promise<void>;
}
