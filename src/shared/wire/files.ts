/** Answers of the host's file services. */

export type SaveResult = { canceled: true } | { canceled: false; path: string };

/** The user's leave for the backend to use one path; the backend is told the token alone. */
export interface Authorization {
  authorization: string;
  path: string;
}

export interface PermissionsState {
  platform: string;
  microphone: 'granted' | 'denied' | 'prompt' | 'unknown';
  /** macOS only. */
  accessibility?: 'granted' | 'denied';
}

/** What the host has of a saved story or audiobook. */
export interface BookCopy {
  id: string;
  /** In epoch milliseconds. */
  writtenAt: number;
}
