/** How an update takes the application's place: all that differs from one kind of installation to the next. */
export interface PlatformUpdater {
  /** Of the file that a release publishes for it. */
  readonly payloadExtension: string;
  /** Not where installing asks for a password: nobody answers once the window has gone. */
  readonly installsOnQuit: boolean;
  /** Where a loaded update waits. */
  readonly pendingFolder: string;
  /** Puts the loaded file into the application's place, wholly or not at all. It runs from the next start on. */
  install(payload: string): Promise<void>;
  /** Set while an update hasn't proved yet that it starts: the version before it is still kept. */
  readonly trial?: UpdateTrial | undefined;
}

export interface UpdateTrial {
  /** The new version has come up, and stays. */
  pass(): void;
  /** The version before it takes its place again. */
  fail(): void;
}
